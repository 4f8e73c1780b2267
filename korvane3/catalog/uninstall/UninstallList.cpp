/*
 * Builds a small tree of categories and items from the catalog, and removes the ticked items in
 * two stages. The constructor reads the catalog once; rows are pointers to those same items, and
 * ticks are flags on them. A removal first takes an item out of the catalog, and its files follow
 * only if that worked. Where files are to go, a note is made before the catalog is touched, and
 * completePackageUninstalls() takes up notes left by an interrupted run, ending in the same
 * deleteFilesOf() as a normal one.
 */
#include <korvane3/catalog/uninstall/UninstallList.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/SmallJob.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileJobs.h>
#include <platform/FileMode.h>
#include <platform/FullDriveWatch.h>
#include <platform/SamePeople.h>
#include <platform/WhenMade.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Trash.h>

using juce::File;
using juce::String;
using Item = KvUninstallListModel::ItemInfo;

// Cuts at the last dot only, so "My.Set.tzproject" gives "My.Set"; a name without a dot comes back
// whole.
static String stemOf (const String& packageName)    { return packageName.upToLastOccurrenceOf (".", false, false); }

//---- The list

static std::vector<Item> readPackages (const juce::StringPairArray& folders, KvUninstallListModel::ItemType type)
{
    std::vector<Item> items;

    // An entry without an absolute path has no place on disk and is left out. Projects lose their
    // extension here because their bare name is also that of their folder; getPackageName() puts
    // ".tzproject" back.
    for (const auto& name : folders.getAllKeys())
        if (File::isAbsolutePath (folders[name]))
            items.push_back ({ .name = type == KvUninstallListModel::project ? stemOf (name) : name, .location = folders[name],
                               .itemType = type });

    return items;
}

static std::vector<Item> readPlugIns()
{
    std::vector<Item> items;

    // The whole record is kept, as both the package name and the later call of UnInstallPlugIn()
    // depend on it. The name with ".tzplugin" is what the list shows.
    for (const auto& plugIn : PlugInInfoDB::GetAllPlugInData())
        items.push_back ({ .name = plugIn.name + ".tzplugin", .location = plugIn.path, .version = plugIn.version,
                           .itemType = KvUninstallListModel::plugIn, .record = plugIn });

    return items;
}

KvUninstallListModel::KvUninstallListModel (ProductTypes m) : mode (m)
{
    if (mode == kPlugIns)
    {
        addCategory ("Plug-Ins", true, readPlugIns());
        return;
    }

    const auto projects = KorvaneDB::getTemplatePackages();

    if (mode == kTzDownloads)
    {
        const auto fonts = KorvaneDB::GetTzExclusiveItems (true);
        constexpr int contents = (int) TzDownloadType::freecontent | (int) TzDownloadType::tzexclusive;
        auto downloads = readPackages (KorvaneDB::GetTzItemsOnDownloadType (contents), download);
        // The keys of both lists are package names with their extension, so a project that is also
        // listed as a download is dropped here and appears once, under its own category.
        std::erase_if (downloads, [&] (auto& item) { return projects.containsKey (item.name); });

        for (auto& item : downloads)
            if (fonts.containsKey (item.name))
                item.contentType = "Tz Fonts";

        // Moves the fonts behind the other downloads and keeps the order within both groups: font
        // A, B, font C, D becomes B, D, font A, font C.
        std::stable_partition (downloads.begin(), downloads.end(), [&] (auto& item) { return ! fonts.containsKey (item.name); });
        addCategory ("Downloads", false, std::move (downloads));
    }

    addCategory ("Quickdeck", mode != kTzDownloads, readPackages (projects, project));
}

void KvUninstallListModel::addCategory (const String& name, bool isOpen, std::vector<Item> items)
{
    juce::int64 total = 0;

    // A project is measured as a folder, anything else as a single file. What no longer exists
    // stays in the list with 0 bytes and an empty size, so it can still be taken out of the
    // catalog.
    for (auto& item : items)
        if (const auto file = item.getFile(); file.exists())
        {
            item.bytes = item.itemType == project ? (juce::int64) Utilities::getFolderSize (file.getFullPathName(), true) : file.getSize();
            item.size = File::descriptionOfSizeInBytes (item.bytes);
            total += item.bytes;
        }

    categories.push_back ({ .name = name, .size = total > 0 ? File::descriptionOfSizeInBytes (total) : "---", .isCategory = true,
                            .expanded = isOpen,
                            .children = std::move (items) });
}

// The pointers lead into the categories' own vectors, so they hold as long as nothing is added to
// or removed from those. A plug-in category is created open, since without a row of its own nobody
// could open it.
std::vector<Item*> KvUninstallListModel::getRows()
{
    std::vector<Item*> rows;

    for (auto& category : categories)
    {
        if (mode != kPlugIns)
            rows.push_back (&category);

        if (category.expanded)
            for (auto& item : category.children)
                rows.push_back (&item);
    }

    return rows;
}

