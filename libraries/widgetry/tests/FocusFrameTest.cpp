/*
 * Checks how keyboard focus is shown and moved: the outline around a field, the order of the Tab
 * key in a dialog, and the arrow keys between a dialog's buttons. Key presses go straight to the
 * window's peer, which passes them to the component that has the focus, so the window must be on
 * the desktop and the focus must have arrived before a key is sent. Focus arrives later than it is
 * asked for, hence the pumping after a grab.
 */
#include <widgetry/dialogs/DialogContent.h>
#include <widgetry/grid/ThumbnailViewDialog.h>
#include <widgetry/skin/SkinDrawing.h>
#include <testkit/TestKit.h>

namespace
{
    struct Field : juce::Component
    {
        Field()                                    { setWantsKeyboardFocus (true); }
        void paint (juce::Graphics& g) override    { drawFocusOutline (g, *this, getLocalBounds()); }

        // Field paints nothing but the outline, so one pixel in the top row that isn't transparent
        // means that the frame is there. The snapshot paints the field anew and needs no repaint
        // to have happened.
        bool hasFrame()
        {
            const auto picture = createComponentSnapshot (getLocalBounds());
            bool isDrawn = false;

            for (int x = 0; x < getWidth(); ++x)
                isDrawn = isDrawn || picture.getPixelAt (x, 0).getAlpha() > 0;

            return isDrawn;
        }
    };
}

TEST (FocusFrame, FollowsTheKeyboardAlone)
{
    juce::Component window;
    Field first, second;
    window.setBounds (50, 50, 100, 60);
    window.addAndMakeVisible (first);
    window.addAndMakeVisible (second);
    first.setBounds (5, 5, 90, 20);
    second.setBounds (5, 35, 90, 20);
    window.addToDesktop (0);
    window.setVisible (true);
    EXPECT_FALSE (first.hasFrame());

    const auto waitFor = [] (Field& field)
    {
        const bool isThere = test::pumpUntil ([&] { return field.hasKeyboardFocus (false); });
        test::pumpPosted();    // others hear of it later
        return isThere;
    };
    const auto press = [&] (int key) { window.getPeer()->handleKeyPress (juce::KeyPress (key)); };
    const auto tab = [&] { press (juce::KeyPress::tabKey); };
    first.grabKeyboardFocus();
    ASSERT_TRUE (waitFor (first));
    test::clickAt (first, 10, 10);
    EXPECT_FALSE (first.hasFrame());

    tab();
    ASSERT_TRUE (waitFor (second));
    EXPECT_TRUE (second.hasFrame());
    test::clickAt (second, 10, 10);
    EXPECT_FALSE (second.hasFrame()) << "the user has gone over to the mouse";

    // What a click begins may move the focus only later, and Return may end it.
    tab();
    test::clickAt (second, 10, 10);
    press (juce::KeyPress::returnKey);
    // The posted call runs only once waitFor pumps messages, so the focus moves after both the
    // click and Return. No frame may appear, although a key was the last input.
    juce::MessageManager::callAsync ([&] { first.grabKeyboardFocus(); });
    ASSERT_TRUE (waitFor (first));
    EXPECT_FALSE (first.hasFrame());

    // Escape doesn't count as moving about with the keyboard either: when the program then moves
    // the focus, the field gets no frame.
    window.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::escapeKey));
    second.grabKeyboardFocus();
    ASSERT_TRUE (waitFor (second));
    EXPECT_FALSE (second.hasFrame());
}

TEST (CustomizeThumbnails, TheTabKeyLeadsFromEachChoiceToItsNumber)
{
    ThumbnailView view;
    view.sizeFixed = true;
    RUiBrowserCustomizationDialog dialog (view);
    dialog.setSize (350, 224);
    dialog.setVisible (true);
    juce::StringArray way;

    // The traverser lists the controls in the order in which Tab visits them. A number field has
    // to follow its choice directly, as thumbcontents follows Set Thumbnail Size to.
    for (auto* control : juce::KeyboardFocusTraverser().getAllComponents (&dialog))
        way.add (control->getName());

    EXPECT_EQ (way.joinIntoString (", "), "OK, Cancel, Set Thumbnail Size to, thumbcontents, No. of Thumbnails, thumbGapcontents, "
                                          "Display File Name, Show icons only on mouse over");
}

TEST (Dialog, ReturnMeansTheButtonToWhichTheArrowsHaveLed)
{
    struct Question : DialogContent
    {
        Question() : DialogContent ("Question")
        {
            for (const auto& [caption, key] : { std::pair ("Yes", juce::KeyPress::returnKey), { "No", 0 },
                                                { "Cancel", juce::KeyPress::escapeKey } })
                addButton (caption, 0, juce::KeyPress (key)).onClick = [this, caption = caption] { answer = caption; };
        }

        juce::String answer;
    };

    Question question;
    question.setSize (300, 100);
    question.addToDesktop (0);
    question.setVisible (true);
    const auto press = [&] (int key) { question.getPeer()->handleKeyPress (juce::KeyPress (key)); };
    question.getChildComponent (0)->grabKeyboardFocus();
    ASSERT_TRUE (test::pumpUntil ([&] { return question.getChildComponent (0)->hasKeyboardFocus (false); }));

    // Left has nowhere to go from the first button, so Return still gives Yes. Right leads to No
    // and then to Cancel, and Left back to No. Return is the shortcut of Yes, but the focused
    // button comes before it.
    for (const auto& [key, expected] : { std::pair (juce::KeyPress::leftKey, "Yes"), { juce::KeyPress::rightKey, "No" },
                                         { juce::KeyPress::rightKey, "Cancel" }, { juce::KeyPress::leftKey, "No" } })
    {
        press (key);
        press (juce::KeyPress::returnKey);
        EXPECT_TRUE (test::pumpUntil ([&] { return question.answer.isNotEmpty(); }, 2000));
        // Taking the answer out leaves it empty, so that the next round waits for a new one
        // instead of finding the old.
        EXPECT_EQ (std::exchange (question.answer, {}), expected);
    }
}
