/*
 * Draws the title strip of a panel and turns clicks on its switch into the events that hide or
 * show the panel. A fixed table holds what differs between the panel types, and each header keeps
 * a reference to its row. The switch holds no truth of its own: it is set from KvStateManager
 * after a click and whenever the title moves, is resized or changes its visibility.
 */
#include <korvane3/browser/PanelTitle.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/KvEventHandler.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

struct KvBrowserHeader::Panel
{
    PanelsType type;
    Cards card;                  // on which the switch works; the batch panel is on both
    bool (KvStateManager::*isShown)() const;
    Event::Id hide, show;
    const char *title, *hideTip, *showTip, *menuTip;

    // The table is static, so the reference that a header keeps stays valid. The assertion is gone
    // in a release build: a type given to a header must have a row here.
    static const Panel& of (PanelsType wanted)
    {
        using State = KvStateManager;
        static const Panel panels[]
        {
            { kTreePanel, kBrowserCard, &State::isProductShown, Event::hideProductTree, Event::showProductTree,
              "TREE PANEL", "Hide Tree Panel (F5)", "Show Tree Panel (F5)", "Toggles between all Products and currently selected Product" },
            { kBatchPanel, kBrowserCard, &State::isBatchShown, Event::hideBatchPane, Event::showBatchPane,
              "BATCH PANEL", "Hide Batch Panel (F6)", "Show Batch Panel (F6)", "Batch Panel Options" },
            { kSettingsPanel, kSettingsCard, &State::isSettingsShown, Event::hideSettingsPreview, Event::showSettingsPreview,
              "SETTINGS PANEL", "Hide Setting Panel (F5)", "Show Setting Panel (F5)", "Settings Panel Options" }
        };
        const auto found = std::find_if (std::begin (panels), std::end (panels), [=] (auto& panel) { return panel.type == wanted; });
        jassert (found != std::end (panels));
        return *found;
    }
};

KvBrowserHeader::KvBrowserHeader (PanelsType type, std::function<void (juce::Component&)> menuClicked)
    : ComponentMovementWatcher (this), panel (Panel::of (type))
{
    switchButton.setImages ({ "Panel_Close.png"_skin }, { "Panel_Open.png"_skin });
    // A click must not flip the picture by itself, since the event may leave the panel as it was;
    // updateSwitch reads the outcome.
    switchButton.setClickingTogglesState (false);
    switchButton.onClick = [this]
    {
        // The batch switch works on either card, the others only on their own: with the settings
        // card active, the tree panel's switch sends nothing.
        if (panel.type == kBatchPanel || KvStateManager::getInstance()->getActiveWindowState() == panel.card)
            KvEventHandler::getInstance()->handleEvent (isPanelShown() ? panel.hide : panel.show);

        updateSwitch();
    };
    addAndMakeVisible (switchButton);

    if (menuClicked != nullptr)
    {
        menuButton.setImages ({ "batch_arrow_normal.png"_skin, {}, "batch_arrow_over.png"_skin }, { "batch_arrow_down.png"_skin });
        menuButton.setTooltip (panel.menuTip);
        menuButton.onClick = [this, clicked = std::move (menuClicked)]
        {
            clicked (menuButton);
            menuButton.switchOff();
        };
        addAndMakeVisible (menuButton);
    }

    updateSwitch();
}

PanelsType KvBrowserHeader::getPanelType() const    { return panel.type; }
bool KvBrowserHeader::isPanelShown() const          { return (KvStateManager::getInstance()->*panel.isShown)(); }

void KvBrowserHeader::updateSwitch()
{
    const bool isShown = isPanelShown();
    // Sent without notification, because this only follows a change and must not cause one.
    switchButton.setToggleState (isShown, juce::dontSendNotification);
    switchButton.setTooltip (isShown ? panel.hideTip : panel.showTip);
}

juce::String KvBrowserHeader::getTitle() const
{
    // Only the tree panel's title depends on a preference. It is put together at each painting, so
    // a repaint is enough after a change.
    if (panel.type != kTreePanel)
        return panel.title;

    return juce::String (panel.title)
         + (KvUserPreferences::getInstance()->general().showAllProducts ? " (ALL PRODUCTS)" : " (MY PRODUCTS)");
}

void KvBrowserHeader::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getProductPanelBackgroundColour());
    g.fillRect (getLocalBounds().withTrimmedLeft (4));
    SkinStrip { "slide_topleft.png"_skin, "slide_toptilebg.png"_skin, "slide_topright.png"_skin }.drawAcross (g, getLocalBounds());
    // At a width of 200 the title gets 158 pixels beside a menu button, and 182 without one.
    drawPanelTitle (g, getTitle(), { 18, 3, getWidth() - 18 - (menuButton.isVisible() ? height : 0), 20 });
}

void KvBrowserHeader::resized()
{
    menuButton.setBounds (getWidth() - height, 2, height, height);
    switchButton.setBounds (5, 0, 8, height);
}

void drawPanelTitle (juce::Graphics& g, const juce::String& title, juce::Rectangle<int> area)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setFont (skin.getFont (13));
    g.setColour (skin.getMainWindowTitleTextBgColour());
    // The copy in the background colour lies one pixel lower and to the right, and has to be drawn
    // first to stay under the text.
    g.drawText (title, area.translated (1, 1), juce::Justification::centredLeft);
    g.setColour (skin.getMainWindowTitleTextColour());
    g.drawText (title, area, juce::Justification::centredLeft);
}
