// The rows that a line has in the tree, and those below them.
#include <korvane3/browser/tree/TreeSection.h>
#include <korvane3/browser/tree/VolumeRow.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <platform/WorkTime.h>
#include <platform/desktop/Answers.h>

using juce::String;

static KvDataModel& model()    { return *KvDataModel::getInstance(); }

// Empty: there is none, or nothing is in it.
static String findInstalledSources (const VolumeInfo& volume, const char* file)
{
    // For a downloaded volume the file itself is not searched for: the folder of the package is
    // the answer. If that is gone, the empty result makes addRows() mark the package as missing.
    if (file != nullptr && volume.isDownloaded)    // its package holds them
    {
        const bool isThere = juce::File::isAbsolutePath (volume.catalogFolder) && desktop::isThere (juce::File (volume.catalogFolder));
        return isThere ? volume.catalogFolder : String();
    }

    String folder;
    // Starts as a value that means not installed, so if the query leaves it alone the function
    // ends with an empty result.
    auto option = kPreviewsOnWeb;
    MyProductsDB::getPreviewLocation (volume.volumeName, volume.version, folder, option);

    // The path is tested before a juce::File is made of it, because that class expects an absolute
    // one.
    if (option != kPreviewsInstalled || ! juce::File::isAbsolutePath (folder) || ! desktop::answers (juce::File (folder)))
        return {};

    if (file != nullptr)
    {
        // Looks through all levels of folders, but the first hit ends it. Links are not followed,
        // so a link back to a folder above can't make it run in circles.
        for (const auto& found : juce::RangedDirectoryIterator (folder, true, file, juce::File::findFiles, juce::File::FollowSymlinks::no))
            return found.getFile().getFullPathName();    // a volume can have very many others

        return {};
    }

    const auto sources = juce::File (folder).getChildFile ("Source");
    // A missing folder has no child files either, so it gives the same empty result as an empty
    // one.
    return sources.getNumberOfChildFiles (juce::File::findFilesAndDirectories) > 0 ? sources.getFullPathName() : String();
}

// What the tree remembers of the rows below one. A stranger's volume can have 100,000.
namespace
{
    // An index by name over the remembered nodes, so that a loop over many rows need not search
    // the whole list for each. It owns nothing: the nodes belong to parent->subItemTabs, and must
    // not be removed from there while the index is in use.
    class NodesBelow
    {
    public:
        explicit NodesBelow (ProductTabInfo* p) : parent (p)
        {
            // Without a parent the index is empty and find() gives null. add() does need a parent.
            // If a name occurs twice, the first node is the one that is found.
            if (parent != nullptr)
                for (auto& node : parent->subItemTabs)
                    nodes.try_emplace (node->productName, node.get());
        }

        ProductTabInfo* find (const String& name) const    // null: there is none
        {
            const auto found = nodes.find (name);
            return found != nodes.end() ? found->second : nullptr;
        }

        ProductTabInfo& add (size_t position, const String& name, const String& displayName)
        {
            auto node = std::make_unique<ProductTabInfo> (parent);
            node->productType = parent->productType;
            node->productName = name;
            node->displayName = displayName;
            nodes[name] = node.get();
            auto& rows = parent->subItemTabs;
            // A position past the end is cut to the end: 5 in a list of 3 appends. Inserting moves
            // the pointers in the vector but not the nodes, so those in the index stay valid.
            return **rows.insert (rows.begin() + (std::ptrdiff_t) std::min (position, rows.size()), std::move (node));
        }

        // A known node keeps its place, its display name and its state; position and displayName
        // count only for a new one.
        ProductTabInfo& findOrAdd (size_t position, const String& name, const String& displayName)
        {
            auto* known = find (name);
            return known != nullptr ? *known : add (position, name, displayName);
        }

    private:
        ProductTabInfo* const parent;
        std::map<String, ProductTabInfo*> nodes;
    };
}

