// What is done with the settings of items in the batch list: shown, taken over by others, kept as defaults. An item can hold others,
// which are opened above it and closed again.
#include <korvane3/batch/BatchListFiles.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/CopiedAttributes.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/KeptByLists.h>
#include <korvane3/batch/OutputLocationDialog.h>
#include <korvane3/batch/PasteCustomAttributesDialog.h>
#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/catalog/install/InstalledPreviews.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PasteRules.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/CardPanels.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ItemsInView.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/SoundListPlayer.h>
#include <platform/desktop/ShownNames.h>
#include <toolkit/StepTime.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/dialogs/MessageDialog.h>

static KvBatchComponent& panel()    { return *KvBatchComponent::getPanel(); }

//---- Items that are open, the one of the batch list first

struct OpenedItem
{
    KvBatchItemDS* item;
    std::unique_ptr<KvBatchItemDS> before;
    std::shared_ptr<SettingsHistory> history;    // null: it has one of its own
    bool isSaved = false;                        // "before" is what a file has
};

static std::vector<OpenedItem>& openedItems()
{
    static std::vector<OpenedItem> items;
    return items;
}

// Of those of the list, by their numbers, since they were edited first: neither "OK" nor "Cancel" makes a slip final.
static std::map<int, std::shared_ptr<SettingsHistory>> histories;
static std::multimap<int, std::unique_ptr<KvBatchItemDS>> cancelledTexts;    // one may be changed, and cancelled again, without being opened

// Of textures that were opened out of a text. Each time they are other items.
static std::map<const KvBatchItemDS*, std::shared_ptr<SettingsHistory>> historiesOfChildren;
static std::shared_ptr<SettingsHistory> continued;    // of the one that is opened next. Those that lay in its place have left theirs

void endEditing()    { openedItems().clear(); }

static std::map<int, size_t> digestsBefore, digestsGiven;    // with "Edit" or a save, and of items that got the settings of another one
static std::map<int, juce::String> foldersGiven;             // when all got the same

static const ProgramStep closing { ProgramStep::releaseItems, []    // the next list counts its items anew
{
    endEditing();
    histories.clear();
    historiesOfChildren.clear();
    continued.reset();
    cancelledTexts.clear();
    digestsBefore.clear();
    digestsGiven.clear();
    foldersGiven.clear();
} };

//---- Those that the user has changed

ItemsBefore ItemsBefore::now()
{
    ItemsBefore items { KvDataModel::getInstance()->copyBatchItems(), {}, KvStateManager::getInstance()->getBatchChanges() };

    for (const auto* item : panel().getBatchListItems())
        items.digests[item->itemNumber] = getDigest (*item);

    return items;
}

static bool isChanged (const KvBatchItemDS& item)
{
    const auto before = digestsBefore.find (item.itemNumber);
    return before != digestsBefore.end() && before->second != getDigest (item);    // "Cancel" leaves those that came since
}

std::vector<KvBatchItemDS*> getOtherChangedItems()
{
    auto items = panel().getBatchListItems();
    std::erase_if (items, [] (auto* item) { return item == panel().editedItem || ! isChanged (*item); });
    return items;
}

bool areItemsChanged()
{
    const auto items = panel().getBatchListItems();
    return std::any_of (items.begin(), items.end(), [] (auto* item) { return isChanged (*item); });
}

void noteEdited()
{
    if (auto* item = panel().editedItem; item != nullptr && isChanged (*item))
        item->edited = true;
}

// What isn't the user's doing changes no item for him: previews that come or go, the form into which the card brings what it loads, the
// zoom with which he looks at it.
class Unchanged
{
public:
    explicit Unchanged (std::vector<KvBatchItemDS*> some) : items (std::move (some))
    {
        std::erase_if (items, [] (auto* item) { return isChanged (*item); });
        std::sort (items.begin(), items.end());
    }

