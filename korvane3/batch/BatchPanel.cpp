/*
 * Keeps the batch list and shows it as thumbnails, rows or discs. The cells of one grid own the
 * items, and other code borrows plain pointers to them; the disc view is filled from the same
 * items. New items get their number and callbacks in append(), and before items are destroyed
 * releaseItems() must take them from the settings card and the shared state. Records that couldn't
 * be shown wait in leftOut, with places that have to be kept in step with the grid.
 */
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/BatchMenus.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/ItemThumbnail.h>
#include <korvane3/batch/OtherEditions.h>
#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/catalog/SearchHitDetails.h>
#include <korvane3/catalog/install/InstalledPreviews.h>
#include <korvane3/data/records/NamedAfterText.h>
#include <korvane3/data/records/PasteRules.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/StillValues.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/KvSettingsUI.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/DraftPresetMonitor.h>
#include <kit/KvEventHandler.h>
#include <platform/media/InTime.h>
#include <toolkit/WorkPool.h>
#include <widgetry/ProgramState.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/MessagesTogether.h>
#include <widgetry/lists/ItemMenuPlace.h>
#include <widgetry/skin/SkinSelector.h>

// Set by the constructor and cleared by the destructor, so it is null before the panel exists and
// after it has gone.
KvBatchComponent* KvBatchComponent::panel = nullptr;

static KvStateManager& state()           { return *KvStateManager::getInstance(); }
static void send (Event::Id event)       { KvEventHandler::getInstance()->handleEvent (event); }

static const ProgramStep makingThePanel { ProgramStep::beforeWindow, []
{
    auto& slot = KvGuiManager::getInstance()->batchPanel;

    if (slot == nullptr)
        slot = std::make_unique<KvBatchComponent>();
} };

// The cast isn't checked. It holds for cells of the item grid, which append() makes as
// KvBatchItemCell; cells of the disc grid must not come here.
static KvBatchItemDS* getItemOf (const MatrixCell& cell)    { return static_cast<const KvBatchItemCell&> (cell).item.get(); }

static void showOnCard (KvBatchComponent& panel, KvBatchItemDS& item)
{
    // One click can arrive twice, from the cell and from the grid's selection. The second time the
    // item is already on the card, and nothing is sent.
    if (! isOnSettingsCard() || panel.editedItem == &item)
        return;

    // This runs while editedItem is still the previous item. The event follows when it is the new
    // one, so that its handlers find the right item.
    takeWithoutPreview();
    panel.editedItem = &item;
    send (Event::editDefaultSettings);
}

KvBatchComponent::KvBatchComponent()
    : header (kBatchPanel, [this] (juce::Component& button) { showBatchOptions (*this, button); })
{
    panel = this;
    // This callback and the next one hold the bare panel pointer, and the destructor has to take
    // both back.
    KvDataModel::getInstance()->batchItems = [this] { return getBatchListItems(); };
    Utilities::showItemsInstalledSince = [this]
    {
        showItemsInstalledSince();
        findPreviewsOfList();
    };

    items.onDrop = [this] (auto& dropped) { AddItemsToBatchList (dropped); };
    items.onMove = [] { state().setBatchAltered (true); };
    // itemSelected() skips a cell that is one of several. If the rest are then deselected, the one
    // that stays gets to the card from here.
    items.onSelectionChanged = [this]    // the others may have left the selection
    {
        if (const auto selected = items.getSelectedCell(); selected.size() == 1)
            showOnCard (*this, *getItemOf (*selected.front()));
    };
    discs.onSelectionChange = [this] { selectionChanged(); };

    for (auto* list : std::initializer_list<ComponentMatrix*> { &items, &discs })
    {
        list->setAllowMultipleSelection (true);
        list->setTitle ("Batch list");
    }

    viewport.setScrollBarsShown (true, false);
    addAndMakeVisible (header);
    addAndMakeVisible (viewport);
    addAndMakeVisible (buttons);
    // The stored number is brought into the range of the views, as layOutCells() picks from a
    // table with it. Comes last, because it lays out the viewport and the cells.
    showAs ((View) juce::jlimit<int> (large, disc, state().currentBatchViewType));
}

