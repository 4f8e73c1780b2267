/*
 * Narrows the maker's lists down to what this installation can use, and leaves the result in the
 * job's runner, with the findings and the status in the shared job data. A check asks for a patch
 * first and ends there if it finds one. Otherwise it fetches the list of updates, filters it by
 * the installed version and judges it item by item, while a software item that is taken adds the
 * skins to the same list. Trainings pass through the same steps of fetching and loading, with a
 * list of their own.
 */
#include <fetchwarden/UpdateCheck.h>
#include <fetchwarden/CatalogAnswers.h>
#include <fetchwarden/DownloadsFolder.h>
#include <fetchwarden/Patches.h>
#include <fetchwarden/SlowWork.h>
#include <kit/system/SystemInformation.h>
#include <kit/system/UpdateFiles.h>
#include <kit/web/WebLinks.h>
#include <linkpipe/Linkpipe.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/SignedList.h>
#include <platform/desktop/System.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinList.h>

using desktop::Installation;
using desktop::SignedList;
using juce::File;
using juce::String;

static const KvPathsManager& links()    { return *KvPathsManager::getInstance(); }

bool DMUpdatesSniffer::isConnected()
{
    const bool isOnline = SlowWork::run (Utilities::isConnectedToInternet);

    if (! isOnline)
        data.downloadStatus = DMUpdatesDataManager::kNotConnected;

    return isOnline;
}

// The user hears of it from whom he has asked. That may be the main program, which waits for the outcome.
bool DMUpdatesSniffer::hasServer (const String& link)
{
    if (link.isEmpty())
        data.downloadStatus = DMUpdatesDataManager::kDownloadFailed;

    return link.isNotEmpty();
}

// A list is a script, and the download does whatever it says: one that isn't the maker's counts as not fetched. One that vouches for no
// file can still tell that there is a new version.
bool DMUpdatesSniffer::fetchList (const String& address, const File& copy, const String& kind)
{
    const bool hasArrived = SlowWork::run ([&] { return runner.fetch (address, copy); });
    const auto list = hasArrived ? SignedList::read (copy, kind) : nullptr;
    const bool isMarked = list != nullptr && SignedList::isMarked (*list);

    // The lists of patches, skins and trainings leave this as it is, so it tells of the list of
    // updates alone.
    if (kind == SignedList::updates)
        canBeInstalled = isMarked;

    if (isMarked || (list != nullptr && kind == SignedList::updates))
        return true;

    juce::Logger::writeToLog ("No signed list of " + kind + " at " + address);
    copy.deleteFile();
    return false;
}

void DMUpdatesSniffer::load (const File& list)
{
    runner.LoadXmlFile (list);
    runner.AddFilter (KbaseVersion, data.korvaneVersion);
    runner.AddFilter (KosType, "1");

    // Without marks just the software items stay. judgeSoftware() announces the newer ones instead
    // of taking them, so nothing that such a list names is downloaded.
    if (! canBeInstalled)
        std::erase_if (runner.items, [] (auto& item) { return item.itemType != softwareItem; });
}

// The version of a patch is read as a whole number, and 0 stands for no patch. That is why
// patchFound > 0 serves as the test elsewhere.
static int numberOf (const std::vector<ItemData>& patch)    { return patch.empty() ? 0 : patch.front().version.getIntValue(); }

bool DMUpdatesSniffer::CheckForUpdates()
{
    if (! isConnected())
        return false;

    data.korvaneVersion = DMDbData::ReadApplicationData();
    const auto location = links().KorvaneUpdatesURL, listName = links().SmartUpdatesURL;

    // Without a list name this and the search for a patch are skipped, and the branch that reports
    // the failed download takes over.
    if (listName.isNotEmpty() && ! hasServer (location))
        return false;

    if (listName.isNotEmpty() && CheckForPatch (location))
        return true;

    const auto list = UpdateFiles::downloads().getChildFile ("updates.xml");

    if (listName.isEmpty() || ! fetchList (location + listName, list, SignedList::updates))
    {
        data.downloadStatus = DMUpdatesDataManager::kDownloadFailed;
        // Asked once more because the connection may have been lost during the fetch. Then
        // kNotConnected replaces kDownloadFailed, and the user hears of his connection instead of
        // the server.
        isConnected();
        return false;
    }

    load (list);

    // The count is read anew in each pass, as judging can make the list longer. The index stays
    // put when an item is dropped: of A, B and C without A, B is at 0 next.
    for (int i = 0; i < runner.GetNumOfItems();)    // a software update adds the skins to the list
    {
        switch (judge (runner.items[(std::size_t) i]))
        {
            case stays:         ++i; break;
            case goes:          runner.DropItem (i); break;
            case endsCheck:     return false;
        }
    }

    if (runner.items.empty())
    {
        // CheckForPatch() put this patch aside and left patchFound at 0. The number has to be set
        // again, or the download would not treat the item as a patch.
        runner.items = std::move (failedPatch);
        data.patchFound = numberOf (runner.items);
    }

    return runner.GetNumOfItems() > 0;
}

