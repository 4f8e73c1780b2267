/*
 * Checks that the second click of a double click on a dialog's button is swallowed, whether
 * another dialog or the window below lies there by then. Callbacks run while a dialog is open and
 * click at a screen position kept in place, which the first of them sets. The block ends such
 * clicks for a while only: moving elsewhere or waiting lifts it.
 */
#include <testkit/TestKit.h>
#include <widgetry/dialogs/MessageDialog.h>

namespace
{
    void click (juce::Component& window, juce::Point<int> place)
    {
        using juce::ModifierKeys;
        juce::Desktop::setMousePosition (place);

        // Three events make a click: the mouse arrives with no button down, presses and lets go.
        // The peer expects positions relative to its window.
        for (const auto pressed : { ModifierKeys(), ModifierKeys (ModifierKeys::leftButtonModifier), ModifierKeys() })
            window.getPeer()->handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse,
                                                (place - window.getScreenPosition()).toFloat(), pressed, 0, 0,
                                                juce::Time::currentTimeMillis());
    }
}

TEST (SecondClick, OnADialogsButtonNeitherReachesWhatLiesBelowNorAnswersTheNextQuestion)
{
    juce::Component window;
    juce::ToggleButton below;
    window.setBounds (juce::Desktop::getInstance().getDisplays().getPrimaryDisplay()->userArea);
    below.setBounds (window.getLocalBounds());
    window.addAndMakeVisible (below);
    window.addToDesktop (0);
    window.setVisible (true);

    juce::Point<int> place;
    const auto answer = [&] (juce::Component& dialog)
    {
        place = test::find<juce::Button> (dialog)->getScreenBounds().getCentre();
        click (dialog, place);
        EXPECT_FALSE (dialog.isCurrentlyModal());
    };
    const auto answerUnread = [&] (juce::Component& dialog)
    {
        click (dialog, place);
        EXPECT_TRUE (dialog.isCurrentlyModal());
        // The click was ignored and the dialog is still open, so the test must close it itself or
        // the call that shows it would not return.
        dialog.exitModalState (0);
    };
    {
        const test::ModalAnswers answers { { answer, answerUnread, answer } };

        for (int i = 0; i < 3; ++i)
        {
            Utilities::showErrorMessageDialog (TzDialogConfirmation, "Delete it?", Utilities::kButtonsYesNo);

            // After a click somewhere else, the third question accepts a click at the old place at
            // once.
            if (i == 1)
                click (window, {});    // elsewhere
        }
    }
    // The click elsewhere may have switched the button, so its state is set back before the next
    // check.
    below.setToggleState (false, juce::dontSendNotification);
    click (window, place);
    EXPECT_FALSE (below.getToggleState());

    // Clicks again and again until one gets through, which shows that the block wears off.
    EXPECT_TRUE (test::pumpUntil ([&]
    {
        click (window, place);
        return below.getToggleState();
    }));
}