KvBatchComponent::~KvBatchComponent()
{
    panel = nullptr;
    KvDataModel::getInstance()->batchItems = nullptr;
    Utilities::showItemsInstalledSince = nullptr;
    // The cells are destroyed after this body, so the pointers are still good here.
    releaseItems (getBatchListItems());
}

//---- What the list holds

std::vector<KvBatchItemDS*> KvBatchComponent::getBatchListItems() const
{
    std::vector<KvBatchItemDS*> list;

    for (auto& cell : items.getAllCells())
        list.push_back (getItemOf (*cell));

    return list;
}

// With listOrder the items come as they stand in the list, otherwise in the order in which the
// grid keeps its selection. In the disc view the flag has no effect.
std::vector<KvBatchItemDS*> KvBatchComponent::getSelectedBatchListItems (bool listOrder) const
{
    if (getView() == disc)
        return discs.getSelected (getBatchListItems());

    std::vector<KvBatchItemDS*> list;

    if (listOrder)
        for (int index : items.getSelectedIndices())
            list.push_back (getItemOf (items.getCell (index)));
    else
        for (auto* cell : items.getSelectedCell())
            list.push_back (getItemOf (*cell));

    return list;
}

KvBatchItemDS* KvBatchComponent::getActiveBatchItem() const
{
    const auto selected = getSelectedBatchListItems (false);
    return selected.empty() ? nullptr : selected.front();
}

bool KvBatchComponent::isAllBatchItemSelected() const
{
    // An empty list doesn't count as wholly selected.
    return getBatchListCount() > 0 && (int) getSelectedBatchListItems (true).size() == getBatchListCount();
}

void KvBatchComponent::selectAlone (KvBatchItemCell& cell)
{
    items.deselectAll();
    items.selectCell (cell);
    items.scrollToCell (cell);
}

void KvBatchComponent::selectOnly (const std::set<const KvBatchItemDS*>& wanted)
{
    // The wanted pointers are just compared, not followed, so one whose item has left the list
    // does no harm.
    const auto all = getBatchListItems();
    std::vector<int> places;

    for (int i = 0; i < (int) all.size(); ++i)
        if (wanted.contains (all[(size_t) i]))
            places.push_back (i);

    items.deselectAll();
    items.selectCellsWithIndices (places);
}

void KvBatchComponent::selectFirstItemInList()
{
    if (getBatchListCount() > 0)
        selectAlone (static_cast<KvBatchItemCell&> (items.getCell (0)));
}

void KvBatchComponent::scrollToLastItem()
{
    if (getView() != disc && getBatchListCount() > 0)
        items.scrollToCell (*items.getAllCells().back());
}

//---- Adding

// The settings card has the name in a field.
static void itemRenamed (KvBatchItemDS& item)
{
    item.edited = true;
    state().setBatchAltered (true);

    // A name that the user typed must not be taken for an automatic one any more. Items without
    // output settings fall through the cast as null.
    if (auto* automatic = dynamic_cast<NamedAfterText*> (item.outputSettings.get()))
        automatic->autoName = false;

    auto* page = KvGuiManager::getInstance()->currentSettingsComponent;

    // The output page is filled anew just when it belongs to the renamed item; another item's
    // fields stay as they are.
    if (auto* output = page != nullptr && &item == state().currentBatchItem ? page->getOutputComponent() : nullptr)
        output->setItemBatchData (&item);
}

