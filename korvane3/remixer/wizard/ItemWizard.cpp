/*
 * Runs a wizard over one item that the caller keeps. Pages are added first, then panels, which go
 * to the newest page; run() appends the summary page and blocks until the dialog closes. One
 * player serves the pages and moves to whichever is selected. Panels write to the item directly
 * and report through onChange, which refreshes the current page's player and panels. Leaving the
 * last page hands the item over and notes whether it becomes the default.
 */
#include <korvane3/remixer/wizard/ItemWizard.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/batch/KeptByLists.h>
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/text/TypedText.h>

using juce::String;

// The player on the left, panels on the right
class ItemWizard::Page : public WzrdTab
{
public:
    Page (const String& title, WizardPlayer& sharedPlayer) : header (title), player (sharedPlayer) {}

    String getHeader() override                 { return header; }
    String getInfo() override                   { return {}; }
    String getNextButtonName() override         { return onFinish != nullptr ? "Add to Batch List" : "Next"; }

    // Follows each change of the item, so a panel's refresh() must set its controls without
    // calling onChange, or the two would call each other without end.
    void refresh()
    {
        player.refresh();

        for (auto& panel : panels)
            panel->refresh();
    }

    void willSelect() override
    {
        juce::Logger::writeToLog ("In the wizard's page " + header);
        // A component has one parent, so this takes the player away from the page that showed it
        // before.
        addAndMakeVisible (player);
        refresh();
        resized();

        // For the space key. The page is seen only after this call.
        juce::MessageManager::callAsync ([shown = SafePointer<WizardPlayer> (&player)]
        {
            // The call comes later: by then the player may be deleted, which makes the pointer
            // null, or its page may be hidden again.
            if (shown != nullptr && shown->isShowing() && shown->getWantsKeyboardFocus())
                shown->grabKeyboardFocus();
        });
    }

    bool willDeSelect (bool isLast) override
    {
        player.Shutdown();

        // Open edits end before onFinish below, so that the item is handed over with them.
        for (auto& panel : panels)
            panel->endEdit();

        if (isLast && onFinish != nullptr)
            onFinish();

        return true;
    }

    // Keys that the focused control leaves unused climb to the page, so the player's keys work
    // from the panels too.
    bool keyPressed (const juce::KeyPress& key) override    { return player.keyPressed (key); }

    void resized() override
    {
        // The player ends at 407 and panels start at 422. A page 900 wide gives them 471, which
        // leaves 7 at the right edge.
        player.setBounds (7, 0, 400, player.getNeededHeight());

        for (int y = 0; auto& panel : panels)
        {
            y += panel == panels.front() ? 0 : panel->getGapAbove();
            panel->setBounds (422, y, getWidth() - 429, panel->getNeededHeight());
            y = panel->getBottom();
        }
    }

    std::vector<std::unique_ptr<WizardPanel>> panels;
    std::function<void()> onFinish;             // of the last page

private:
    const String header;
    WizardPlayer& player;
};

ItemWizard::ItemWizard (KvBatchItemDS& workingCopy, const String& nameOfLine, std::unique_ptr<WizardPlayer> itsPlayer,
                        const String& ownTitle)
    : item (workingCopy), player (std::move (itsPlayer)),
    dialog (ownTitle.isNotEmpty() ? ownTitle : "Set Default settings for " + nameOfLine)
{
    // The lambda holds this, so the wizard must stay where it is while the player lives.
    player->onChange = [this] { itemChanged(); };
}

void ItemWizard::addPage (const String& header)
{
    // The tabs own the page; the pointer is only borrowed. The size is read before the push, so
    // the first page is "Step 1".
    pages.push_back (&dialog.body.tabs.addTab (std::make_unique<Page> ("Step " + String (pages.size() + 1) + ": " + header, *player)));
}

// Needs a page, since back() of an empty list is undefined. Rows that took onChange by reference
// in the panel's constructor see the function set here.
WizardPanel& ItemWizard::addPanel (std::unique_ptr<WizardPanel> panel)
{
    panel->onChange = [this] { itemChanged(); };
    pages.back()->addAndMakeVisible (*panel);
    return *pages.back()->panels.emplace_back (std::move (panel));
}

// Works because pages are stored in the order of their tabs.
void ItemWizard::itemChanged()    { pages[(size_t) dialog.body.tabs.getCurrentTabIndex()]->refresh(); }

void ItemWizard::run (const String& headerOfSummary, std::unique_ptr<SettingSummary> summary)
{
    addPage (headerOfSummary);
    bool areDefaults = false;
    // The summary is bound by reference before it is moved below; the object itself stays in
    // place.
    pages.back()->onFinish = [this, &areDefaults, &choice = *summary]
    {
        KvBatchComponent::getPanel()->addBatchItemFromWizard (item);

        if (! KvStateManager::getInstance()->isBatchShown())
            KvEventHandler::getInstance()->handleEvent (Event::showBatchPane);

        areDefaults = choice.isDefault();

        if (areDefaults)
            KvUserPreferences::getInstance()->setDefaultSettingsForProduct (item);
    };

    addPanel (std::move (summary));
    pages.front()->willSelect();

    // "Cancel" lies beside "Next", and nothing brings back what was set on the pages.
    dialog.body.mayClose = [this, before = getDigest (item)] (const String& caption)
    {
        if (caption != "Cancel")
            return true;

        TypedText::takeIn (dialog.body);
        return getDigest (item) == before
            || Utilities::showErrorMessageDialog (TzDialogConfirmation, "Give up all that you have set in this wizard?",
                                                  Utilities::kButtonsOKCancel) == 1;
    };
    dialog.run();

    // Stays false if the last page was never finished.
    if (areDefaults)
        tellWhatOnlyListsKeep (item, GivenBy::wizard);
}
