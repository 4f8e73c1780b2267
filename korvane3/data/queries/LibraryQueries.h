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
    int GetNumberOfVolumesOnProductName (const juce::String& category);                // in use
    juce::StringArray GetVolumeNames (const juce::String& category);                   // downloaded ones too, by the number in the name
    juce::StringPairArray GetInstalledVolumesOnProductType (ProductTypes, bool onlyPreviewsInstalled);    // versions by name

    // The name that the product in view has in the tree, when it shares its type with another line.
    juce::String GetNewProductName (ProductTypes);

    // The volumes of a product, or those of a name, that no download has replaced.
    std::vector<int> GetInsVolDtls (const juce::String& name, bool byProduct);

    // One volume
    std::map<juce::String, int> GetFiltersOnVolume (const juce::String& volume, const juce::String& version);    // ids by name
    bool IsRelatedVolume (const KvProductData& item, const juce::String& relatedVolume);    // may be applied to the item
    std::optional<StaticTextPrevDtls> GetVolTextMapToCreatePrev (const juce::String& volume, const juce::String& version);
    inline juce::String GetProdDispNameforQDKColls (const juce::String& volume, const juce::String& version)    { return KorvaneDB::getKTLVolumeType (volume, version); }

    // Discs
    inline juce::String GetVolNameFromDiscId (const juce::String& sourceDiscId)    { return KorvaneDB::getVolumeOnSourceDiscID (sourceDiscId); }
    juce::String GetSourceDiscNumOnDiscId (const juce::String& sourceDiscId);
    juce::StringArray GetPrevieDiscIdsOnProductName (const juce::String& category, const juce::StringArray& amongThese = {});    // none: all

    // Which of these preview discs each master disc has, by its label. Without a known product, or with the mask 0, of any.
    using PreviewDiscsByLabel = std::map<juce::String, juce::StringArray>;
    PreviewDiscsByLabel GetMasterDiscInfo (const juce::StringArray& previewDiscIds, const juce::String& category);
    PreviewDiscsByLabel GetMasterDiscInfo (const juce::StringArray& previewDiscIds, int allOfTheseGroups);

    // The keys are ids of master discs. Those with an installed volume get their label.
    void GetMasterNameForInstalledCollections (juce::StringPairArray& labels);
}