// Takes over the item and returns its cell, which is valid until it is removed. It doesn't mark
// the list as altered: that is left to the callers, since loading comes this way as well.
KvBatchItemCell& KvBatchComponent::append (std::unique_ptr<KvBatchItemDS> item)
{
    // Counts on for as long as the program runs, so the number of a removed item isn't given out
    // again. A copy loses the number it brought along.
    static int lastNumber = 0;
    item->itemNumber = ++lastNumber;    // copies that are kept for Cancel find their item by it

    auto& cell = items.addCell (std::make_unique<KvBatchItemCell> (std::move (item)));
    cell.showAsRow (getView() == detail);
    cell.onSelect = [this] (KvBatchItemCell& selected, bool isOneOfSeveral) { itemSelected (selected, isOneOfSeveral); };
    cell.onDeselect = [this] { selectionChanged(); };
    cell.onDoubleClick = []
    {
        if (! isOnSettingsCard())    // there its first click has shown the item, and "Edit" would lead away
            send (Event::editBatchItem);
    };
    // The cell can be captured by reference, because it holds this callback itself and both end
    // together.
    cell.onRename = [&cell] { itemRenamed (*cell.item); };
    cell.onMenu = [this, &cell] { showBatchItemMenu (*this, cell); };
    state().setBatchHaveItems (true);
    listChanged();
    return cell;
}

void KvBatchComponent::addBatchItem (const KvBatchItemDS& item, bool fromFile, bool select)
{
    if (item.productData == nullptr || (! fromFile && ! item.canBeAdded))
        return;

    auto copy = item.createCopy();
    // Must be settled before the defaults are applied, which fill itemSettings. An item that
    // brings settings, such as a duplicate, keeps its own.
    const bool takesDefaults = ! fromFile && copy->itemSettings == nullptr;

    if (takesDefaults)
        applyDefaultSettingsToBatchItem (*copy);

    auto& cell = append (std::move (copy));

    if (takesDefaults && KvUserPreferences::getInstance()->general().applySettingsOnBatchIcon && isShownOtherwise (*cell.item))
        cell.showSettings();

    if (select && ! fromFile)
        selectAlone (cell);
}

void KvBatchComponent::tellOf (const LeftOutItems& unseen)
{
    const PicturesOfDocument::Pause pause;

    if (unseen.notice.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, unseen.notice);
}

void KvBatchComponent::addCopiesOf (const std::vector<KvBatchItemDS*>& originals)
{
    const CellGrid::Addition together (items);

    // The originals may stand in this very list. Growing the grid doesn't move them, as cells hold
    // their items by pointer.
    for (const auto* item : originals)
        addBatchItem (*item, false, false);
}

void KvBatchComponent::addLoadedItems (KvBatchItems& loaded, LeftOutItems unseen, ListOrigin origin)
{
    // Has to come before the cells are added, since getBatchListCount() grows with them. Behind 3
    // shown items, place 2 of the loaded list becomes 5.
    for (auto& item : unseen.items)
        leftOut.items.push_back ({ item.place + getBatchListCount(), std::move (item.record) });

    // The origin is needed to read the records again. A call without unseen items leaves it alone,
    // for those that are still waiting.
    if (! unseen.items.empty())
        originOfLeftOut = origin;

    const CellGrid::Addition together (items);

    for (auto* item : loaded)
    {
        item->edited = true;    // what was set for it isn't known any more

        // The cell is made first, then the flag is read. The item belongs to the cell by now, but
        // the pointer is still good.
        if (auto& cell = append (std::unique_ptr<KvBatchItemDS> (item)); item->imageChanged)
            cell.showSettings();
    }

    // The array forgets its items without deleting them, because the cells own them now.
    loaded.clearQuick (false);
}

namespace
{
    // Reads the bytes in place, without a copy of its own, so the output stream must outlive it.
    // The origin travels along with the stream.
    struct StoredList : juce::MemoryInputStream, ListOrigin
    {
        StoredList (const juce::MemoryOutputStream& list, ListOrigin origin)
            : MemoryInputStream (list.getData(), list.getDataSize(), false), ListOrigin (origin) {}
    };
}

