// Packs the media of a description into a package, as downloaded ones are: with their catalog, the settings of their items, and a list
// of what is unpacked when the package is installed. The media lie in the folders "Sources", "Previews" and "Thumbnails".
#pragma once

#include <toolkit/toolkit.h>

// `browser` is the catalog, and `description` may have further entries. The folder holds only the package afterwards.
void writePackage (const juce::XmlElement& browser, const juce::XmlElement& description, const juce::File& folder,
                   const juce::String& packageName);
