/*
 * Drives the tools around a preview with made-up mouse events and typed text, and checks what they
 * tell their listeners and how they look. The timeline tests share a fixture that records seeks
 * and counts changes of the work area. The toolbar tests collect messages as text, code first and
 * then the control's name. Where only the look matters, pixels of rendered pictures are compared.
 */
#include <korvane3/remixer/panels/uncalled/AddToMyListsButton.h>
#include <korvane3/remixer/tools/TimelineBar.h>
#include <korvane3/remixer/tools/UndoToolBar.h>
#include <korvane3/remixer/tools/ZoomToolBar.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <testkit/TestKit.h>

using test::mouseAt;

namespace
{
    struct Messages : MessageBroadcaster<ToolBarMessage>::Listener
    {
        void changeListenerCallback (const ToolBarMessage& message) override
        {
            received.add (juce::String (message.code) + " " + message.control);
        }

        juce::StringArray received;
    };

    // 301 frames, two pixels each
    struct Timeline : testing::Test
    {
        Timeline()
        {
            // Of 620 pixels, 10 are margin at either end; the other 600 hold the 300 steps between
            // 301 frames. Frame n therefore lies at x = 10 + 2n.
            bar.setSize (620, TimelineBar::usualHeight);
            bar.setFrameCount (301);
            bar.setThumbChangeListener ([this] { seeks.push_back (bar.getCurrentFrameIndex()); });
            bar.setWorkareaChangeListener ([this] { ++areaChanges; });
        }

        void drag (float from, float to)
        {
            bar.mouseDown (mouseAt (bar, from, 9));
            // The drag event carries the press position, from which the bar measures its distance.
            // mouseUp delivers a seek that is still pending, so seeks is complete when this
            // returns.
            bar.mouseDrag (mouseAt (bar, to, 9, juce::ModifierKeys::leftButtonModifier, 1, juce::Point<float> (from, 9)));
            bar.mouseUp (mouseAt (bar, to, 9));
        }

        TimelineBar bar { true };
        std::vector<int> seeks;
        int areaChanges = 0;
    };
}

TEST_F (Timeline, SeeksWhereItIsClickedAndDragged)
{
    EXPECT_EQ (bar.getCurrentInOutPoints(), juce::Range<int> (0, 300));
    drag (310, 330);
    drag (330, 1000);
    drag (300, 300);
    drag (14, -20);
    // A press beside the knob seeks at once: x 310 gives (310 - 10) / 2 = 150, and 20 pixels more
    // give 160. The second drag starts on the knob, so only its end counts, limited to 300. The
    // third does not move and gives 145 alone; the last gives 2 and is then stopped at 0.
    EXPECT_EQ (seeks, (std::vector<int> { 150, 160, 300, 145, 2, 0 }));

    bar.setEnabled (false);
    drag (300, 320);
    EXPECT_EQ (seeks.size(), 6u);

    // With one frame there is no distance between frames, and a press anywhere has to mean frame
    // 0.
    bar.setFrameCount (1);
    bar.setEnabled (true);
    drag (300, 320);
    EXPECT_EQ (bar.getCurrentFrameIndex(), 0);
    EXPECT_EQ (areaChanges, 0);
}

TEST_F (Timeline, IsPaintedAtOnceHoweverManyFramesAClipClaims)
{
    juce::int64 asked = 0;
    bar.setFrameCount (std::numeric_limits<int>::max());
    bar.isFrameKept = [&] (int frame) { ++asked; return frame < 1000; };
    test::picture (bar);
    // For this count the bar asks about every 21475th frame, some 100000 questions in one
    // painting: far fewer than there are frames, yet more than one for each pixel.
    EXPECT_LT (asked, 1'000'000);
    EXPECT_GT (asked, bar.getWidth());
}

TEST_F (Timeline, TheWorkAreaHasHandlesAndMovesAsAWhole)
{
    // Takes the knob to x 410, because a press on the knob would win over the handle beneath it.
    bar.setValue (200);
    drag (3, 63);
    EXPECT_EQ (bar.getCurrentInOutPoints(), juce::Range<int> (30, 300));
    drag (618, 558);
    EXPECT_EQ (bar.getCurrentInOutPoints(), juce::Range<int> (30, 270));
    // 100 pixels to the left are 50 frames, but only 30 are free before the start, so both points
    // move by 30 and the length of 240 stays.
    drag (300, 200);    // no further than the start
    EXPECT_EQ (bar.getCurrentInOutPoints(), juce::Range<int> (0, 240));
    drag (3, 600);      // the handles never cross
    EXPECT_EQ (bar.getCurrentInOutPoints(), juce::Range<int> (240, 240));

    // The area is now 20 pixels wide from x 480, so this press is on its left handle. The moved
    // copy still counts as a click, and the in point must stay although 3 pixels would be enough
    // to shift it.
    const auto press = mouseAt (bar, 483, 9);
    bar.mouseDown (press);
    bar.mouseDrag (press.withNewPosition (juce::Point<float> (480, 9)));    // only a click
    EXPECT_EQ (areaChanges, 4);
}