    void stay() const
    {
        for (auto* item : panel().getBatchListItems())
            if (std::binary_search (items.begin(), items.end(), item))
                digestsBefore[item->itemNumber] = getDigest (*item);
    }

private:
    std::vector<KvBatchItemDS*> items;
};

static std::optional<Unchanged> lookedAt;    // the item in view
static unsigned changesBefore = 0;           // of the list, when the card had loaded it

static bool isBeforeInFile = false;          // the list, as "Cancel" leaves it

// What is being written now is later than that, and whether it will arrive isn't known.
bool wasListSaved()
{
    return isBeforeInFile && ! isBatchListBeingWritten() && KvDataModel::getInstance()->areBatchItemsThoseOfCopy();
}

static void setItemsBefore (ItemsBefore items, bool areInFile)
{
    isBeforeInFile = areInFile;
    KvDataModel::getInstance()->storeBatchItemsCopy (std::move (items.copies));
    digestsBefore = std::move (items.digests);
    panel().isSavedWhileEditing = false;
}

static void forgetRemovedItems()
{
    std::set<int> numbers;

    for (const auto* item : panel().getBatchListItems())
        numbers.insert (item->itemNumber);

    const auto isGone = [&] (auto& known) { return ! numbers.contains (known.first); };
    std::erase_if (histories, isGone);
    std::erase_if (cancelledTexts, isGone);
}

// With "OK", a click on another item or a save: how it is then stays within reach of "Undo". Texts see to it by themselves.
static void keepState (KvBatchItemDS& item, SettingsHistory* history, bool alsoUndone = false)
{
    if (history != nullptr)
        history->keepNow();
    else if (auto* rules = dynamic_cast<PasteRules*> (item.itemSettings.get()))
        rules->keepSteps (item, alsoUndone);
}

static SettingsHistory* findHistory (const KvBatchItemDS& item)
{
    const auto found = histories.find (item.itemNumber);
    return found != histories.end() ? found->second.get() : nullptr;
}

static juce::Time began;
juce::Time whenEditingBegan()    { return began; }

void beginEditing()
{
    began = juce::Time (nextStepTime());
    endEditing();
    forgetRemovedItems();

    for (auto* item : panel().getBatchListItems())
    {
        auto* history = findHistory (*item);

        if (history != nullptr)
            history->note (*item);

        keepState (*item, history);
    }

    lookedAt.reset();
    setItemsBefore (ItemsBefore::now(), ! KvStateManager::getInstance()->isBatchAltered() && ! isBatchListBeingWritten());
}

void goOnEditing (ItemsBefore saved)
{
    noteEdited();
    changesBefore = std::max (changesBefore, saved.changes);    // some may have been made while the file was being written
    setItemsBefore (std::move (saved), true);

    for (auto& opened : openedItems())
    {
        opened.before = opened.item->createCopy();
        opened.isSaved = true;

        if (opened.history != nullptr)
            opened.history->note (*opened.item);

        keepState (*opened.item, opened.history.get());
    }

    if (! openedItems().empty())
        lookedAt.emplace (std::vector { openedItems().front().item });

    if (auto* player = getActivePlayer())
        player->noteSaved();
}

//---- "Undo"

static bool isInList (const KvBatchItemDS* item)
{
    const auto items = panel().getBatchListItems();
    return std::count (items.begin(), items.end(), item) > 0;
}

static std::shared_ptr<SettingsHistory> newHistory (const KvBatchItemDS& item)
{
    const bool hasOwn = ProductLine::of (item.productData->productType).settings.editsItem;
    return hasOwn ? nullptr : std::make_shared<SettingsHistory> (item);
}

// What was done to the item while another one was on the card is a step, too.
static std::shared_ptr<SettingsHistory> getHistory (const KvBatchItemDS& item)
{
    auto& history = histories[item.itemNumber];

    if (history == nullptr)
        history = newHistory (item);
    else
        history->note (item);

    return history;
}