// The user wants to see what was just installed, or has come at the end while the tree was there.
static void rememberVolumes (ProductTabInfo& line, const std::vector<VolumeInfo>& volumes, const String& installed)
{
    // Must be read before the loop, which fills the list.
    const bool isFirstTime = line.subItemTabs.empty();
    NodesBelow nodes (&line);

    for (size_t i = 0; i < volumes.size(); ++i)
        if (nodes.find (volumes[i].volumeName) == nullptr)
        {
            // Must be read before add() makes the list longer. With 3 nodes known, a new volume at
            // index 3 is at the end and gets opened, while a new one at index 1 is only
            // remembered. On the first time volumes keep landing at the end, which is why the
            // installed name decides then.
            const bool isAtEnd = i >= line.subItemTabs.size();
            auto& node = nodes.add (i, volumes[i].volumeName, volumes[i].volumeDisplayName);
            node.productGroupId = volumes[i].productGroupId;

            if (isFirstTime ? volumes[i].volumeName == installed : isAtEnd)
            {
                // Only one volume of the line may be selected, so the others give way first.
                for (auto& other : line.subItemTabs)
                    other->isSelected = false;

                node.isOpen = node.isSelected = line.isOpen = true;
            }
        }
}

// The number at the end of their labels orders the discs.
static std::vector<std::vector<VolumeInfo>> sortByMasterDisc (const std::vector<VolumeInfo>& volumes)
{
    // The number comes first in the key, so "Disc 2" stands before "Disc 10", which plain text
    // would turn round. The label as second part keeps discs with the same number apart, and a
    // label without a number counts as 0.
    std::map<std::pair<int, String>, std::vector<VolumeInfo>> discs;

    // A volume without a label has no disc to stand below and is left out.
    for (const auto& volume : volumes)
        if (const auto& label = volume.masterLabelName; label.isNotEmpty())
            discs[{ label.getTrailingIntValue(), label }].push_back (volume);

    std::vector<std::vector<VolumeInfo>> sorted;

    for (auto& [place, ofDisc] : discs)
        sorted.push_back (std::move (ofDisc));

    return sorted;
}

void VolumeRow::addRows (KvProductTreeItem& productRow, ProductTypes line, RowsBelowVolume below, const VolumeStyle& style)
{
    auto volumes = model().getVolumeList (line, style.belowMasterDiscs, style.group);
    std::erase_if (volumes, [&] (auto& volume) { return style.shows != nullptr && ! style.shows (volume); });
    auto* tab = productRow.getTabInfo();

    if (tab != nullptr && ! style.belowMasterDiscs)
    {
        const auto& state = *KvStateManager::getInstance();
        // Remembers the full list, before the volumes that the user doesn't have are taken out.
        // Places and states of the hidden ones are thus kept for when they are shown again.
        rememberVolumes (*tab, volumes, state.getInstallProductType() == line ? state.getSelectedProductItem() : String());
        // All nodes are hidden here, and addRows() makes those visible again that get a row.
        tab->setSubItemsVisiblity (false);
    }

    if (! showsAllProducts())    // wherever they play from
        std::erase_if (volumes, [&] (auto& volume)
        {
            // In this group each entry is a disc, and it stays if the user has a volume on it.
            return style.group == VolumeStyle::masterDiscs
                       ? ! hasOwnedVolume (volume.volumeName)
                       : volume.version.isNotEmpty() && ! volume.isDownloaded    // lists of the line's own have none
                             && ! MyProductsDB::isMyProduct (volume.volumeName, volume.version);
        });

    if (! style.belowMasterDiscs)
        return addRows (productRow, tab, line, volumes, below, style);

    NodesBelow nodes (tab);

    for (const auto& ofDisc : sortByMasterDisc (volumes))
    {
        // The constructor is private, so std::make_unique can't be used here.
        auto& row = productRow.addSubItem (std::unique_ptr<VolumeRow> (new VolumeRow (line, ofDisc, below, style)));

        if (tab != nullptr)
        {
            // The node has to be set before restoreState(): a disc that opens remembers its
            // volumes in it.
            row.setTabInfo (&nodes.findOrAdd (tab->subItemTabs.size(), row.name, row.name));
            row.restoreState();
        }
    }
}

