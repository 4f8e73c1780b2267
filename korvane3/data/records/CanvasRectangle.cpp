/*
 * Keeps nine points of a rectangle together with the translation, scale and rotation that brought
 * them where they are, and turns mouse gestures into changes of both. mouseDown decides whether a
 * handle or the whole rectangle is held, mouseDrag passes each movement to moving, scaling or
 * turning, and mouseUp brings back the mode from before. These gestures all end in
 * translateRemixer, scaleRemixer or rotateAxis, which change the points and the matching value
 * together. Hit tests work in window pixels, so toWindow must be current before they are called.
 */
#include <korvane3/data/records/CanvasRectangle.h>

static constexpr int centre = 4;
static constexpr float reach = 15;           // of a handle, in pixels of the window
static constexpr float rotationStep = juce::MathConstants<float>::pi / 12;

// A new size also discards any translation, scale and rotation, because the points are laid out
// afresh.
void RemixerModelUI::setBounds (int width, int height)
{
    initialWidth = width;
    initialHeight = height;
    ResetPointList();
}

void RemixerModelUI::ResetPointList()
{
    // The column i % 3 - 1 runs from -1 to 1 and the row 1 - i / 3 from 1 down to -1. At 200 x 100
    // point 0 is (-100, 50), point 5 is (100, 0) and point 8 is (100, -50).
    for (int i = 0; i < 9; ++i)
        points[(size_t) i] = { (float) (i % 3 - 1) * initialWidth * 0.5f, (float) (1 - i / 3) * initialHeight * 0.5f, 0 };

    translation = {};
    scale = { 1, 1, 1 };
    rotation = 0;
}

RemixerModelUI::Points RemixerModelUI::getPointList() const
{
    auto shown = points;

    for (auto& p : shown)
        p.x /= aspectCorrection;

    return shown;
}

float RemixerModelUI::distance (int from, int to) const
{
    const auto shown = getPointList();
    const auto offset = shown[(size_t) to] - shown[(size_t) from];
    return std::hypot (offset.x, offset.y, offset.z);
}

// Takes translation for the centre: the points are moved to the origin, changed there and moved
// back. Points and translation must therefore change together, or scaling and turning would shift
// the rectangle.
void RemixerModelUI::apply (const Matrix4<float>& aboutTheCentre)
{
    for (auto& p : points)
    {
        const auto offset = p - translation;
        const auto moved = aboutTheCentre * Vector4<float> { offset.x, offset.y, offset.z };
        p = Vector3<float> { moved.x, moved.y, moved.z } + translation;
    }
}

void RemixerModelUI::translateRemixer (float x, float y, float z)
{
    apply (Matrix4<float>().Translated (x, y, z));
    translation = translation + Vector3<float> { x, y, z };
}

// Scales along the axes of the composition, not those of a turned rectangle. With different x and
// y a turned one would be skewed, which is why scaleWith turns it upright first.
void RemixerModelUI::scaleRemixer (float x, float y)
{
    apply (Matrix4<float>().Scaled (x, y, 1));
    scale = { scale.x * x, scale.y * y, scale.z };
}

void RemixerModelUI::rotateAxis (float angle)
{
    apply (Matrix4<float>().RotateAxis (angle, { 0, 0, 1 }));
    rotation += angle;
}

juce::Point<float> RemixerModelUI::shownAt (int index) const
{
    const auto& p = points[(size_t) index];
    return juce::Point<float> (p.x / aspectCorrection, p.y).transformedBy (toWindow);
}

int RemixerModelUI::handleAt (juce::Point<float> mouse) const
{
    for (int i = 8; i >= 0; --i)    // of two in reach the later one
    {
        const auto offset = shownAt (i) - mouse;

        // The reach is a square around the handle, less than 15 pixels each way, whatever the
        // zoom.
        if (i != centre && std::abs (offset.x) < reach && std::abs (offset.y) < reach)
            return i;
    }

    return -1;
}

bool RemixerModelUI::isInRemixerProximity (juce::Point<float> mouse) const    { return handleAt (mouse) >= 0; }

bool RemixerModelUI::isInsideRemixer (juce::Point<float> mouse) const
{
    juce::Path outline;
    outline.startNewSubPath (shownAt (0));

    // The corners go round the rectangle. In the order 0, 2, 6, 8 the outline would cross itself.
    for (const int corner : { 2, 8, 6 })
        outline.lineTo (shownAt (corner));

    outline.closeSubPath();
    return outline.contains (mouse);
}

int RemixerModelUI::GetCursorType (const juce::MouseEvent& event) const
{
    const auto handle = handleAt (event.position);
    const auto command = event.mods.isCommandDown();

    if (handle < 0)
        return normalCursor;

    if (mode != scaleMode && mode != rotateMode)
        return mode - 1;

    // The command key swaps what a handle does, so the rotate cursor appears in rotate mode
    // without it and in scale mode with it.
    if ((mode == rotateMode) != command)
        return rotateCursor;

    // The direction in which the handle moves, in eighths of a turn from the horizontal.
    static constexpr std::array<int, 9> directions { 1, 2, 3, 0, 0, 0, 3, 2, 1 };
    static constexpr std::array<CursorType, 4> cursors { leftRightCursor, fallingDiagonalCursor, upDownCursor, risingDiagonalCursor };
    // Turned by 45 degrees clockwise, the right handle (5) gets 0 + 1, the falling diagonal. Half
    // a turn gives the same line again, hence the modulo 4, which also takes negative rotations.
    const int turned = juce::roundToInt (rotation / (juce::MathConstants<float>::pi / 4));
    return cursors[(size_t) juce::negativeAwareModulo (directions[(size_t) handle] + turned, 4)];
}

