/*
 * Carries out the one job that a word asks for: to check, download, install, or fetch trainings or
 * thumbnails. A check fills the shared data, the dialog adds the user's choice, and the download
 * works from both. The marker is written among the downloads when they are complete, and from then
 * on it keeps a check or another download from starting over, unless it is for other
 * installations. Trainings skip the marker: they are unpacked and run at once, and their outcome
 * goes into a file.
 */
#include <fetchwarden/UpdateJobs.h>
#include <fetchwarden/FoundUpdatesDialog.h>
#include <fetchwarden/UpdateDownload.h>
#include <fetchwarden/UpdateCheck.h>
#include <fetchwarden/DownloadsFolder.h>
#include <fetchwarden/Patches.h>
#include <fetchwarden/SlowWork.h>
#include <kit/system/UpdateFiles.h>
#include <kit/web/WebLinks.h>
#include <markuporders/XMLLogger.h>
#include <platform/MadeFiles.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/SignedList.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/StandAside.h>

using desktop::SignedList;
using juce::File;
using juce::String;

static constexpr const char* SoftwareUpdatesFound = "New software updates found for Korvane 3.";
static constexpr const char* DownloadFailure      = "Korvane disconnected from the download server.";
static constexpr const char* NoInternet           = "Korvane 3 has failed to connect to the web. Please check your Internet connection.";

static void tell (const String& message)                    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

static bool write (const File& file, const String& text)
{
    return desktop::UnfinishedFile::write (file, text.toRawUTF8(), text.getNumBytesAsUTF8());
}

void DMMainApplication::carryOut (const String& word)
{
    XMLLogger::beginJob();

    if (word != "INSTALL")    // all that it needs is here
        SlowWork::run ([] { return KvPathsManager::getInstance()->waitForAllPaths(), true; });

    if (SlowWork::isInstallWanted())    // the user waits for the program
        return;

    if (word == "TPKDownload")
        ScanHotFixFolder();

    const bool isWritable = DownloadsFolder::make().hasWriteAccess();

    if (! isWritable && word != "TRAINING")    // whose outcome the main program waits for
        tell ("Updates Manager failed to delete the Downloads folder in Korvane 3 directory. Please change the permissions on the Korvane "
              "3 applications directory before the next launch.");

    // A training doesn't depend on the downloads folder being writable. One of three words is
    // written however it went, since the main program would otherwise wait for an answer that
    // doesn't come.
    if (word == "CHECK" && isWritable)          check();
    else if (word == "DOWNLOAD" && isWritable)  download();
    else if (word == "INSTALL" && isWritable)   InstallUpdates();
    else if (word == "TRAINING")                write (UpdateFiles::trainingOutcome(), fetchTrainings() ? UpdateFiles::trainingsFetched
                                                       : data.downloadStatus == DMUpdatesDataManager::kNotConnected
                                                           ? UpdateFiles::trainingsOffline : "failed");
}

//---- Product updates that the user has fetched. The catalog may never count one as in use, as a new edition of a volume that he has: then
// each start would tell of it.

static File getFetchedProducts()    { return desktop::Folders::settings().getChildFile ("FetchedProducts.txt"); }

static String readFetchedLately()
{
    const auto age = juce::Time::getCurrentTime() - getFetchedProducts().getLastModificationTime();
    // An older note reads as empty, so after a week the same products are told of again. A file
    // date less than a week ahead still counts.
    return std::abs (age.inWeeks()) < 1 ? getFetchedProducts().loadFileAsString() : String();
}

static bool isNew (const ItemData& update)
{
    if (Patches::hasFailedLately (update.digest))    // the user was told why, and would fetch it for nothing
        return false;

    // Software counts as new each time. Just products are looked up among those fetched, and one
    // without a digest can't be recognised, so it counts as new too.
    return update.itemType != productItem || update.digest.isEmpty() || ! readFetchedLately().contains (update.digest);
}

