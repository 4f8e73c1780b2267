/*
 * Draws the frame of the text box with its handles and turns drags into changes of the editor.
 * mouseDown() finds the grabbed zone and records box, canvas, pan and scale; mouseDrag() works out
 * each new state from that record and the whole distance so far, so rounding errors don't add up.
 * The editor's mode decides whether a drag scales the text, resizes the canvas, or moves and
 * resizes the box. In the last case mouseUp() makes one undoable step of it.
 */
#include <motionstage/text/editor/BoundingBoxComponent.h>
#include <motionstage/text/editor/CgTextEditor.h>

static const juce::Colour RectColour (128, 128, 128), ScaleModeRectColour = juce::Colours::orange, CircleFillColour (30, 40, 55);
// The handles are measured in pixels of the screen, the smallest box and the limits of the canvas
// in pixels of the canvas.
static constexpr int grabSize = 8, smallestBox = 50, smallestCanvas = 20, largestCanvas = 6000;

TextOverflowComp::TextOverflowComp (CgTextEditor& owner) : editor (owner)
{
    setTooltip ("Reset Bounding Box");
    setMouseCursor (juce::MouseCursor::PointingHandCursor);
}

void TextOverflowComp::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat();
    g.fillAll (juce::Colours::white);
    g.setColour (isMouseOver() ? juce::Colours::red : CircleFillColour);
    g.drawRect (area, 1);
    g.fillRect (area.withSizeKeepingCentre (5, 1));
    g.fillRect (area.withSizeKeepingCentre (1, 5));
}

void TextOverflowComp::mouseDown (const juce::MouseEvent&)
{
    // Keeps the reset apart from whatever was done before, so that it is undone by itself.
    editor.newTransaction();
    editor.placeUndoably ([this] { editor.ResetBoundingBoxToFitCanvas (true); });
}

BoundingBoxComponent::BoundingBoxComponent (CgTextEditor& owner) : editor (owner), overflowButton (owner)
{
    // Elsewhere than on the message thread the button gets no parent, so it isn't shown there.
    if (juce::MessageManager::existsAndIsCurrentThread())
        addChildComponent (overflowButton);
}

void BoundingBoxComponent::SetMargin (int fromLeft, int fromRight, bool show)
{
    leftMargin = fromLeft;
    rightMargin = fromRight;

    // The margins are kept in any case, but shown only for a second. Each further call starts that
    // second anew, so the lines stay while a margin is being changed.
    if (show && editor.GetEditorMode() != CgTextEditor::scalingBox)
    {
        showMargins = true;
        startTimer (1000);
        repaint();
    }
}

void BoundingBoxComponent::timerCallback()
{
    // A timer repeats until it is stopped; this one is to fire once.
    stopTimer();
    showMargins = false;
    repaint();
}

void BoundingBoxComponent::SetMarginColour (juce::Colour colour)
{
    marginColour = colour;
    repaint();
}

void BoundingBoxComponent::setTextOverflows (bool overflows)
{
    textOverflows = overflows;
    // Called by hand, although the size is the same, because the button's visibility is decided
    // there.
    resized();
}

void BoundingBoxComponent::modeChanged()
{
    resized();
    repaint();
}

void BoundingBoxComponent::resized()
{
    const auto mode = editor.GetEditorMode();
    overflowButton.setVisible (textOverflows && mode != CgTextEditor::scalingBox && mode != CgTextEditor::resizingCanvas);
    overflowButton.setBounds (getWidth() - 15, getHeight() - 15, 9, 9);
}

void BoundingBoxComponent::paint (juce::Graphics& g)
{
    const auto mode = editor.GetEditorMode();
    const bool scales = mode == CgTextEditor::scalingBox;
    const auto w = getWidth(), h = getHeight();

    g.setColour (RectColour);
    g.drawRect (getLocalBounds().reduced (rim));

    const auto drawHandle = [&] (int x, int y)
    {
        g.setColour (CircleFillColour);
        g.fillRect (x, y, 7, 7);
        g.setColour (scales || mode == CgTextEditor::resizingCanvas ? ScaleModeRectColour : RectColour);
        g.drawRect (x, y, 7, 7);
    };

    // Three positions along each side give nine points. No middle means a corner, one the middle
    // of a side, two the centre, which gets no handle. While scaling, only the corners are left.
    for (const auto x : { 1, (w - 8) / 2, w - 8 })
        for (const auto y : { 1, (h - 8) / 2, h - 8 })
            if (const auto middles = (x == (w - 8) / 2) + (y == (h - 8) / 2); middles == 0 || (middles == 1 && ! scales))
                drawHandle (x, y);

    if (! showMargins || scales)
        return;

    g.setColour (marginColour);

    if (leftMargin > 0)
        g.drawVerticalLine (rim + leftMargin, (float) rim, (float) (h - rim));

    if (rightMargin > 0)
        g.drawVerticalLine (w - rim - rightMargin, (float) rim, (float) (h - rim));
}

