/*
 * Checks a number field that is typed into, dragged and stepped by keys, and a slider paired with
 * such a field. The fixture puts the field into a real window, and its helpers drag(), type() and
 * the testkit's clicks play the user. Told counts the change messages; its taken() first delivers
 * what is still posted, then returns the count and sets it back to zero. A test therefore calls it
 * once beforehand to drop messages that its own preparation caused.
 */
#include <testkit/TestKit.h>
#include <widgetry/values/KvDraggableSlider.h>

using juce::KeyPress;
using juce::ModifierKeys;

struct Told : juce::ChangeListener
{
    void changeListenerCallback (juce::ChangeBroadcaster*) override    { ++times; }

    int taken()
    {
        test::pumpPosted();
        return std::exchange (times, 0);
    }

    // Posted change messages of one broadcaster merge until they are delivered, so this counts
    // deliveries rather than calls to send.
    int times = 0;
};

// In a window, so that the field can have the focus.
struct DraggableLabelTest : testing::Test
{
    DraggableLabelTest()
    {
        window.setBounds (100, 100, 300, 60);
        label.setBounds (10, 10, 60, 15);
        label.setMinimum (0);
        label.setMaximum (100);
        label.addChangeListener (&told);
        window.addAndMakeVisible (label);
        window.addToDesktop (0);
        window.setVisible (true);
        window.toFront (true);
    }

    // The ways are distances from the press at x = 20, not from each other: { 8, 13 } moves to 28
    // and then to 33. The release comes at the last of them; an empty list gives only the press.
    void drag (std::initializer_list<int> ways, int modifiers = 0)
    {
        const ModifierKeys mods (ModifierKeys::leftButtonModifier | modifiers);
        label.mouseDown (test::mouseAt (label, 20, 5, mods));

        for (int way : ways)
            label.mouseDrag (test::mouseAt (label, 20.0f + (float) way, 5, mods, 1, juce::Point<float> (20, 5)));

        if (ways.size() > 0)
            label.mouseUp (test::mouseAt (label, 20.0f + (float) *(ways.end() - 1), 5, mods, 1, juce::Point<float> (20, 5)));
    }

    // The text replaces all that the editor holds, and the key then decides whether it is taken or
    // dropped.
    void type (const char* text, int key = KeyPress::returnKey)
    {
        test::clickAt (label, 5, 5);
        ASSERT_NE (label.getCurrentTextEditor(), nullptr);
        label.getCurrentTextEditor()->setText (text, false);
        label.getCurrentTextEditor()->keyPressed (KeyPress (key));
        test::pumpPosted();
    }

    juce::Component window;
    KvDraggableLabel label { "Size", 50 };
    Told told;
};

TEST_F (DraggableLabelTest, showsItsNumber)
{
    // Without decimal places a half goes to the even number, so 2.5 gives 2 and 3.5 gives 4. With
    // places it goes away from zero, as 2.25 and -7.125 show. A negative number that rounds to
    // nothing loses its sign.
    const struct { double value; int places; const char* text; } cases[] =
    {
        { 2.37, 1, "2.4" }, { 2.25, 1, "2.3" }, { -0.04, 1, "0.0" }, { 2.5, 0, "2" }, { 3.5, 0, "4" }, { 1234567, 2, "1234567.00" },
            { -7.125, 2, "-7.13" }
    };

    for (auto& c : cases)
    {
        label.setNumOfDecimalPlaces (c.places);
        label.setValue (c.value);
        EXPECT_EQ (label.getText(), c.text);
        // The value itself is neither rounded nor held to the range of 0 to 100, which setValue()
        // leaves to the caller.
        EXPECT_EQ (label.getValue(), c.value);
    }
}

