#include <korvane3/catalog/uninstall/UninstallList.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/manager/FolderDeletion.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileJobs.h>
#include <kit/files/RealFolders.h>

using juce::File;
using juce::String;
using Item = KvUninstallListModel::ItemInfo;

static String stemOf (const String& packageName)    { return packageName.upToLastOccurrenceOf (".", false, false); }

//---- The list

static std::vector<Item> readPackages (const juce::StringPairArray& folders, KvUninstallListModel::ItemType type)
{
    std::vector<Item> items;

    for (const auto& name : folders.getAllKeys())
        if (File::isAbsolutePath (folders[name]))
            items.push_back ({ .name = type == KvUninstallListModel::project ? stemOf (name) : name, .location = folders[name],
                               .itemType = type });

    return items;
}

static std::vector<Item> readPlugIns()
{
    std::vector<Item> items;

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

    juce::StringPairArray projects;

    for (const auto line : ProductNames::all())
        if (kindOf (line) == ItemKind::project)
            projects.addArray (KorvaneDB::GetDownloadItemsOnProdCat (ProductNames::getProductNameOnProductType (line)));

    if (mode == kTzDownloads)
    {
        const auto fonts = KorvaneDB::GetTzExclusiveItems (true);
        auto downloads = readPackages (
            KorvaneDB::GetTzItemsOnDownloadType ((int)TzDownloadType::freecontent | (int)TzDownloadType::tzexclusive), download);
        std::erase_if (downloads,
                       [&] (auto& item) { return projects.containsKey (item.name) || item.name.endsWithIgnoreCase (".tzproject"); });

        for (auto& item : downloads)
            if (fonts.containsKey (item.name))
                item.contentType = "Tz Fonts";

        std::stable_partition (downloads.begin(), downloads.end(), [&] (auto& item) { return ! fonts.containsKey (item.name); });
        addCategory ("Downloads", false, std::move (downloads));
    }

    addCategory ("Quickdeck", mode != kTzDownloads, readPackages (projects, project));
}

void KvUninstallListModel::addCategory (const String& name, bool isOpen, std::vector<Item> items)
{
    juce::int64 total = 0;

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

    if (batchItems != nullptr)
        for (const auto* inBatch : batchItems())
            for (const auto* item : getTicked())
                if (inBatch->productData != nullptr && inBatch->productData->qffFileName.equalsIgnoreCase (item->getPackageName()))
                    return true;

    return false;
}

// A package may be called like anything that the catalog folder holds.
static bool belongsToCatalog (const String& name)
{
    return KorvaneDB::isPreviewDiscExists (name) || name.equalsIgnoreCase ("Noisewell")
            || KorvaneDB::exists ("SELECT 1 FROM Korvane_Cache_Table WHERE folderName = ? COLLATE NOCASE", name);
}

// The folders that are the package's alone. The one beside a download may hold the user's own files: there only what was unpacked goes.
static std::vector<File> foldersOf (const Item& item)
{
    const auto name = stemOf (item.getPackageName());
    std::vector<File> folders;

    if (! isDiscId (name))
        return folders;

    if (item.itemType == KvUninstallListModel::project)
    {
        if (! KorvaneDB::exists ("SELECT 1 FROM Korvane_Cache_Table WHERE folderName = ? COLLATE NOCASE", name))
            folders.push_back (item.getFile());

        return folders;
    }

    if (! belongsToCatalog (name))
        folders.push_back (File (Utilities::getDefaultKorvane3CatalogPath() + "/" + name));

    if (! KorvaneDB::exists ("SELECT 1 FROM All_Products_Table WHERE volumeName = ? AND productInfo IN (1, 3)", name))
        folders.push_back (presetFolderOf (name));

    return folders;
}

// Answers those of which something is left.
static juce::StringArray deleteFolders (std::vector<File> folders)
{
    std::erase_if (folders, [] (const File& folder) { return ! folder.isDirectory() || folder.isSymbolicLink(); });

    if (folders.empty())
        return {};

    DeleteDirectoryThread remover (folders);
    TzThreadWithProgressWindow window;
    window.setThread (&remover);
    remover.setProgressBarHandler (&window);
    window.runThread();
    juce::StringArray left;

    for (const auto& folder : folders)
        if (folder.exists())
            left.add (folder.getFullPathName());

    return left;
}

static bool deletePackageFile (const Item& item)
{
    return ! isDiscId (item.name) || ! item.getFile().existsAsFile() || item.getFile().deleteFile();
}

juce::StringArray KvUninstallListModel::DeleteFromKorvane (bool fromComputerToo) const
{
    juce::StringArray failed;
    std::vector<File> folders;

    for (const auto* item : getTicked())
    {
        if (! KorvaneDB::UnInstallDownloadedContent (item->getPackageName()))
            failed.add (item->name);
        else if (fromComputerToo)
        {
            if (item->itemType == download)
                PackageFiles::removeBeside (item->getFile());

            if (item->itemType == project && ! PackageFiles::removeAll (File (item->location).getChildFile (item->getPackageName())))
                failed.add (item->name);

            if (item->itemType == download && ! deletePackageFile (*item))
                failed.add (item->name);

            for (const auto& folder : foldersOf (*item))
                folders.push_back (folder);
        }
    }

    failed.addArray (deleteFolders (folders));
    return failed;
}

juce::StringArray KvUninstallListModel::DeletePlugIns() const
{
    juce::StringArray failed;

    for (const auto* item : getTicked())
    {
        std::vector<File> folders { File (item->location) };

        // Elsewhere the folder is the user's, and only the package is ours.
        std::erase_if (folders, [] (const File& folder) { return ! Utilities::liesWithin (folder, PlugInManager::getPlugInsFolder()); });

        if (! PlugInInfoDB::UnInstallPlugIn (item->record) || ! PackageFiles::removeAll (item->getFile()) || ! deletePackageFile (*item)
             || ! deleteFolders (folders).isEmpty())
            failed.add (stemOf (item->name));
    }

    return failed;
}