// Others are replaced as they were kept with "OK". The one on the card is still being worked on.
void keepSettingsOf (const std::vector<KvBatchItemDS*>& items)
{
    for (auto* item : items)
        if (const auto history = getHistory (*item); ! (isOnSettingsCard() && item == panel().editedItem))
            keepState (*item, history.get());
}

// Null: the item on the card has none, or it has gone.
static OpenedItem* getItemWithHistory()
{
    auto& opened = openedItems();
    const bool isThere = isOnSettingsCard() && ! opened.empty() && isInList (opened.front().item);    // which holds the others
    return isThere && opened.back().history != nullptr ? &opened.back() : nullptr;
}

static unsigned changesNoted = 0;    // of the list, when that item was shown or its last step was noted

static StepsShown* getStepsShown()    { return dynamic_cast<StepsShown*> (getActivePlayer()); }

static void showSteps()
{
    auto* shown = getStepsShown();

    if (const auto* opened = getItemWithHistory(); opened != nullptr && shown != nullptr)
        shown->showSteps (opened->history->canUndo(), opened->history->canRedo());
}

// What the program does by itself changes nothing for the user: an item that he has left alone, or taken back, counts as it was.
static void accept (SettingsHistory& history, const KvBatchItemDS& item)
{
    const auto then = history.getDigestThen();
    history.accept (item);

    for (auto* known : { &digestsBefore, &digestsGiven })
        if (const auto found = known->find (item.itemNumber); found != known->end() && found->second == then)
            found->second = history.getDigestThen();
}

bool noteSettings()
{
    const auto* shown = getStepsShown();
    const auto* opened = getItemWithHistory();

    if (opened == nullptr)
        return false;

    if (shown != nullptr && shown->isWithinStep())
        pauseActivePlayer();    // what plays has its layers otherwise

    if (KvStateManager::getInstance()->getBatchChanges() == changesNoted)    // a preview came, or a file could be read at last
        accept (*opened->history, *opened->item);
    else
        opened->history->note (*opened->item, shown != nullptr ? shown->getNudgedLayer() : juce::Uuid::null());

    changesNoted = KvStateManager::getInstance()->getBatchChanges();
    showSteps();
    return shown == nullptr || ! shown->isWithinStep();
}

// An item that wasn't changed keeps its steps, also those that were undone.
void putItemsBack (const std::set<KvBatchItemDS*>& staying, const std::function<void()>& leaveCard)
{
    takeEditedSettings();
    noteSettings();
    std::set<KvBatchItemDS*> texts, unchangedTexts;
    std::vector<KvBatchItemDS*> unchanged;

    for (auto* item : panel().getBatchListItems())
        if (auto* history = findHistory (*item); ! staying.contains (item))
        {
            const bool isText = ProductLine::of (item->productData->productType).settings.editsItem;

            if (isText)
                (isChanged (*item) ? texts : unchangedTexts).insert (item);
            else if (history != nullptr)
            {
                history->note (*item);    // also what was done to it before "Edit"

                if (isChanged (*item))
                    history->keepNow();    // "Cancel" lies beside "OK"
                else
                    unchanged.push_back (item);
            }
        }

    leaveCard();

    for (auto* text : texts)    // with the steps that led there, and those that were taken back: "Cancel" lies beside "OK"
    {
        keepState (*text, nullptr, true);
        auto kept = text->createCopy();
        text->exchangeSettings (*kept);
        cancelledTexts.emplace (text->itemNumber, std::move (kept));
    }

    KvDataModel::getInstance()->updateBatchWithOldValues (staying, unchangedTexts);

    for (const auto* item : unchanged)
        accept (*findHistory (*item), *item);
}

std::unique_ptr<KvBatchItemDS> takeCancelledText (const KvBatchItemDS& item)
{
    auto found = cancelledTexts.extract (item.itemNumber);
    return found ? std::move (found.mapped()) : nullptr;
}