bool RemixerModelUI::mouseDown (const juce::MouseEvent& event)
{
    lastMouse = mouseAtPress = event.position;
    translationAtPress = translation;
    freeRotation = rotation;
    grabbed = handleAt (event.position);
    isDragged = grabbed >= 0 || isInsideRemixer (event.position);

    if (isDragged && grabbed < 0)
        modeBeforeMove = std::exchange (mode, moveMode);

    return isDragged;
}

void RemixerModelUI::mouseDrag (const juce::MouseEvent& event)
{
    if (! isDragged)
        return;

    const bool command = event.mods.isCommandDown(), shift = event.mods.isShiftDown();

    if (grabbed < 0)
        moveTo (event.position, shift);
    else
    {
        // With the key, scaling becomes rotateWhileScaling and turning becomes scaleWhileRotating.
        // A mode that is already swapped stays as it is, so repeated drags don't flip it back and
        // forth.
        if (command)
            mode = mode == scaleMode || mode == rotateWhileScaling ? rotateWhileScaling : scaleWhileRotating;

        if (mode == scaleMode || (command && mode == scaleWhileRotating))
            scaleWith (event.position, shift);
        else if (mode == rotateMode || (command && mode == rotateWhileScaling))
            rotateWith (event.position, shift);
    }

    lastMouse = event.position;
}

void RemixerModelUI::moveTo (juce::Point<float> mouse, bool isStraight)
{
    const auto toModel = toWindow.inverted();
    auto offset = mouse.transformedBy (toModel) - mouseAtPress.transformedBy (toModel);

    // The smaller part is dropped: (8, -3) becomes (8, 0).
    if (isStraight)
        (std::abs (offset.x) < std::abs (offset.y) ? offset.x : offset.y) = 0;

    // Counted from the press and not from the last drag, so rounding doesn't add up and shift can
    // be pressed or released midway. If the press was at 10, the offset is 30 and the rectangle is
    // now at 25, the step is 15.
    const auto step = translationAtPress + Vector3<float> { offset.x * aspectCorrection, offset.y, 0 } - translation;
    translateRemixer (step.x, step.y);
}

void RemixerModelUI::scaleWith (juce::Point<float> mouse, bool inProportion)
{
    const auto middle = shownAt (centre);
    const auto length = middle.getDistanceFrom (shownAt (grabbed));
    // With the handle 100 pixels from the centre and the mouse 120, the factor is 1.2. A handle
    // that lies on the centre gives 0 and so ends below.
    const auto ratio = length > 0 ? middle.getDistanceFrom (mouse) / length : 0.0f;

    if (ratio < 0.5f)    // one step never shrinks it further, so that it can't vanish
        return;

    // Even handles are corners and scale both ways. 1 and 7, top and bottom, change only the
    // height, 3 and 5 only the width.
    const bool isCorner = grabbed % 2 == 0 || inProportion, isHorizontalEdge = grabbed == 1 || grabbed == 7;
    const auto x = isCorner || ! isHorizontalEdge ? ratio : 1.0f, y = isCorner || isHorizontalEdge ? ratio : 1.0f;
    // A copy, because rotateAxis changes rotation and the same angle is needed to turn back.
    const auto turned = rotation;

    if (! isCorner)    // an edge moves along the rectangle's own axis
        rotateAxis (-turned);

    scaleRemixer (x, y);

    if (! isCorner)
        rotateAxis (turned);
}

void RemixerModelUI::rotateWith (juce::Point<float> mouse, bool inSteps)
{
    const auto toModel = toWindow.inverted();
    const auto middle = shownAt (centre).transformedBy (toModel);
    const auto from = lastMouse.transformedBy (toModel) - middle, to = mouse.transformedBy (toModel) - middle;

    if (from.isOrigin() || to.isOrigin())    // no direction
        return;

    // The angle from the last mouse position to this one, clockwise positive with y upwards: from
    // (0, 1) to (1, 0) gives a quarter turn.
    freeRotation += std::atan2 (from.y * to.x - from.x * to.y, from.x * to.x + from.y * to.y);
    // freeRotation collects the small movements that rounding would swallow. At 20 degrees the
    // rectangle stands at 15, and at 23 it jumps to 30.
    rotateAxis ((inSteps ? std::round (freeRotation / rotationStep) * rotationStep : freeRotation) - rotation);
}

void RemixerModelUI::mouseUp (const juce::MouseEvent&)
{
    if (mode == moveMode)                   mode = modeBeforeMove;
    else if (mode == scaleWhileRotating)    mode = rotateMode;
    else if (mode == rotateWhileScaling)    mode = scaleMode;

    isDragged = false;
}
