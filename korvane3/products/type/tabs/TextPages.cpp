/*
 * Steers the settings tabs of the selected text and the pages that open over them. openPages is a
 * stack: openPage pushes, closePage pops, and pageTells sorts the messages of the pages. A visit
 * lasts from the first page opened to the last one closed, and changes to an effect during it are
 * gathered through tellEditor into one step. Undoing a visit means closing it as usual and then
 * taking back the step it made.
 */
#include <korvane3/products/type/tabs/TextPages.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/products/type/TextCanvas.h>
#include <korvane3/products/type/tabs/TextureEditing.h>
#include <toolkit/StepTime.h>

using Tabs = KvLettrifySettingsTabModel;

static constexpr juce::int64 pageVisit = -1;    // in place of a widget's id: all of a visit is one step of the history

// Throws std::bad_cast for an item that is no text; SetCurrentBatchItem keeps such items out of
// currentBatchItem.
static LettrifySettings& textOf (const KvBatchItemDS& item)          { return dynamic_cast<LettrifySettings&> (*item.itemSettings); }
static K4CompositionModel& rowsOf (const KvBatchItemDS& item)        { return textOf (item).GetMvcModel(); }

// "Cancel" lies beside "Apply": who goes on without a look at "Redo" still has it.
static void giveUpLastStep (KvBatchItemDS& item)
{
    textOf (item).keepSteps (item, false);
    item.GetUndoManager().undo();
}

KvLettrifySettingsTabController::KvLettrifySettingsTabController (Tabs& model, LettrifyPlayerComponent& shownBy)
    : KvSettingsTabController (model), tabs (model), player (shownBy)
{
    tabs.onReset = [this]
    {
        // Asked before closePage takes the page off the stack.
        const bool wasOpen = ! openPages.empty();
        closePage();

        if (wasOpen && currentBatchItem != nullptr)    // the player may show another text before it follows
            textOf (*currentBatchItem).refreshLetters();
    };
    tabs.onPageMade = [this] (SettingsPage& page) { page.addTargets ({ &pageTarget, &player, &tabs.canvas }); };

    tabs.fonts.onFinished = [this] { selectTab (Tabs::editFont); player.goOnTyping(); };
    tabs.layouts.onFinished = [this] { goBack(); player.goOnTyping(); };
    tabs.layoutEditor.onOpen = [this] { ShowTabWithIndex (Tabs::openLayout); };
    tabs.layoutEditor.addTarget (this);
}

void KvLettrifySettingsTabController::SetCurrentBatchItem (KvBatchItemDS* item)
{
    // An item of another kind is treated like no item.
    if (item != nullptr && dynamic_cast<LettrifySettings*> (item->itemSettings.get()) == nullptr)
        item = nullptr;

    // A texture of it may have been edited, or put back.
    if (item != nullptr && ! textOf (*item).sourceInfo.isEmpty())
    {
        auto& text = textOf (*item);
        text.sourceInfo.itemsChanged (text.getAllEffects());
        TextureEditing::forgetUnchanged (text);
        text.refreshLetters();
        text.GetMvcModel().UpdateThumbForAllLayers();
    }

    // Noted before the base class takes over the new item. The listener is removed just on the
    // change from a text to none.
    const bool wasEditing = currentBatchItem != nullptr;
    KvSettingsTabController::SetCurrentBatchItem (item);

    if (item != nullptr)
    {
        LYLayerHolderModel::get().listeners.add (this);

        if (TextureEditing::end (textOf (*item)))
            giveUpLastStep (*item);
    }
    else if (wasEditing)
    {
        LYLayerHolderModel::get().listeners.remove (this);
    }
}

void KvLettrifySettingsTabController::lookReplaced()
{
    tabs.canvas.setItemBatchData (currentBatchItem);
    tabs.output.setItemBatchData (currentBatchItem);
    tabs.fontEditor.setItemBatchData (currentBatchItem);
}