static void noteFetchedProducts (const DMUpdatesDataManager& data)
{
    // Starts from what is still valid, so digests older than a week disappear with the next write,
    // while the younger ones get another week.
    auto digests = readFetchedLately();

    // A product that the server couldn't send is left out, so that the next check tells of it
    // again.
    for (auto& item : data.xmlCommands.items)
        if (item.itemType == productItem && std::ranges::find (data.missing, item.digest, &ItemData::digest) == data.missing.end())
            digests << item.digest << "\n";

    if (digests.isNotEmpty())
        write (getFetchedProducts(), digests);
}

//---- The jobs

void DMMainApplication::check()
{
    if (UpdateFiles::marker().exists())    // the user has chosen already
        return;

    const StandAside atEachStart;
    const juce::ScopedValueSetter<bool> unasked (SlowWork::isUnasked, true);

    UpdateFiles::clearDownloads();

    // One new item is enough to speak up, even if the user has fetched all the others before.
    if (! DMUpdatesSniffer (data).CheckForUpdates() || std::ranges::none_of (data.xmlCommands.items, isNew))
        return;

    const bool hasSoftware = data.softwareUpdatesFound;
    // This job just tells the user, so the lists that the check fetched aren't kept.
    UpdateFiles::clearDownloads();
    // A patch sets neither of the two flags, and so it is told of as software.
    const String found = ! data.productUpdatesFound ? SoftwareUpdatesFound
                       : hasSoftware ? "New software and product updates found for Korvane 3." : "New product updates found for Korvane 3.";
    Utilities::tellSuccess (found + " Select \"Korvane 3 Updates...\" from the \"Help\" menu to download the updates.");
}

void DMMainApplication::download()
{
    // Downloads that are meant for other installations don't count as done for this one.
    if (UpdateFiles::marker().exists() && ! UpdateFiles::isMarkerForOthers())
        return tell ("Updates are already downloaded.");

    UpdateFiles::clearDownloads();

    // False can mean a failure, a version that was announced with a link, or nothing new. The
    // branches tell these apart by userWasTold and the download status.
    if (DMUpdatesSniffer (data).CheckForUpdates())
    {
        areWanted() ? DownloadUpdates() : UpdateFiles::clearDownloads();
    }
    else if (! data.userWasTold && ! SlowWork::isInstallWanted())
    {
        if (data.downloadStatus == DMUpdatesDataManager::kNotConnected)
            tell (NoInternet);
        else if (data.downloadStatus == DMUpdatesDataManager::kDownloadFailed)
            tell (DMUpdatesDataManager::ServerNotFound);
        else
            Utilities::tellSuccess ("No new updates found for Korvane 3. Your Korvane is currently up-to-date.");
    }
}

bool DMMainApplication::areWanted()
{
    // A patch comes alone, so there are no kinds to choose from and a plain question will do.
    if (data.patchFound > 0)
        return Utilities::showErrorMessageDialog (TzDialogNotification, SoftwareUpdatesFound, Utilities::kButtonsOKCancel) == 1;

    // The choice is read from the data after the dialog was shown. With both kinds switched off
    // there is nothing to download.
    return (data.softwareUpdatesFound || data.productUpdatesFound) && DMDialogWindow::CreateDMComponent (data)
            && (data.downloadSoftwareUpdates || data.downloadProductUpdates);
}

static String tellMissing (const std::vector<ItemData>& updates)
{
    constexpr int mostNamed = 3;
    juce::StringArray names;

    for (auto& item : updates)
        names.add (item.displayName.isNotEmpty() ? item.displayName : item.name);

    // Of five names three are listed, followed by "and 2 more". With two names this is -1, and
    // removing from index 3 onwards changes nothing.
    const int more = names.size() - mostNamed;
    names.removeRange (mostNamed, names.size());
    return names.isEmpty() ? String() : "\n\nThe server could not send " + names.joinIntoString (", ")
                                            + (more > 0 ? " and " + String (more) + " more." : ".");
}

