/*
 * Builds, selects and paints the rows of a product line in the tree: discs, volumes, categories
 * and folders are one class, told apart by treeItemType. addRows makes the top rows, and
 * itemOpennessChanged makes those below when a row is opened. What is open or selected is kept in
 * ProductTabInfo nodes, found by name, so that it outlasts the rows. A choice ends in list, which
 * writes the row's place into the data model and then sends an event; isListed compares the row
 * with that place.
 */
#include <korvane3/products/kit/VolumeRow.h>
#include <korvane3/browser/KvThumbnailViewDataSource.h>
#include <korvane3/browser/tree/MainGroupTreeItemComp.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/MyProductsDB.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/KvGuiManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <widgetry/grid/Lamp.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/tree/KvMyTreeView.h>

using juce::String;

static constexpr const char* showAll = "Show All";

static KvDataModel& model()          { return *KvDataModel::getInstance(); }
// A reference to the preference itself, so an assignment changes it.
static bool& showsAllProducts()      { return KvUserPreferences::getInstance()->general().showAllProducts; }
static void send (Event::Id event, EventData data = {})    { KvEventHandler::getInstance()->handleEvent (event, data); }

// The disc is judged by its volumes: they are looked up first, and the list is what MyProductsDB
// is asked about.
static bool hasOwnedVolume (const String& masterDisc)
{
    auto discs = KorvaneDB::GetMasterDiscVolumesOnProductGroupId (masterDisc, VolumeStyle::masterDiscs);
    return MyProductsDB::isMyProduct (discs);
}

VolumeRow::VolumeRow (ProductTypes line, const VolumeInfo& volume, RowsBelowVolume rows, const VolumeStyle& volumeStyle)
    : below (rows), style (volumeStyle), name (volume.volumeName), shownName (volume.volumeDisplayName)
{
    productType = line;
    treeItemType = kVolumeRow;
    volumeName = volume.volumeName;
    volumeDisplayName = volume.volumeDisplayName;
    volumeVersion = volume.version;
    volumeType = volume.volumeType;
    volumeNumber = volume.volumeNumber;
    // isOwned reads the style, the name and the version, so it comes after them. A downloaded
    // volume counts as owned without a query.
    owned = volume.isDownloaded || isOwned();
}

// The list must not be empty, as the label is taken from its first volume. The volumes are kept
// until the disc is opened.
VolumeRow::VolumeRow (ProductTypes line, const std::vector<VolumeInfo>& ofMasterDisc, RowsBelowVolume rows, const VolumeStyle& volumeStyle)
    : below (rows), style (volumeStyle), name (ofMasterDisc.front().masterLabelName), shownName (name), volumes (ofMasterDisc)
{
    productType = line;
    treeItemType = kMasterDiscRow;
    volumeName = volumeDisplayName = name;
}

// A row below a volume copies the place of its parent and then fills in its own level. A folder
// name is formatted where the line has plain folders; otherwise the display name is shown, or the
// name if that is empty.
VolumeRow::VolumeRow (const VolumeRow& parent, TreeItemType kind, const categoryDataJuceStr& entry)
    : below (parent.below), style (parent.style), name (entry.name),
      shownName (kind == kFolderRow && ProductLine::of (parent.productType).browse.plainFolders ? Utilities::formatFolderName (entry.name)
                 : entry.displayName.isNotEmpty()                                                ? entry.displayName
                                                                                                 : entry.name)
{
    productType = parent.productType;
    treeItemType = kind;
    volumeName = parent.volumeName;
    volumeDisplayName = parent.volumeDisplayName;
    volumeVersion = parent.volumeVersion;
    volumeType = parent.volumeType;
    volumeNumber = parent.volumeNumber;
    owned = parent.owned;
    categoryName = parent.categoryName;
    categoryDisplayName = parent.categoryDisplayName;
    subCategoryName = parent.subCategoryName;
    subCategoryDisplayName = parent.subCategoryDisplayName;

    // A folder changes none of the category names. What it has from its parent tells whether it
    // lies in a category or directly below the volume.
    switch (kind)
    {
        case kSubCategoryRow:
            subCategoryName = name;
            subCategoryDisplayName = shownName;
            break;
        case kSubSubCategoryRow:
            subSubCategoryName = name;
            subSubCategoryDisplayName = shownName;
            break;
        case kFolderRow:
            break;
        default:
            categoryName = name;
            categoryDisplayName = shownName;
    }
}

