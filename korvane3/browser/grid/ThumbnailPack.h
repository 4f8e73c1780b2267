// A volume's small pictures in one file (".tpk"): a table of offsets, and at each a length and a PNG, JPEG or GIF. Any thread.
#pragma once

#include <toolkit/toolkit.h>

class ThumbnailPack
{
public:
    explicit ThumbnailPack (const juce::File& f) : file (f) {}

    // Entries count from 0, an item's content index from 1. An entry that is missing or damaged has no picture.
    juce::Image getImage (int entry) const;
    std::vector<juce::Image> getImages (const std::vector<int>& entries) const;

private:
    const juce::File file;
};
