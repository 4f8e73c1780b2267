#include <korvane3/products/type/tabs/EditLayoutTab.h>
#include <widgetry/skin/SkinSelector.h>

LYFontLayoutComponent::LYFontLayoutComponent (KvSettingsComponent& canvas, KvSettingsComponent& output)
    : Component ("Font Layout"), sections { { KvRemixerSettingsButton ("Canvas"), canvas }, { KvRemixerSettingsButton ("Output"), output } }
{
    for (auto& section : sections)
    {
        section.bar.onClick = [this] { resized(); };
        column.addAndMakeVisible (section.bar);
        column.addAndMakeVisible (section.panel);
    }

    viewport.setViewedComponent (&column, false);
    viewport.setScrollBarsShown (true, false);
    addAndMakeVisible (viewport);

    openButton.onClick = [this] { juce::NullCheckedInvocation::invoke (onOpen); };
    saveAsNewButton.onClick = [this] { notifyTarget (SettingsMessage::saveAsNewLayout); };
    saveButton.onClick = [this] { notifyTarget (SettingsMessage::saveLayout); };

    KvImageButton::join ({ &openButton, &saveAsNewButton, &saveButton });

    for (auto* button : { &openButton, &saveAsNewButton, &saveButton })
    {
        button->setMouseClickGrabsKeyboardFocus (false);
        addAndMakeVisible (button);
    }
}

void LYFontLayoutComponent::paint (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getPlayerBackgroundColour());
    g.fillRect (getLocalBounds().withTop (viewport.getBottom()));
}

void LYFontLayoutComponent::resized()
{
    auto area = getLocalBounds();
    auto buttons = area.removeFromBottom (KvImageButton::largeHeight + 16).reduced (10, 8);
    openButton.setBounds (buttons.removeFromLeft (55));
    saveButton.setBounds (buttons.removeFromRight (55));
    saveAsNewButton.setBounds (buttons);
    viewport.setBounds (area);

    const auto heightOf = [] (Section& section) { return section.bar.getToggleState() ? section.panel.getSettingsComponentHeight() : 0; };
    const int total = 2 * (KvRemixerSettingsButton::height + 1) + heightOf (sections[0]) + heightOf (sections[1]);
    column.setSize (area.getWidth() - (total > area.getHeight() ? viewport.getScrollBarThickness() : 0), total);
    auto rest = column.getLocalBounds();

    for (auto& section : sections)
    {
        section.bar.setBounds (rest.removeFromTop (KvRemixerSettingsButton::height + 1).withTrimmedBottom (1));
        section.panel.setVisible (section.bar.getToggleState());
        section.panel.setBounds (rest.removeFromTop (heightOf (section)));
    }
}
