// The items of packages and the training videos, as the browser lists them. Types are masks of TzDownloadType; an empty text asks
// for any. A list is never null. Any thread.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <kit/database/SqlStatement.h>

inline constexpr const char *gAllSoftware = "All Software", *gAllProduct = "All Tz Products";
inline constexpr const char *gQFFNotFoundBtnToolTip = "Item not found. Click to locate",
    *gSourceInstalledToolTip = "Source Content installed";

namespace KorvaneDB
{
    inline constexpr int contentTypes = 1 | 2, plugInTypes = 4 | 8;

    // The contents that lie in no folder.
    std::unique_ptr<KvBatchItems> GetTzDownloadedContents (int types, const juce::String& type2 = {}, const juce::String& type3 = {});
    std::unique_ptr<KvBatchItems> GetTzDownloadFolderItems (const juce::String& packageFile, const juce::String& folderId);
    std::unique_ptr<KvBatchItems> getContentsOnSearch (const juce::String& words, int types);

    // A volume is a folder of its package that has the volume's id. Categories: the outermost first.
    std::unique_ptr<KvBatchItems> GetTzDContentsOnVolume (int types, const juce::String& type2, const juce::String& volume,
                                                          const juce::String& version,
                                                          const juce::StringArray& categories = {});

    std::unique_ptr<KvBatchItems> GetTzTrainingContents (const juce::String& software, const juce::String& product);
    juce::StringArray GetSoftwareListForTzTraining();    // both begin with the value for all
    juce::StringArray GetProductListForTzTraining();
}