void findPreviewsOfList()
{
    const auto items = panel().getBatchListItems();
    noteSettings();

    for (const auto* item : items)
        if (auto* history = findHistory (*item))
            history->note (*item);    // the user's changes until now

    const Unchanged others (items);
    Utilities::findPreviewsAgain (items);
    others.stay();

    for (const auto* item : items)
        if (auto* history = findHistory (*item))
            accept (*history, *item);
}

void findPreviewOf (KvBatchItemDS& item)
{
    const auto before = digestsBefore.find (item.itemNumber);
    const bool isAsBefore = before != digestsBefore.end() && ! isChanged (item);
    auto* history = findHistory (item);
    const bool isSettled = history != nullptr && history->getDigestThen() == getDigest (item);
    item.itemSettings->setPreviewPath (*item.productData);

    if (isAsBefore)
        before->second = getDigest (item);

    if (isSettled)
        accept (*history, item);
}

// A change has settled when the list hears of no further ones, and the mouse is released. So no panel has to think of it. What is tried in
// a dialog is a single one; a menu changes nothing before it is closed.
struct SettledChanges : juce::Timer
{
    void timerCallback() override
    {
        if (getItemWithHistory() == nullptr)
            return stopTimer();

        const auto changes = KvStateManager::getInstance()->getBatchChanges();
        auto* player = getActivePlayer();
        const bool isPlaying = getStepsShown() != nullptr && player->isMoviePlaying();    // with the layers as they are only meanwhile

        if (std::exchange (heardOf, changes) != changes || changes == changesNoted || isPlaying
             || juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown()
             || dynamic_cast<FakeWindow*> (juce::Component::getCurrentlyModalComponent()) != nullptr)
            return;

        noteSettings();
    }

    unsigned heardOf = 0;
};

static std::unique_ptr<SettledChanges> settledChanges;
static const ProgramStep notListening { ProgramStep::releaseItems, [] { settledChanges.reset(); } };

static void listenForChanges()
{
    constexpr int soon = 50;

    if (settledChanges == nullptr)
        settledChanges = std::make_unique<SettledChanges>();

    if (! settledChanges->isTimerRunning())
        settledChanges->startTimer (soon);
}

//---- What the card shows

// The form into which it brings the item is no step.
static void showTopItem()
{
    auto* cards = KvGuiManager::getInstance()->cards.getComponent();
    auto* card = cards != nullptr ? cards->getShownCard() : nullptr;
    KvStateManager::getInstance()->childEdit = openedItems().size() > 1;

    if (card != nullptr && ! openedItems().empty())
        card->cardLoad (openedItems().back().item);

    if (const auto* opened = getItemWithHistory())
    {
        accept (*opened->history, *opened->item);
        changesNoted = KvStateManager::getInstance()->getBatchChanges();
        showSteps();
        listenForChanges();
    }
}

static void open (KvBatchItemDS* item, std::shared_ptr<SettingsHistory> history)
{
    openedItems().push_back ({ item, item->createCopy(), std::move (history) });
    showTopItem();
}

bool undoSettings (bool redoes)
{
    if (getItemWithHistory() == nullptr)
        return false;

    if (juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown())    // what is being dragged is no step yet
        return true;

    auto* sound = dynamic_cast<KvPlayerComponent*> (getActivePlayer());
    const auto goOn = sound != nullptr ? sound->keepPlace() : nullptr;
    pauseActivePlayer();

    if (const auto* shown = getStepsShown(); shown != nullptr && shown->isWithinStep())
        return true;

    takeEditedSettings();    // what is being typed is the last step
    noteSettings();
    const auto* opened = getItemWithHistory();

    if (const auto former = opened != nullptr ? opened->history->exchange (*opened->item, redoes) : nullptr)
    {
        opened->item->imageChanged = true;

        if (const auto& items = openedItems(); items.size() > 1)    // the list may be saved before this one is left
            juce::NullCheckedInvocation::invoke (drawTexturesAnew, *items[items.size() - 2].item);

        KvStateManager::getInstance()->setBatchAltered (true);

        // Whatever has the keyboard may go, and what comes next would take the keys that are meant for the picture.
        auto* player = getActivePlayer();
        const bool isPictureEdited = player != nullptr && player->hasKeyboardFocus (true);
        juce::Component::unfocusAllComponents();
        showTopItem();
        noteEdited();
        panel().repaint();    // the item may have another name

        if (isPictureEdited && player->isShowing())
            player->grabKeyboardFocus();
    }

    juce::NullCheckedInvocation::invoke (goOn);
    return true;
}

