// The catalog's discs, and the categories into which a volume's items are sorted on them. Any thread; what isn't found is
// empty, 0 or false.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

namespace KorvaneDB
{
    // Master discs: collections of several volumes, each known by the disc of its previews.
    juce::String GetMasterLableName (const juce::String& previewDiscId);
    juce::String GetMasterDiscIdOnVolume (const juce::String& previewDiscId);
    struct MasterDisc { juce::String label; juce::StringArray previewDiscIds; };
    MasterDisc GetVolumePreviewIdsOnMasterDiscId (const juce::String& masterDiscId);
    juce::StringArray CheckIfItBelongsToOtherProducts (const juce::String& previewDiscId);    // products on its master disc

    // Adds the folders of a volume's preview discs as children.
    void GetPreviewDiscInfo (int volumeIdentifier, ProductDetail&);

    // One value that the categories of a volume share
    juce::String getPreviewDirectory (const juce::String& volume, const juce::String& version);
    juce::String getPreviewSuffixOnVolumeAndVersion (const juce::String& volume, const juce::String& version);
    juce::String getSourceFileTypeOnVolumeAndVersion (const juce::String& volume, const juce::String& version);    // without a dot
    struct PreviewSizes { int layered, merged; };
    PreviewSizes GetRequiredInstallSizeImg (const juce::String& volume, const juce::String& version);

    juce::StringArray GetCategoriesForVolume (const juce::String& sourceDiscId);
    juce::String getVolumeOnSourceDiscID (const juce::String& sourceDiscId);
    bool isContainSubSubCategory (const juce::String& volume, const juce::String& version,
                                  const juce::String& category, const juce::String& subCategory);

    // The names of a level below the chosen categories, and the folders of the sources. An empty category takes all.
    std::vector<categoryDataJuceStr> getCategories (const juce::String& volume, const juce::String& version,
                                                    const juce::String& category = {}, const juce::String& subCategory = {});
    std::vector<folderDataJuceStr> getFolderSet (const juce::String& volume, const juce::String& version, const juce::String& category);

    // Categories whose items are listed, in the order of the catalog. Empty ids don't count. With several names and versions each
    // volume takes part whose name is among the first and whose version among the second.
    std::vector<CategoryInformation> PopulateCategoryInformation (const juce::String& volume, const juce::String& version,
                                                                  const juce::String& category1, const juce::String& category2 = {},
                                                                  const juce::String& category3 = {});
    std::vector<CategoryInformation> PopulateCategoryInformation (const juce::StringArray& volumes, const juce::StringArray& versions,
                                                                  const juce::String& category1, const juce::String& category2 = {},
                                                                  const juce::String& category3 = {});
    std::optional<CategoryInformation> PopulateCategoryInformation (int contentIdentifier);                        // listed or not
    std::map<int, CategoryInformation> PopulateCategoryInformation (const std::vector<int>& contentIdentifiers);

    // The discs that hold the sources, as an install of this quality needs them, by number; and the size in megabytes.
    std::vector<CategoryInformation> GetSourceDiscInfoOnVolume (const juce::String& volume, const juce::String& version,
                                                                InstallationType, ProductTypes);
    double GetTotalSourceSize (InstallationType, const juce::String& volume, const juce::String& version, ProductTypes);
}