void KvBatchComponent::showItemsInstalledSince()
{
    if (leftOut.items.empty())
        return;

    // The waiting records are written to memory as a batch list of their own and read back like a
    // file. What can be shown this time comes out in `installed`, the rest in `others`.
    juce::MemoryOutputStream list;
    ItemLengths::List lengths;
    StoredBatchList ({}, leftOut).writeTo (list, &lengths);
    ItemLengths::write (list, lengths);
    StoredList in (list, originOfLeftOut);
    KvBatchItems installed;
    LeftOutItems others;
    juce::String otherEditions;

    {
        const juce::File file (KvDataModel::getInstance()->getBatchListName());
        const PicturesOfDocument pictures (file, file, getEndOfBatchList());

        // Up to here leftOut is untouched, so a failed reading or one without new items changes
        // nothing.
        if (! KvBatchItemDS::readBatchFromFile (installed, in, &others) || installed.isEmpty())
            return;

        for (auto* item : installed)
        {
            PicturesOfDocument::relink (*item->itemSettings);
            item->imageChanged = isShownOtherwise (*item);
        }

        otherEditions = takeOtherEditions (file, pictures, installed);
    }

    // Each goes where it stood among the others.
    std::vector<int> places;
    LeftOutItems stillOut;

    // Places in `others` are indices into leftOut. Take records at places 1, 3 and 4 of which the
    // second is still out: `others` has place 1, so i = 1 stays. The first goes to 1 - 0 = 1 among
    // the shown, the third to 4 - 1 = 3, because one before it remains unseen.
    for (int i = 0; i < (int) leftOut.items.size(); ++i)
        if (const auto next = stillOut.items.size(); next < others.items.size() && others.items[next].place == i)
            stillOut.items.push_back (std::move (leftOut.items[(size_t) i]));
        else
            places.push_back (leftOut.items[(size_t) i].place - (int) next);

    leftOut = std::move (stillOut);
    const int last = getBatchListCount();
    // Nothing unseen is handed over, as leftOut has just been set. The new cells are at the end
    // for now, from index `last` on.
    addLoadedItems (installed, {});
    renewRescuedBatchList();

    std::vector<const MatrixCell*> order;

    // Builds the wanted order: old cells as they stand, then new ones put in at their places. With
    // A and B shown and places 1 and 3 for x and z, it grows from A B to A x B and A x B z. The
    // minimum keeps a place from lying beyond the end.
    for (int i = 0; i < getBatchListCount(); ++i)
        order.insert (i < last ? order.end() : order.begin() + std::min (places[(size_t) (i - last)], i), &items.getCell (i));

    // Sorted by one binary digit of the new places after the other: the grid moves any number of cells at once, and a list can have thousands.
    for (size_t digit = 1; digit < order.size(); digit *= 2)
    {
        // Relies on moveCells() keeping the order among the cells it moves and among those it
        // leaves. From A B x z to A x B z: digit 1 sends x and z back, which changes nothing, then
        // digit 2 sends B and z back. 4000 cells take 12 rounds.
        std::set<const MatrixCell*> behindOthers;

        for (size_t i = 0; i < order.size(); ++i)
            if ((i & digit) != 0)
                behindOthers.insert (order[i]);

        items.moveCells (behindOthers, getBatchListCount());
    }

    // Told last, when the grid and the places agree again.
    if (otherEditions.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, otherEditions);
}