// In a list of master discs volumeName is the label of a disc, which has no version to ask for.
bool VolumeRow::isOwned() const
{
    return style.group == VolumeStyle::masterDiscs ? hasOwnedVolume (volumeName) : MyProductsDB::isMyProduct (volumeName, volumeVersion);
}

int VolumeRow::getLevel() const
{
    // A folder in a category stands at level 2, like a subcategory; one directly below a volume
    // stands at level 1, like a category.
    const bool isInCategory = treeItemType == kSubCategoryRow || (treeItemType == kFolderRow && categoryName.isNotEmpty());
    return treeItemType == kSubSubCategoryRow ? 3 : isInCategory ? 2 : 1;
}

String VolumeRow::getUniqueName() const    { return name; }

String VolumeRow::getCategory() const
{
    if (treeItemType == kVolumeRow && style.category != nullptr)
        return style.category;

    // Show All is a row but no category: an empty name goes to the model and to the queries.
    return categoryName == showAll ? String() : categoryName;
}

int VolumeRow::getShownHeight() const    { return treeItemType == kMasterDiscRow ? 20 : isTab() ? 21 : style.rowHeight; }

bool VolumeRow::mightContainSubItems() const
{
    // A tab doesn't look into its content here, so a volume can have an arrow and still turn out
    // to be empty.
    if (isTab())
        return treeItemType == kMasterDiscRow || below != RowsBelowVolume::none;

    if (below == RowsBelowVolume::foldersInCategories)
        return treeItemType == kCategoryRow && showsFolders();

    // Only a subcategory needs the database, and it is asked last.
    return below == RowsBelowVolume::categoryLevels
            && (treeItemType == kCategoryRow
                 || (treeItemType == kSubCategoryRow
                      && KorvaneDB::isContainSubSubCategory (volumeName, volumeVersion, categoryName, subCategoryName)));
}

bool VolumeRow::showsFolders() const
{
    if (below != RowsBelowVolume::folders && below != RowsBelowVolume::foldersInCategories)
        return false;

    // A volume has folders only when it has no categories, and a category only when it is the
    // folder category of the style. Other rows have none. The list of folders is asked for after
    // these tests.
    const bool mayHaveFolders = treeItemType == kVolumeRow ? model().getCategoryList (volumeName, volumeVersion).empty()
                                                           : treeItemType == kCategoryRow
                                                               && categoryName.equalsIgnoreCase (style.folderCategory);
    return mayHaveFolders && ! model().getFolderList (volumeName, volumeVersion, getCategory()).empty();
}

bool VolumeRow::hasInstalledSources() const
{
    return getTabInfo() != nullptr && style.marksInstalledSources && getTabInfo()->contentPath.isNotEmpty();
}

//---- Making the rows

// Empty: there is none, or nothing is in it.
static String findInstalledSources (const VolumeInfo& volume, const char* file)
{
    // catalogFolder has to be the path of a file here, not of a directory. The path is tested for
    // being absolute first, since juce::File doesn't accept a relative one.
    if (file != nullptr && volume.isDownloaded)    // its package holds them
        return juce::File::isAbsolutePath (volume.catalogFolder) && juce::File (volume.catalogFolder).existsAsFile() ? volume.catalogFolder
                                                                                                                      : String();

    String folder;
    // Starts as not installed, which stands unless the query finds something else.
    auto option = kPreviewsOnWeb;
    MyProductsDB::getPreviewLocation (volume.volumeName, volume.version, folder, option);

    if (option != kPreviewsInstalled || ! juce::File::isAbsolutePath (folder))
        return {};

    // A line that names a file is searched through all subfolders, and the first match is taken.
    if (file != nullptr)
    {
        const auto found = juce::File (folder).findChildFiles (juce::File::findFiles, true, file);
        return found.isEmpty() ? String() : found.getFirst().getFullPathName();
    }

    // Without a file name the folder Source counts, if anything is in it. A folder that doesn't
    // exist has no children and gives an empty string, too.
    const auto sources = juce::File (folder).getChildFile ("Source");
    return sources.getNumberOfChildFiles (juce::File::findFilesAndDirectories) > 0 ? sources.getFullPathName() : String();
}