static String getDiscId (const ItemData& product)
{
    String id;

    // From "a=1#discId=42" this takes "42". Of several such pairs the last one counts, and without
    // one the result is empty.
    for (auto& pair : juce::StringArray::fromTokens (product.arg, "#", {}))
        if (pair.startsWith ("discId="))
            id = pair.fromFirstOccurrenceOf ("=", false, false);

    return id;
}

// The item is passed by value, as judgeSoftware() may load the skins into the vector that it comes
// from, which can move the elements.
DMUpdatesSniffer::Verdict DMUpdatesSniffer::judge (ItemData item)
{
    if (item.itemType == softwareItem)
        return judgeSoftware (item);

    if (item.itemType == productItem)
    {
        if (! DMDbData::IsProductUpdateFound (getDiscId (item), item._subItems, item.iGroupId))
            return goes;

        data.productUpdatesFound = data.downloadProductUpdates = true;
        return stays;
    }

    if (item.itemType == skinItem)    // only with new software, and only those that the user has
    {
        const SkinList skins;
        auto* installed = data.downloadSoftwareUpdates ? skins.find (item.displayName) : nullptr;
        // Any difference in the version counts as an update, whichever of the two is higher.
        return installed == nullptr || installed->version.isEmpty() || installed->version.equalsIgnoreCase (item.version) ? goes : stays;
    }

    return goes;    // patches and trainings have lists of their own
}

DMUpdatesSniffer::Verdict DMUpdatesSniffer::judgeSoftware (const ItemData& item)
{
    if (! XmlCommands::IsUpdateFound (data.korvaneVersion, item.version))
        return goes;

    // An item with a link of its own ends the whole check once it is announced. In the other two
    // cases it is just dropped, so the rest of the list still gets its turn.
    if (item.strUpdatesLink.isNotEmpty() || ! canBeInstalled || ! Installation::canBeReplaced())
    {
        announce (item);
        return item.strUpdatesLink.isNotEmpty() ? endsCheck : goes;
    }

    const bool isFirst = ! data.softwareUpdatesFound;
    data.softwareUpdatesFound = data.downloadSoftwareUpdates = true;
    // This must come before the skins are loaded, as load() filters by this version. Software
    // items further down the list are compared with it too.
    data.korvaneVersion = item.version;

    // The skins are loaded for the first software item alone, since another one would append them
    // again. If their list can't be fetched, the software is still taken.
    if (const auto skins = UpdateFiles::downloads().getChildFile ("Skins.xml"); isFirst
         && fetchList (links().KorvaneSkinsURL.trimCharactersAtEnd ("/") + "/Skins.xml", skins, SignedList::skins))
        load (skins);

    return stays;
}

void DMUpdatesSniffer::announce (const ItemData& item)
{
    const auto site = installation::makerSite();
    TzDialog dialog (TzDialogNotification);
    dialog.body.addWebLink (site, item.strUpdatesLink.isNotEmpty() ? item.strUpdatesLink
                                                                   : Linkpipe::addressOfHost (site) + "/products/products.asp?pid=223");
    Utilities::showMessageIn (dialog, "A new version of the Korvane: " + item.version
                                        + " is now available. To download and install this version, visit the Korvane home page on our "
                                          "website @ ");
    // Keeps download() from adding that there are no new updates.
    data.userWasTold = true;
}

bool DMUpdatesSniffer::CheckForPatch (const String& location)
{
    data.patchFound = 0;
    runner.UnloadXmlFile();
    const auto list = UpdateFiles::downloads().getChildFile ("version.xml");

    // The order saves a fetch: the list is asked for when the installation can be replaced and its
    // patch record can be read.
    if (! Installation::canBeReplaced() || ! XmlCommands().LoadXmlFile (Installation::patchRecord())
         || links().PatchUpdatesXmlFileName.isEmpty()
         || ! fetchList (location + links().PatchUpdatesXmlFileName, list, SignedList::patches))
        return false;

    runner.LoadXmlFile (list);
    runner.AddFilter (KosType, "1");
    list.deleteFile();
    Patches::keepNext (runner.items);

    // The swap empties the runner, so the number becomes 0 and the check goes on to the other
    // updates.
    if (! runner.items.empty() && Patches::hasFailedLately (runner.items.front().digest))
        failedPatch.swap (runner.items);

    data.patchFound = numberOf (runner.items);
    return data.patchFound > 0;
}

bool DMUpdatesSniffer::CheckForTrainings()
{
    if (! isConnected() || ! hasServer (links().TzTrainingURL))
        return false;

    data.korvaneVersion = DMDbData::ReadApplicationData();
    const auto list = UpdateFiles::trainings().getChildFile ("trainings.xml");

    if (! fetchList (links().TzTrainingURL + links().TzTrainingXmlFileName, list, SignedList::trainings))
    {
        data.downloadStatus = DMUpdatesDataManager::kDownloadFailed;
        return false;
    }

    // canBeInstalled still has its initial value here, so load() doesn't strip the trainings from
    // the list.
    load (list);
    list.deleteFile();
    std::erase_if (runner.items, [] (auto& item) { return item.itemType != trainingItem
                                                    || DMDbData::IsItemAvailableOnTzTraining (item.displayName, item.version); });
    return ! runner.items.empty();
}