void KvBatchComponent::addBatchItemFromWizard (const KvBatchItemDS& item)
{
    if (getView() == disc)
        return;

    if (item.productData == nullptr || item.productData->productType == kNoProductType)
    {
        auto& shouldTell = KvUserPreferences::getInstance()->general().notifyOnRenderItemDropInBatchList;
        bool isTicked = false;

        // The tick silences the message, but the item is still refused.
        if (shouldTell)
        {
            Utilities::showErrorMessageDialog (TzDialogNotification, "Rendered items cannot be dropped.",
                                               Utilities::kButtonsOKDontShow, &isTicked);
            shouldTell = ! isTicked;
        }

        return;
    }

    // Goes straight to append(): the settings made in the wizard stay, without defaults and
    // without a look at canBeAdded.
    auto& cell = append (item.createCopy());
    cell.item->edited = true;

    if (KvUserPreferences::getInstance()->general().applySettingsOnBatchIcon)
        cell.showSettings();

    selectAlone (cell);
    state().setBatchAltered (true);
}

// A folder stands for what it holds, and the way out of one for nothing.
void KvBatchComponent::addListedItem (const KvBatchItemDS& item)
{
    auto* facade = item.productData != nullptr ? KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType) : nullptr;

    if (facade == nullptr || item.productData->getItemID() == "..")
        return;

    // An empty folder is still a folder: it adds nothing, and isn't tried as an item itself.
    // Folders within folders are followed by the same method.
    if (const auto content = facade->getFolderItems (item))
    {
        for (auto* inside : *content)
            addListedItem (*inside);
    }
    else if (const auto converted = facade->forBatchList (item.createCopy()))
    {
        // Not selected here, since a folder can bring many; AddItemsToBatchList() selects the last
        // one at the end.
        addBatchItem (*converted, false, false);
    }
}

void KvBatchComponent::AddItemsToBatchList (const std::vector<KvBatchItemDS*>& listed)
{
    if (getView() == disc || listed.empty())
        return;

    // A line can add nothing, one item or a whole folder, so the count tells afterwards whether
    // anything came in.
    const auto countBefore = getBatchListCount();

    // A line may ask the user for something, after which its list is another.
    std::vector<std::unique_ptr<KvBatchItemDS>> copies;

    for (auto* item : listed)
        copies.emplace_back (item->createCopy());

    std::vector<KvBatchItemDS*> hits;    // of a search whose details may not be read yet
    std::transform (copies.begin(), copies.end(), std::back_inserter (hits), [] (auto& copy) { return copy.get(); });
    SearchThread::completeNow (hits);

    {
        // Declared before `together`, and therefore destroyed after it: the grid has finished the
        // addition before the messages' turn comes.
        const MessagesTogether toTell;
        const CellGrid::Addition together (items);

        for (const auto& item : copies)
            addListedItem (*item);
    }

    if (getBatchListCount() == countBefore)
        return;

    selectAlone (static_cast<KvBatchItemCell&> (*items.getAllCells().back()));
    state().setBatchAltered (true);
}

void KvBatchComponent::applyDefaultSettingsToBatchItem (KvBatchItemDS& item)
{
    const auto& data = *item.productData;
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (data.productType);
    auto* defaults = KvUserPreferences::getInstance()->getDefaultSettingsForProduct (data.productType, item);

    // The item then goes into the list without settings. getItemsLike() leaves such items out.
    if (facade == nullptr || defaults == nullptr)
        return;

    // The product's own values come first and the user's defaults after them, so the later step
    // decides where both set the same value.
    item.itemSettings = defaults->itemSettings->createItemSettingsObject();
    facade->getItemSettingsForBatch (data, *item.itemSettings);
    item.itemSettings->applyDefaultSettingsFromPreference (*defaults);

    item.outputSettings = facade->getOutputSettingsForBatch (data);

    // Without output settings from the product, the user's defaults are copied. Their name belongs
    // to something else and is replaced by one made from this product.
    if (item.outputSettings == nullptr && defaults->outputSettings != nullptr)
    {
        item.outputSettings = defaults->outputSettings->createCopy();
        item.outputSettings->saveName = facade->nameOfOutput (data);
    }

    if (item.outputSettings != nullptr && defaults->outputSettings != nullptr)
        item.outputSettings->setOutputValuesExceptName (*defaults->outputSettings);
}

//---- Removing