// Looks at direct children only and compares the exact name. Null means that there is no node yet.
static ProductTabInfo* findNode (ProductTabInfo& parent, const String& name)
{
    for (auto& node : parent.subItemTabs)
        if (node->productName == name)
            return node.get();

    return nullptr;
}

static ProductTabInfo& addNode (ProductTabInfo& parent, int position, const String& name, const String& displayName)
{
    auto node = std::make_unique<ProductTabInfo> (&parent);
    node->productType = parent.productType;
    node->productName = name;
    node->displayName = displayName;
    // A position past the end means the end: 5 among 3 nodes becomes 3. The list owns its nodes by
    // pointer, so references to them outlast later insertions.
    const auto place = std::min ((size_t) position, parent.subItemTabs.size());
    return **parent.subItemTabs.insert (parent.subItemTabs.begin() + (std::ptrdiff_t) place, std::move (node));
}

// The user wants to see what was just installed, or has come at the end while the tree was there.
static void rememberVolumes (ProductTabInfo& line, const std::vector<VolumeInfo>& volumes, const String& installed)
{
    // Has to be read before the loop, which fills the list.
    const bool isFirstTime = line.subItemTabs.empty();

    for (size_t i = 0; i < volumes.size(); ++i)
        if (findNode (line, volumes[i].volumeName) == nullptr)
        {
            // Compared before the node is added. With A and C known and A, B, C, D given, B has 1
            // against a size of 2 and is in the middle. D has 3 against 3, as B is in by then, and
            // is at the end.
            const bool isAtEnd = i >= line.subItemTabs.size();
            auto& node = addNode (line, (int) i, volumes[i].volumeName, volumes[i].volumeDisplayName);
            node.productGroupId = volumes[i].productGroupId;

            // In a new list only the volume just installed is opened. Later it is whichever was
            // added at the end.
            if (isFirstTime ? volumes[i].volumeName == installed : isAtEnd)
            {
                // The new node is in the list already, so the others are cleared before it is
                // selected.
                for (auto& other : line.subItemTabs)
                    other->isSelected = false;

                node.isOpen = node.isSelected = line.isOpen = true;
            }
        }
}

// The number at the end of their labels orders the discs.
static std::vector<std::vector<VolumeInfo>> sortByMasterDisc (const std::vector<VolumeInfo>& volumes)
{
    // The key puts the number before the text: a label ending in 2 comes before one ending in 10,
    // which plain text would reverse. Equal numbers are ordered by label, and a label without a
    // number counts as 0.
    std::map<std::pair<int, String>, std::vector<VolumeInfo>> discs;

    // Volumes without a label are left out, as they belong to no disc.
    for (const auto& volume : volumes)
        if (const auto& label = volume.masterLabelName; label.isNotEmpty())
            discs[{ label.getTrailingIntValue(), label }].push_back (volume);

    std::vector<std::vector<VolumeInfo>> sorted;

    for (auto& [place, ofDisc] : discs)
        sorted.push_back (std::move (ofDisc));

    return sorted;
}

