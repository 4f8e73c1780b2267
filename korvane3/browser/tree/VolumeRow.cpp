/*
 * Builds the rows of the product tree and answers clicks, keys and selection on them. A row comes
 * from a catalog volume, from the volumes of a master disc, or from its parent row and one entry,
 * and it carries the names of its whole path with it. A click, the return key or a selection leads
 * to list(), which stores that path as the model's choice and then sends an event. isListed()
 * compares a row with the same choice, which lets findListed() get back to the row in view when a
 * folder or volume is chosen from elsewhere.
 */
#include <korvane3/browser/tree/VolumeRow.h>
#include <korvane3/browser/ItemsForViews.h>
#include <korvane3/browser/tree/TreeSection.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <widgetry/grid/Lamp.h>
#include <widgetry/tree/KvMyTreeView.h>

using juce::String;

static KvDataModel& model()    { return *KvDataModel::getInstance(); }
static void send (Event::Id event, EventData data = {})    { KvEventHandler::getInstance()->handleEvent (event, data); }

// The reference leads into the preferences themselves, so the assignment in lightClicked() changes
// what the user has set.
bool& VolumeRow::showsAllProducts()    { return KvUserPreferences::getInstance()->general().showAllProducts; }

bool VolumeRow::hasOwnedVolume (const String& masterDisc)
{
    // The name is that of a disc here, so ownership is asked for the volumes on it and not for the
    // name itself.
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
    volumeNumber = volume.volumeNumber;
    // isOwned() reads style, volumeName and volumeVersion, so they must be set by now. A
    // downloaded volume counts as owned without that query.
    owned = volume.isDownloaded || isOwned();
}

// The list must not be empty, as front() is read at once. sortByMasterDisc() sees to that, since
// it makes a group only by putting a volume in it. The row keeps the volumes until it is opened
// and needs rows for them.
VolumeRow::VolumeRow (ProductTypes line, const std::vector<VolumeInfo>& ofMasterDisc, RowsBelowVolume rows, const VolumeStyle& volumeStyle)
    : below (rows), style (volumeStyle), name (ofMasterDisc.front().masterLabelName), shownName (name), volumes (ofMasterDisc)
{
    productType = line;
    treeItemType = kMasterDiscRow;
    volumeName = volumeDisplayName = name;
}

// The parent's path is copied first and the switch then adds the row's own name at its level.
// Below the category "Pads", an entry "Warm" gets categoryName "Pads" and subCategoryName "Warm",
// so list() need not climb the tree.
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
    volumeNumber = parent.volumeNumber;
    owned = parent.owned;
    categoryName = parent.categoryName;
    categoryDisplayName = parent.categoryDisplayName;
    subCategoryName = parent.subCategoryName;
    subCategoryDisplayName = parent.subCategoryDisplayName;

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
        // A folder's own name stays in name alone, where list() and isListed() fetch it. The
        // category fields go on saying where the folder lies.
        case kFolderRow:
            break;
        default:
            categoryName = name;
            categoryDisplayName = shownName;
    }
}

bool VolumeRow::isOwned() const
{
    return style.group == VolumeStyle::masterDiscs ? hasOwnedVolume (volumeName) : MyProductsDB::isMyProduct (volumeName, volumeVersion);
}

int VolumeRow::getLevel() const
{
    // A folder can lie straight below a volume or in a category, and only its copied categoryName
    // tells which. With the default iconLeft the first is indented by 34 - 17 = 17 pixels less
    // than the second. The result stays within 1 to 3, because getIndentX() uses it less one as an
    // index.
    const bool isInCategory = treeItemType == kSubCategoryRow || (treeItemType == kFolderRow && categoryName.isNotEmpty());
    return treeItemType == kSubSubCategoryRow ? 3 : isInCategory ? 2 : 1;
}

String VolumeRow::getUniqueName() const    { return name; }

String VolumeRow::getCategory() const
{
    if (treeItemType == kVolumeRow && style.category != nullptr)
        return style.category;

    // "Show All" is a row but no category of the catalog, so queries and the choice get an empty
    // name for it.
    return categoryName == showAll ? String() : categoryName;
}

int VolumeRow::getShownHeight() const    { return treeItemType == kMasterDiscRow ? 20 : isTab() ? 21 : style.rowHeight; }