// Whoever shows an item lets go of it before it goes.
void KvBatchComponent::releaseItems (const std::vector<KvBatchItemDS*>& going)
{
    const auto goes = [&] (KvBatchItemDS* item) { return item != nullptr && std::find (going.begin(), going.end(), item) != going.end(); };

    if (! goes (editedItem) && ! goes (state().currentBatchItem))
        return;

    // Both pointers are cleared even if just one of them is going, and before the panels are
    // unbound, so that nothing finds the old item through them.
    editedItem = state().currentBatchItem = nullptr;

    if (state().unbindSettingsPanels != nullptr)
        state().unbindSettingsPanels();
}

// Those that aren't shown stay between the same others.
static void closeGaps (LeftOutItems& leftOut, const std::vector<int>& going)
{
    for (int i = 0; auto& item : leftOut.items)
    {
        // A place counts shown and unseen items alike; without the i unseen ones before it, the
        // shown ones remain. In A B x C y D, x has place 2 and y 4. If A and C go (indices 0 and
        // 2, which must ascend), x has one of them before it and moves to 1, y has both and moves
        // to 2: B x y D.
        const int shownBefore = item.place - i++;
        item.place -= (int) (std::lower_bound (going.begin(), going.end(), shownBefore) - going.begin());
    }
}

// Returns false just when the deletion has emptied the list. If there was nothing to do or the
// user declined, it is true.
bool KvBatchComponent::deleteKeyPressed()
{
    const auto selected = getSelectedBatchListItems (true);

    if (selected.empty() || getView() == disc || (isAllBatchItemSelected() && ! confirmClearing (*this)))
        return true;

    // The indices are valid only until the cells are removed, so the gaps are closed and the items
    // released first.
    const auto going = items.getSelectedIndices();
    closeGaps (leftOut, going);
    releaseItems (selected);
    const auto deleted = items.removeSelectedCells (true);

    if (const int left = getBatchListCount(); left > 0)
    {
        const auto& cells = items.getAllCells();
        // The item on the card stays selected if it survived; otherwise it is the one that moved
        // up to the first deleted place, or the last. Of 5 items without indices 3 and 4, that is
        // min (3, 2) = 2.
        const auto edited = std::find_if (cells.begin(), cells.end(), [this] (auto& cell) { return getItemOf (*cell) == editedItem; });
        selectAlone (static_cast<KvBatchItemCell&> (isOnSettingsCard() && edited != cells.end()
                                                        ? **edited : items.getCell (juce::jmin (going.front(), left - 1))));
    }
    else
    {
        leftOut = {};
        DraftPresetMonitor::clearFiles();
    }

    state().setBatchHaveItems (getBatchListCount() > 0);
    selectionChanged();
    listChanged();
    return getBatchListCount() > 0;
}

// Doesn't ask; that is up to the caller. The unseen records go even when no item is shown, though
// the result is false then.
bool KvBatchComponent::removeAllBatchItems()
{
    leftOut = {};

    if (getBatchListCount() == 0)
        return false;

    releaseItems (getBatchListItems());
    DraftPresetMonitor::clearFiles();
    auto deleted = items.removeAllCells (true);
    state().setBatchHaveItems (false);
    selectionChanged();
    listChanged();

    while (! deleted.empty())       // the newest first: the project finds their sources at once
        deleted.pop_back();

    return true;
}

//---- Settings

// The selection may be another than what the card shows, or none.
KvBatchItemDS* KvBatchComponent::getItemInWork() const
{
    return isOnSettingsCard() && editedItem != nullptr ? editedItem : getActiveBatchItem();
}

void KvBatchComponent::setDefaultClicked()
{
    if (auto* item = getItemInWork())
        KvUserPreferences::getInstance()->setDefaultSettingsForProduct (*item);
}

