/*
 * Edits the current channel's curve as spline points and bakes each change into its lookup table.
 * The mouse and key handlers take a copy from getPoints, alter it and hand it to ApplyEffect,
 * which stores points and table together. Points are strip pixels with y growing downwards, while
 * table values grow upwards. The index in selected ties a press to the drag or delete that follows
 * and must fit the stored points.
 */
#include <korvane3/editor/widgets/VororoSplineHolderComp.h>
#include <korvane3/editor/widgets/Histogram.h>

static const KvAttributeComponent::Registration<VororoSplineHolderComp> known { VororoSplineHolderComp::suits };

VororoSplineHolderComp::VororoSplineHolderComp (Attribute& a) : EffectWidget (a)
{
    setWantsKeyboardFocus (true);
    ends.setRange (0, side);
    addAndMakeVisible (ends);

    ends.onValueChange = [this]
    {
        change ([this]
        {
            // The slider can give fractions, but the attributes get whole levels.
            effect.SetAttrValue (*effect.getAttributeAt (input), std::round (ends.getMinValue()));
            effect.SetAttrValue (*effect.getAttributeAt (output), std::round (ends.getMaxValue()));
        });
    };

    VororoSplineHolderComp::loadDataFromEngine();
}

void VororoSplineHolderComp::loadDataFromEngine()
{
    // Without dontSendNotification, loading would run onValueChange and write the values straight
    // back to the effect.
    ends.setMinAndMaxValues (effect.getAttributeAt (input)->value.x, effect.getAttributeAt (output)->value.x, juce::dontSendNotification);
    repaint();
}

Spline::Points VororoSplineHolderComp::getPoints() const
{
    const auto& stored = effect.GetCurve (effect.GetCurrentChannel()).points;
    // With fewer than two stored points, the curve is the diagonal from bottom left to top right,
    // where each level maps to itself. The result is a copy, so callers can edit it freely.
    return stored.size() >= 2 ? stored : Spline::Points { { 0, side }, { side, 0 } };
}

// Beyond its ends the curve goes on level.
void VororoSplineHolderComp::ApplyEffect (const Spline::Points& points)
{
    change ([&]
    {
        auto& curve = effect.GetCurve (effect.GetCurrentChannel());
        // The assignment inside the call stores the points before they are sampled.
        const auto samples = Spline::GetCurve (curve.points = points);

        for (int level = 0; level <= side; ++level)
        {
            // Finds the first sample at or right of the level and interpolates from the one before
            // it. Between samples (10, 245) and (20, 225), level 15 gives y = 235 and so an output
            // of 20. Levels before the first sample or after the last take that sample's y, which
            // also keeps next[-1] and next within the list.
            const auto next = std::find_if (samples.begin(), samples.end(), [level] (auto& sample) { return sample.x >= level; });
            const auto y = next == samples.begin() ? next->y : next == samples.end() ? samples.back().y
                                                             : juce::jmap ((double) level, next[-1].x, next->x, next[-1].y, next->y);
            // The limit keeps the output within 0 to 255 where a sample lies above or below the
            // strip.
            curve.table.outputval[level] = juce::jlimit (0, side, side - juce::roundToInt (y));
        }
    });
}

//---- Mouse and keys

juce::Point<double> VororoSplineHolderComp::inStrip (const juce::MouseEvent& e) const
{
    // A position outside the strip is moved to its edge first, so both coordinates stay within 0
    // to 255 even when a drag leaves the component.
    return (getStrip().getConstrainedPoint (e.getPosition()) - getStrip().getPosition()).toDouble();
}

void VororoSplineHolderComp::mouseDown (const juce::MouseEvent& e)
{
    const auto at = inStrip (e);
    const auto within = [at] (double distance) { return [at, distance] (auto& point) { return point.getDistanceFrom (at) < distance; }; };
    auto points = getPoints();
    // If several points are within 8 pixels, the leftmost wins, not the nearest.
    const auto hit = std::find_if (points.begin(), points.end(), within (8));
    const auto samples = Spline::GetCurve (points);
    selected = hit != points.end() ? (int) (hit - points.begin()) : -1;

    if (e.mods.isCommandDown())
    {
        // If the press hit no point, selected is -1 and nothing is deleted.
        deleteSelected();
    }
    else if (selected < 0 && std::any_of (samples.begin(), samples.end(), within (5)))
    {
        // Counting the points to the left gives the index that keeps them sorted by x. With points
        // at 0, 100 and 255, a press at 150 inserts at index 2. The new point is then selected, so
        // the same press can go on to drag it.
        selected = (int) std::count_if (points.begin(), points.end(), [at] (auto& point) { return point.x < at.x; });
        points.insert (points.begin() + selected, at);
        ApplyEffect (points);
    }

    repaint();
}