// Lists the volumes of a line, either directly or under their discs. Nodes come first, then the
// filter for owned volumes, then the rows.
void VolumeRow::addRows (KvProductTreeItem& productRow, ProductTypes line, RowsBelowVolume below, const VolumeStyle& style)
{
    const auto isLeftOut = [&] (const VolumeInfo& volume) { return style.shows != nullptr && ! style.shows (volume); };
    auto volumes = model().getVolumeList (line, style.belowMasterDiscs, style.group);
    std::erase_if (volumes, isLeftOut);
    auto* tab = productRow.getTabInfo();

    if (tab != nullptr && ! style.belowMasterDiscs)
    {
        const auto& state = *KvStateManager::getInstance();
        // Nodes are made from the list before the volumes that the user doesn't own are taken out,
        // so their state is kept while they are out of view. All are then hidden, and the other
        // addRows shows those that get a row.
        rememberVolumes (*tab, volumes, state.getInstallProductType() == line ? state.getSelectedProductItem() : String());
        tab->setSubItemsVisiblity (false);
    }

    if (! showsAllProducts() && style.group == VolumeStyle::masterDiscs)
    {
        std::erase_if (volumes, [] (auto& disc) { return ! hasOwnedVolume (disc.volumeName); });
    }
    else if (! showsAllProducts())    // lists of the line's own, which have no version, stay
    {
        // The installed volumes come from a query of their own, so the filter of the style is
        // applied to them again. They replace the entries with a version and stand behind those
        // without one.
        auto installed = KorvaneDB::getInstalledVolumes (ProductNames::getProductNameOnProductType (line), style.belowMasterDiscs,
                                                         style.group);
        std::erase_if (installed, isLeftOut);
        std::erase_if (volumes, [] (auto& volume) { return volume.version.isNotEmpty(); });
        std::move (installed.begin(), installed.end(), std::back_inserter (volumes));
    }

    if (! style.belowMasterDiscs)
        return addRows (productRow, tab, line, volumes, below, style);

    for (const auto& ofDisc : sortByMasterDisc (volumes))
    {
        auto& row = productRow.addSubItem (std::unique_ptr<VolumeRow> (new VolumeRow (line, ofDisc, below, style)));

        if (tab != nullptr)
        {
            // The nodes of discs are made here, as rememberVolumes is skipped for such lists. A
            // new one goes to the end, in the order of the discs.
            auto* node = findNode (*tab, row.name);
            row.setTabInfo (node != nullptr ? node : &addNode (*tab, (int) tab->subItemTabs.size(), row.name, row.name));
            row.restoreState();
        }
    }
}

// Used for the volumes of a product row and for those of an opened disc. Without a node a row
// still works, but its state isn't remembered.
void VolumeRow::addRows (KvMyTreeViewItem& parent, ProductTabInfo* tab, ProductTypes line, const std::vector<VolumeInfo>& volumes,
                         RowsBelowVolume below,
                         const VolumeStyle& style)
{
    for (const auto& volume : volumes)
    {
        auto& row = parent.addSubItem (std::make_unique<VolumeRow> (line, volume, below, style));

        if (auto* node = tab != nullptr ? findNode (*tab, volume.volumeName) : nullptr)
        {
            // Takes back the hiding that came before, for the volumes that are in view.
            node->isVisible = true;
            row.setTabInfo (node);

            if (style.marksInstalledSources)
            {
                node->contentPath = findInstalledSources (volume, style.source);
                // Missing means that the volume is downloaded and its line needs a file that
                // wasn't found. The light is then painted as disabled.
                row.isPackageMissing = style.source != nullptr && volume.isDownloaded && node->contentPath.isEmpty();
            }

            // A selected volume takes the selection from the row above it, before its own state is
            // restored.
            if (node->isSelected)
                parent.setSelected (false, false);

            row.restoreState();
        }
    }
}

void VolumeRow::itemOpennessChanged (bool isNowOpen)
{
    KvTreeViewItem::itemOpennessChanged (isNowOpen);

    // Rows are made once and stay when the row is closed. One that turned out empty asks again
    // each time it is opened.
    if (! isNowOpen || getNumSubItems() > 0 || ! mightContainSubItems())
        return;

    if (treeItemType == kMasterDiscRow)
    {
        // The volumes get their nodes under that of the disc. No installed volume is named, so the
        // first opening selects none by its name.
        if (getTabInfo() != nullptr)
            rememberVolumes (*getTabInfo(), volumes, {});

        return addRows (*this, getTabInfo(), productType, volumes, below, style);
    }

    // Asked before the categories, because the folder category has folders in place of
    // subcategories.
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

    // What is left is a volume without folders.
    auto categories = model().getCategoryList (volumeName, volumeVersion);

    // Show All is put in front only when there are categories, so an empty volume stays empty.
    if (! categories.empty() && below == RowsBelowVolume::allAndCategories)
        categories.insert (categories.begin(), { showAll, showAll });

    addSubRows (kCategoryRow, categories);
}