void VolumeRow::addRows (KvMyTreeViewItem& parent, ProductTabInfo* tab, ProductTypes line, const std::vector<VolumeInfo>& volumes,
                         RowsBelowVolume below,
                         const VolumeStyle& style)
{
    constexpr double longestSearch = 3;    // in seconds. Who shares the catalog can say that thousands of volumes lie in one large folder
    // One limit for all volumes of this call, not for each. It is looked at before a search
    // starts, so a search that is running is not cut short.
    const auto endOfSearch = desktop::secondsOfWork() + longestSearch;
    const NodesBelow nodes (tab);

    for (const auto& volume : volumes)
    {
        auto& row = parent.addSubItem (std::make_unique<VolumeRow> (line, volume, below, style));

        // There is no node if the line has no tab info. The row then appears without a remembered
        // state.
        if (auto* node = nodes.find (volume.volumeName))
        {
            node->isVisible = true;
            row.setTabInfo (node);

            if (style.marksInstalledSources && desktop::secondsOfWork() < endOfSearch)
            {
                // After the time limit the path from an earlier search stays, and the row is not
                // marked as missing its package.
                node->contentPath = findInstalledSources (volume, style.source);
                row.isPackageMissing = style.source != nullptr && volume.isDownloaded && node->contentPath.isEmpty();
            }

            // The remembered selection belongs to the volume, so the parent gives up its own
            // before the state is restored.
            if (node->isSelected)
                parent.setSelected (false, false);

            row.restoreState();
        }
    }
}

void VolumeRow::itemOpennessChanged (bool isNowOpen)
{
    KvTreeViewItem::itemOpennessChanged (isNowOpen);

    // Rows are made at the first opening and kept. Without the test for existing ones, each
    // further opening would add them again.
    if (! isNowOpen || getNumSubItems() > 0 || ! mightContainSubItems())
        return;

    if (treeItemType == kMasterDiscRow)
    {
        // No volume was just installed from here, so no name is passed on.
        if (getTabInfo() != nullptr)
            rememberVolumes (*getTabInfo(), volumes, {});

        return addRows (*this, getTabInfo(), productType, volumes, below, style);
    }

    // Comes before the categories, because a category row can show folders as well and would
    // otherwise be asked for subcategories.
    if (showsFolders())
    {
        std::vector<categoryDataJuceStr> folders;

        for (const auto& folder : model().getFolderList (volumeName, volumeVersion, getCategory()))
            folders.push_back ({ folder.name, folder.displayName });

        return addSubRows (kFolderRow, folders);
    }

    if (treeItemType == kCategoryRow)
        return addSubRows (kSubCategoryRow, model().getSubCategoryList (volumeName, volumeVersion, categoryName));

    if (treeItemType == kSubCategoryRow)
        return addSubRows (kSubSubCategoryRow, model().getSubSubCategoryList (volumeName, volumeVersion, categoryName, subCategoryName));

    // Only volumes get this far, as the other kinds are dealt with above or can't have rows below
    // them.
    auto categories = model().getCategoryList (volumeName, volumeVersion);

    // Added only if there are categories, so a volume without them doesn't get a lone "Show All".
    if (! categories.empty() && below == RowsBelowVolume::allAndCategories)
        categories.insert (categories.begin(), { showAll, showAll });

    addSubRows (kCategoryRow, categories);
}

void VolumeRow::addSubRows (TreeItemType kind, const std::vector<categoryDataJuceStr>& entries)
{
    auto* tab = getTabInfo();
    NodesBelow nodes (tab);

    for (size_t i = 0; i < entries.size(); ++i)
    {
        auto& row = addSubItem (std::unique_ptr<VolumeRow> (new VolumeRow (*this, kind, entries[i])));

        if (tab != nullptr)
        {
            // The index is also the place of a new node. With nodes for A and C and the entries A,
            // B, C, B goes in at 1, and the nodes keep the order of the rows.
            row.setTabInfo (&nodes.findOrAdd (i, entries[i].name, entries[i].displayName));
            row.restoreState();
        }
    }
}