//---- Mouse

int BoundingBoxComponent::zoneAt (juce::Point<int> p) const
{
    const bool hasMiddles = editor.GetEditorMode() != CgTextEditor::scalingBox;

    // At which end of a side the point is grabbed: -1, 1, or 0 for neither; and whether it is at an end or the middle.
    const auto endOf = [] (int at, int length) { return at <= grabSize ? -1 : at >= length - grabSize ? 1 : 0; };
    const auto isHandle = [&] (int at, int length)
    {
        const auto middle = (length - grabSize) / 2;
        // With a length of 100, the ends reach up to 8 and from 92 on, and the middle runs from 46
        // to 53.
        return endOf (at, length) != 0 || (hasMiddles && at >= middle && at < middle + grabSize);
    };

    // A side counts only where the other coordinate is at a handle too. In a box of 200 by 100,
    // (3, 3) is top and left and (3, 50) is left, but (3, 30) lies between two handles and is
    // none, which moves the box.
    const auto alongX = isHandle (p.y, getHeight()) ? endOf (p.x, getWidth()) : 0;
    const auto alongY = isHandle (p.x, getWidth()) ? endOf (p.y, getHeight()) : 0;
    return (alongX < 0 ? left : alongX > 0 ? right : none) | (alongY < 0 ? top : alongY > 0 ? bottom : none);
}

void BoundingBoxComponent::updateMouseZone (const juce::MouseEvent& event)
{
    static const std::map<int, juce::MouseCursor::StandardCursorType> cursors
    {
        { left, juce::MouseCursor::LeftEdgeResizeCursor }, { right, juce::MouseCursor::RightEdgeResizeCursor },
        { top, juce::MouseCursor::TopEdgeResizeCursor }, { bottom, juce::MouseCursor::BottomEdgeResizeCursor },
        { top | left, juce::MouseCursor::TopLeftCornerResizeCursor }, { top | right, juce::MouseCursor::TopRightCornerResizeCursor },
        { bottom | left, juce::MouseCursor::BottomLeftCornerResizeCursor },
        { bottom | right, juce::MouseCursor::BottomRightCornerResizeCursor }
    };

    mouseZone = zoneAt (event.getPosition());
    const auto found = cursors.find (mouseZone);
    setMouseCursor (found == cursors.end() ? juce::MouseCursor::NormalCursor : found->second);
}

void BoundingBoxComponent::mouseDown (const juce::MouseEvent& event)
{
    // The drag keeps to the zone found here, even when the pointer leaves the handle.
    updateMouseZone (event);
    start = { getBox(), editor.getCanvasArea(), editor.getBoxArea(), { editor.getCanvasWidth(), editor.getCanvasHeight() },
              { (int) editor.GetCanvasX(), (int) editor.GetCanvasY() }, editor.getBoxScaleFactor(), editor.getBox() };
}

void BoundingBoxComponent::mouseDrag (const juce::MouseEvent& event)
{
    if (! event.mouseWasDraggedSinceMouseDown())    // a hasty click shakes by a pixel, which may be many of a large canvas
        return;

    // The component itself moves meanwhile.
    const auto distance = event.getEventRelativeTo (&editor).getOffsetFromDragStart();

    switch (editor.GetEditorMode())
    {
        case CgTextEditor::scalingBox:      return dragScale (distance);
        case CgTextEditor::resizingCanvas:  return dragCanvas (distance);
        default:                            return dragBox (distance);
    }
}

// All of a drag is one step of the history. Scaling is one together with the letters.
void BoundingBoxComponent::mouseUp (const juce::MouseEvent&)
{
    const auto end = editor.getBox();
    const auto mode = editor.GetEditorMode();

    // A click that left the box as it was must not add an empty step to the history.
    if (mode == CgTextEditor::scalingBox || mode == CgTextEditor::resizingCanvas || end == start.onCanvas)
        return;

    // The box goes back to where the drag began, so that the undoable step leads from there to the
    // end and not from the last position on the way.
    editor.placeBox (start.onCanvas);
    editor.newTransaction();
    editor.placeUndoably ([&] { editor.placeBox (end); });
    editor.newTransaction();
}