void VolumeRow::addSubRows (TreeItemType kind, const std::vector<categoryDataJuceStr>& entries)
{
    auto* tab = getTabInfo();

    for (size_t i = 0; i < entries.size(); ++i)
    {
        auto& row = addSubItem (std::unique_ptr<VolumeRow> (new VolumeRow (*this, kind, entries[i])));

        if (tab != nullptr)
        {
            // A known node is used again, which keeps what was open below it. A new one goes to
            // the place of its entry.
            auto* node = findNode (*tab, entries[i].name);
            row.setTabInfo (node != nullptr ? node : &addNode (*tab, (int) i, entries[i].name, entries[i].displayName));
            row.restoreState();
        }
    }
}

//---- What a choice lists

bool VolumeRow::isListed() const
{
    // The whole place has to match, without regard to case, so a volume isn't taken for one of its
    // categories. Where the style sets no category, a Show All row has the same place as its
    // volume.
    return model().getActiveVolume().equalsIgnoreCase (volumeName) && model().getActiveCategory().equalsIgnoreCase (getCategory())
            && model().getActiveFolderItem().equalsIgnoreCase (treeItemType == kFolderRow ? name : String())
            && model().getActiveSubCategory().equalsIgnoreCase (subCategoryName)
                && model().getActiveSubSubCategory().equalsIgnoreCase (subSubCategoryName);
}

// The model is complete before an event goes out, since receivers read the choice from it. A field
// added to the place here has to be compared in isListed as well.
void VolumeRow::list()
{
    model().setCurrentViewedProduct (productType);
    model().setActiveVolume (volumeName);
    model().setActiveVolumeVersion (volumeVersion);
    model().setActiveVolumeType (volumeType);
    model().setActiveVolumeNumber (volumeNumber);
    model().setActiveCategory (getCategory());
    model().setActiveSubCategory (subCategoryName);
    model().setActiveSubSubCategory (subSubCategoryName);
    model().setActiveFolderItem (treeItemType == kFolderRow ? name : String());
    model().SetActiveProductGrpId (getTabInfo() != nullptr ? getTabInfo()->productGroupId : 0);
    model().setCurrentViewedVolume (volumeName);

    // The event carries the address of a local variable, which must not be kept after the call. A
    // row that merely opens sends nothing, except where below is volumeAndCategories: there such a
    // row lists its items, too.
    if (bool areVolumes = true; treeItemType == kVolumeRow && style.group == VolumeStyle::masterDiscs)
        send (Event::folderChosen, &areVolumes);
    else if (showsFolders())
        send (Event::folderChosen);
    else if (! mightContainSubItems() || below == RowsBelowVolume::volumeAndCategories)
        send (style.event != nullptr ? style.event() : Event::categoryChosen);
}

// Searches depth first and tests a row before its children, so a volume is found before a Show All
// row with the same place. Null means that no row is listed.
VolumeRow* VolumeRow::findListed (KvMyTreeViewItem& top)
{
    if (auto* row = dynamic_cast<VolumeRow*> (&top); row != nullptr && row->isListed())
        return row;

    // A product row with a section has its rows in the tree of that section, so the search goes on
    // there and not among its own children.
    if (auto* product = dynamic_cast<KvProductTreeItem*> (&top); product != nullptr && product->getSection() != nullptr)
        return findListed (*product->getSection()->GetRootItem());

    for (int i = 0; i < top.getNumSubItems(); ++i)
        if (auto* found = findListed (*top.getSubItem (i)))
            return found;

    return nullptr;
}

// Selects the row of the folder below the row that is listed now. It works without such a row,
// too, as the model is then set directly.
void VolumeRow::chooseFolder (const String& folder)
{
    auto* root = model().getRootItem();

    if (auto* parent = root != nullptr ? findListed (*root) : nullptr)
    {
        // The flag is on for the selection only; the setter puts the old value back at the end of
        // the block.
        const juce::ScopedValueSetter<bool> listsIt (KvStateManager::getInstance()->programmaticSelection, true);
        // Opening comes first, because it makes the rows that are searched next.
        parent->setOpen (true);

        for (int i = 0; i < parent->getNumSubItems(); ++i)
            if (auto* row = dynamic_cast<VolumeRow*> (parent->getSubItem (i)); row != nullptr && row->name == folder)
                row->setSelected (true, true);
    }

    // True when no row was found or its selection didn't list the folder. When it did, the event
    // isn't sent a second time.
    if (model().getActiveFolderItem() != folder)
    {
        model().setActiveFolderItem (folder);
        send (Event::categoryChosen);
    }
}

