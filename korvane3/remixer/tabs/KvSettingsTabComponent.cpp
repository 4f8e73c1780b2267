/*
 * Shows the tab bar and the panels of the active tab as the controller's model has them. A click
 * goes from the bar to the controller, which changes the model and calls onTabsChanged; that leads
 * back to showTabs(), which fills the bar and the content and ends with a new layout. The panels
 * stay the model's own, and the content merely holds them as children.
 */
#include <korvane3/remixer/tabs/KvSettingsTabComponent.h>
#include <widgetry/text/TypedText.h>

KvSettingsTabComponent::KvSettingsTabComponent (KvSettingsTabController& driver) : Component ("Settings Tabs"), controller (driver)
{
    viewport.setViewedComponent (&content, false);
    viewport.setScrollBarsShown (true, false);
    addAndMakeVisible (bar);
    addAndMakeVisible (viewport);
    bar.addChangeListener (this);

    controller.onTabsChanged = [this] { showTabs(); };
    controller.onLeave = [this] { TypedText::takeIn (content); };
    showTabs();
}

// Both callbacks hold `this`, and the controller lives on after the frame.
KvSettingsTabComponent::~KvSettingsTabComponent()    { controller.onTabsChanged = controller.onLeave = nullptr; }

void KvSettingsTabComponent::showTabs()
{
    auto& model = controller.currentTabModel;
    const auto& shown = model.getShown();

    // The exchange stores the new list and hands back the old one. The buttons are made anew only
    // if the two differ, not when just the active tab changes.
    if (std::exchange (tabsInBar, shown.tabs) != shown.tabs)
    {
        bar.clearTabs();

        for (const int tab : shown.tabs)
        {
            bar.addTab (model.GetTabName (tab), juce::Colours::transparentBlack, -1);
            bar.getTabButton (bar.getNumTabs() - 1)->setTooltip (model.getTabTip (tab));
        }
    }

    // The bar counts places, the model has numbers of its own: with tabs 2, 5 and 7, an active 5
    // is place 1. No message is sent, as this isn't a click.
    bar.setCurrentTabIndex ((int) (std::find (tabsInBar.begin(), tabsInBar.end(), shown.active) - tabsInBar.begin()), false);
    content.removeAllChildren();
    content.setEnabled (controller.currentBatchItem != nullptr);

    for (int i = 0; i < model.GetNumberOfComponentsForTab (shown.active); ++i)
        if (auto* panel = model.GetComponentAtIndex (shown.active, i))
            content.addAndMakeVisible (panel);

    resized();
}

void KvSettingsTabComponent::changeListenerCallback (juce::ChangeBroadcaster*)
{
    // The message doesn't say which tab it was. Without a current one the bar gives -1, and
    // nothing is selected.
    if (const int place = bar.getCurrentTabIndex(); juce::isPositiveAndBelow (place, tabsInBar.size()))
        controller.selectTab (tabsInBar[(size_t) place]);
}

void KvSettingsTabComponent::resized()
{
    auto& model = controller.currentTabModel;
    const int tab = model.getShown().active, band = model.getTabDefaultBandHeight (tab);
    auto area = getLocalBounds();
    bar.setBounds (area.removeFromTop (model.GetTabDepth()));
    viewport.setBounds (area);

    std::vector<int> heights;

    for (int i = 0; i < model.GetNumberOfComponentsForTab (tab); ++i)
        heights.push_back (model.GetComponentHeightAtIndex (tab, i, std::max (0, area.getHeight() - band)));

    // In a view 400 high with bands of 10, one panel that takes all it is offered gets 390, and
    // the total of 400 needs no scroll bar. Two panels of 250 make 520, so the content gets
    // narrower by the bar.
    const int total = std::accumulate (heights.begin(), heights.end(), band * (int) heights.size());
    content.setSize (area.getWidth() - (total > area.getHeight() ? viewport.getScrollBarThickness() : 0), total);
    auto column = content.getLocalBounds();

    for (int i = 0; const int height : heights)
    {
        const auto place = column.removeFromTop (band + height).withTrimmedTop (band);

        if (auto* panel = model.GetComponentAtIndex (tab, i++))
        {
            panel->setBounds (place);
            panel->resized();    // what it holds may have changed within the same size
        }
    }
}
