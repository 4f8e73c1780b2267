// What records and data model ask of the catalog. Until its queries stand, the catalog has no rows.
#include <korvane3/data/KvDataModel.h>

// Both references keep what the caller put in, so a caller must set them to something meaningful
// before the call.
void KvProductData::getPreviewsInstallPath (juce::String&, PlayOption&) const {}

// The result is empty whatever is passed, so callers have to check before they take a first
// element. The same holds for the category and folder lists below.
std::vector<VolumeInfo> KvDataModel::getVolumeList (ProductTypes, bool, int) const                                                     { return {}; }
std::vector<categoryDataJuceStr> KvDataModel::getCategoryList (const juce::String&, const juce::String&) const                         { return {}; }
std::vector<categoryDataJuceStr> KvDataModel::getSubCategoryList (const juce::String&, const juce::String&, const juce::String&) const { return {}; }
std::vector<categoryDataJuceStr> KvDataModel::getSubSubCategoryList (const juce::String&, const juce::String&, const juce::String&, const juce::String&) const { return {}; }
std::vector<folderDataJuceStr> KvDataModel::getFolderList (const juce::String&, const juce::String&, const juce::String&) const        { return {}; }
// Gives the name back unchanged, an empty one too.
juce::String KvDataModel::patchWork (const juce::String& volumeName) const                                                             { return volumeName; }