// Looks among the siblings of the listed row, so a volume has to be listed already. With one of
// its categories listed, the siblings are categories and the answer is normally false.
bool VolumeRow::chooseVolume (const String& volume)
{
    auto* root = model().getRootItem();
    auto* listed = root != nullptr ? findListed (*root) : nullptr;
    auto* parent = listed != nullptr ? listed->getParentItem() : nullptr;

    for (int i = 0; parent != nullptr && i < parent->getNumSubItems(); ++i)
        if (auto* row = dynamic_cast<VolumeRow*> (parent->getSubItem (i)); row != nullptr && row->name == volume)
        {
            const juce::ScopedValueSetter<bool> listsIt (KvStateManager::getInstance()->programmaticSelection, true);
            row->setSelected (true, true);
            return true;
        }

    return false;
}

void VolumeRow::itemSelectionChanged (bool isNowSelected)
{
    // The index is cleared when a row loses the selection as well, before the base class hears of
    // it.
    model().clearIndex();
    KvTreeViewItem::itemSelectionChanged (isNowSelected);

    // A disc is never listed, as it only holds volumes.
    if (isNowSelected && loadsOnSelection() && treeItemType != kMasterDiscRow)
        list();
}

void VolumeRow::itemClicked (const juce::MouseEvent& event)
{
    KvTreeViewItem::itemClicked (event);

    // The light can be hit up to 2 pixels beside its picture. The volume is listed first, so that
    // the model names it when the question about ownership comes. The early return keeps the click
    // from opening or closing the row.
    if (style.changesOwnership && treeItemType == kVolumeRow && isVolume() && getLight().expanded (2).contains (event.getPosition()))
    {
        list();
        lightClicked();
        return;
    }

    returnKeyPressed();
}

void VolumeRow::returnKeyPressed()
{
    // While a part of the content is shown, the place in the model can still match this row. It is
    // listed again then, which isListed alone would prevent.
    const bool showsPart = style.event != nullptr && model().getSubContentCategoryName().isNotEmpty();

    if ((! isListed() || showsPart) && treeItemType != kMasterDiscRow)
        list();

    // A click and the return key both end here: they list the row and also open or close it.
    if (mightContainSubItems())
        setOpen (! isOpen());
}

static void selectAndList (KvMyTreeViewItem& row)
{
    const juce::ScopedValueSetter<bool> listsIt (KvStateManager::getInstance()->programmaticSelection, true);
    row.setSelected (true, true);
}

// The first category or folder of a volume
static void selectFirstRow (KvMyTreeViewItem& volume)
{
    // Opening makes the rows, so they can be counted only afterwards. A volume without any is
    // selected itself.
    volume.setOpen (true);
    selectAndList (volume.getNumSubItems() > 0 ? *volume.getSubItem (0) : volume);
}

// Goes down by the first child, opening each row on the way so that its children exist. It ends at
// a row without any and selects that one.
static void selectFirstInnermostRow (KvMyTreeViewItem& row)
{
    if (row.mightContainSubItems())
        row.setOpen (true);

    row.getNumSubItems() > 0 ? selectFirstInnermostRow (*row.getSubItem (0)) : selectAndList (row);
}

