// The TrueType fonts that the user has: downloaded ones, then those of the installed font volumes.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

struct TrueTypeFont
{
    juce::String      itemId;             // of a download its name
    juce::String      name;
    juce::String      volumeName, version;
    juce::String      sourceFolder;
    juce::String      previewFile;
    juce::StringArray additionalFiles;    // among them the font itself
    bool              isDownloaded = false;
};

namespace KorvaneDB
{
    std::vector<TrueTypeFont> GetContentsForTTFItems();    // each id of a volume or package once, whatever its case

    // The one that a text was written with: an id is what a volume chose, and others may have a font of that id. If the user hasn't that
    // volume any more, one that he has.
    std::optional<TrueTypeFont> findTrueTypeFont (const juce::String& itemId, const juce::String& volume);
}
