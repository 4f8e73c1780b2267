// What a package of a font preset or a layout holds besides its document: pictures to choose it by, and what it says of itself.
#pragma once

#include <qffcodec/PackageWriter.h>

class CgTextEditor;

struct FontPackage
{
    juce::String volumeName, volumeVersion, name, designedBy, description, keywords, typeface;
    juce::Image standard, poster, flat;     // one that is invalid is left out; the last shows an installed font without effects

    void fill (PackageWriter&, const juce::String& fileName, bool isLayout) const;
    void addPictures (PackageWriter&, bool isLayout) const;    // a part of that

    // On one line in the middle, as large as they fit.
    static void layOutSample (CgTextEditor&, const juce::String& words, int width, int height);
};
