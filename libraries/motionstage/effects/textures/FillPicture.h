// Reads the pictures that patterns and textures are made of: plain files, and entries of the content packages that they come in.
#pragma once

#include <qffcodec/QFFileReader.h>
#include <rasterdeck/Canvas.h>

struct FillPicture
{
    // False, with `out` unchanged, when there is no such picture.
    static bool readFile (const juce::File&, Canvas& out);

    // The first of the names that the package has.
    static bool readEntry (const juce::File& package, const juce::StringArray& names, QFFContentType, Canvas& out);
};