std::vector<KvBatchItemDS*> KvBatchComponent::getItemsLike (const KvBatchItemDS& model) const
{
    // The model is among the result if it stands in the list and has settings.
    auto alike = getBatchListItems();
    std::erase_if (alike, [&] (auto* item)
    {
        return item->itemSettings == nullptr || item->productData->productType != model.productData->productType
            || item->productData->itemProductType != model.productData->itemProductType;
    });
    return alike;
}

void KvBatchComponent::setValuesToAllItems (const KvBatchItemDS& source)
{
    for (auto* item : getItemsLike (source))
    {
        if (item != &source)    // it would lose what others don't take
            item->itemSettings->applySettingsToAll (const_cast<KvBatchItemDS&> (source), *item);

        item->edited = item->imageChanged = true;
    }
}

void KvBatchComponent::setOutputLocationToAllItems (const juce::String& folder)
{
    if (folder.isEmpty())
        return;

    for (auto* item : getBatchListItems())
        if (auto* output = item->outputSettings.get())
        {
            // keepOutputOf() is called before the folder changes, and what it returns runs at the
            // end of this pass, after the new values are set.
            const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (*item) };
            output->saveLocation = folder;

            // What a still can be written as besides follows its picture again.
            if (auto* still = dynamic_cast<StillOutputValues*> (output))
                still->documentLocation = still->vectorLocation = {};
        }
}

//---- Selection

void KvBatchComponent::selectionChanged()
{
    // Looks at the grid in view, as the other one can still have a selection of its own. The
    // buttons are updated after the state is set.
    state().setBatchItemSelected (getView() == disc ? ! discs.getSelectedCell().empty() : ! items.getSelectedCell().empty());
    buttons.update();
}

void KvBatchComponent::itemSelected (KvBatchItemCell& cell, bool isOneOfSeveral)
{
    selectionChanged();

    if (! isOneOfSeveral)
        showOnCard (*this, *cell.item);
}

//---- Views

KvBatchComponent::View KvBatchComponent::getView() const    { return (View) state().currentBatchViewType; }

ComponentMatrix& KvBatchComponent::getGridInView()
{
    if (getView() == disc)
        return discs;

    return items;
}

void KvBatchComponent::showAs (View view)
{
    // Comes first, because getView(), and with it the grid and the cell size chosen below, reads
    // this value.
    state().currentBatchViewType = view;
    ProgramState::get().batchTakesItems = view != disc;

    if (view == disc)
        discs.show (getBatchListItems());

    // The grids are members of the panel, hence the false: the viewport must not delete them.
    viewport.setViewedComponent (&getGridInView(), false);
    layOutCells();

    if (const auto selected = items.getSelectedCell(); view != disc && ! selected.empty())
        items.scrollToCell (*selected.front());

    selectionChanged();
    repaint();
}

void KvBatchComponent::layOutCells()
{
    struct Size { int width, height, gap; };
    // Leaves 12 pixels beside the scroll bar. With 80 left, a row would want 100 and gets 80;
    // before the first layout the room is negative, and cells are 60 wide.
    const int room = viewport.getWidth() - viewport.getScrollBarThickness() - 12;
    const Size sizes[] { { 164, 144, 8 }, { 76, 78, 6 }, { juce::jmax (100, room), 38, 2 }, { 164, 124, 8 } };
    const auto size = sizes[getView()];

    ListSettings settings;
    settings.cellWidth = juce::jmin (size.width, juce::jmax (60, room));
    settings.cellHeight = size.height;
    settings.interCellSpacingX = settings.interCellSpacingY = size.gap;
    settings.topMargin = 10;

    for (auto& cell : items.getAllCells())
        static_cast<KvBatchItemCell&> (*cell).showAsRow (getView() == detail);

    getGridInView().setSettings (settings);
}

// The empty list says how to fill it.
void KvBatchComponent::listChanged()
{
    buttons.update();
    repaint();
}

