/*
 * Types, drags, steps and clicks in a combo box that stands in a real window, and checks its text,
 * its selected id and how often it tells of a change. The ids count from 1 in the order of the
 * list, so "12", "24" and "36" have 1, 2 and 3, and a text that is not in the list has 0. Changes
 * are told by posted messages, so the tests deliver those before they look.
 */
#include <widgetry/buttons/KvJuceComboBox.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <testkit/TestKit.h>

struct ComboBoxTest : testing::Test
{
    ComboBoxTest()
    {
        window.setLookAndFeel (&look);
        window.addAndMakeVisible (box);
        window.setBounds (100, 100, 200, 60);
        box.setBounds (10, 10, 100, 15);
        box.addItemList ({ "12", "24", "36" }, 1);
        box.onChange = [this] { ++changes; };
        window.addToDesktop (0);
        window.setVisible (true);
        window.toFront (true);
    }

    ~ComboBoxTest() override    { window.setLookAndFeel (nullptr); }

    void type (const char* text)
    {
        auto& label = *test::find<juce::Label> (box);
        label.showEditor();
        // The editor is fetched anew for each step and not kept, since Return closes it and the
        // label deletes it.
        label.getCurrentTextEditor()->setText (text, false);
        label.getCurrentTextEditor()->keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
        test::pumpPosted();
        // The second round delivers what the first has posted.
        test::pumpPosted();
    }

    // Members are destroyed from the last to the first: the box leaves the window, and the look
    // goes only when nobody uses it.
    KvLookAndFeel look;
    juce::Component window;
    KvJuceComboBox box { "Size" };
    int changes = 0;
};

TEST_F (ComboBoxTest, selectsWhatIsTyped)
{
    box.setInputRestriction (2, "0123456789");
    type ("24");
    EXPECT_EQ (box.getSelectedId(), 2);
    type ("25");
    EXPECT_EQ (box.getSelectedId(), 0);
    EXPECT_EQ (box.getText(), "25");
    EXPECT_EQ (changes, 2);
}

TEST_F (ComboBoxTest, holdsANumber)
{
    box.SetValueRange (1, 48, 1, 0, 1);
    box.setSelectedId (3, juce::dontSendNotification);
    auto& number = *test::find<KvDraggableLabel> (box);
    EXPECT_EQ (number.getValue(), 36);

    test::dragTo (number, { 20, 7 }, { 35, 7 });
    test::pumpPosted();
    test::pumpPosted();
    // From 36 the drag ends at 48, the top of the range. That is not in the list, so the id is 0.
    EXPECT_EQ (box.getText(), "48");
    EXPECT_EQ (juce::Component::getNumCurrentlyModalComponents(), 0);        // no menu
    EXPECT_EQ (box.getSelectedId(), 0);
    // A drag may tell of several steps on its way.
    EXPECT_GE (changes, 1);
    type ("12");
    EXPECT_EQ (box.getSelectedId(), 1);
}

TEST_F (ComboBoxTest, stepsItsNumberInTheBoxAndInTheEditor)
{
    using juce::KeyPress;
    box.SetValueRange (1, 37, 1, 0, 1);
    box.setSelectedId (3, juce::dontSendNotification);
    juce::StringArray told;
    box.onChange = [&]
    {
        told.add (box.getText());
        box.setText (box.getText(), juce::dontSendNotification);      // as who limits it does
    };
    const auto press = [&] (juce::Component& pressed, int key)
    {
        EXPECT_TRUE (pressed.keyPressed (KeyPress (key)));
        test::pumpPosted();
        test::pumpPosted();
    };

    EXPECT_TRUE (box.getWantsKeyboardFocus());
    // It starts at 36. Up goes to 37, where the range ends, so the second up and left change
    // nothing; down then gives 36.
    for (int key : { KeyPress::upKey, KeyPress::upKey, KeyPress::leftKey, KeyPress::downKey })
        press (box, key);

    auto& label = *test::find<KvDraggableLabel> (box);
    label.showEditor();
    press (*label.getCurrentTextEditor(), KeyPress::downKey);
    ASSERT_TRUE (label.isBeingEdited());
    press (*label.getCurrentTextEditor(), KeyPress::returnKey);
    // One value may be told more than once; what counts is which came, and in what order.
    told.removeDuplicates (false);
    EXPECT_EQ (told.joinIntoString (" "), "37 36 35");
    EXPECT_EQ (box.getText(), "35");
}

TEST_F (ComboBoxTest, StaysBlankWhenItsNumberIsOnlyClicked)
{
    box.SetValueRange (1, 48, 1, 0, 1);
    box.setText ({}, juce::dontSendNotification);
    auto& label = *test::find<juce::Label> (box);
    label.showEditor();
    // False keeps what the editor holds, as if the user had clicked elsewhere.
    label.hideEditor (false);
    test::pumpPosted();
    test::pumpPosted();
    EXPECT_EQ (box.getText(), "");
    EXPECT_EQ (changes, 0);
    type ("12");
    EXPECT_EQ (box.getSelectedId(), 1);
    EXPECT_EQ (changes, 1);
}

TEST_F (ComboBoxTest, KeepsASecondClickOnAnEntryFromWhatLiesBelow)
{
    juce::ToggleButton below;
    window.setSize (200, 200);
    below.setBounds (0, 30, 200, 170);
    window.addAndMakeVisible (below);
    const auto click = [this] (juce::Point<int> place)
    {
        using juce::ModifierKeys;

        // Moves there, presses and lets go. The window expects places relative to itself, hence
        // the subtraction.
        for (const auto pressed : { ModifierKeys(), ModifierKeys (ModifierKeys::leftButtonModifier), ModifierKeys() })
            window.getPeer()->handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse,
                                                (place - window.getScreenPosition()).toFloat(), pressed, 0, 0,
                                                juce::Time::currentTimeMillis());
    };

    box.showPopup();
    ASSERT_TRUE (test::pumpUntil ([] { return juce::Component::getCurrentlyModalComponent() != nullptr; }));
    const juce::Component::SafePointer menu (juce::Component::getCurrentlyModalComponent());
    const auto entry = menu->getScreenBounds().getCentre();
    // If the entry didn't lie over the button, the click below would prove nothing.
    ASSERT_TRUE (below.getScreenBounds().contains (entry));

    juce::ChildProcess mouse;
    mouse.start ("xdotool mousemove " + juce::String (entry.x) + " " + juce::String (entry.y) + " sleep 0.5 click 1");
    ASSERT_TRUE (test::pumpUntil ([&] { return menu == nullptr; }));
    click (entry);
    EXPECT_FALSE (below.getToggleState());

    // Later clicks must get through again. This stops at the first that does, so no second one
    // switches the button off.
    EXPECT_TRUE (test::pumpUntil ([&]
    {
        click (entry);
        return below.getToggleState();
    }));
}