// A point stays between its neighbours.
void VororoSplineHolderComp::mouseDrag (const juce::MouseEvent& e)
{
    auto points = getPoints();

    // Stops a drag that began away from any point, or whose point has just been deleted.
    if (! juce::isPositiveAndBelow (selected, points.size()))
        return;

    const auto point = points.begin() + selected;
    // With neighbours at 100 and 140, x stays within 101 to 139. The first and last points have
    // the strip's edge as their outer limit.
    const auto left = point != points.begin() ? point[-1].x + 1 : 0, right = point + 1 != points.end() ? point[1].x - 1 : side;
    *point = inStrip (e).withX (std::max (left, std::min (right, inStrip (e).x)));
    ApplyEffect (points);
}

void VororoSplineHolderComp::deleteSelected()
{
    // The first and last points can't be deleted, so a curve always keeps two.
    if (auto points = getPoints(); selected > 0 && selected + 1 < (int) points.size())
    {
        // The exchange yields the index to erase and clears the selection, which would otherwise
        // pass to the next point.
        points.erase (points.begin() + std::exchange (selected, -1));
        ApplyEffect (points);
    }
}

bool VororoSplineHolderComp::keyPressed (const juce::KeyPress& key)
{
    if (key == juce::KeyPress::deleteKey)
        deleteSelected();

    // Delete counts as handled even when no point went; other keys are passed on.
    return key == juce::KeyPress::deleteKey;
}

void VororoSplineHolderComp::resized()
{
    const auto strip = getStrip();
    // At the height that getComponentHeight asks for, 305, the strip runs from 10 to 265 and the
    // slider from 279 to 301.
    ends.setBounds (strip.getX() - 7, strip.getBottom() + 14, side + 14, 22);
}

void VororoSplineHolderComp::paint (juce::Graphics& g)
{
    const auto strip = getStrip();
    g.fillAll (wellColour);

    // How bright each level is: those that come in below, those that go out on the left
    const auto below = juce::Rectangle (strip.getX(), ends.getY() - 6, side, 6), beside = juce::Rectangle (strip.getX() - 12, strip.getY(), 6, side);
    g.setGradientFill (juce::ColourGradient::horizontal (juce::Colours::black, juce::Colours::white, below));
    g.fillRect (below);
    g.setGradientFill (juce::ColourGradient::vertical (juce::Colours::white, juce::Colours::black, beside));
    g.fillRect (beside);
    g.setColour (juce::Colour (53, 57, 66));
    g.fillRect (strip);
    DrawHistogram (g, strip, *this, effect.GetCurrentChannel());

    // From here on, drawing is in strip coordinates, like the points. Whatever uses component
    // coordinates must be painted before this.
    g.setOrigin (strip.getPosition());
    g.setColour (juce::Colour (84, 88, 97));

    for (int quarter = 0; quarter <= 4; ++quarter)
    {
        // Integer division puts the lines at 0, 63, 127, 191 and 255.
        g.fillRect (side * quarter / 4, 0, 1, side);
        g.fillRect (0, side * quarter / 4, side, 1);
    }

    const auto points = getPoints();
    juce::Path line;
    line.startNewSubPath (points.front().toFloat());

    // Samples are held inside the strip, as ApplyEffect limits the table, so the line shows what
    // the table does.
    for (auto& sample : Spline::GetCurve (points))
        line.lineTo (strip.withZeroOrigin().toFloat().getConstrainedPoint (sample.toFloat()));

    g.setColour (juce::Colours::black);
    g.strokePath (line, juce::PathStrokeType (1.5f));

    for (int i = 0; auto& point : points)
    {
        g.setColour (i++ == selected ? juce::Colours::white : juce::Colours::lightskyblue);
        g.fillEllipse (juce::Rectangle (7.0f, 7.0f).withCentre (point.toFloat()));
    }
}
