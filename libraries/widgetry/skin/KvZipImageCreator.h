// Packs a skin into the one file in which it travels, and unpacks it. Despite its name *.zip that is a zlib stream of a count
// and then, for each file, its name, its size and its bytes.
#pragma once

#include <toolkit/toolkit.h>

struct KvZipImageCreator
{
    // The fraction that is done; false stops the work.
    using Progress = std::function<bool (double)>;

    // The profile and the pictures of a skin's folder. False when something couldn't be read or written, or the work was
    // stopped: then there is no archive.
    static bool compress_internal (const juce::File& skinFolder, const juce::File& archive, const Progress& = {});

    // Into the folder of all skins. Files that are there already stay, and none lands outside. False when the archive is
    // missing, damaged or cut off, or the work was stopped; whole files that came before stay.
    static bool decompress_internal (const juce::File& archive, const juce::File& skinsFolder, const Progress& = {});
};
