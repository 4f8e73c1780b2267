/*
 * Binds a batch item to the settings view and the preview, releases it again, and shares the width
 * among these two and the batch list. cardShown() asks for an item by an event, cardLoad() binds
 * it, and cardUnload() stores what was edited and releases it. The state manager holds callbacks
 * into the card, through which others can store or release the item. The batch list belongs to the
 * GUI manager and becomes a child of this card when it is shown.
 */
#include <korvane3/remixer/SettingsCard.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/KvEventHandler.h>
#include <widgetry/text/TypedText.h>

static KvStateManager& state()    { return *KvStateManager::getInstance(); }
static KvGuiManager& gui()        { return *KvGuiManager::getInstance(); }

// The 1 is the place of each bar in the arrays that resized() lays out.
KvRemixerCard::KvRemixerCard()
    : settingsResizerBar (&gui().settingsLayout, 1, true, false), batchResizerBar (&gui().batchLayout, 1, true, false)
{
    for (auto* child : std::initializer_list<juce::Component*> { &settingsView, &preview, &settingsResizerBar, &batchResizerBar })
        addAndMakeVisible (*child);

    state().storeSettingsPanels = [this] { storeSettings(); };
    state().unbindSettingsPanels = [this] { releaseItem(); };
    state().leaveSettingsPage = [this] (auto how) { return settingsView.leaveOpenPage (how); };
    state().copyWithoutTrial = [this] { return settingsView.copyWithoutTrial(); };
}

KvRemixerCard::~KvRemixerCard()
{
    // The callbacks capture this card, so they are taken back before its members go.
    state().storeSettingsPanels = nullptr;
    state().unbindSettingsPanels = nullptr;
    state().leaveSettingsPage = nullptr;
    state().copyWithoutTrial = nullptr;
    releaseItem();
}

//---- The item

void KvRemixerCard::cardLoad (KvBatchItemDS* item)
{
    // Null doesn't release the item that is bound; releaseItem() does that.
    if (item == nullptr)
        return;

    state().currentBatchItem = item;

    // The settings of a song are read out of its player.
    const bool playerFirst = ProductLine::of (item->productData->productType).settings.playerFirst;

    if (playerFirst)
        preview.updatePreview (item);

    settingsView.setBatchSettings (item);

    if (! playerFirst)
        preview.updatePreview (item);

    resized();
}

void KvRemixerCard::releaseItem()
{
    // The settings view keeps its tabs on show without an item, whereas the preview component is
    // taken out of its frame.
    settingsView.setBatchSettings (nullptr);
    preview.updatePreview (nullptr);
}

void KvRemixerCard::cardShown()
{
    if (gui().batchPanel != nullptr)
        addAndMakeVisible (*gui().batchPanel);    // the other card showed it

    resized();
    KvEventHandler::getInstance()->handleEvent (Event::editDefaultSettings);    // comes back as cardLoad

    // A child of the preview that has the focus keeps it. JUCE can give the focus only to a
    // component that is showing.
    if (preview.isShowing() && ! preview.hasKeyboardFocus (true))
        preview.grabKeyboardFocus();
}

// The tools of the preview have fields into which the user may be typing, too.
void KvRemixerCard::storeSettings()
{
    TypedText::takeIn (preview);
    settingsView.storeSettings();
}

void KvRemixerCard::cardUnload()
{
    // Storing needs the item to be bound still, so the release comes second.
    storeSettings();
    releaseItem();
}

//---- Layout

void KvRemixerCard::eventOccurred (int event)
{
    using Event::code;

    switch (event)
    {
        case code (Event::unloadPreview):
            preview.unloadMovie();
            break;

        // These need no data, as resized() asks the state manager which panels are shown.
        case code (Event::hideBatchPane):
        case code (Event::showBatchPane):
        case code (Event::hideSettingsPreview):
        case code (Event::showSettingsPreview):
        case code (Event::layOutCard):
            resized();
            break;

        case code (Event::defaultWindowSize):
            KvGuiManager::setDefaultSizes();
            resized();
            break;
    }
}

void KvRemixerCard::resized()
{
    if (getWidth() <= 0)
        return;

    auto area = getLocalBounds();
    auto* batch = gui().batchPanel.get();
    const bool hasSettings = state().isSettingsShown(), hasBatch = state().isBatchShown() && batch != nullptr;

    settingsView.setVisible (hasSettings);
    settingsResizerBar.setVisible (hasSettings);

    if (hasSettings)
    {
        // The empty third slot stands for all that lies right of the bar. If the bar ends at 300
        // on a card 1000 wide, 700 are left for the preview and the list.
        juce::Component* panels[] { &settingsView, &settingsResizerBar, nullptr };
        gui().settingsLayout.layOutComponents (panels, 3, 0, 0, getWidth(), getHeight(), false, true);
        area.removeFromLeft (settingsResizerBar.getRight());
    }

    batchResizerBar.setVisible (hasBatch);

    // While the list is a child of another card, its visibility is not touched from here.
    if (batch != nullptr && batch->getParentComponent() == this)
        batch->setVisible (hasBatch);

    if (hasBatch)
    {
        juce::Component* panels[] { &preview, &batchResizerBar, batch };
        gui().batchLayout.layOutComponents (panels, 3, area.getX(), 0, area.getWidth(), getHeight(), false, true);
    }
    else
    {
        preview.setBounds (area);
    }

    // If a neighbour changes but the bounds of the preview don't, JUCE calls neither of these by
    // itself.
    preview.resized();    // it shows the headers of hidden panels
    preview.repaint();
}
