// What the catalog knows of single items: keywords and tracks. Whole lists of items come from
// <korvane3/catalog/Listings.h>. Any thread; what isn't found is empty or 0.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>
#include <kit/database/RowSet.h>
#include <kit/database/SqlStatement.h>

namespace KorvaneDB
{
    // Keywords, separated by commas: of one item, or of a volume's items by their content ids
    juce::String getKeywordsOnContentId (const juce::String& category, const juce::String& volume, const juce::String& version,
                                         const juce::String& contentId);

    // The tracks of a song by its catalog number; without one, of a downloaded song by its id.
    std::vector<TrackInfo> populateTrackInformation (int itemIdentifier, const juce::String& itemId);
    TrackInfo trackNamed (const juce::String& names, const juce::String& defaultName);    // marks are cut off and noted
    TrackInfo trackIn (const SqlRow&);                                                    // of a table of tracks

    // The layered document that an image was made from
    struct LayeredSource { juce::String itemId, folder, discId; };
    std::optional<LayeredSource> getPsdLayerInfo (const juce::String& itemId, const juce::String& category, const juce::String& volume);

    // Corrections of what a sound file says of itself
    int getRateFromErrorTable (const juce::String& contentId);
    int getTotalSamplesFromErrorTable (const juce::String& contentId);

    // Sliding transitions: the items of a downloaded volume by their ids, and the sounds that belong to them
    std::map<juce::String, int> GetCntsForSdwDownloadsVolume (const juce::String& previewDiscId);
    struct AttachedSounds { int itemIdentifier, first, second; };
    void UpdateDBWithSlidewispsNWXData (const std::vector<AttachedSounds>&);
}
