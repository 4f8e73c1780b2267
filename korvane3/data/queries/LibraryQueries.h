// Volumes and discs as the lines with a library browser ask for them, beside VolumeQueries.h and DiscQueries.h. Any thread; what
// isn't found is empty, 0 or false.
#pragma once

#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>

class KvProductData;

// The folder of a texture volume whose previews are made after the install.
struct StaticTextPrevDtls
{
    juce::String      previewFolderId;
    int               resX = 0, resY = 0;                  // of a preview
    juce::StringArray itemIds;
    juce::String      previewLocation, sourceFolder;       // set by the installer
};

namespace NewKorvaneDB
{
    using KorvaneDB::GetVolumeAttributes;

    // Volumes of a product
    juce::StringArray GetVolumeNames (const juce::String& category);                   // downloaded ones too, by the number in the name
    juce::StringPairArray GetInstalledVolumesOnProductType (ProductTypes, bool onlyPreviewsInstalled);    // versions by name

    // The name that the product in view has in the tree, when it shares its type with another line.
    juce::String GetNewProductName (ProductTypes);

    // One volume
    std::map<juce::String, int> GetFiltersOnVolume (const juce::String& volume, const juce::String& version);    // ids by name
    bool IsRelatedVolume (const KvProductData& item, const juce::String& relatedVolume);    // may be applied to the item
    std::optional<StaticTextPrevDtls> GetVolTextMapToCreatePrev (const juce::String& volume, const juce::String& version);

    // Discs
    inline juce::String GetVolNameFromDiscId (const juce::String& sourceDiscId)
    {
        return KorvaneDB::getVolumeOnSourceDiscID (sourceDiscId);
    }

    juce::String GetSourceDiscNumOnDiscId (const juce::String& sourceDiscId);
}
