/*
 * Drives a RemixerModelUI with made-up mouse events and checks the move, scale, rotation and
 * cursors that come of them. The fixture fixes how composition and window map onto each other, and
 * drag sends press, move and release, so the tests give window points and expect values in
 * composition units. Gestures build on one another: a test that wants the plain rectangle again
 * calls setBounds first, and one that goes on from the last result leaves it out.
 */
#include <korvane3/data/records/CanvasRectangle.h>
#include <testkit/TestKit.h>

// A canvas of 400 x 300 pixels that shows the composition at half size.
struct Remixer : testing::Test
{
    Remixer()
    {
        canvas.setSize (400, 300);
        model.setBounds (400, 200);    // in the window: 100 to 300, 100 to 200
        // The middle of the composition is (0, 0) and its y axis points up, the window's down. The
        // corner (200, 100) thus lands at (200 * 0.5 + 200, 100 * -0.5 + 150) = (300, 100).
        model.toWindow = juce::AffineTransform::scale (0.5f, -0.5f).translated (200, 150);
    }

    // Only the move gets the given keys, so a modifier has to take effect while dragging, not at
    // the press.
    void drag (juce::Point<float> from, juce::Point<float> to, juce::ModifierKeys keys = juce::ModifierKeys::leftButtonModifier)
    {
        model.mouseDown (test::mouseAt (canvas, from.x, from.y));
        model.mouseDrag (test::mouseAt (canvas, to.x, to.y, keys, 1, from));
        model.mouseUp (test::mouseAt (canvas, to.x, to.y));
    }

    juce::Component canvas;
    RemixerModelUI model;
};

TEST_F (Remixer, FollowsTheMouse)
{
    drag ({ 150, 150 }, { 160, 140 });    // inside: the whole rectangle
    EXPECT_EQ (model.translation, (Vector3<float> { 20, 20, 0 }));
    EXPECT_EQ (model.mode, RemixerModelUI::scaleMode);

    model.setBounds (400, 200);
    drag ({ 300, 100 }, { 400, 50 });     // a corner, twice as far out
    EXPECT_FLOAT_EQ (model.scale.x, 2);
    EXPECT_FLOAT_EQ (model.scale.y, 2);

    model.setBounds (400, 200);
    drag ({ 300, 150 }, { 350, 150 });    // an edge
    EXPECT_FLOAT_EQ (model.scale.x, 1.5f);
    EXPECT_FLOAT_EQ (model.scale.y, 1);

    // The edge would go from 150 to 10 pixels off the centre, a fifteenth, so the step is dropped
    // and 1.5 stays.
    drag ({ 350, 150 }, { 210, 150 });    // one step never shrinks it below half
    EXPECT_FLOAT_EQ (model.scale.x, 1.5f);
}

TEST_F (Remixer, TurnsWithTheMouseAndStretchesAlongItsOwnAxes)
{
    model.mode = RemixerModelUI::rotateMode;
    drag ({ 300, 150 }, { 200, 250 });    // a quarter clockwise
    EXPECT_NEAR (model.rotation, juce::MathConstants<float>::halfPi, 1e-4);
    // Point 5 lies on the edge that was the right one, 200 units from the centre; y points up, so
    // below is -200.
    EXPECT_NEAR (model.getPointList()[5].y, -200, 1e-2);

    model.mode = RemixerModelUI::scaleMode;
    drag ({ 200, 250 }, { 200, 350 });    // the same edge, which points down now
    EXPECT_NEAR (model.scale.x, 2, 1e-4);
    EXPECT_NEAR (model.scale.y, 1, 1e-4);
    EXPECT_NEAR (model.getPointList()[5].y, -400, 1e-2);

    model.mode = RemixerModelUI::rotateMode;
    model.mouseDown (test::mouseAt (canvas, 200, 350));
    // A direction taken from a vector of no length could become NaN and spoil the points worked
    // out from it.
    model.mouseDrag (test::mouseAt (canvas, 200, 150));    // the centre gives no direction
    EXPECT_TRUE (std::isfinite (model.getPointList()[0].x));
}

TEST_F (Remixer, TheCommandKeyChangesTheToolForOneGesture)
{
    const auto command = juce::ModifierKeys (juce::ModifierKeys::leftButtonModifier | juce::ModifierKeys::commandModifier);
    drag ({ 300, 150 }, { 200, 250 }, command);
    EXPECT_NEAR (model.rotation, juce::MathConstants<float>::halfPi, 1e-4);
    EXPECT_FLOAT_EQ (model.scale.x, 1);
    EXPECT_EQ (model.mode, RemixerModelUI::scaleMode);

    model.setBounds (400, 200);
    EXPECT_EQ (model.GetCursorType (test::mouseAt (canvas, 300, 150)), RemixerModelUI::leftRightCursor);
    EXPECT_EQ (model.GetCursorType (test::mouseAt (canvas, 200, 100)), RemixerModelUI::upDownCursor);
    EXPECT_EQ (model.GetCursorType (test::mouseAt (canvas, 100, 100)), RemixerModelUI::fallingDiagonalCursor);
    EXPECT_EQ (model.GetCursorType (test::mouseAt (canvas, 300, 150, command)), RemixerModelUI::rotateCursor);
    EXPECT_EQ (model.GetCursorType (test::mouseAt (canvas, 200, 150)), RemixerModelUI::normalCursor);
    EXPECT_FALSE (model.mouseDown (test::mouseAt (canvas, 20, 20)));
}

TEST_F (Remixer, TheShiftKeyKeepsToStraightLinesProportionsAndSteps)
{
    const juce::ModifierKeys shift (juce::ModifierKeys::leftButtonModifier | juce::ModifierKeys::shiftModifier);
    // Without the key this would be (20, 12): the longer direction stays, the other becomes 0.
    drag ({ 150, 150 }, { 160, 144 }, shift);
    EXPECT_EQ (model.translation, (Vector3<float> { 20, 0, 0 }));

    model.setBounds (400, 200);
    drag ({ 300, 150 }, { 350, 150 }, shift);
    EXPECT_FLOAT_EQ (model.scale.y, 1.5f);

    model.setBounds (400, 200);
    model.mode = RemixerModelUI::rotateMode;
    // atan (40 / 100) is 21.8 degrees, still under 22.5, the middle between 15 and 30.
    drag ({ 300, 150 }, { 300, 190 }, shift);    // 22 degrees
    EXPECT_NEAR (juce::radiansToDegrees (model.rotation), 15, 1e-3);
}

TEST_F (Remixer, CursorsPointWhereAHandleGoes)
{
    model.setBounds (120, 80);    // small, in the window: 170 to 230, 130 to 170
    EXPECT_EQ (model.GetCursorType (test::mouseAt (canvas, 170, 130)), RemixerModelUI::fallingDiagonalCursor);
    EXPECT_EQ (model.GetCursorType (test::mouseAt (canvas, 230, 130)), RemixerModelUI::risingDiagonalCursor);

    model.setBounds (400, 200);
    model.rotateAxis (juce::MathConstants<float>::halfPi);    // the right edge points down: 150 to 250, 50 to 250
    EXPECT_EQ (model.GetCursorType (test::mouseAt (canvas, 200, 250)), RemixerModelUI::upDownCursor);
    // The corner at the upper right is now the model's own upper left one, which has the falling
    // cursor when nothing is turned.
    EXPECT_EQ (model.GetCursorType (test::mouseAt (canvas, 250, 50)), RemixerModelUI::risingDiagonalCursor);
}
