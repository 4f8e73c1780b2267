/*
 * Shows an item's settings as a scrolling column under a header. The height of the column comes
 * from the holder, and a change of it comes back through resized(), which sizes the header, the
 * viewport and the holder in one go. The menu stores nothing itself: it only sends an event for
 * the chosen entry.
 */
#include <korvane3/remixer/KvSettingsView.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <kit/KvEventHandler.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

KvSettingsView::KvSettingsView()
{
    viewport.setViewedComponent (&holder, false);
    viewport.setScrollBarsShown (true, false);
    holder.onHeightChange = [this] { resized(); };

    addAndMakeVisible (header);
    addAndMakeVisible (viewport);
}

void KvSettingsView::layOutAround (const juce::Component& panel)
{
    // Works from any depth inside the view; a panel that lies in no such view is left alone.
    if (auto* view = panel.findParentComponentOfClass<KvSettingsView>())
        view->resized();
}

static juce::String getDefaultsName (const KvBatchItemDS* item)
{
    auto* facade = item != nullptr ? KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType) : nullptr;
    // The blank comes with the name, so the menu text doesn't end in one when there is no item or
    // no facade.
    return facade != nullptr ? " " + facade->getNameOfDefaults (*item->productData) : juce::String();
}

void KvSettingsView::showMenu (juce::Component& button)
{
    // A JUCE menu returns 0 when it is closed without a choice, so the ids of the entries have to
    // start at 1.
    enum { dismissed, saveAsDefault, applyToAll };

    juce::PopupMenu menu;
    menu.addItem (saveAsDefault, "Save Settings as Default for" + getDefaultsName (getBatchSettings()));
    menu.addItem (applyToAll, "Apply these settings to all current batch items");
    const int chosen = menu.showAt (&button);

    if (chosen != dismissed)
        KvEventHandler::getInstance()->handleEvent (chosen == saveAsDefault ? Event::storeDefaultSettings : Event::applySettingsToAll);
}

void KvSettingsView::resized()
{
    auto area = getLocalBounds();
    header.setBounds (area.removeFromTop (KvBrowserHeader::height).withTrimmedLeft (2));
    viewport.setBounds (area.withTrimmedLeft (4).withTrimmedTop (1).withTrimmedBottom (2));

    // Never lower than the viewport: in one of 500, a content of 300 gives 500, and one of 800
    // gives 800 and scrolls.
    holder.setSize (viewport.getMaximumVisibleWidth(), juce::jmax (viewport.getHeight(), holder.getCurrentHeight()));
    holder.resized();    // a panel may have changed within the same height
}

void KvSettingsView::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getSettingsPanelBackgroundColour());
    g.fillRect (getLocalBounds().withTrimmedLeft (4));
    const SkinStrip bottom { "prod_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "prod_bottomright.png"_skin };
    bottom.drawAcross (g, getLocalBounds().removeFromBottom (bottom.end.getHeight()));

    // An item is bound but its panels take no height, so a line of text stands in for them.
    if (getBatchSettings() != nullptr && holder.getCurrentHeight() == 0)
    {
        g.setColour (skin.getHelpTextColour());
        g.setFont (skin.getFont (13));
        g.drawFittedText ("This item is rendered as it is.", viewport.getBounds().reduced (20), juce::Justification::centred, 3, 1.0f);
    }
}