// Goes by the ticks alone: an item in a category that has been closed again still counts, and is
// removed with the rest.
std::vector<const Item*> KvUninstallListModel::getTicked() const
{
    std::vector<const Item*> ticked;

    for (const auto& category : categories)
        for (const auto& item : category.children)
            if (item.ticked)
                ticked.push_back (&item);

    return ticked;
}

void KvUninstallListModel::tick (const Item& chosen, bool isTicked)
{
    for (auto& category : categories)
        for (auto& item : category.children)
            if (item.name == chosen.name && item.location == chosen.location)
                item.ticked = isTicked;
}

//---- Removing

bool KvUninstallListModel::isAnyTickedInBatchList() const
{
    const auto& batchItems = KvDataModel::getInstance()->batchItems;

    // The source of batch items can be unset, and then nothing counts as in use. Items are matched
    // by package file name, whatever its case.
    if (batchItems != nullptr)
        for (const auto* inBatch : batchItems())
            for (const auto* item : getTicked())
                if (inBatch->productData != nullptr && inBatch->productData->qffFileName.equalsIgnoreCase (item->getPackageName()))
                    return true;

    return false;
}

using Uninstalled = std::vector<std::pair<const Item*, InstalledPackage>>;

// Another one may lie there by now, perhaps one that the user has bought since. In a folder that he shares it may be a colleague's.
static bool removePackage (const File& package, const InstalledPackage& installed)
{
    // True means that nothing remains to be done, not that a file went: a missing package, or one
    // kept because of these conditions, is not reported as left over.
    if (! package.existsAsFile() || ! desktop::FileMode (package).isOfUser() || isWatchFolderElsewhere (package.getParentDirectory()))
        return true;

    if (installed.isUntouched (package) && desktop::moveToTrash (package))    // nobody waits until gigabytes are read
        return true;

    const auto likeness = installed.compare (package);
    // A package that is merely similar counts as the installed one only if the catalog confirms
    // that it was offered.
    const bool isIt = likeness == InstalledPackage::same || (likeness == InstalledPackage::similar && KorvaneDB::wasOffered (package));
    // The order matters. Another package stays and counts as done; the rest goes to the trash,
    // from which it can be fetched back. Deleting for good is the last resort, for a recognised
    // package on a drive that isn't full. A similar one that was never offered therefore stays if
    // the trash refuses it, and the answer is false.
    return likeness == InstalledPackage::other || desktop::moveToTrash (package)
        || (isIt && ! desktop::FullDriveWatch::isFull (package.getParentDirectory()) && package.deleteFile());    // else it has no trash
}

// The catalog gives packages up first, and a crash in between leaves notes with which the next start goes on: the package, of what kind it
// is, the number of its drive, as a backup can have that one's name by then, and the same for the package: its mark, and whether it was
// untouched since the install. Then which folder of its name there was.
static constexpr auto kind = "uninstall of a package";
// Written to notes and compared with them at a later start: with another text here, existing notes
// would no longer count as untouched.
static constexpr auto untouched = "untouched";

// The readers go by position: 0 path, 1 type, 2 drive, 3 mark, 4 untouched or empty, 5 folder. The
// type is stored as its number, project being 1, so reordering ItemType would change the meaning
// of notes already written.
static juce::StringArray noteOf (const Item& item)
{
    const auto package = File (item.location).getChildFile (item.getPackageName());
    return { package.getFullPathName(), String (item.itemType), desktop::numberOfLibrarysDrive (package),
             desktop::MovedAway::markOf (package), InstalledPackage (package.getFileName()).isUntouched (package) ? untouched : "",
             desktop::Privacy::of (package.withFileExtension ({})).file };
}

// The user may have fetched it anew before this start, or another edition. Earlier versions noted no mark.
static bool isStillThere (const File& package, const juce::StringArray& note, juce::Time noted, const InstalledPackage& installed)
{
    // A note with three entries passes the test of the mark, and its missing fifth entry reads as
    // an empty string, so there the decision falls to isFollowedBy().
    return ! desktop::hasChangedSince (package, noted) && (note.size() < 4 || note[3] == desktop::MovedAway::markOf (package))
        && (note[4] == untouched || ! installed.isFollowedBy (package));
}

// False: something of it is left. Templates don't need their package, wherever the user keeps it.
static bool deleteFilesOf (const File& package, KvUninstallListModel::ItemType type, const InstalledPackage& installed, bool isThere = true)
{
    // Stops at the first failure: if a brought file can't be removed, the package isn't touched
    // either. For a project, or when isThere is false, the brought files alone decide the answer.
    return BroughtFiles (package).removeAll() && (type == KvUninstallListModel::project || ! isThere || removePackage (package, installed));
}

