/*
 * Runs the items that the check left as a script of downloads, and turns the outcome into the
 * job's status. download() first filters out what the user declined, then has work() done with or
 * without a window. work() gathers the files that the server lacked, and isAnyOfUse() decides
 * whether the rest is worth keeping.
 */
#include <fetchwarden/UpdateDownload.h>
#include <fetchwarden/SlowWork.h>
#include <kit/system/CatalogScripts.h>
#include <kit/system/SystemInformation.h>
#include <kit/system/UpdateFiles.h>
#include <platform/MadeFiles.h>

using juce::String;

DMDownloadUpdates::DMDownloadUpdates (DMUpdatesDataManager& job) : ScriptJob ("Download Updates", job.xmlCommands, true), data (job)
{
    window.setNumberOfProgressBars (2);
}

bool DMDownloadUpdates::download (bool withWindow)
{
    if (data.softwareUpdatesFound && ! data.downloadSoftwareUpdates)
        for (const int type : { softwareItem, skinItem })
            runner.AddFilter (KitemType, String (type));

    if (data.productUpdatesFound && ! data.downloadProductUpdates)
        runner.AddFilter (KitemType, String ((int) productItem));

    const bool isWhole = withWindow ? runInWindow() : SlowWork::run ([this] { return work(); });

    // work() may have noted that there is no connection, which must not be overwritten. Cancelling
    // is looked at last, so it wins over a failure.
    if (! isWhole && data.downloadStatus != DMUpdatesDataManager::kNotConnected)
        data.downloadStatus = DMUpdatesDataManager::kDownloadFailed;

    if (wasCancelled())
        data.downloadStatus = DMUpdatesDataManager::kCancelled;

    // Nothing here sets this status. It is the initial value, and survives when nothing went
    // wrong.
    return data.downloadStatus == DMUpdatesDataManager::kDownloadComplete;
}

// Catalog scripts also come by themselves, outside of an archive.
static juce::StringArray findCatalogScripts (const std::vector<ItemData>& items)
{
    juce::StringArray digests;

    for (auto& item : items)
    {
        if (item.is (FileOperations::Download) && item.name == CatalogScripts::fileName)
            digests.add (item.digest);

        digests.addArray (findCatalogScripts (item._subItems));
    }

    return digests;
}

bool DMDownloadUpdates::work()
{
    if (! Utilities::isConnectedToInternet())
    {
        data.downloadStatus = DMUpdatesDataManager::kNotConnected;
        return false;
    }

    data.xmlCommands.catalogScripts = findCatalogScripts (runner.items);
    data.missing.clear();

    {
        // A patch gets no list of failures, as it is of no use in part.
        const juce::ScopedValueSetter<std::vector<ItemData>*> othersGoOn (runner.failures, data.patchFound > 0 ? nullptr : &data.missing);

        if (! runner.RunXmlFile() || ! isAnyOfUse())
            return false;
    }

    CatalogScripts::expect (data.xmlCommands.catalogScripts);
    return true;
}

// A new version is of use when all of it has come, and its skins only with it.
bool DMDownloadUpdates::isAnyOfUse()
{
    const auto isOfProgram = [] (const ItemData& item) { return item.itemType == softwareItem || item.itemType == skinItem; };

    // With the software complete, a single item that came is enough: 2 missing of 5 will do, 5 of
    // 5 won't.
    if (std::ranges::none_of (data.missing, [] (auto& item) { return item.itemType == softwareItem; }))
        return data.missing.size() < runner.items.size();

    // Both the choice and the files have to go, or the installation would find a part of the new
    // version.
    data.downloadSoftwareUpdates = false;

    for (auto* folder : { "Software", "Skin" })
        desktop::removePrivateFolder (UpdateFiles::downloads().getChildFile (folder));

    // Say one software item, one skin and three products were wanted, and the software and two
    // products are missing: 2 < 3, so the third product is kept.
    return std::ranges::count_if (data.missing, std::not_fn (isOfProgram)) < std::ranges::count_if (runner.items, std::not_fn (isOfProgram));
}

void DMDownloadUpdates::showProgress()
{
    ScriptJob::showProgress();
    window.setProgress (runner.getItemProgress(), 1);
    window.setLeftMessage ("Downloading item(s) " + String (runner.GetCurrentDownloadItemNumber()) + " of "
                           + String (runner.GetNumOfItems()), 0);
    window.setLeftMessage ("Current item : " + runner.GetCurrentDownloadItemName(), 1);
}