static constexpr size_t mostChildren = 30;
static bool isChildGivenUp = false;
bool wasChildGivenUp()    { return isChildGivenUp; }

void continueStepsOf (const KvBatchItemDS& child)
{
    const auto found = historiesOfChildren.find (&child);
    const bool isThere = found != historiesOfChildren.end() && found->second->getDigestThen() == getDigest (child);
    continued = isThere ? std::make_shared<SettingsHistory> (*found->second) : nullptr;
}

static void close (bool keepChanges)
{
    auto& opened = openedItems();

    if (opened.empty())
        return;

    // The player has the old settings until another item is shown.
    KvBatchItemDS replaced;
    auto* item = opened.back().item;

    // A text has steps of its own, of which it undoes this one: "Cancel" lies beside "OK".
    const bool isOfText = opened.size() > 1 && opened[opened.size() - 2].history == nullptr;
    const bool goesBack = ! keepChanges && (! isOfText || opened.back().isSaved);
    isChildGivenUp = ! keepChanges && ! goesBack;

    if (isOfText && ! keepChanges)
        takeEditedSettings();

    if (isOfText)
        noteSettings();

    if (goesBack)
    {
        const auto copy = opened.back().before->createCopy();
        replaced.productData = std::exchange (item->productData, std::move (copy->productData));
        replaced.itemSettings = std::exchange (item->itemSettings, std::move (copy->itemSettings));
        replaced.outputSettings = std::exchange (item->outputSettings, std::move (copy->outputSettings));

        if (item->itemSettings != nullptr)
            item->itemSettings->setPreviewPath (*item->productData);

        if (KvStateManager::getInstance()->getBatchChanges() != changesBefore)
            renewRescuedBatchList();
    }

    if (opened.size() > 1)
    {
        if (historiesOfChildren.size() >= mostChildren)
            historiesOfChildren.clear();

        if (const auto history = opened.back().history; isOfText && history != nullptr)
        {
            history->note (*item);    // what "Cancel" did is a step, too
            historiesOfChildren[item] = history;
        }

        // A text that is shown again gives up one that was only looked at, and the preview would still have that.
        juce::NullCheckedInvocation::invoke (KvStateManager::getInstance()->unbindSettingsPanels);
        opened.pop_back();
    }

    showTopItem();
}

static void openChild (KvBatchItemDS* item)
{
    if (item == nullptr)
        return;

    auto history = std::exchange (continued, nullptr);
    open (item, history != nullptr ? std::move (history) : newHistory (*item));
}

