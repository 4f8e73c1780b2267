/*
 * Checks that a question opened while Return is down waits for a new press, and that messages
 * raised while a MessagesTogether lives are merged into one dialog. The first test holds the real
 * key down with xdotool, so the answer comes from the keyboard: the one callback given to
 * ModalAnswers does nothing. The second lists its expected dialogs in the order in which they
 * open.
 */
#include <testkit/Dialogs.h>
#include <widgetry/dialogs/AgreementDialog.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/MessagesTogether.h>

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

    using namespace RUiAlertWindowManager;

    for (const std::function<bool()>& ask : std::initializer_list<std::function<bool()>>
         { [] { return Utilities::showErrorMessageDialog (TzDialogConfirmation, "Replace it?", Utilities::kButtonsYesNo) == 1; },
           [] { return ShowTermsOfContent ("License", TermsOccasion::usingContent, "Nobody has read them."); } })
    {
        before.getPeer()->grabFocus();
        const auto isReturnDown = [] { return juce::KeyPress::isKeyCurrentlyDown (juce::KeyPress::returnKey); };
        ASSERT_TRUE (test::pumpUntil ([&] { return ! isReturnDown(); }));    // from the question before
        // The clock starts before xdotool, whose keyup comes 1.5 s after its keydown. An answer
        // before 1500 ms could thus only come from the key that was still held.
        const auto start = juce::Time::getMillisecondCounter();
        juce::ChildProcess keyboard;
        keyboard.start ("xdotool keydown Return sleep 1.5 keyup Return sleep 0.5 key Return");
        ASSERT_TRUE (test::pumpUntil (isReturnDown));

        test::ModalAnswers answers { { [] (juce::Component&) {} } };
        EXPECT_TRUE (ask());
        EXPECT_GE (juce::Time::getMillisecondCounter() - start, 1500u);    // when it is let go
    }
}

TEST (MessagesTogether, SayOnceWhatHundredsOfItemsLack)
{
    const auto tell = [] (const juce::String& text) { return Utilities::showErrorMessageDialog (TzDialogNotification, text); };
    // The question comes first, as it needs its answer at once; the gathered messages follow when
    // toTell ends. A hundred equal texts count once, and with 1 to 7 that makes 8: four are
    // written out and four only counted.
    test::ModalAnswers answers { { test::saying ("No", "Yes"), test::saying ("Its font is missing.\n\n1\n\n2\n\n3\n\n4 more messages"),
                                   test::saying ("alone") } };
    {
        const MessagesTogether toTell;

        for (int i = 0; i < 100; ++i)
            EXPECT_EQ (tell ("Its font is missing."), 0);

        EXPECT_EQ (Utilities::showErrorMessageDialog (TzDialogNotification, "No message, but a question", Utilities::kButtonsYesNo), 1);

        for (int i = 1; i < 8; ++i)
            tell (juce::String (i));
    }

    tell ("alone");
}
