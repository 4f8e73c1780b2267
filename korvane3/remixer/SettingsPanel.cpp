/*
 * Shows an item's settings in one of two ways: in the tab component of its product line, if the
 * line has one, or else as panels in a scrolling holder. setBatchSettings() picks the way, and
 * storing or asking for the item then goes to the one in use. Tabs and logo come from the line's
 * facade and are not owned here. The menu only sends events, which are handled elsewhere.
 */
#include <korvane3/remixer/SettingsPanel.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/remixer/tabs/KvSettingsTabComponent.h>
#include <korvane3/remixer/tabs/SettingsHeaderComp.h>
#include <kit/KvEventHandler.h>
#include <widgetry/lists/EmptyScrollBar.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/TypedText.h>

KvSettingsView::KvSettingsView()
{
    viewport.setViewedComponent (&holder, false);
    viewport.setScrollBarsShown (true, false);
    holder.onHeightChange = [this] { resized(); };

    addAndMakeVisible (header);
    addAndMakeVisible (viewport);
}

// The cast holds because setBatchSettings() puts nothing but a KvSettingsTabComponent, or null,
// into tabs.
KvSettingsTabComponent* KvSettingsView::getTabs() const    { return static_cast<KvSettingsTabComponent*> (tabs.getComponent()); }

KvBatchItemDS* KvSettingsView::getBatchSettings() const
{
    return tabs != nullptr ? getTabs()->controller.currentBatchItem : holder.getBatchSettings();
}

void KvSettingsView::storeSettings()
{
    // Text that is still being typed is taken in first, or the storing would miss it.
    TypedText::takeIn (*this);
    tabs != nullptr ? getTabs()->controller.storeSettings() : holder.storeSettings();
}

// Only tabs have pages to leave: without them the answer is false, and copyWithoutTrial() below
// gives null.
bool KvSettingsView::leaveOpenPage (PageLeft how)    { return tabs != nullptr && getTabs()->controller.leaveOpenPage (how); }

std::unique_ptr<KvBatchItemDS> KvSettingsView::copyWithoutTrial()
{
    return tabs != nullptr ? getTabs()->controller.copyWithoutTrial() : nullptr;
}

void KvSettingsView::setBatchSettings (KvBatchItemDS* item)
{
    auto* facade = item != nullptr ? KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType) : nullptr;
    // A null item keeps the present tabs, so the swap below is skipped and they are only unbound.
    // An item whose line has no facade or no tabs goes to the holder.
    auto* wanted = item == nullptr ? getTabs() : facade != nullptr ? facade->GetSettingsTabComponent() : nullptr;

    if (wanted != getTabs())
    {
        // The old tabs stay alive outside this view, so they have to let go of the item before
        // they are replaced.
        if (tabs != nullptr)
            getTabs()->controller.SetCurrentBatchItem (nullptr);

        removeChildComponent (tabs);
        removeChildComponent (logo);
        tabs = wanted;
        // The facade can't be null here: a wanted component that differs from the present tabs
        // came from it.
        logo = wanted != nullptr ? facade->GetSettingsHeaderComponent() : nullptr;

        for (auto* part : { tabs.getComponent(), logo.getComponent() })
            if (part != nullptr)
                addAndMakeVisible (part);
    }

    // Only one side has the item. With tabs, the viewport is hidden and the holder gets null.
    viewport.setVisible (wanted == nullptr);
    holder.setBatchSettings (wanted == nullptr ? item : nullptr);

    if (wanted != nullptr)
        wanted->controller.SetCurrentBatchItem (item);
}

void KvSettingsView::layOutAround (const juce::Component& panel)
{
    // For a panel whose height has changed, as KvVideoRemixerEffects does on panelHeightChanged.
    // Outside a view it does nothing.
    if (auto* view = panel.findParentComponentOfClass<KvSettingsView>())
        view->resized();
}