bool VolumeRow::mightContainSubItems() const
{
    // Answered without a query: a volume whose categories or folders turn out to be empty can
    // still be opened.
    if (isTab())
        return treeItemType == kMasterDiscRow || below != RowsBelowVolume::none;

    if (below == RowsBelowVolume::foldersInCategories)
        return treeItemType == kCategoryRow && showsFolders();

    // The query stands last, so it runs for subcategory rows only.
    return below == RowsBelowVolume::categoryLevels
            && (treeItemType == kCategoryRow
                 || (treeItemType == kSubCategoryRow
                      && KorvaneDB::isContainSubSubCategory (volumeName, volumeVersion, categoryName, subCategoryName)));
}

bool VolumeRow::showsFolders() const
{
    if (below != RowsBelowVolume::folders && below != RowsBelowVolume::foldersInCategories)
        return false;

    // A volume qualifies if it has no categories, a category row if it is the one that the style
    // names. Subcategory and folder rows never do, so folders get no folders below them.
    const bool mayHaveFolders = treeItemType == kVolumeRow ? model().getCategoryList (volumeName, volumeVersion).empty()
                                                           : treeItemType == kCategoryRow
                                                               && categoryName.equalsIgnoreCase (style.folderCategory);
    return mayHaveFolders && ! model().getFolderList (volumeName, volumeVersion, getCategory()).empty();
}

bool VolumeRow::hasInstalledSources() const
{
    return getTabInfo() != nullptr && style.marksInstalledSources && getTabInfo()->contentPath.isNotEmpty();
}

//---- What a choice lists

bool VolumeRow::isListed() const
{
    // These are the five names that list() stores. A folder row matches only while its own folder
    // is active, and other rows only while no folder is.
    return model().getActiveVolume().equalsIgnoreCase (volumeName) && model().getActiveCategory().equalsIgnoreCase (getCategory())
            && model().getActiveFolderItem().equalsIgnoreCase (treeItemType == kFolderRow ? name : String())
            && model().getActiveSubCategory().equalsIgnoreCase (subCategoryName)
            && model().getActiveSubSubCategory().equalsIgnoreCase (subSubCategoryName);
}

void VolumeRow::list()
{
    // The choice is stored before an event goes out, so that whoever handles the event finds the
    // new one in the model.
    model().choose (productType, { .volume = volumeName,
                                   .version = volumeVersion,
                                   .volumeNumber = volumeNumber,
                                   .group = getTabInfo() != nullptr ? getTabInfo()->productGroupId : 0,
                                   .category = getCategory(),
                                   .subCategory = subCategoryName,
                                   .subSubCategory = subSubCategoryName,
                                   .folder = treeItemType == kFolderRow ? name : String() });

    // The first fitting case wins. A row that merely leads to rows below it sends nothing, unless
    // it shows folders or the volume lists all that is in its categories. areVolumes lives only
    // until the end of this if statement, so its address must not be kept.
    if (bool areVolumes = true; treeItemType == kVolumeRow && style.group == VolumeStyle::masterDiscs)
        send (Event::folderChosen, &areVolumes);
    else if (showsFolders())
        send (Event::folderChosen);
    else if (! mightContainSubItems() || below == RowsBelowVolume::volumeAndCategories)
        send (style.event != nullptr ? style.event() : Event::categoryChosen);
}

// Searches depth first, a row before those below it. Only rows that have been made are found, and
// rows are made when their parent opens.
VolumeRow* VolumeRow::findListed (KvMyTreeViewItem& top)
{
    if (auto* row = dynamic_cast<VolumeRow*> (&top); row != nullptr && row->isListed())
        return row;

    // An open section has a tree of its own, whose rows are not sub-items of the product row. The
    // search has to go on from that tree's root.
    if (auto* product = dynamic_cast<KvProductTreeItem*> (&top); product != nullptr && product->getSection() != nullptr)
        return findListed (*product->getSection()->GetRootItem());

    for (int i = 0; i < top.getNumSubItems(); ++i)
        if (auto* found = findListed (*top.getSubItem (i)))
            return found;

    return nullptr;
}

void VolumeRow::chooseFolder (const String& folder)
{
    auto* root = model().getRootItem();

    if (auto* parent = root != nullptr ? findListed (*root) : nullptr)
    {
        const juce::ScopedValueSetter<bool> listsIt (KvStateManager::getInstance()->programmaticSelection, true);
        // The folder rows are made on opening, so this must come before the loop.
        parent->setOpen (true);

        for (int i = 0; i < parent->getNumSubItems(); ++i)
            if (auto* row = dynamic_cast<VolumeRow*> (parent->getSubItem (i)); row != nullptr && row->name == folder)
                row->setSelected (true, true);
    }

    // Catches the cases in which no row led to the choice, as when the folder has no row in the
    // tree. The model is then told directly, with the rest of the choice kept.
    if (model().getActiveFolderItem() != folder)
    {
        model().choose (model().getChoice().withFolder (folder));
        send (Event::categoryChosen);
    }
}