void DMMainApplication::DownloadUpdates()
{
    // The order of the two variables matters: download() takes back downloadSoftwareUpdates when
    // the new version came incomplete, and bringsSoftware must see that. Otherwise the marker
    // would promise a version that was deleted.
    const bool isHere = DMDownloadUpdates (data).download (true), bringsSoftware = data.softwareUpdatesFound && data.downloadSoftwareUpdates;
    const auto patchedVersion = data.patchFound > 0 ? data.xmlCommands.items.front().baseVersion : String();

    // Looked at after the download, as the installation may have changed while it ran.
    if (isHere && data.patchFound > 0 && Patches::isOutdated ({ patchedVersion, data.patchFound }))
    {
        Patches::noteRefused();
        return download();    // there may be a new version
    }

    // Patch 7 for version 3.4 gives patch="7" for="3.4". For software korvaneVersion already holds
    // the new version, as the check replaced the installed one. Products alone leave the text
    // empty, and then the existence of the marker is the whole message.
    auto mark = data.patchFound > 0 ? "patch=\"" + String (data.patchFound) + "\" for=\"" + patchedVersion + "\"\n"
              : bringsSoftware      ? "version=\"" + data.korvaneVersion + "\"\n" : String();

    if (mark.isNotEmpty())    // products are for all of the user's installations
        mark << "installation=" << desktop::Folders::installation().getFullPathName().quoted() << "\n";

    // The marker comes after the files, so a download that broke off can't pass for a complete
    // one. If it can't be written, the downloads are cleared as after a failure.
    if (isHere && write (DownloadsFolder::make().getChildFile (UpdateFiles::marker().getFileName()), mark))
    {
        noteFetchedProducts (data);
        return Utilities::tellSuccess ("The new updates have been successfully downloaded.  "
                                       "Korvane will be automatically updated on the next launch." + tellMissing (data.missing));
    }

    // Being offline or cancelled says nothing about the patch, so neither is noted against it.
    // After a real failure the check puts other updates first for a while.
    if (data.patchFound > 0 && data.downloadStatus == DMUpdatesDataManager::kDownloadFailed)
    {
        juce::StringArray digests;

        for (auto& item : data.xmlCommands.items)
            digests.add (item.digest);

        Patches::noteFailure (digests);
    }

    // Clearing comes before the question of room, so that the remains of this attempt don't count
    // as used space.
    UpdateFiles::clearDownloads();

    const auto place = UpdateFiles::downloads();

    if (data.downloadStatus == DMUpdatesDataManager::kNotConnected)
        tell (NoInternet);
    else if (data.downloadStatus != DMUpdatesDataManager::kCancelled)
        tell (DownloadFailure + (UpdateFiles::haveRoom ({ place, place }) ? String() : String ("\n\n") + UpdateFiles::noRoom));
}

// True also when there is nothing new.
bool DMMainApplication::fetchTrainings()
{
    const auto folder = UpdateFiles::trainings();

    // The folder must start out empty, as whatever archives and scripts are found in it later are
    // unpacked and run.
    if (! desktop::removePrivateFolder (folder) || ! folder.createDirectory())
        return false;

    // The status is what tells an empty result from a failed fetch.
    if (! DMUpdatesSniffer (data).CheckForTrainings())
        return data.downloadStatus == DMUpdatesDataManager::kDownloadComplete;

    // download() is content with a part of the items, so the missing ones are asked about as well.
    // That comes last, so what did arrive is still unpacked and run.
    return DMDownloadUpdates (data).download (false) && UnzipAndMoveFiles (folder) && data.missing.empty();
}

static bool runAlone (XmlCommands& runner, const File& script)
{
    // Without this the items of the script before would run again with this one.
    runner.UnloadXmlFile();
    runner.isPatient = false;    // meanwhile this program hears nothing, and the main one may be waiting for its next install
    return runner.LoadXmlFile (script) && runner.RunXmlFile();
}

// One that fails keeps none of the others out.
bool DMMainApplication::UnzipAndMoveFiles (const File& folder)
{
    const auto forged = DownloadsFolder::findNotAuthentic (folder);
    bool isWhole = forged.isEmpty();

    // Such a file already makes the outcome a failure, but the others are still used. If it can't
    // be deleted, all ends here, since the next loop would unpack it.
    for (auto& file : forged)
        if (! file.deleteFile())
            return false;

    for (auto& archive : DownloadsFolder::sortedChildren (folder, File::findFiles, "*.zip"))
    {
        // The archive is unpacked before isWhole is looked at, so an earlier failure doesn't skip
        // it.
        isWhole = FileManager::UnzipFile (archive, folder) && isWhole;
        archive.deleteFile();
    }

    // The search goes into subfolders and waits until all archives are unpacked, as these bring
    // the scripts.
    for (auto& script : DownloadsFolder::sortedChildren (folder, File::findFiles, "Run.xml", true))
        isWhole = runAlone (data.xmlCommands, script) && isWhole;

    return isWhole;
}