void KvLettrifySettingsTabController::handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool& goOn)
{
    using namespace SettingsMessage;

    if (currentBatchItem == nullptr)
        return;

    switch (code)
    {
        case saveAsNewFont:
        case saveAsNewLayout:
        case saveLayout:
            storeSettings();
            // The flags come out as (false, false) for saveAsNewFont, (true, false) for
            // saveAsNewLayout and (true, true) for saveLayout.
            LYLayerHolderModel::get().askAndSave (code != saveAsNewFont, code == saveLayout);

            // Tested again, because the selection may have changed while askAndSave ran.
            if (currentBatchItem != nullptr)
                rowsOf (*currentBatchItem).refresh();    // the user's pictures are textures of the library now
            break;

        case editTextureSource:
            if (const auto* request = data.as<EffectLibraryRequest>())
                TextureEditing::start (*request->effect, textOf (*currentBatchItem));
            break;

        default:
            // A code without a page returns before goOn is cleared, so others still get it.
            if (! SettingsPage::isOffered (code))
                return;

            if (const auto* request = data.isEmpty() ? nullptr : data.as<EffectLibraryRequest>())
                openPage (code, *request);
            else
                openPage (code, {});
    }

    goOn = false;
}

//---- Pages

void KvLettrifySettingsTabController::openPage (VIDEOSETTINGS_MSG request, const EffectLibraryRequest& what)
{
    auto& page = tabs.getPage (request);

    // A page that is already open stays as it is; pushed twice, it would start again in mid-visit
    // and be closed twice.
    if (std::count (openPages.begin(), openPages.end(), &page) > 0)
        return;

    player.endAdvancedFormatting();
    // Cleared so that no callback from an earlier visit is left when this one has no effect to
    // undo.
    page.leaveAndUndo = nullptr;

    // Only the first page begins the change; one opened from it belongs to the same visit. The
    // effect's values are taken before RefreshComponent lets the page touch them.
    if (openPages.empty() && what.effect != nullptr)
    {
        auto& rows = rowsOf (*currentBatchItem);
        visitingLayer = &MvcCommonFunctions::findOwner (rows, *what.effect);
        MvcCommonFunctions::BeginChange (rows, *visitingLayer, pageVisit, MvcCommonFunctions::valuesOf (rows, *what.effect));
        player.pageSince = juce::Time (nextStepTime());
        page.leaveAndUndo = [this]
        {
            // Both flags are set before goBack, as closePage reads and clears them.
            isClosedByUser = undoesVisit = true;
            goBack();
        };
    }

    if (openPages.empty())
        visitBegan = juce::Time (nextStepTime());

    // Pushed before the refresh, because pageTells ignores messages while the stack is empty.
    openPages.push_back (&page);
    page.RefreshComponent (*currentBatchItem, what);
    ShowTabWithIndex (request);
}

// What is tried has a "Cancel" of its own, and who takes another one for it wants the same, also when its page was left meanwhile. Those of
// the formatter stand beside the text, and count when he goes on with another item; a font or texture that he only looks at doesn't.
bool KvLettrifySettingsTabController::leaveOpenPage (PageLeft how)
{
    if (how == PageLeft::byOk)    // he agrees to the font that he sees, but a layout would take the place of his words
    {
        if (LYLayerHolderModel::get().getTriedLayout() != nullptr)
            LYLayerHolderModel::get().endTrial (false);

        return false;
    }

    // From here on "Cancel" may close anything open, while the other ways out take back no more
    // than what is being tried.
    const bool onlyTrials = how != PageLeft::byCancel;

    if (how == PageLeft::beforeSaving)
        player.giveUpAdvancedFormatting();
    else if (how == PageLeft::byCancel && player.cancelAdvancedFormatting())
        return true;

    // These two tabs are no pages and never lie on openPages, so they are looked up by the tab
    // shown.
    const int tab = tabs.getShown().active;
    auto* chooser = tab == Tabs::browse ? &tabs.fonts : tab == Tabs::openLayout ? &tabs.layouts : nullptr;

    // With nothing open, "Cancel" turns to a step that was left without an answer. The second call
    // is made only if the first took nothing back.
    if (openPages.empty() && chooser == nullptr)
        return ! onlyTrials && (player.undoUnasked() || LYLayerHolderModel::get().takeBackUnasked());

    juce::NullCheckedInvocation::invoke (onLeave);    // what is being typed goes with the rest

    if (onlyTrials && ! (openPages.empty() ? chooser->isOnlyTrying() : openPages.back()->isOnlyTrying()))
        return false;

    openPages.empty() ? chooser->finish (false) : openPages.back()->cancel();
    return true;
}

