/*
 * Checks that huge or misleading texts are shortened or laid out in reasonable time and that a
 * question remains readable. A path keeps its file name within the given width, and a message
 * dialog keeps its height and its last words in bounds.
 */
#include <testkit/Dialogs.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/PathText.h>

using juce::String;

static juce::Font font()    { return SkinSelector::getSkinInstance().getFont (13); }

// Each of these took from minutes to days.
TEST (LongTexts, OfStrangersAreSoonShown)
{
    const auto path = shortenPath ("/" + String::repeatedString ("folder/", 1'000'000) + "clip.mov", font(), 100);
    EXPECT_TRUE (path.endsWith ("/clip.mov") && font().getStringWidth (path) <= 100) << path;
    EXPECT_EQ (shortenPath ("/a/b.mov", font(), 100), "/a/b.mov");

    TzDialogContent message ("Notification");
    // U+200B is a zero width space: a million of them offer places to break but add no width, so
    // they never fill a line of 390.
    message.setMessage (String::repeatedString (String::charToString (0x200b), 1'000'000) + " can't be found.");
    EXPECT_GT (message.getHeightNeeded (390), 0);
}

// A file's name would say something else, and hide where its link leads.
TEST (LongTexts, DontHideWhatIsAsked)
{
    const auto question = "Save your changes?" + String::repeatedString ("\n", 150) + "leads to his list. Do you want to save it there?";
    const test::ModalAnswers answers ({ [] (juce::Component& dialog)
    {
        // The 150 line breaks must not push the real question and its buttons off the screen.
        EXPECT_LT (dialog.getHeight(), 800);
        test::saying ("leads to his list. Do you want to save it there?", "No") (dialog);
    } });
    EXPECT_EQ (Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNoClicked), 0);
}