void BoundingBoxComponent::dragBox (juce::Point<int> distance)
{
    // The limit grows with the zoom: 50 pixels of the canvas are 100 on the screen at a zoom of 2.
    const auto smallest = (int) (editor.GetZoomValue() * smallestBox);
    auto box = start.box;

    if (mouseZone == none)
        box += distance;

    // The opposite edge stays and stops the dragged one. For a box from 100 to 300 with a smallest
    // width of 50, dragging the left edge by 180 gives 250, not 280.
    if ((mouseZone & left) != 0)
        box.setLeft (std::min (box.getX() + distance.x, box.getRight() - smallest));

    if ((mouseZone & right) != 0)
        box.setWidth (std::max (smallest, box.getWidth() + distance.x));

    if ((mouseZone & top) != 0)
        box.setTop (std::min (box.getY() + distance.y, box.getBottom() - smallest));

    if ((mouseZone & bottom) != 0)
        box.setHeight (std::max (smallest, box.getHeight() + distance.y));

    const auto b = box.toFloat();
    editor.SetBoundsForBoundingBox (b.getX(), b.getY(), b.getWidth(), b.getHeight(), false, true);
}

void BoundingBoxComponent::dragScale (juce::Point<int> distance)
{
    const bool isCorner = (mouseZone & (left | right)) != 0 && (mouseZone & (top | bottom)) != 0;

    if (! isCorner)
        return;

    const auto startWidth = (float) start.box.expanded (rim).getWidth();
    // Only the vertical distance counts, twice, and upwards for the top corners. With a width of
    // 200 and a factor of 1, dragging a bottom corner down by 25 gives 250 and so a factor of
    // 1.25.
    const auto width = startWidth + (float) ((mouseZone & top) != 0 ? -2 * distance.y : 2 * distance.y);

    // Not 0 and less, which would end the gesture.
    editor.SetBBoxScaleFactor (std::max (0.001f, width * start.scaleFactor / startWidth), false, true);
}

// The text stays where it is on the screen, and so does the edge opposite the one that is dragged.
void BoundingBoxComponent::dragCanvas (juce::Point<int> distance)
{
    const auto zoom = editor.GetZoomValue();

    // Away from the handles the drag shifts the view and leaves the size as it was.
    if (mouseZone == none)
    {
        editor.SetPanValue (start.pan.x + distance.x, start.pan.y + distance.y);
        editor.SetCanvasSize (start.canvasSize.x, start.canvasSize.y, true);
        return;
    }

    auto size = start.canvasSize, pan = start.pan;

    const auto dragEdge = [zoom] (int zone, int atStart, int atEnd, int moved, int available, int areaStart, int& length, int& panned)
    {
        // A side handle leaves the length and pan of the other axis alone.
        if ((zone & (atStart | atEnd)) == 0)
            return;

        const auto oldLength = (float) length * zoom;
        // The distance is in pixels of the screen, the length in pixels of the canvas, hence the
        // division. Dragging the starting edge towards the start makes the canvas longer.
        length = juce::jlimit (smallestCanvas, largestCanvas,
                               juce::roundToInt ((float) length + (float) ((zone & atStart) != 0 ? -moved : moved) / zoom));
        const auto newLength = (float) length * zoom;
        const auto newStart = areaStart + ((zone & atStart) != 0 ? (int) oldLength - (int) newLength : 0);
        // The pan is the distance from the centred position. In an editor 1000 wide at zoom 1, a
        // canvas of 400 starts at 300. Dragging its right edge by 100 makes it 500 wide, which
        // centred would start at 250; a pan of 50 keeps it at 300.
        panned = newStart - (int) (((float) available - newLength) / 2);
    };

    dragEdge (mouseZone, left, right, distance.x, editor.getWidth(), start.canvasArea.getX(), size.x, pan.x);
    dragEdge (mouseZone, top, bottom, distance.y, editor.getHeight(), start.canvasArea.getY(), size.y, pan.y);

    editor.SetPanValue (pan.x, pan.y);
    editor.SetCanvasSize (size.x, size.y, true);

    const auto text = start.textBox.toFloat();
    // This has to come last: which part of the canvas these screen positions mean depends on the
    // pan and size set just before.
    editor.SetBoundsForBoundingBox (text.getX(), text.getY(), text.getWidth(), text.getHeight(), false, false);
}

void BoundingBoxComponent::mouseDoubleClick (const juce::MouseEvent&)
{
    // The factor below 0 ends the scaling, which is why dragScale() never lets a drag get down to
    // 0.
    if (editor.GetEditorMode() == CgTextEditor::scalingBox)
        return editor.SetBBoxScaleFactor (-1, true, true);

    if (editor.GetEditorMode() != CgTextEditor::resizingCanvas)
        editor.beginTextEditing();
}
