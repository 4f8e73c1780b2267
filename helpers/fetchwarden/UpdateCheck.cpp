#include <fetchwarden/UpdateCheck.h>
#include <fetchwarden/CatalogAnswers.h>
#include <fetchwarden/DownloadsFolder.h>
#include <kit/files/ForeignFileNames.h>
#include <kit/system/SystemInformation.h>
#include <kit/system/UpdateFiles.h>
#include <kit/web/WebLinks.h>
#include <markuporders/VersionOrder.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Signature.h>
#include <platform/desktop/System.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinList.h>

using desktop::Installation;
using juce::File;
using juce::String;

static const KvPathsManager& links()    { return *KvPathsManager::getInstance(); }

// The links aren't signed, so they choose no folder.
static File copyIn (const File& folder, const String& link)
{
    return folder.getChildFile (Utilities::asFileName (link.fromLastOccurrenceOf ("/", false, false)));
}

bool DMUpdatesSniffer::isConnected()
{
    const bool isOnline = Utilities::isConnectedToInternet();

    if (! isOnline)
        data.downloadStatus = DMUpdatesDataManager::kNotConnected;

    return isOnline;
}

bool DMUpdatesSniffer::hasServer (const String& link)
{
    if (link.isEmpty())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, DMUpdatesDataManager::ServerNotFound);
        data.downloadStatus = DMUpdatesDataManager::kDownloadFailed;
        data.userWasTold = true;
    }

    return link.isNotEmpty();
}

// A list is a script, and the download does whatever it says: one that isn't the maker's counts as not fetched.
bool DMUpdatesSniffer::fetchList (const String& address, const File& copy)
{
    if (runner.fetch (address, copy) && desktop::isAuthentic (copy))
        return true;

    juce::Logger::writeToLog ("No signed list at " + address);
    copy.deleteFile();
    return false;
}

void DMUpdatesSniffer::load (const File& list)
{
    runner.LoadXmlFile (list);
    runner.AddFilter (KbaseVersion, data.korvaneVersion);
    runner.AddFilter (KosType, "1");
}

bool DMUpdatesSniffer::CheckForUpdates()
{
    if (! isConnected())
        return false;

    data.korvaneVersion = DMDbData::ReadApplicationData();
    const auto location = links().KorvaneUpdatesURL, listName = links().SmartUpdatesURL;

    if (listName.isNotEmpty() && ! hasServer (location))
        return false;

    if (listName.isNotEmpty() && CheckForPatch (location))
        return true;

    const auto list = copyIn (UpdateFiles::downloads(), listName);

    if (listName.isEmpty() || ! fetchList (location + listName, list))
    {
        data.downloadStatus = DMUpdatesDataManager::kDownloadFailed;
        isConnected();
        return false;
    }

    load (list);

    for (int i = 0; i < runner.GetNumOfItems();)    // a software update adds the skins to the list
    {
        switch (judge (runner.items[(std::size_t) i]))
        {
            case stays:         ++i; break;
            case goes:          runner.DropItem (i); break;
            case endsCheck:     return false;
        }
    }

    return runner.GetNumOfItems() > 0;
}

static String getDiscId (const ItemData& product)
{
    String id;

    for (auto& pair : juce::StringArray::fromTokens (product.arg, "#", {}))
        if (pair.startsWith ("discId="))
            id = pair.fromFirstOccurrenceOf ("=", false, false);

    return id;
}

DMUpdatesSniffer::Verdict DMUpdatesSniffer::judge (ItemData item)
{
    if (item.itemType == softwareItem)
        return judgeSoftware (item);

    if (item.itemType == productItem)
    {
        if (! DMDbData::IsProductUpdateFound (getDiscId (item), item._subItems, item.iGroupId))
            return goes;

        data.productUpdatesFound = data.downloadProductUpdates = true;
    }

    if (item.itemType == skinItem)    // only with new software, and only those that the user has
    {
        const SkinList skins;
        auto* installed = data.downloadSoftwareUpdates ? skins.find (item.displayName) : nullptr;
        return installed == nullptr || installed->version.isEmpty() || installed->version.equalsIgnoreCase (item.version) ? goes : stays;
    }

    return stays;
}

DMUpdatesSniffer::Verdict DMUpdatesSniffer::judgeSoftware (const ItemData& item)
{
    if (! XmlCommands::IsUpdateFound (data.korvaneVersion, item.version))
        return goes;

    if (item.strUpdatesLink.isNotEmpty() || ! Installation::canBeReplaced())
    {
        announce (item);
        return item.strUpdatesLink.isNotEmpty() ? endsCheck : goes;
    }

    const bool isFirst = ! data.softwareUpdatesFound;
    data.softwareUpdatesFound = data.downloadSoftwareUpdates = true;
    data.korvaneVersion = item.version;

    if (const auto skins = UpdateFiles::downloads().getChildFile ("Skins.xml"); isFirst
         && fetchList (links().KorvaneSkinsURL.trimCharactersAtEnd ("/") + "/Skins.xml", skins))
        load (skins);

    return stays;
}

void DMUpdatesSniffer::announce (const ItemData& item)
{
    const auto site = installation::makerSite();
    TzDialog dialog (TzDialogNotification);
    dialog.body.addWebLink (site, item.strUpdatesLink.isNotEmpty() ? item.strUpdatesLink
                                                                   : "http://" + site + "/products/products.asp?pid=223");
    Utilities::showMessageIn (dialog, "A new version of the Korvane: " + item.version
                                        + " is now available. To download and install this version, visit the Korvane home page on our "
                                          "website @ ");
    data.userWasTold = true;
}

bool DMUpdatesSniffer::CheckForPatch (const String& location)
{
    XmlCommands record;
    const auto list = UpdateFiles::downloads().getChildFile ("version.xml");

    if (! Installation::canBeReplaced() || ! record.LoadXmlFile (Installation::patchRecord()) || links().PatchUpdatesXmlFileName.isEmpty()
         || ! fetchList (location + links().PatchUpdatesXmlFileName, list))
        return false;

    runner.LoadXmlFile (list);
    runner.AddFilter (KosType, "1");
    list.deleteFile();

    if (runner.items.empty())
        return false;

    const auto base = [] (const ItemData& item) { return std::pair (VersionOrder (item.baseVersion).number,
                                                                    VersionOrder (item.baseVersion).build); };
    const auto& installed = record.items.front();
    const auto& patch = runner.items.front();
    data.patchUpdatesFound = patch.itemType == patchItem && base (installed) >= base (patch)
                          && patch.version.getIntValue() > installed.version.getIntValue();

    if (! data.patchUpdatesFound)
        runner.DropItem (0);

    return data.patchUpdatesFound;
}

bool DMUpdatesSniffer::CheckForTrainings()
{
    if (! isConnected() || ! hasServer (links().TzTrainingURL))
        return false;

    data.korvaneVersion = DMDbData::ReadApplicationData();
    const auto list = copyIn (UpdateFiles::trainings(), links().TzTrainingXmlFileName);

    if (! fetchList (links().TzTrainingURL + links().TzTrainingXmlFileName, list))
    {
        data.downloadStatus = DMUpdatesDataManager::kDownloadFailed;
        return false;
    }

    load (list);
    list.deleteFile();
    std::erase_if (runner.items, [] (auto& item) { return item.itemType != trainingItem
                                                    || DMDbData::IsItemAvailableOnTzTraining (item.displayName, item.version); });
    return ! runner.items.empty();
}