std::unique_ptr<KvBatchItemDS> KvLettrifySettingsTabController::copyWithoutTrial()
{
    // The live item keeps its trial; it is given up on a copy. The result is null if
    // copyWithOwnFont gives none and no format is being tried.
    const auto* page = ! openPages.empty() && openPages.back()->isOnlyTrying() ? openPages.back() : nullptr;
    auto copy = page == nullptr ? LYLayerHolderModel::get().copyWithOwnFont() : currentBatchItem->createCopy();

    if (page != nullptr)
        page->giveUpOn (*copy);

    if (! player.isTryingFormat())
        return copy;

    // The formatter needs a copy to work on even where no font had to be replaced.
    if (copy == nullptr)
        copy = currentBatchItem->createCopy();

    player.giveUpFormatOn (textOf (*copy));
    return copy;
}

void KvLettrifySettingsTabController::closePage()
{
    player.endAdvancedFormatting();

    if (openPages.empty())
        return;

    // Taken and cleared at once, also when a page remains below, so that the answer to an inner
    // page isn't counted for the outer one.
    const bool isAnswered = std::exchange (isClosedByUser, false), isUndone = std::exchange (undoesVisit, false);
    // The page ends its work while still on the stack, or pageTells would drop what it reports in
    // doing so.
    openPages.back()->ResetBatchItemData();
    openPages.pop_back();

    if (! openPages.empty())
        return;

    // tellEditor stands first because the change must be completed in any case. If it made no
    // step, nothing is undone, as that would take back an edit from before the visit.
    if (tellEditor (true) && isUndone)
        giveUpLastStep (*currentBatchItem);

    visitingLayer = nullptr;
    player.pageSince.reset();

    // A page left without a button keeps its changes, but the step is remembered for a later
    // "Cancel". With a visit begun at 1000, a last step at 1200 is noted and one at 900 is not.
    if (! isAnswered && currentBatchItem != nullptr)
        if (const auto step = LYLayerHolderModel::getTimeOfLastStep (*currentBatchItem); step >= visitBegan)
            textOf (*currentBatchItem).unaskedStep = step;
}

void KvLettrifySettingsTabController::pageTells (VIDEOSETTINGS_MSG code, EventData data, bool& goOn)
{
    using namespace SettingsMessage;

    if (openPages.empty())
        return;

    if (code == pageClosed)
    {
        isClosedByUser = true;
        return goBack();
    }

    // Other messages are treated like those from a tab, and so can open a further page over this
    // one.
    if (code != effectChanged)
        return handleNotification (code, data, goOn);

    goOn = false;

    // With two pages open, the lower one hears of the change and decides what becomes of it. A
    // single page's change goes into the visit's unfinished step.
    if (openPages.size() > 1)
        openPages[openPages.size() - 2]->openedEffectChanged();
    else
        tellEditor (false);
}

bool KvLettrifySettingsTabController::tellEditor (bool isDone)
{
    // False without a visited layer, so a visit begun without an effect makes no step here. The id
    // must be the one given to BeginChange.
    return visitingLayer != nullptr && MvcCommonFunctions::ChangeMade (rowsOf (*currentBatchItem), *visitingLayer, pageVisit, isDone);
}
