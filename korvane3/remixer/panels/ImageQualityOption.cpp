/*
 * Asks for one of three qualities in a modal dialog and shows a sample picture of the one that is
 * ticked. runModally builds the window, waits for it to close and reads the answer from the radio
 * buttons, which are the only place where the choice is kept. Each click repaints the dialog, and
 * paint picks the sample from the same buttons.
 */
#include <korvane3/remixer/panels/ImageQualityOption.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/skin/SkinSelector.h>

ImageQualityOptionComp::ImageQualityOptionComp (int quality) : DialogContent ("Image Quality")
{
    for (auto& choice : choices)
    {
        choice.setRadioGroupId (1);
        choice.onClick = [this] { repaint(); };
        addAndMakeVisible (choice);
    }

    // Any number other than 1 or 3 ticks index 1, so 0 or 7 opens the dialog with Crisp.
    choices[quality == 1 || quality == 3 ? quality - 1 : 1].setToggleState (true, juce::dontSendNotification);
    addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey));
    addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));
}

std::optional<int> ImageQualityOptionComp::runModally (int quality)
{
    FakeWindow window ("Korvane 3 - Options", false);
    const auto& content = window.setContentComponent (std::make_unique<ImageQualityOptionComp> (quality));
    window.setBounds (Utilities::getXY (390, 235));

    const MenuBarLock lock;
    // Cancel ends the loop with 0 and gives nullopt; the content is read while the window still
    // owns it.
    return window.runModalLoop() != 0 ? std::optional (content.GetSelectedQuality()) : std::nullopt;
}

int ImageQualityOptionComp::GetSelectedQuality() const    { return choices[1].getToggleState() ? 2 : choices[2].getToggleState() ? 3 : 1; }

void ImageQualityOptionComp::resized()
{
    DialogContent::resized();

    // exchange hands out the old y and stores the next one: 42, 72, 102.
    for (int y = 42; auto& choice : choices)
        choice.setBounds (getWidth() - 155, std::exchange (y, y + 30), 120, 20);
}

void ImageQualityOptionComp::paint (juce::Graphics& g)
{
    static constexpr SkinImage samples[] { "Smooth.png"_skin, "Crisp.png"_skin, "Sharp.png"_skin };
    auto& skin = SkinSelector::getSkinInstance();

    DialogContent::paint (g);
    g.drawImageAt (samples[GetSelectedQuality() - 1].in ("TzFonts"), 12, 12);
    g.setColour (skin.getPrefGenSelectAreaColour());
    g.fillRect (getWidth() - 165, 32, 150, 104);
    g.setColour (skin.getPrefTabComOuterLineColour());
    g.drawRect (11, 11, 200, 134);
    g.setColour (skin.getLabelTextColour());
    g.setFont (skin.getFont (13));
    g.drawText ("Output", getWidth() - 165, 10, 100, 20, juce::Justification::centredLeft);
    // Fades only the text drawn after it.
    g.setOpacity (0.4f);
    g.drawText ("(default)", choices[1].getBounds().translated (65, 0), juce::Justification::centredLeft);
}