std::vector<KvBatchItemDS*> KvBatchComponent::updateThumbnails()
{
    constexpr int longestMs = 4000;
    // The 4 seconds are for the whole list. Once they are over, the remaining cells are still
    // asked, but told that there is no time; whichever isn't up to date is returned to the caller.
    const auto end = media::Patience::ofWindow (longestMs);
    std::vector<KvBatchItemCell*> cells;
    std::vector<KvBatchItemDS*> outdated;

    for (auto& cell : items.getAllCells())
        cells.push_back (static_cast<KvBatchItemCell*> (cell.get()));

    std::stable_partition (cells.begin(), cells.end(), [] (auto* cell) { return cell->isVisible(); });    // what the user sees comes first

    for (auto* cell : cells)
        if (! cell->updateThumbnail (media::Patience::in (0) < end))
            outdated.push_back (cell->item.get());

    return outdated;
}

void KvBatchComponent::itemsChanged()
{
    for (auto& cell : items.getAllCells())
        static_cast<KvBatchItemCell&> (*cell).itemChanged();
}

void KvBatchComponent::loadThumbnails()
{
    // With 8 threads this allows 24 seconds in all. The leading colons are needed: within the
    // class, the bare name means this method.
    constexpr double secondsOfEachCore = 3;
    ::loadThumbnails (getBatchListItems(), secondsOfEachCore * WorkPool::numThreads());
}

void KvBatchComponent::lookAndFeelChanged()
{
    for (auto* item : getBatchListItems())
        if (auto* images = item->getBatchImages())
            images->updateLookAndFeel (*item);

    // Follows the images, so that the cells show them in the new look.
    itemsChanged();
}

//---- Look

void KvBatchComponent::resized()
{
    const auto selected = items.getSelectedCell();
    // Has to be found out before the bounds change. If the user has scrolled away from the
    // selected cell, a resize doesn't pull him back to it.
    const bool isSeen = getView() != disc && selected.size() == 1 && viewport.getViewArea().intersects (selected.front()->getBounds());
    auto area = getLocalBounds();
    header.setBounds (area.removeFromTop (KvBrowserHeader::height));
    buttons.setBounds (area.removeFromBottom (buttons.getHeightNeeded()));
    viewport.setBounds (area.withTrimmedLeft (4));
    layOutCells();

    if (isSeen)    // the buttons need more room while one edits
        items.scrollToCell (*selected.front());
}

void KvBatchComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getBatchPanelBackgroundColour());

    if (getBatchListCount() == 0 && ! items.isDraggedOver())
    {
        g.setColour (skin.getHelpTextColour());
        g.setFont (skin.getFont (13));
        g.drawFittedText ("Drag items here to edit and render them.", viewport.getBounds().reduced (20),
                          juce::Justification::centred, 4, 1.0f);
    }
}

bool KvBatchComponent::keyPressed (const juce::KeyPress& key)
{
    // "Rename" in the item menu comes here as well, with an F2 key of its own making.
    if (key.isKeyCode (juce::KeyPress::F2Key) && items.getSelectedCell().size() == 1 && getView() != disc)
    {
        auto& cell = static_cast<KvBatchItemCell&> (*items.getSelectedCell().front());
        items.scrollToCell (cell);    // out of view it gets no keyboard
        cell.editName();
    }
    else if (key == juce::KeyPress::deleteKey)
        send (Event::deleteBatchItems);
    else if (ItemMenuPlace::isAskedForBy (key) && ! items.getSelectedCell().empty() && getView() != disc)
    {
        // With several selected, the menu opens at the last one, though it is for the whole
        // selection.
        auto& last = static_cast<KvBatchItemCell&> (*items.getSelectedCell().back());
        ItemMenuPlace::openAt (items, last.getBounds(), [&] { showBatchItemMenu (*this, last); });
    }
    else
        return key == juce::KeyPress::backspaceKey;    // of who still corrects what he typed before "OK"; nor is it for the canvas

    return true;
}