juce::String KvSettingsView::getDefaultsName (const KvBatchItemDS& item)
{
    const auto& data = *item.productData;
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (data.productType);

    if (facade == nullptr)
        return {};

    // What is sold in a bundle shares them with the line that it comes from.
    const bool isFromBundle = kindOf (data.itemProductType) == ItemKind::bundle && data.productType != data.itemProductType;
    // A bundled item whose two types differ is named after the product of its productType, not by
    // the facade.
    const auto name = isFromBundle ? ProductNames::getProductNameOnProductType (data.productType) : facade->getNameOfDefaults (data);
    // For a name "Clips" and a category "7" this gives "Clips 7"; with an empty category,
    // trimEnd() drops the blank left over.
    return ProductLine::of (data.productType).settings.defaultsNameCategory ? (name + " " + data.getCategoryID()).trimEnd() : name;
}

void KvSettingsView::showMenu (juce::Component& button)
{
    enum { dismissed, saveAsDefault, applyToAll };

    const auto* item = getBatchSettings();
    const auto name = item != nullptr ? " " + getDefaultsName (*item) : juce::String();
    const bool isOfBatchList = ! KvStateManager::getInstance()->childEdit;    // both take the whole item's settings
    juce::PopupMenu menu;
    // While childEdit is set, both entries are still listed but can't be chosen.
    menu.addItem (saveAsDefault, "Save Settings as Default for" + name, isOfBatchList);
    menu.addItem (applyToAll, "Apply these settings to all current batch items", isOfBatchList);
    const int chosen = menu.showAt (&button);

    if (chosen != dismissed)
        KvEventHandler::getInstance()->handleEvent (chosen == saveAsDefault ? Event::storeDefaultSettings : Event::applySettingsToAll);
}

void KvSettingsView::resized()
{
    auto area = getLocalBounds();
    header.setBounds (area.removeFromTop (KvBrowserHeader::height).withTrimmedLeft (2));
    viewport.setBounds (area.withTrimmedLeft (4).withTrimmedTop (1).withTrimmedBottom (2));

    if (tabs != nullptr)
    {
        constexpr int logoHeight = 50, leastHeightWithLogo = 560;
        auto place = viewport.getBounds();

        // At a height of 600 the logo gets 50 and the tabs 550; at 559 the logo gets none and the
        // tabs take it all.
        if (logo != nullptr)
            logo->setBounds (place.removeFromTop (place.getHeight() >= leastHeightWithLogo ? logoHeight : 0).reduced (8, 0));

        tabs->setBounds (place);
        // JUCE calls resized() from setBounds() only for a new size, but the contents may have
        // changed within the same one.
        tabs->resized();
    }

    // Room for the scroll bar is kept even while it is hidden, so the panels keep their width when
    // it comes or goes. The height is at least that of the viewport.
    holder.setSize (viewport.getWidth() - viewport.getScrollBarThickness(), juce::jmax (viewport.getHeight(), holder.getCurrentHeight()));
    holder.resized();    // a panel may have changed within the same height
}

void KvSettingsView::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getSettingsPanelBackgroundColour());
    g.fillRect (getLocalBounds().withTrimmedLeft (4));
    const SkinStrip bottom { "prod_bottomleft.png"_skin, "prod_bottomtilebg.png"_skin, "prod_bottomright.png"_skin };
    bottom.drawAcross (g, getLocalBounds().removeFromBottom (bottom.end.getHeight()));

    // Fills the strip that resized() leaves free for the scroll bar.
    if (viewport.isVisible() && ! viewport.getVerticalScrollBar().isVisible())
        drawEmptyScrollBar (g, viewport.getBounds().removeFromRight (viewport.getScrollBarThickness()));

    // Asks the holder and not getBatchSettings(), which would return the item of the tabs. The
    // holder has none while tabs are in use, so the text doesn't appear behind them.
    if (holder.getBatchSettings() != nullptr && holder.getCurrentHeight() == 0)
    {
        g.setColour (skin.getHelpTextColour());
        g.setFont (skin.getFont (13));
        g.drawFittedText ("This item is rendered as it is.", viewport.getBounds().reduced (20), juce::Justification::centred, 3, 1.0f);
    }
}
