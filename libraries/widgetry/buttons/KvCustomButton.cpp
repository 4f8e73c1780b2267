/*
 * Fills and paints a list row whose name is the caption of its check box. updateComponent() can
 * refill the same component for another row, and onTick reports the row number held at the time of
 * the click.
 */
#include <widgetry/buttons/KvCustomButton.h>
#include <widgetry/skin/SkinLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>

KvCustomButton::KvCustomButton()
{
    addChildComponent (checkBox);
    checkBox.getProperties().set (SkinLookAndFeel::captionHeight, 12.0f);
    checkBox.onClick = [this]
    {
        if (onTick != nullptr)
            onTick (rowNumber, checkBox.getToggleState());
    };
}

void KvCustomButton::updateComponent (const juce::String& name, const juce::String& size, bool isTicked, bool shouldBeEnabled, int row)
{
    rowNumber = row;
    sizeText = size;
    checkBox.setButtonText (name);
    // Without dontSendNotification, refilling a row could report a tick that the user never made.
    checkBox.setToggleState (isTicked, juce::dontSendNotification);
    checkBox.setVisible (true);
    setEnabled (shouldBeEnabled);
    repaint();
}

void KvCustomButton::paint (juce::Graphics& g)
{
    // Still -1 before the first update: the row stays blank, its check box hidden.
    if (rowNumber < 0)
        return;

    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getEffectsMainHeadingBgColour());
    g.setColour (skin.getBrowserBackgroundColour());
    g.fillRect (0, getHeight() - 1, getWidth(), 1);
    g.setColour (skin.getEffectsSubHeadingTextColour().withMultipliedAlpha (isEnabled() ? 1.0f : 0.4f));
    g.setFont (skin.getFont (12.0f));
    g.drawText (sizeText, getLocalBounds().withTrimmedBottom (1).reduced (13, 0), juce::Justification::centredRight);
}
