#include <testkit/TestKit.h>
#include <widgetry/dialogs/MessageDialog.h>

// Return is down since the window before. Pressed anew it counts.
TEST (EarlyAnswers, AKeyThatIsHeldAnswersNoQuestion)
{
    juce::Component before;
    before.setSize (100, 100);
    before.setWantsKeyboardFocus (true);
    before.addToDesktop (0);
    before.setVisible (true);
    before.grabKeyboardFocus();
    ASSERT_TRUE (test::pumpUntil ([&] { return before.getPeer()->isFocused(); }));

    juce::ChildProcess keyboard;
    keyboard.start ("xdotool keydown Return sleep 1.5 keyup Return sleep 0.5 key Return");
    ASSERT_TRUE (test::pumpUntil ([] { return juce::KeyPress::isKeyCurrentlyDown (juce::KeyPress::returnKey); }));

    const auto start = juce::Time::getMillisecondCounter();
    test::ModalAnswers answers { { [] (juce::Component&) {} } };
    EXPECT_EQ (Utilities::showErrorMessageDialog (TzDialogConfirmation, "Replace it?", Utilities::kButtonsYesNo), 1);
    EXPECT_GE (juce::Time::getMillisecondCounter() - start, 1400u);
}
