/*
 * Sets up the controls above the library browser and adapts them to the controller of the line in
 * view. The constructor wires the controls to the public handlers. RefreshToolBar() then decides
 * what is enabled, shown and chosen, without notifying anyone, and ends in resized(), which places
 * the controls by what is visible and how long the toggle's text is. The chosen speed passes
 * through a preference: the speeds box writes it and a refresh reads it back, so it carries over
 * from one line to another.
 */
#include <korvane3/browser/library/LibraryToolBar.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <widgetry/ToolTips.h>
#include <widgetry/skin/SkinSelector.h>

// A reference, so that assigning to the call writes the preference itself.
static int& preferredSpeed()    { return KvUserPreferences::getInstance()->general().cvtHDSpeedOption; }
static const juce::StringArray speedNames { "Very Slow", "Slow", "Real-Time" };    // the preference is a place in it

K4ToolbarComponent::K4ToolbarComponent()
{
    // Holds the handler by reference because it is still empty while the constructor runs; a copy
    // made here would stay empty for good.
    const auto call = [] (std::function<void()>& handler) { return [&handler] { if (handler != nullptr) handler(); }; };

    filterPanel.setImages ({ "Panel_Close.png"_skin }, { "Panel_Open.png"_skin });
    filterPanel.setToggleState (true, juce::dontSendNotification);
    filterPanel.onStateChange = [this] { filterPanel.setTooltip (GetFilterButtonState() ? "Hide Filter Panel" : "Show Filter Panel"); };
    // Called by hand once, so that the button has a tooltip before its first change.
    filterPanel.onStateChange();
    filterPanel.onClick = call (onFilterPanelToggled);

    // The ids are the values of the enum, which lets GetMode() cast the selected id straight back.
    mode.addItem ("Filter Mode", K4FilterDataManager::kFilterMode);
    mode.addItem ("Category Mode", K4FilterDataManager::kCategoryMode);
    mode.setSelectedId (K4FilterDataManager::kCategoryMode, juce::dontSendNotification);
    mode.setTitle ("Filters");
    mode.onChange = call (onModeChosen);

    toggle.setToggleState (true, juce::dontSendNotification);
    toggle.onClick = call (onToggled);

    speeds.setTitle ("Default Speed");
    speeds.onChange = [this]
    {
        // Stored before the handler runs, so that whoever is told already finds the new
        // preference. "Real-Time" is stored as 2; a name that is not in speedNames becomes 0.
        preferredSpeed() = juce::jmax (0, speedNames.indexOf (getSpeed()));

        if (onSpeedChosen != nullptr)
            onSpeedChosen();
    };

    customize.onClick = [this]
    {
        juce::PopupMenu menu;
        menu.addItem (1, "Customize");

        // Zero means that the menu was dismissed without a choice.
        if (customize.show (menu) != 0 && onCustomize != nullptr)
            onCustomize();
    };

    for (auto* control : std::initializer_list<juce::Component*> { &filterPanel, &mode, &toggle, &speedCaption, &speeds, &customize })
        addAndMakeVisible (control);
}

void K4ToolbarComponent::RefreshToolBar (K4BaseProductBrowserController* line, K4FilterDataManager::Mode chosenMode, bool hasFilters,
                                         bool hasThumbnails)
{
    const auto offered = line != nullptr ? line->getSpeeds() : juce::StringArray();
    const auto toggleName = line != nullptr ? line->getToggleName() : juce::String();
    const bool hasCategories = line == nullptr || line->offersCategoryMode();

    filterPanel.setEnabled (hasFilters);
    mode.setEnabled (hasFilters);
    mode.setItemEnabled (K4FilterDataManager::kCategoryMode, hasCategories);
    mode.setSelectedId (hasCategories ? chosenMode : K4FilterDataManager::kFilterMode, juce::dontSendNotification);

    toggle.setVisible (toggleName.isNotEmpty());

    // The exchange remembers the new line and yields the former one. A new line or a new name
    // ticks the box again, while a mere refresh keeps what the user left. This must come before
    // setButtonText(), or the names would never differ.
    if (std::exchange (lineOfToggle, line) != line || toggle.getButtonText() != toggleName)
        toggle.setToggleState (true, juce::dontSendNotification);

    toggle.setButtonText (toggleName);
    toggle.setEnabled (line != nullptr && line->isToggleEnabled());
    ToolTips::explainDisabled (toggle, "It makes no difference to what is listed here");

    // Comes last, so that a line with a state of its own overrides both the tick above and the
    // user's choice.
    if (const auto isOn = line != nullptr ? line->getToggleState() : std::nullopt)
        toggle.setToggleState (*isOn, juce::dontSendNotification);

    speeds.clear (juce::dontSendNotification);
    speeds.addItemList (offered, 1);
    // The preference is looked up by name, since a line may offer fewer speeds: with "Slow" and
    // "Real-Time" on offer, preference 2 selects index 1. A speed that is not offered selects the
    // first one and leaves the preference as it was.
    speeds.setSelectedItemIndex (juce::jmax (0, offered.indexOf (speedNames[preferredSpeed()])), juce::dontSendNotification);
    speeds.setVisible (! offered.isEmpty());
    speedCaption.setVisible (! offered.isEmpty());

    customize.setEnabled (hasThumbnails);
    // The bounds have not changed, so the toolkit would not lay out the row by itself, yet the
    // text and the visible controls may have.
    resized();
}

void K4ToolbarComponent::resized()
{
    constexpr int boxHeight = 17;
    auto row = getLocalBounds().reduced (5, 0);
    const auto box = [] (juce::Rectangle<int> place) { return place.withSizeKeepingCentre (place.getWidth(), boxHeight); };

    filterPanel.setBounds (row.removeFromLeft (20));
    row.removeFromLeft (5);
    mode.setBounds (box (row.removeFromLeft (120)));
    row.removeFromLeft (80);

    customize.setBounds (row.removeFromRight (25));
    row.removeFromRight (10);

    // What is narrow gives up the caption first.
    constexpr int speedsWidth = 100, captionWidth = 105;
    const int toggleWidth = 30 + SkinSelector::getSkinInstance().getFont (13).getStringWidth (toggle.getButtonText());

    // While the toggle is lent to another component, that one places it. Here it leaves room for
    // the speeds: in a row with 230 pixels left, a toggle of 90 leaves 140, the speeds take 100,
    // and the remaining 40 are too few for the caption.
    if (toggle.isVisible() && toggle.getParentComponent() == this)
        toggle.setBounds (box (row.removeFromLeft (juce::jmin (toggleWidth, row.getWidth() - (speeds.isVisible() ? speedsWidth : 0)))));

    if (speeds.isVisible())
        speeds.setBounds (box (row.removeFromRight (speedsWidth)));

    speedCaption.setBounds (row.getWidth() < captionWidth ? juce::Rectangle<int>() : box (row.removeFromRight (captionWidth)));
}

void K4ToolbarComponent::paint (juce::Graphics& g)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getRemixer_ToolbarBg());
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.drawRect (getLocalBounds());
}
