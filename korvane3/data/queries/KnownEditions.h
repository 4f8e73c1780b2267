// Faults of single published discs, and editions that the program can't use.
#pragma once

#include <kit/ProductTypes.h>

namespace KnownEditions
{
    // Several discs can bring a volume of this name. Without one the user's is meant.
    bool isUnsupported (ProductTypes, const juce::String& volume, const juce::String& version, const juce::String& previewDiscId = {});

    // Two editions say that they have this version: only the usable one has this file on its disc. Empty: there is one edition.
    juce::String getMark (ProductTypes, const juce::String& version);

    // One source of an early volume lies on another disc than its description says.
    int getDiscNumber (const juce::String& volume, ProductTypes, const juce::String& source, int described);

    // Folders and thumbnails of some early volumes are numbered.
    juce::String getNumberedName (const juce::String& volume);
}
