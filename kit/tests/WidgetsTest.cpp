#include <kit/KvEventHandler.h>
#include <kit/widgets/RememberingField.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/dialogs/FakeWindow.h>
#include <widgetry/layout/KvCardLayout.h>
#include <widgetry/values/KvSlider.h>
#include <testkit/TestKit.h>

struct RecordingCard : KvCard
{
    RecordingCard (const char* n, juce::StringArray& c) : calls (c)    { setName (n); }
    void cardShown() override                                          { calls.add ("show " + getName()); }
    void cardUnload() override                                         { calls.add ("unload " + getName()); }
    void eventOccurred (int code) override                             { calls.add (getName() + " " + juce::String (code)); }
    juce::StringArray& calls;
};

TEST (CardLayout, showsOneCardAtATime)
{
    juce::StringArray calls;
    KvCardLayout layout;
    layout.setSize (100, 50);
    layout.delegateEvent (1);
    auto& a = layout.addCard (std::make_unique<RecordingCard> ("a", calls), true);
    auto& b = layout.addCard (std::make_unique<RecordingCard> ("b", calls), false);
    EXPECT_TRUE (a.isVisible() && ! b.isVisible());

    b.moveNext();
    a.moveBack();
    a.moveNext();
    layout.delegateEvent (7);
    layout.setSize (200, 50);
    EXPECT_EQ (b.getWidth(), 200);
    EXPECT_FALSE (a.isVisible());

    layout.removeCard (b);
    EXPECT_TRUE (a.isVisible());
    EXPECT_EQ (a.getWidth(), 200);
    layout.removeCard (a);
    layout.delegateEvent (8);
    EXPECT_EQ (calls.joinIntoString (", "), "show a, unload a, show b, b 7");
}

TEST (ImageToggleButton, takesTheNextBestPicture)
{
    const auto picture = [] (int size) { return juce::Image (juce::Image::ARGB, size, size, true); };
    KvImageToggleButton button ("b");
    button.setImages ({ picture (1), picture (2) }, { picture (3) });
    EXPECT_EQ (button.getNormalImage().getWidth(), 1);
    EXPECT_EQ (button.getOverImage().getWidth(), 2);
    EXPECT_EQ (button.getDownImage().getWidth(), 2);
    button.setToggleState (true, juce::dontSendNotification);
    EXPECT_EQ (button.getOverImage().getWidth(), 3);
    button.setImages ({ picture (1), picture (2), picture (4) });
    EXPECT_EQ (button.getOverImage().getWidth(), 2);
    EXPECT_EQ (button.getDownImage().getWidth(), 4);
}

// Two fields in a window, the first being edited.
struct LabelTest : testing::Test
{
    LabelTest()
    {
        window.setBounds (100, 100, 200, 60);
        label.setBounds (10, 10, 80, 20);
        other.setBounds (110, 10, 80, 20);
        label.setEditable (true);
        window.addAndMakeVisible (label);
        window.addAndMakeVisible (other);
        window.addToDesktop (0);
        window.setVisible (true);
        window.toFront (true);
        other.onClick = [this] { ++clicks; };
    }

    void edit (const char* text)
    {
        test::clickAt (label, 5, 5);
        ASSERT_NE (label.getCurrentTextEditor(), nullptr);
        label.getCurrentTextEditor()->setText (text, true);
        test::pumpPosted();
    }

    juce::Component window;
    KvLabel label { "search", "" };
    juce::TextButton other;
    int clicks = 0;
};

TEST_F (LabelTest, keepsItsTextWhenTheUserClicksElsewhere)
{
    edit ("sky");
    EXPECT_EQ (label.getEditorText(), "sky");
    test::clickAt (other, 2, 2);       // near the corner, as if it were inside the label
    EXPECT_FALSE (label.isBeingEdited());
    EXPECT_EQ (label.getText(), "sky");
    EXPECT_EQ (clicks, 1);
}

TEST_F (LabelTest, startsASearchOnlyWithReturn)
{
    juce::StringArray searches;
    const EventActions actions { { Event::search, [&] (EventData text) { searches.add (*text.as<juce::String>()); } } };

    edit ("sky");
    test::clickAt (other, 40, 10);
    EXPECT_TRUE (searches.isEmpty());

    for (auto* text : { "", "sea" })
    {
        edit (text);
        label.getCurrentTextEditor()->keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
        test::pumpPosted();
    }

    EXPECT_EQ (searches, juce::StringArray ("sea"));
    EXPECT_EQ (label.getText(), "sea");
}

TEST (KvSlider, tellsStepsFromTheEndOfADrag)
{
    struct Listener : MessageBroadcaster<ValueChangeMessage>::Listener
    {
        void changeListenerCallback (const ValueChangeMessage& m) override    { text << (m.notifyListeners ? "end " : "step "); }
        juce::String text;
    } listener;

    KvSlider slider ("s");
    slider.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
    slider.setSize (100, 14);
    slider.addChangeListener (&listener);

    const auto drag = [&]
    {
        slider.mouseDown (test::mouseAt (slider, 10, 5));
        slider.mouseDrag (test::mouseAt (slider, 60, 5, juce::ModifierKeys::leftButtonModifier, 1, juce::Point<float> (10, 5)));
        slider.mouseUp (test::mouseAt (slider, 60, 5, juce::ModifierKeys::leftButtonModifier, 1, juce::Point<float> (10, 5)));
    };
    drag();
    EXPECT_EQ (listener.text, "step end ");
    EXPECT_GT (slider.getValue(), 4);

    slider.keyPressed (juce::KeyPress (juce::KeyPress::leftKey));
    EXPECT_EQ (std::exchange (listener.text, "step end "), "step end end ");

    const auto value = slider.getValue();
    slider.mouseWheelMove (test::mouseAt (slider, 10, 5), { 0, 1, false, false, false });
    slider.setEnabled (false);
    drag();
    EXPECT_EQ (slider.getValue(), value);
    EXPECT_EQ (listener.text, "step end ");
}

TEST (Dialogs, KeepTheirPlaceWhileTheWindowManagerFramesThem)
{
    FakeWindow dialog ("Question", false);
    dialog.setBounds (300, 200, 320, 120);
    dialog.setVisible (true);

    for (int report = 0; report < 2; ++report)
    {
        dialog.setTopLeftPosition (0, 0);    // as the toolkit reports it, before and after it paints
        EXPECT_EQ (dialog.getPosition(), juce::Point (300, 200));
        dialog.createComponentSnapshot (dialog.getLocalBounds());
    }

    dialog.mouseDown (test::mouseAt (dialog, 50, 10));
    dialog.setTopLeftPosition (0, 0);        // by the user
    EXPECT_EQ (dialog.getPosition(), juce::Point<int>());
}
