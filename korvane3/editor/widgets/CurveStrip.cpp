/*
 * Draws a curve in a square and lets its points be added, dragged and deleted. The strip keeps no
 * points, only the index of the selected one: each action fetches them with getShown(), changes
 * that copy and passes it to edit(), which gives it to onEdit and repaints. Both callbacks
 * therefore have to be set before the strip is painted or clicked. Points are in pixels from the
 * upper left of the square, with y growing downwards.
 */
#include <korvane3/editor/widgets/CurveStrip.h>

juce::Point<double> VororoSplineStripComp::inStrip (const juce::MouseEvent& e) const
{
    // Holds the mouse to the square, edges included. On a side of 128 with a margin of 4, a mouse
    // at x = 140 is held to 132 and gives 128.
    return (getSquare().getConstrainedPoint (e.getPosition()) - getSquare().getPosition()).toDouble();
}

// Of a stranger's curve, which may have millions, as many as there is room for beside each other.
Spline::Points VororoSplineStripComp::getShown() const
{
    auto points = getPoints();
    points.resize (std::min (points.size(), (size_t) side + 1));
    return points;
}

void VororoSplineStripComp::edit (const Spline::Points& points)
{
    // The owner has to store the points first, as the repaint asks for them again.
    onEdit (points);
    repaint();
}

void VororoSplineStripComp::mouseDown (const juce::MouseEvent& e)
{
    const auto at = inStrip (e);
    const auto within = [at] (double distance) { return [at, distance] (auto& point) { return point.getDistanceFrom (at) < distance; }; };
    auto points = getShown();
    // The first point from the left within 8 pixels is taken, even if a later one is nearer.
    const auto hit = std::find_if (points.begin(), points.end(), within (8));
    const auto samples = Spline::GetCurve (points);
    selected = hit != points.end() ? (int) (hit - points.begin()) : -1;

    if (e.mods.isCommandDown())
    {
        deleteSelected();
    }
    else if (selected < 0 && std::any_of (samples.begin(), samples.end(), within (5)))
    {
        // Counting the points to the left gives the place that keeps the order: with points at 0,
        // 64 and 128, a press at 100 gives 2, between 64 and 128.
        selected = (int) std::count_if (points.begin(), points.end(), [at] (auto& point) { return point.x < at.x; });
        points.insert (points.begin() + selected, at);
        edit (points);
    }

    repaint();
}

// A point stays between its neighbours.
void VororoSplineStripComp::mouseDrag (const juce::MouseEvent& e)
{
    auto points = getShown();

    // The points belong to the owner and may have become fewer since the press, so the index is
    // tested again.
    if (! juce::isPositiveAndBelow (selected, points.size()) || ! e.mouseWasDraggedSinceMouseDown())    // a click only selects it
        return;

    const auto point = points.begin() + selected;
    // One pixel is kept free to each neighbour: between points at 40 and 90 this one can go from
    // 41 to 89. The first and last points are held by the square on their outer side.
    const auto left = point != points.begin() ? point[-1].x + 1 : 0, right = point + 1 != points.end() ? point[1].x - 1 : side;
    *point = inStrip (e).withX (std::max (left, std::min (right, inStrip (e).x)));
    edit (points);
}

void VororoSplineStripComp::deleteSelected()
{
    // The first and last points stay, so two remain at least; of three points only index 1 can go.
    // A selection of -1 is turned away here too.
    if (auto points = getShown(); selected > 0 && selected + 1 < (int) points.size())
    {
        // The selection is cleared before edit(), or the index would mean the point that moved up.
        points.erase (points.begin() + std::exchange (selected, -1));
        edit (points);
    }
}

bool VororoSplineStripComp::keyPressed (const juce::KeyPress& key)
{
    if (key == juce::KeyPress::deleteKey)
        deleteSelected();

    // The key counts as used even when nothing could be deleted, so it is not passed on to a
    // parent.
    return key == juce::KeyPress::deleteKey;
}

void VororoSplineStripComp::paint (juce::Graphics& g)
{
    const auto square = getSquare().withZeroOrigin();
    // From here on, drawing is in the coordinates of the points. The margin of 4 leaves room for
    // the dots, which reach 3.5 pixels beyond the edge.
    g.setOrigin (margin, margin);
    g.setColour (juce::Colour (53, 57, 66));
    g.fillRect (square);
    juce::NullCheckedInvocation::invoke (paintBehind, g, square);
    g.setColour (juce::Colour (84, 88, 97));

    for (const auto at : { 0.25f, 0.5f, 0.75f })
    {
        constexpr float dots[] { 1, 2 };
        const auto end = (float) side, place = end * at;
        g.drawDashedLine ({ place, 0, place, end }, dots, (int) std::size (dots), 2);
        g.drawDashedLine ({ 0, place, end, place }, dots, (int) std::size (dots), 2);
    }

    g.setColour (juce::Colour (83, 86, 94));
    g.drawRect (square);

    const auto points = getShown();
    juce::Path line;
    // front() needs a point, which is why getPoints must not give an empty list.
    line.startNewSubPath (points.front().toFloat());

    // A spline can swing out beyond its points; there the line is held to the edge of the square.
    for (auto& sample : Spline::GetCurve (points))
        line.lineTo (square.toFloat().getConstrainedPoint (sample.toFloat()));

    g.setColour (juce::Colours::black);
    g.strokePath (line, juce::PathStrokeType (1.5f));

    for (int i = 0; auto& point : points)
    {
        g.setColour (i++ == selected ? juce::Colours::white : juce::Colours::lightskyblue);
        g.fillEllipse (juce::Rectangle (7.0f, 7.0f).withCentre (point.toFloat()));
    }
}
