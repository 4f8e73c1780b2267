#include <testkit/TestKit.h>
#include <widgetry/buttons/MenuButton.h>

// Who chooses with the keyboard may have pressed the next key already, and that one closes the card.
TEST (MenuButton, ChoosesNothingOnceItsPanelIsLeft)
{
    const juce::ScopedJuceInitialiser_GUI toolkit;
    juce::Component panel;
    MenuButton button ("Presets", {});
    panel.setSize (100, 100);
    button.setSize (15, 15);
    panel.addAndMakeVisible (button);
    panel.addToDesktop (0);

    for (const bool isLeft : { false, true })
    {
        panel.setVisible (true);
        test::ModalAnswers answers { { [&] (juce::Component& menu)
        {
            menu.keyPressed (juce::KeyPress (juce::KeyPress::downKey));
            menu.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
            panel.setVisible (! isLeft);
        } } };

        juce::PopupMenu menu;
        menu.addItem (7, "Save...");
        EXPECT_EQ (button.show (menu), isLeft ? 0 : 7);
    }
}