TEST_F (DraggableLabelTest, isDraggedInSteps)
{
    drag ({ 2 });                                   // a slow click that trembles
    EXPECT_EQ (label.getValue(), 50);
    EXPECT_TRUE (label.isBeingEdited());
    // The open editor is dropped, so that the next drag starts from the plain field.
    label.hideEditor (true);
    label.SetDragRatio (5);
    // The numbers fit 3 pixels that pass before the drag counts and 5 for each step: 8, 13 and 18
    // make one, two and three steps, and going back to 13 leaves two.
    drag ({ 8, 13, 18, 13 });
    EXPECT_EQ (label.getValue(), 52);
    // Shift makes a step ten times as large, from 52 to 42. Ctrl makes it a tenth, which binary
    // numbers don't hold exactly, hence the tolerance below.
    drag ({ -8 }, ModifierKeys::shiftModifier);
    EXPECT_EQ (label.getValue(), 42);
    drag ({ -8 }, ModifierKeys::ctrlModifier);
    EXPECT_NEAR (label.getValue(), 41.9, 1e-9);
    // The drag stops at 100, and going back 5 pixels takes one step off at once instead of first
    // using up the way beyond the limit.
    drag ({ 2000, 1995 });                          // no hidden excess
    EXPECT_EQ (label.getValue(), 99);
    label.setWrapsAround (true);
    // From 99 the first step reaches 100, and the second goes round to 0.
    drag ({ 8, 13 });
    EXPECT_EQ (label.getValue(), 0);

    told.taken();
    label.sendChangeMessageOnMouseUpOnly (true);
    drag ({ 8, 13, 18 });
    EXPECT_EQ (told.taken(), 1);
    label.setEnabled (false);
    drag ({ 50 });
    EXPECT_EQ (label.getValue(), 3);
    EXPECT_EQ (told.taken(), 0);
}

TEST_F (DraggableLabelTest, isTyped)
{
    label.setPrefix ("x ");
    label.setSufix (" %");
    type ("12.5");
    EXPECT_EQ (label.getText(), "x 12.5 %");
    EXPECT_EQ (told.taken(), 1);
    // What is typed is held to the range, unlike what setValue() is given.
    type ("300");
    EXPECT_EQ (label.getValue(), 100);
    type ("7", KeyPress::escapeKey);
    EXPECT_EQ (label.getText(), "x 100.0 %");
    told.taken();

    // The field shows 2.4 for 2.37. Taking that text over as a new number would lose the hidden
    // digits and tell the listeners of a change nobody made.
    label.setValue (2.37);
    type ("2.4");                                   // as it stood there
    type ("");                                      // nothing
    test::clickAt (label, 5, 5);
    label.getCurrentTextEditor()->clear();
    label.hideEditor (false);                       // as by a click elsewhere
    EXPECT_EQ (label.getText(), "x 2.4 %");
    EXPECT_EQ (label.getValue(), 2.37);
    EXPECT_EQ (told.taken(), 0);
}

// The button that is pressed may show all values anew as soon as it is released.
TEST_F (DraggableLabelTest, tellsWhatWasTypedBeforeAQuickClickElsewhereEnds)
{
    test::clickAt (label, 5, 5);
    label.getCurrentTextEditor()->setText ("44.4", false);
    // The label gets a press that lies outside of it, as it would from a global mouse listener.
    label.mouseDown (test::mouseAt (window, 200, 50));
    EXPECT_EQ (label.getValue(), 44.4);
    // Read directly, because taken() would deliver posted messages and hide that the listener was
    // told too late. The next line shows that no second message follows.
    EXPECT_EQ (told.times, 1);
    EXPECT_EQ (told.taken(), 1);
}

TEST_F (DraggableLabelTest, isSteppedWhileEdited)
{
    label.setValue (98.5);
    test::clickAt (label, 5, 5);
    auto& editor = *label.getCurrentTextEditor();

    // The keys go from 98.5 to 99.5 and then to the limit of 100, where the third changes nothing.
    // This makes two messages, told one by one, since posted ones would have merged.
    for (int i = 0; i < 3; ++i)
        editor.keyPressed (KeyPress (KeyPress::upKey));

    EXPECT_EQ (editor.getText(), "100.0");
    EXPECT_EQ (editor.getHighlightedText(), "100.0");
    EXPECT_EQ (told.taken(), 2);
    editor.keyPressed (KeyPress (KeyPress::downKey));
    // Escape closes the editor but doesn't take back steps, which were applied as they were made:
    // 99 stays.
    editor.keyPressed (KeyPress (KeyPress::escapeKey));
    test::pumpPosted();
    EXPECT_FALSE (label.isBeingEdited());
    EXPECT_EQ (label.getText(), "99.0");
}