bool VolumeRow::chooseVolume (const String& volume)
{
    auto* root = model().getRootItem();
    auto* listed = root != nullptr ? findListed (*root) : nullptr;
    auto* parent = listed != nullptr ? listed->getParentItem() : nullptr;

    // Only the rows beside the listed one are looked through. If no row is listed, parent is null,
    // the loop is skipped and the caller gets false.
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
    model().clearIndex();
    KvTreeViewItem::itemSelectionChanged (isNowSelected);

    // A disc holds nothing to list itself, and losing the selection leaves the choice as it is.
    if (isNowSelected && loadsOnSelection() && treeItemType != kMasterDiscRow)
        list();
}

void VolumeRow::itemClicked (const juce::MouseEvent& event)
{
    KvTreeViewItem::itemClicked (event);

    // The light can be hit up to 2 pixels outside its picture. Without a version there is no
    // light, so such a click counts as one on the row.
    if (style.changesOwnership && treeItemType == kVolumeRow && isVolume() && getLight().expanded (2).contains (event.getPosition()))
    {
        // The volume has to be the model's choice before the event about its light is sent. After
        // lightClicked() this row may no longer exist, so nothing may follow but the return.
        list();
        lightClicked();
        return;
    }

    returnKeyPressed();
}

void VolumeRow::returnKeyPressed()
{
    // A listed row is normally not listed again, but here only a part of its content may be in
    // view, and a further click brings back the whole.
    const bool showsPart = style.event != nullptr && model().getSubContentCategoryName().isNotEmpty();

    if ((! isListed() || showsPart) && treeItemType != kMasterDiscRow)
        list();

    // Clicks come through here too, so one click both lists a row and opens or closes it.
    if (mightContainSubItems())
        setOpen (! isOpen());
}

static void selectAndList (KvMyTreeViewItem& row)
{
    // The flag holds for the length of setSelected() and then returns to its former value, even if
    // it was already set by a caller.
    const juce::ScopedValueSetter<bool> listsIt (KvStateManager::getInstance()->programmaticSelection, true);
    row.setSelected (true, true);
}

// The first category or folder of a volume
static void selectFirstRow (KvMyTreeViewItem& volume)
{
    // Opening makes the rows, so they can be counted only afterwards. A volume that turns out to
    // have none is selected itself.
    volume.setOpen (true);
    selectAndList (volume.getNumSubItems() > 0 ? *volume.getSubItem (0) : volume);
}

// Goes down through the first row of each level, opening as it goes, and selects where no rows are
// left: volume, first category, first subcategory.
static void selectFirstInnermostRow (KvMyTreeViewItem& row)
{
    if (row.mightContainSubItems())
        row.setOpen (true);

    row.getNumSubItems() > 0 ? selectFirstInnermostRow (*row.getSubItem (0)) : selectAndList (row);
}

// The user says whether he owns the volume. An install makes the whole tree anew, and this row may be gone.
void VolumeRow::lightClicked()
{
    // Must be taken before the event is sent, and looked at before any member is read after it.
    const juce::WeakReference<KvMyTreeViewItem> stillThere (this);
    juce::Logger::writeToLog ("User pressed the light of " + ProductNames::getProductNameOnProductType (productType) + " : " + volumeName);
    send (Event::productLightClicked);

    if (stillThere == nullptr || ! KvStateManager::getInstance()->productLEDChanged)    // he has cancelled it
        return;

    // The value from the constructor is out of date now, and the light and the tooltip go by it.
    owned = isOwned();

    if (showsAllProducts())
    {
        // The row stays in the tree whether the volume is owned or not, so new paint is enough and
        // the tree need not be rebuilt.
        getOwnerView()->repaint();

        if (ProductLine::of (productType).isSound() || kindOf (productType) == ItemKind::layeredPicture)
            selectFirstInnermostRow (*this);
        else if (mightContainSubItems())
            selectFirstRow (*this);
        else
            list();    // its items have lights, too

        return;
    }

    // Only owned volumes are in view here. If this one still is, the tree is already right.
    if (owned)
        return;

    // Nothing would be left to see.
    if (getTopLevelItem().getNumSubItems() == 1 && getParentItem()->getNumSubItems() == 1)
    {
        // With one line in the tree and one volume in it, both counts are 1 and giving up the
        // volume would empty the tree. Showing all products keeps it filled.
        showsAllProducts() = true;
        model().forgetChoice();
    }

    // The redraw can remove this row, so this has to stay the last statement.
    send (Event::redrawProductTree);
}