static std::unique_ptr<juce::XmlElement> fetchListOfThumbnails (XmlCommands& runner)
{
    const auto& links = *KvPathsManager::getInstance();
    // The file is deleted when the function returns. By then its content has been read into the
    // element that is handed back.
    const juce::TemporaryFile copy;
    return SlowWork::run ([&] { return runner.fetch (links.KorvaneUpdatesURL + links.TpkXmlFileName, copy.getFile()); })
               ? SignedList::read (copy.getFile(), SignedList::thumbnails) : nullptr;
}

// A request isn't signed, so it may only fetch packs that the maker's list vouches for. One that the server lacks keeps none of the others
// out, but when it has fallen silent they don't wait for it in turn.
static bool fetchPacks (XmlCommands& runner, const File& request, const juce::XmlElement& list)
{
    runner.UnloadXmlFile();
    const bool isRead = runner.LoadXmlFile (request);

    for (auto& item : runner.items)
    {
        // Just the name and the folder are taken over from the request. Other values that it
        // holds, such as an address or an operation, are dropped when this replaces the item.
        ItemData wanted { .name = item.name, .url = "2", .destLocation = "3", .operation = (int) FileOperations::Download,
                          .fromFolder = item.fromFolder, .toFolder = item.fromFolder };

        // Folder and name must both match, as packs in different folders may share a name. Size
        // and digest come from the list, and a pack that isn't on it gets neither.
        for (auto* pack : list.getChildWithTagNameIterator (SignedList::packTag))
            if (pack->getStringAttribute ("folder") == item.fromFolder && pack->getStringAttribute ("name") == item.name)
            {
                wanted.size = pack->getStringAttribute (SignedList::sizeMark).getLargeIntValue();
                wanted.digest = pack->getStringAttribute (SignedList::digestMark);
            }

        item = wanted;
    }

    std::vector<ItemData> missing;
    const juce::ScopedValueSetter<std::vector<ItemData>*> othersGoOn (runner.failures, &missing);
    // The run comes first, so a request that was read in part still gets its packs. It counts as
    // done when it was read and no pack is missing.
    return SlowWork::run ([&] { return runner.RunXmlFile(); }) && isRead && missing.empty();
}

// A request that failed stays for the next time.
void DMMainApplication::ScanHotFixFolder()
{
    const auto folder = UpdateFiles::hotFixFolder();
    const auto findScripts = [&] { return DownloadsFolder::sortedChildren (folder, File::findFiles, "Run.xml", true); };
    // Failed requests are taken out of each new search, or the loop would find them for ever. One
    // that succeeded is deleted with its folder, or by itself if it lies directly in the searched
    // one. If that can't be done it counts as failed, for the same reason.
    juce::Array<File> failed;

    if (! folder.isDirectory())
        return;

    // One list serves all requests. Without it each of them fails and stays where it is.
    const auto list = fetchListOfThumbnails (data.xmlCommands);

    // The main program may add requests meanwhile.
    for (auto scripts = findScripts(); ! scripts.isEmpty(); scripts = findScripts(), scripts.removeValuesIn (failed))
        for (auto& script : scripts)
            if (list == nullptr || ! fetchPacks (data.xmlCommands, script, *list)
                 || ! desktop::removePrivateFolder (script.getParentDirectory() == folder ? script : script.getParentDirectory()))
                failed.add (script);

    if (failed.isEmpty())
        desktop::removePrivateFolder (folder);

    if (failed.isEmpty())
        Utilities::tellSuccess ("Korvane thumbnails downloaded and restored successfully.");
    else if (! SlowWork::isInstallWanted())
        tell (DownloadFailure);
}