TEST_F (DraggableLabelTest, takesWhatStoodThereWhenItIsTypedAfterSteps)
{
    label.setNumOfDecimalPlaces (0);
    label.setMaximum (1000);

    for (const bool byReturn : { true, false })
    {
        label.setValue (100);
        test::clickAt (label, 5, 5);
        // The value is 101 now, while the editor was opened with 100. Typing 100 again must count
        // as a change, though it equals the text from the start.
        label.getCurrentTextEditor()->keyPressed (KeyPress (KeyPress::upKey));
        label.getCurrentTextEditor()->setText ("100", false);
        told.taken();
        byReturn ? (void) label.getCurrentTextEditor()->keyPressed (KeyPress (KeyPress::returnKey)) : label.hideEditor (false);
        test::pumpPosted();
        EXPECT_EQ (label.getValue(), 100);
        EXPECT_EQ (label.getText(), "100");
        EXPECT_EQ (told.taken(), 1);
    }
}

TEST_F (DraggableLabelTest, takesAsManyCharactersAsItsRangeNeeds)
{
    const auto accepted = [this]
    {
        test::clickAt (label, 5, 5);
        label.getCurrentTextEditor()->clear();
        label.getCurrentTextEditor()->insertTextAtCaret ("-1x234.56789");
        const auto text = label.getCurrentTextEditor()->getText();
        label.hideEditor (true);
        return text;
    };

    // The x is dropped before the length is cut, and 6 of the remaining 11 characters fit. With
    // the restriction below, sign and x go first, which leaves "12" rather than "1".
    EXPECT_EQ (accepted(), "-1234.");
    label.setInputRestriction (2, "0123456789");
    EXPECT_EQ (accepted(), "12");
}

TEST_F (DraggableLabelTest, takesTheCommaOfOtherKeyboardsForThePoint)
{
    test::clickAt (label, 5, 5);
    label.getCurrentTextEditor()->selectAll();

    // The characters come one by one, as from a keyboard: the filter turns a comma into a point
    // only if the inserted piece has no point itself.
    for (const auto* key : { "3", "3", ",", "3" })
        label.getCurrentTextEditor()->insertTextAtCaret (key);

    label.hideEditor (false);
    EXPECT_DOUBLE_EQ (label.getValue(), 33.3);
}

TEST (DraggableSlider, keepsNumberAndSliderTogether)
{
    KvDraggableSlider pair ("Opacity", 20, juce::Slider::LinearHorizontal);
    Told told;
    pair.addChangeListener (&told);
    pair.setMinimum (0);
    pair.setMaximum (100);
    pair.setSize (200, 20);
    auto& slider = *test::find<KvSlider> (pair);
    EXPECT_EQ (slider.getBounds(), juce::Rectangle<int> (55, 7, 145, 10));

    slider.setValue (40, juce::sendNotificationSync);
    // With false the pair takes over the slider's value but tells nobody; with true its listeners
    // hear of it.
    slider.sendSynchronousChangeMessage ({ false });
    EXPECT_EQ (pair.getValue(), 40);
    EXPECT_EQ (told.taken(), 0);
    slider.sendSynchronousChangeMessage ({ true });
    EXPECT_EQ (told.taken(), 1);

    auto& label = pair.getLabel();
    label.mouseDown (test::mouseAt (label, 5, 5));
    // A way of 13 pixels, less the 3 that don't count, makes ten steps of 1, from 40 to 50. The
    // slider has to follow.
    label.mouseDrag (test::mouseAt (label, 18, 5, ModifierKeys::leftButtonModifier, 1, juce::Point<float> (5, 5)));
    label.mouseUp (test::mouseAt (label, 18, 5, ModifierKeys::leftButtonModifier, 1, juce::Point<float> (5, 5)));
    EXPECT_EQ (told.taken(), 1);
    EXPECT_EQ (slider.getValue(), 50);
}