static void showFromTheTop()
{
    if (! isOnSettingsCard())
        return;

    if (panel().editedItem == nullptr)
    {
        if (panel().getActiveBatchItem() == nullptr)
            panel().selectFirstItemInList();

        panel().editedItem = panel().getActiveBatchItem();
    }

    // What is done to an item belongs to the one that holds it, which hears of that when it is shown again.
    while (openedItems().size() > 1 && isInList (openedItems().front().item))
        close (true);

    noteSettings();
    const bool wasOnlyLookedAt = KvStateManager::getInstance()->getBatchChanges() == changesBefore;
    const auto left = std::exchange (lookedAt, std::nullopt);
    auto* former = openedItems().empty() ? nullptr : openedItems().front().item;
    openedItems().clear();

    if (auto* item = panel().editedItem)
    {
        lookedAt.emplace (std::vector { item });
        auto history = getHistory (*item);
        Utilities::findPreviewsAgain ({ item });    // they may have been installed, or gone, since it was opened
        open (item, std::move (history));
        lookedAt->stay();
        changesBefore = KvStateManager::getInstance()->getBatchChanges();
    }

    if (left && wasOnlyLookedAt)    // the card lets go of it when it has the next one
        left->stay();
    else if (isInList (former) && isChanged (*former))
        former->edited = former->imageChanged = true;    // also by what was done to an item that it holds

    if (isInList (former))
    {
        auto* history = findHistory (*former);

        if (history != nullptr)
            history->accept (*former);

        if (former != panel().editedItem)    // a click on another one means "OK"
            keepState (*former, history);
    }
}

//---- For several items

// Who sets one value more and gives them all again replaces only what he gave them before.
static bool hasOwnSettings (const KvBatchItemDS& item)
{
    const auto given = digestsGiven.find (item.itemNumber);
    return item.edited && (given == digestsGiven.end() || given->second != getDigest (item));
}

// While they are edited "Undo" brings them back. "Replace it?" is what he expects who thinks that he saves.
bool mayReplaceSettings (const KvBatchItemDS& item, const juce::File& file)
{
    noteEdited();
    return noteSettings() || ! hasOwnSettings (item) || dynamic_cast<const PasteRules*> (item.itemSettings.get()) != nullptr
        || Utilities::showErrorMessageDialog (TzDialogConfirmation, "Give up all that you have set for this item, and load "
                                                                        + desktop::asShown (file.getFileName()) + "?",
                                              Utilities::kButtonsOKCancel) == 1;
}

void noteSettingsGiven (const KvBatchItemDS& item)    { digestsGiven[item.itemNumber] = getDigest (item); }

template <typename HasOwn>
static bool doesReplace (const std::vector<KvBatchItemDS*>& items, const KvBatchItemDS& source, HasOwn hasOwn)
{
    return std::any_of (items.begin(), items.end(), [&] (auto* item) { return item != &source && hasOwn (*item); });
}

// "Cancel" would also take back what was set since "Edit", and the entry lies beside others of its menu.
static bool mayReplaceOtherSettings (const KvBatchItemDS& source)
{
    auto& shouldAsk = KvUserPreferences::getInstance()->general().notifyOnReplaceEditedSettings;

    if (! shouldAsk || ! doesReplace (panel().getItemsLike (source), source, hasOwnSettings))
        return true;

    bool isTicked = false;
    const int answer = Utilities::showErrorMessageDialog (TzDialogConfirmation,
                                                          "Replace all that you have set for the other items of this kind?",
                                                          Utilities::kButtonsOKCancelDontShow, &isTicked);
    shouldAsk = ! isTicked;
    return answer == 1;
}

static void applyToAll()
{
    takeWithoutPreview();

    if (const auto* item = panel().getItemInWork())
    {
        if (dynamic_cast<const PasteRules*> (item->itemSettings.get()) != nullptr)
            return (void) Utilities::showErrorMessageDialog (TzDialogNotification,
                                                             "Each text keeps settings of its own. Use \"Copy Attributes\" and "
                                                             "\"Paste Attributes\" in the batch list to give them to others.");

        if (! mayReplaceOtherSettings (*item))
            return;

        keepSettingsOf (panel().getItemsLike (*item));
        panel().setValuesToAllItems (*item);
        KvStateManager::getInstance()->setBatchAltered (true);

        if (KvUserPreferences::getInstance()->general().applySettingsOnBatchIcon)
            panel().updateThumbnails();

        for (const auto* other : panel().getItemsLike (*item))
            if (other != item)
                noteSettingsGiven (*other);

        showFromTheTop();

        if (panel().getItemsLike (*item).size() > 1)
            tellWhatOnlyListsKeep (*item, GivenBy::copying);
    }
}

