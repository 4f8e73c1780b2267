/*
 * Samples the screen under the pointer from a 20 ms timer while pick() waits in a modal loop. A
 * press is noticed by the timer or, inside the program, by the global mouse listener; the loop
 * ends after the release, and the latest sample is the result. paint() shows the start colour
 * beside that sample.
 */
#include <kit/colours/EyeDropperDialog.h>
#include <kit/colours/ReadDesktopPixels.h>
#include <toolkit/ColoursAreTaken.h>
#include <widgetry/skin/SkinSelector.h>

EyeDropperDialog::EyeDropperDialog (juce::Colour colour, const juce::Component& below) : FakeWindow ("Eye Dropper", false),
    startColour (colour)
{
    setBounds (juce::Rectangle<int> (112, 32).withPosition (below.getScreenPosition().translated (-20, below.getHeight())));
}

std::optional<juce::Colour> EyeDropperDialog::pick()
{
    const ColoursAreTaken withoutMarks;
    juce::Desktop::getInstance().addGlobalMouseListener (this);
    startTimer (20);
    runModalLoop();
    stopTimer();
    // The listener has to go before pick() returns, as the dialog may be destroyed right after.
    juce::Desktop::getInstance().removeGlobalMouseListener (this);
    return sample;
}

// Clicks in other windows reach nobody here, so it asks for the state of the mouse.
void EyeDropperDialog::timerCallback()
{
    const auto found = ReadDesktopPixels (juce::Desktop::getMousePosition());
    const bool isPressed = juce::ModifierKeys::getCurrentModifiersRealtime().isAnyMouseButtonDown();

    if (found != sample)
    {
        sample = found;
        repaint();
    }

    // Ends only on a change from pressed to released. A click between two ticks is caught too:
    // mouseDown() sets wasPressed, and the next tick finds the button up.
    if (std::exchange (wasPressed, isPressed) && ! isPressed)
        exitModalState (1);
}

void EyeDropperDialog::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto light = skin.getColourBoxTopOutlineBorderColour(), dark = skin.getColourBoxBottomOutlineBorderColour();
    const auto frame = [&] (juce::Rectangle<int> area, juce::Colour topLeft, juce::Colour bottomRight)
    {
        g.setColour (bottomRight);
        g.fillRect (area);
        g.setColour (topLeft);
        g.fillRect (area.withTrimmedRight (1).withTrimmedBottom (1));
    };

    auto area = getLocalBounds();
    frame (area, light, dark);
    g.setColour (skin.getDialogboxBackgroundColour());
    g.fillRect (area.reduced (1));
    frame (area.reduced (5), dark, light);

    // Of 112 by 32 this leaves 100 by 20, and each colour gets 50 by 20.
    auto colours = area.reduced (6);
    g.setColour (startColour.withAlpha (1.0f));
    g.fillRect (colours.removeFromLeft (colours.getWidth() / 2));
    g.setColour (sample.value_or (skin.getDialogboxBackgroundColour()));
    g.fillRect (colours);
}