String completePackageUninstalls()
{
    juce::StringArray told;

    desktop::BegunJob::settle (kind, [&] (const juce::StringArray& note, juce::Time begun)
    {
        const File package (note[0]);
        const InstalledPackage installed (package.getFileName());

        // The note precedes the catalog's step, so the crash may have come before or after it.
        // Both removals are thus simply repeated, and their answers ignored.
        if (const auto plugIn = PlugInManager::findOwnerOf (installed.name))
            PlugInInfoDB::UnInstallPlugIn (*plugIn);

        KorvaneDB::UnInstallDownloadedContent (installed.name);
        // If the drive is absent or has another number, no file is touched, and the user reads
        // that some could not be deleted.
        const bool isDriveThere = ! Utilities::isOnMissingDrive (package.getParentDirectory()) && desktop::isOnDrive (package, note[2]);

        if (isDriveThere)
            BroughtFiles (package).leaveChangedSince (begun, note[5]);

        // isStillThere() is an argument, so it is evaluated before deleteFilesOf() begins to
        // remove anything.
        const bool isGone = isDriveThere && deleteFilesOf (package, (KvUninstallListModel::ItemType) note[1].getIntValue(), installed,
                                                           isStillThere (package, note, begun, installed));
        told.add ("The uninstall of " + stemOf (installed.name) + " was interrupted, and has been completed. "
                  + (isGone ? MadeForVolume::inTrash : "Some of its files could not be deleted."));
        return true;
    });

    return told.joinIntoString ("\n\n");
}

// Names the packages of which something is left. A large one takes a while, and the notes of those before it are gone by then.
static juce::StringArray deleteFiles (const Uninstalled& items, std::deque<desktop::BegunJob>& begun)
{
    juce::StringArray left;

    if (! items.empty())
        KvComnEventsThread::runModally ("Deleting files...", [&] (KvComnEventsThread& thread)
        {
            for (double done = 0; const auto& [item, installed] : items)
            {
                if (! deleteFilesOf (File (item->location).getChildFile (item->getPackageName()), item->itemType, installed))
                    left.add (item->itemType == KvUninstallListModel::plugIn ? stemOf (item->name) : item->name);

                // Both queues run in the same order, so the front note belongs to the item just
                // handled. It goes even if files were left, which the returned names report
                // instead.
                begun.pop_front();
                thread.setProgress (++done / (double) items.size());
            }

            return String();
        });

    return left;
}

// Before the catalog gives them up. What he doesn't call his own stays.
static void askAboutLinksOf (const Item& item)
{
    const File folder (item.location);
    const BroughtFiles brought (folder.getChildFile (item.getPackageName()));

    if (isWatchFolderUsers (folder))
        areLinksUsers ({ &brought });
}

juce::StringArray KvUninstallListModel::DeleteFromKorvane (bool fromComputerToo) const
{
    juce::StringArray failed;
    Uninstalled uninstalled;
    std::deque<desktop::BegunJob> begun;

    for (const auto* item : getTicked())
    {
        // The object itself isn't used: it is constructed for what its constructor does, and that
        // has to happen before the catalog's step below.
        if (item->itemType == project)    // those of earlier versions are known only while the catalog names them
            const BroughtFiles noted (File (item->location).getChildFile (item->getPackageName()));

        if (fromComputerToo)
        {
            askAboutLinksOf (*item);
            // Has to come before the catalog's step, so that a crash from here on finds a note.
            begun.emplace_back (kind, noteOf (*item));
        }

        if (const InstalledPackage installed (item->getPackageName()); KorvaneDB::UnInstallDownloadedContent (installed.name))
            uninstalled.emplace_back (item, installed);
        else
        {
            failed.add (item->name);

            // Drops the note just added, as the item keeps its files. This also keeps the notes in
            // step with the uninstalled items, on which deleteFiles() relies.
            if (fromComputerToo)
                begun.pop_back();
        }
    }

    if (fromComputerToo)
        failed.addArray (deleteFiles (uninstalled, begun));

    return failed;
}

juce::StringArray KvUninstallListModel::DeletePlugIns() const
{
    juce::StringArray failed;
    Uninstalled uninstalled;
    std::deque<desktop::BegunJob> begun;

    for (const auto* item : getTicked())
    {
        askAboutLinksOf (*item);
        begun.emplace_back (kind, noteOf (*item));

        if (const InstalledPackage installed (item->getPackageName()); PlugInInfoDB::UnInstallPlugIn (item->record))
            uninstalled.emplace_back (item, installed);
        else
        {
            failed.add (stemOf (item->name));
            begun.pop_back();
        }
    }

    failed.addArray (deleteFiles (uninstalled, begun));

    // Comes after the packages are gone, because deleteFile() removes a directory only when it is
    // empty. Only direct children of the plug-ins folder qualify, so a folder elsewhere stays even
    // when empty.
    for (const auto& [item, installed] : uninstalled)    // older versions didn't note the folder
        if (const File folder (item->location); folder.getParentDirectory() == PlugInManager::getPlugInsFolder())
            folder.deleteFile();            // unless it holds something else

    return failed;
}