// The user says whether he owns the volume. An install makes the whole tree anew, and this row may be gone.
void VolumeRow::lightClicked()
{
    // Taken before the event goes out. Until it has been tested, no member may be used.
    const juce::WeakReference<KvMyTreeViewItem> stillThere (this);
    juce::Logger::writeToLog ("User pressed the light of " + ProductNames::getProductNameOnProductType (productType) + " : " + volumeName);
    send (Event::productLightClicked);

    if (stillThere == nullptr || ! KvStateManager::getInstance()->productLEDChanged)    // he has cancelled it
        return;

    // The stored value is from before the question and has to be read again.
    owned = isOwned();

    // With all products in view the row stays where it is: its light gets a new colour and its
    // content is listed. Lines of sound and layered pictures go down to the innermost row, others
    // to the first row below the volume.
    if (showsAllProducts())
    {
        getOwnerView()->repaint();

        if (ProductLine::of (productType).isSound() || kindOf (productType) == ItemKind::layeredPicture)
            selectFirstInnermostRow (*this);
        else if (mightContainSubItems())
            selectFirstRow (*this);
        else
            list();    // its items have lights, too

        return;
    }

    // With only owned volumes in view, one that is still owned stays. One that isn't has to leave
    // the tree.
    if (owned)
        return;

    // Nothing would be left to see.
    if (getTopLevelItem().getNumSubItems() == 1 && getParentItem()->getNumSubItems() == 1)
    {
        // This was the only volume of the only line in the tree. Showing all products keeps the
        // tree from being empty, and the model lets go of the volume.
        showsAllProducts() = true;
        model().setActiveVolume ({});
        model().SetActiveProductGrpId (0);
    }

    // Has to stay the last step, as the tree is made anew and this row may go with it.
    send (Event::redrawProductTree);
}

//---- Painting

static constexpr int rightMargin = 20;

// Serves both the painting and the click, so that they agree. A view of 200 pixels puts the light
// at x 166, and without a view the width counts as 0. It is centred in the height of a tab, 21.
juce::Rectangle<int> VolumeRow::getLight() const
{
    const juce::Image light = "butlet_nor.png"_skin;
    const int width = getOwnerView() != nullptr ? getOwnerView()->getWidth() : 0;
    return light.getBounds().withPosition (width - rightMargin - 14, (21 - light.getHeight()) / 2);
}

// Plug-ins that belong to no numbered volume.
static void paintNewContent (juce::Graphics& g, juce::Rectangle<int> box, const String& name, bool isSelected)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getBrowserBackgroundColour());
    g.fillRect (box);
    g.setColour (juce::Colours::black);
    g.drawRect (box);
    // Taking the place of the icon also shortens the box, so the name drawn below starts beside
    // it.
    g.drawImage ("new_downloaded_cont_icon.png"_skin, box.removeFromLeft (22).toFloat(), juce::RectanglePlacement::doNotResize);
    g.setFont (skin.getFont (12));
    g.setColour (isSelected ? skin.getProductSelectedTextColour() : skin.getProductNormalTextColour());
    g.drawText (name, box.withTrimmedRight (4), juce::Justification::centredLeft);
}

void VolumeRow::paintItem (juce::Graphics& g, int width, int height)
{
    // The special volume and the disc are asked for before isTab, which would otherwise give them
    // the look of a common volume.
    if (treeItemType == kVolumeRow && productType == kPlugIns && volumeNumber == -1)
        paintNewContent (g, { 0, 1, getOwnerView()->getWidth() - rightMargin, 20 }, volumeDisplayName, isSelected());
    else if (treeItemType == kMasterDiscRow)
        paintMasterDisc (g, height);
    else if (isTab())
        paintVolume (g);
    else
        paintSubRow (g, width, height);
}

// A bar above its volumes
void VolumeRow::paintMasterDisc (juce::Graphics& g, int height)
{
    auto& skin = SkinSelector::getSkinInstance();
    // A closed bar is one pixel lower. At a height of 20 its line is at 18, that of an open one at
    // 19, directly above the first volume.
    const int width = getOwnerView()->getWidth() - rightMargin, bottom = isOpen() ? height - 1 : height - 2;
    g.setColour (isSelected() ? skin.getComboboxPopupHighlightBackgroundColour() : skin.getVastshelfTextColor());
    g.fillRect (0, 0, width, bottom);
    g.setColour (juce::Colours::black);
    g.fillRect (0, bottom, width, 1);
    g.drawImageAt (isOpen() ? "arrow_down.png"_skin : "arrow_normal.png"_skin, isOpen() ? 18 : 22, isOpen() ? 8 : 6);
    g.setFont (skin.getFont (12));
    g.setColour (isSelected() ? skin.getProductSelectedTextColour() : skin.getProductNormalTextColour());
    g.drawText (name, 33, 0, width - 33, bottom, juce::Justification::centredLeft);
}

