// What the catalog knows of downloaded packages: an install writes it, the browser lists it. Any thread.
#pragma once

#include <korvane3/catalog/packages/TzDPreferenceParser.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <qffcodec/ContainerLayout.h>

namespace KorvaneDB
{
    // Takes the place of what the catalog had of the package. False: nothing was changed.
    bool InstallDownloadedContent (const std::vector<TzDownloadParserContent>&, const juce::File& package, TzDownloadType);
    bool UnInstallDownloadedContent (const juce::String& packageFile);
    bool IsDownloadedContentExistsInDB (const juce::String& packageFile);

    juce::StringArray getPackagesIn (const juce::File& folder);
    bool RelocateWatchFolder (const juce::File& oldFolder, const juce::File& newFolder);    // of all packages there

    // Items and folders that lie in no folder; `types` is a mask of TzDownloadType.
    std::unique_ptr<KvBatchItems> GetTzDownloadedContents (int types);
    std::unique_ptr<KvBatchItems> GetTzDownloadFolderItems (const juce::String& folderId);
    std::unique_ptr<KvBatchItems> getDownloadsOnSearch (const juce::String& words, int types);
}
