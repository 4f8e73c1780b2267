// A volume's small pictures in one file (".tpk"): a table of offsets, and at each a length and a PNG, JPEG or GIF. Any thread.
#pragma once

#include <toolkit/toolkit.h>

class ThumbnailPack
{
public:
    explicit ThumbnailPack (const juce::File&);
    ~ThumbnailPack();

    // Entries count from 0, an item's content index from 1. An entry that is missing or damaged has no picture.
    juce::Image getImage (int entry) const;
    std::vector<juce::Image> getImages (const std::vector<int>& entries) const;    // decoded on all cores

private:
    size_t readAt (int64_t place, void* to, size_t bytes) const;

    const int handle;
    int64_t size = 0;

    JUCE_DECLARE_NON_COPYABLE (ThumbnailPack)
};

juce::Image decodeThumbnail (const void* data, size_t size);    // of any of these types; invalid when it is none