void VolumeRow::paintVolume (juce::Graphics& g)
{
    const auto strip = [&] (SkinImage closed, SkinImage open, SkinImage leaf, SkinImage tile, SkinImage end)
    {
        // A row that can't be opened gets the picture without an arrow, whatever its state.
        return SkinStrip { ! mightContainSubItems() ? leaf : isOpen() ? open : closed, tile, end };
    };

    const auto tab = isSelected()
                         ? strip ("volume_tab_over.png"_skin, "volume_tab_down_over.png"_skin, "volume_tab_without_arrow_over.png"_skin,
                                  "volume_tab_tile_over.png"_skin, "volume_tab_end_over.png"_skin)
                                  : strip ("volume_tab_nor.png"_skin, "volume_tab_down_nor.png"_skin,
                                           "volume_tab_without_arrow_nor.png"_skin,
                                           "volume_tab_tile_nor.png"_skin, "volume_tab_end_nor.png"_skin);
    const int width = getOwnerView()->getWidth();
    const int indent = style.nameLeft - 22;
    const SkinStrip background { tab.tile, tab.tile, tab.end };
    // The plain strip goes under the tab, because the tab starts at the indent and would leave a
    // gap on its left. A nameLeft of 30 gives an indent of 8.
    background.drawAcross (g, { 0, 0, width - rightMargin, 21 });
    tab.drawAcross (g, { indent, 0, width - rightMargin - indent, 21 });

    auto& skin = SkinSelector::getSkinInstance();
    const juce::Rectangle<int> text (style.nameLeft, 3, width - 35 - style.nameLeft, 14);
    g.setFont (skin.getFont (12));
    g.setColour (isSelected() ? skin.getProductSelectedTextBgColour() : skin.getProductNormalTextBgColour());
    // Drawn twice: first one pixel to the right and down as a shadow, then the text itself over
    // it.
    g.drawText (volumeDisplayName, text.translated (1, 1), juce::Justification::centredLeft);
    g.setColour (isSelected() ? skin.getProductSelectedTextColour() : skin.getProductNormalTextColour());
    g.drawText (volumeDisplayName, text, juce::Justification::centredLeft);

    if (! isVolume())
        return;

    // With only the user's volumes in view, all of them shine.
    const auto lamp = isPackageMissing || (! owned && showsAllProducts()) ? eDisable
                    : style.isAmber || hasInstalledSources()              ? eAmber : eActive;
    // Disabled goes before amber, so a missing package shows even in a line whose lights are
    // amber.
    Lamp::paint (g, lamp, getLight());
}

void VolumeRow::paintSubRow (juce::Graphics& g, int width, int height)
{
    auto& skin = SkinSelector::getSkinInstance();
    // Sounds keep the category icon where the style draws other categories as folders.
    const bool isOfSounds = categoryName == "NWX" || categoryDisplayName == "Noisewell";
    const bool isFolder = treeItemType == kFolderRow || below == RowsBelowVolume::folders || (style.categoriesAreFolders && ! isOfSounds);
    const juce::Image icon = isFolder ? (isSelected() ? "mylist_folder_over.png"_skin : "mylist_folder_nor.png"_skin)
                                      : (isSelected() ? "categoryOpenIcon.png"_skin : "categoryCloseIcon.png"_skin);
    const auto font = skin.getFont (12);
    constexpr int iconWidth = 18;                     // of the widest
    constexpr int textStart = iconWidth + 5;
    // Icons of different widths are centred in the same 18 pixels, so that the names below each
    // other line up. One of 12 pixels starts at 3.
    g.drawImageAt (icon, (iconWidth - icon.getWidth()) / 2, (height - icon.getHeight()) / 2);

    if (isSelected())
    {
        g.setColour (skin.getProductBackgroundTextColour());
        // Covers the name and 5 pixels on each side of it, not the whole row. The bar starts at 23
        // and the text at 28.
        g.fillRect (textStart, 2, font.getStringWidth (shownName) + 10, height - 3);
    }

    g.setFont (font);
    g.setColour (isSelected() ? skin.getProductCategorySelectedTextColour() : skin.getProductCategoryNormalTextColour());
    g.drawText (shownName, textStart + 5, 0, width - textStart - 8, height, juce::Justification::centredLeft);
}