static void storeAsDefaults()
{
    takeWithoutPreview();
    panel().setDefaultClicked();

    if (const auto* item = panel().getItemInWork())
        tellWhatOnlyListsKeep (*item, GivenBy::defaults);
}

void noteLocationGivenToAll()
{
    for (const auto* item : panel().getBatchListItems())
        if (item->outputSettings != nullptr)
            foldersGiven[item->itemNumber] = getOutputLocation (*item->outputSettings);
}

// Who gave all items a folder can give them another one unasked.
static bool hasOwnLocation (const KvBatchItemDS& item)
{
    if (const auto given = foldersGiven.find (item.itemNumber);
        given != foldersGiven.end() && item.outputSettings != nullptr && getOutputLocation (*item.outputSettings) == given->second)
        return false;

    const auto* defaults = KvUserPreferences::getInstance()->getDefaultSettingsForProduct (item.productData->productType, item);
    return item.outputSettings != nullptr && defaults != nullptr && defaults->outputSettings != nullptr
        && getOutputLocation (*item.outputSettings) != getOutputLocation (*defaults->outputSettings);
}

static void applyLocationToAll()
{
    takeWithoutPreview();

    if (const auto* item = panel().getItemInWork(); item != nullptr && item->outputSettings != nullptr)
    {
        const auto folder = getOutputLocation (*item->outputSettings);
        const auto losesFolder = [&] (const KvBatchItemDS& other)
        {
            return hasOwnLocation (other) && getOutputLocation (*other.outputSettings) != folder;
        };

        // It has no box to switch it off: who ticks that for folders, as for each job, doesn't mean all settings.
        if (doesReplace (panel().getBatchListItems(), *item, losesFolder)
             && Utilities::showErrorMessageDialog (TzDialogConfirmation, "Replace the folders that you have chosen for other items?",
                                                   Utilities::kButtonsOKCancel) != 1)
            return;

        keepSettingsOf (panel().getBatchListItems());
        panel().setOutputLocationToAllItems (folder);
        KvStateManager::getInstance()->setBatchAltered (true);
        noteLocationGivenToAll();
    }
}

template <typename Content, typename... Arguments>
static void runDialog (const char* title, Arguments&... arguments)
{
    takeWithoutPreview();    // the card shows its item anew afterwards
    FakeWindow dialog (title, false);
    dialog.setContentComponent (std::make_unique<Content> (arguments...));
    dialog.setBounds (Utilities::getXY (Content::width, Content::height));
    const MenuBarLock lock;
    dialog.runModalLoop();
}

static void chooseLocation()
{
    if (panel().getActiveBatchItem() != nullptr)
        runDialog<KvChooseLocationContentComp> ("Korvane 3 - Choose Location", panel());
}

static const EventActions actions
{
    { Event::editDefaultSettings,      showFromTheTop },
    { Event::applySettingsToAll,       applyToAll },
    { Event::storeDefaultSettings,     storeAsDefaults },
    { Event::applyOutputLocationToAll, applyLocationToAll },
    { Event::chooseOutputLocation,     chooseLocation },
    { Event::copySettings,             [] { KvCopyPasteAttributes::getInstance().copySettings(); } },
    { Event::pasteSettings,            [] { KvCopyPasteAttributes::getInstance().pasteSettings(); } },
    { Event::pasteCustomAttributes,    [] { runDialog<KvPasteCustomContentComponent> ("Paste Custom Attributes"); } },
    { Event::editChildItem,            [] (EventData item) { openChild (item.as<KvBatchItemDS>()); } },
    { Event::keepChildItem,            [] { close (true); } },
    { Event::discardChildItem,         [] { close (false); } }
};