TEST_F (Timeline, ShowsHowFarTheSoundIsPrepared)
{
    int percent = -1;
    bar.getAudioStatus = [&] { return percent; };
    bar.setValue (300);
    const auto before = test::picture (bar);
    const auto changesAt = [&] (int x) { return test::picture (bar).getPixelAt (x, 10) != before.getPixelAt (x, 10); };
    percent = 50;
    const auto half = test::picture (bar);
    percent = 0;
    const auto none = test::picture (bar);
    // Half of the 600 pixels after the margin reach from x 10 to 310: x 300 is filled at 50
    // percent and x 320 is not. The knob was put on the last frame to be clear of both.
    EXPECT_NE (half.getPixelAt (300, 10), none.getPixelAt (300, 10));
    EXPECT_EQ (half.getPixelAt (320, 10), none.getPixelAt (320, 10));
    percent = -1;
    EXPECT_FALSE (changesAt (300));
}

TEST (PreviewTools, TypedZoomsBecomeAsShortAsTheListsOwn)
{
    KvRemixerBottomToolBar bar (kBgOptionsCheckerAndColour);
    Messages messages;
    bar.addChangeListener (&messages);
    auto& zoom = *test::find<juce::ComboBox> (bar);

    for (const auto& [typed, shown] : std::initializer_list<std::pair<const char*, const char*>> {
            { "3", "6.25%" }, { "2000", "1600%" }, { "50", "50%" }, { "33.333", "33.33%" }, { "12.50", "12.5%" }, { "wide", "6.25%" } })
    {
        messages.received.clear();
        zoom.setText (typed, juce::sendNotificationSync);
        EXPECT_EQ (zoom.getText(), shown);
        EXPECT_EQ (messages.received.joinIntoString (","), "5 Zoom Percentage");
    }

    EXPECT_EQ (zoom.getSelectedId(), 1);
    messages.received.clear();
    bar.updateZoomComboBox (100, true);
    EXPECT_EQ (zoom.getText(), "100%");
    bar.updateZoomComboBox (KvRemixerBottomToolBar::fitText, false);
    // The list was cleared before both updates, so together they may send this one message only.
    EXPECT_EQ (messages.received.joinIntoString (","), "7 Zoom Percentage");
    // The listener is declared after the bar and destroyed before it, so it has to be taken off
    // first.
    bar.removeChangeListener (&messages);
}

TEST (PreviewTools, LookAsTheOwnerSetsThem)
{
    KvRemixerTopToolBar upper (true, true, true);
    KvRemixerBottomToolBar lower (kBgOptionsCustom);
    Messages messages;
    upper.addChangeListener (&messages);
    test::find<KvImageToggleButton> (upper)->triggerClick();
    // triggerClick only posts the click, so messages have to be dispatched before it arrives. If
    // none comes, received[0] is an empty string and the comparison fails.
    test::pumpUntil ([&] { return ! messages.received.isEmpty(); });
    EXPECT_EQ (messages.received[0], "4 Undo");
    upper.removeChangeListener (&messages);

    lower.setSize (250, 23);
    lower.SetColourForCustomColourBG (juce::Colours::red);
    lower.setCanvasBGStatus (kCanvasBgCustomColour, true);

    TimelineBar timeline (true);
    timeline.setSize (400, TimelineBar::usualHeight);
    timeline.setFrameCount (100);
    timeline.setCurrentInOutPoints (20, 80);
    timeline.setValue (40);
    timeline.isFrameKept = [] (int frame) { return frame < 40; };

    juce::Component sheet;
    sheet.setSize (420, 110);
    int y = 5;

    for (auto* part : std::initializer_list<juce::Component*> { &upper, &lower, &timeline })
    {
        sheet.addAndMakeVisible (part);
        part->setTopLeftPosition (5, std::exchange (y, y + 35));
    }

    const auto picture = test::picture (sheet, "preview-tools");
    const auto* popup = test::find<KvCanvasBgReferencePopup> (lower);
    // The button draws its swatch at (4, 2), so this pixel is (3, 4) of the swatch, inside the
    // black frame that encloses the chosen colour.
    EXPECT_EQ (picture.getPixelAt (5 + popup->getX() + 7, 40 + popup->getY() + 6), juce::Colours::red);
}

TEST (AddToMyListsButton, IsDimmedWhileThereIsNoList)
{
    KvAddToMyListsButton button ("My List");
    button.setSize (120, 15);
    const auto opacityAt = [&] (int x) { return test::picture (button).getPixelAt (x, 7).getFloatAlpha(); };
    const auto left = opacityAt (60), right = opacityAt (118);
    EXPECT_GT (right, 0);
    button.setEnabled (false);
    EXPECT_LT (opacityAt (60), left);
    EXPECT_LT (opacityAt (118), right);
}
