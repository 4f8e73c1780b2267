/*
 * Edits one channel's curve on a strip over the histogram, and the two ends of a line with a
 * slider below. The strip reads its points from the effect's current channel. An edit goes to
 * ApplyEffect(), which stores the points and works out the table of output levels from them, so
 * that points and table change together. The slider writes two attributes of the effect instead,
 * and loadDataFromEngine() reads them back.
 */
#include <korvane3/editor/widgets/CurvesWidget.h>
#include <korvane3/editor/widgets/Histogram.h>

static const KvAttributeComponent::Registration<VororoSplineHolderComp> known { VororoSplineHolderComp::suits };

VororoSplineHolderComp::VororoSplineHolderComp (Attribute& a) : EffectWidget (a)
{
    strip.paintBehind = [this] (juce::Graphics& g, juce::Rectangle<int> square)
    {
        DrawHistogram (g, square, *this, effect.GetCurrentChannel());
    };

    strip.onEdit = [this] (const Spline::Points& points) { ApplyEffect (points); };

    strip.getPoints = [this]
    {
        const auto& stored = effect.GetCurve (effect.GetCurrentChannel()).points;
        // A channel with fewer than two points is shown as a straight line, and nothing is stored
        // until the first edit.
        return stored.size() >= 2 ? stored : strip.getStraight();
    };

    ends.setSliderStyle (juce::Slider::TwoValueHorizontal);
    ends.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
    // The range has to be set before the values are loaded, as the slider holds them to it.
    ends.setRange (0, strip.side);
    addAndMakeVisible (strip);
    addAndMakeVisible (ends);

    ends.onValueChange = [this]
    {
        // Both ends are written in one change, whichever thumb moved. They are rounded to whole
        // levels.
        change ([this]
        {
            effect.SetAttrValue (*effect.getAttributeAt (input), std::round (ends.getMinValue()));
            effect.SetAttrValue (*effect.getAttributeAt (output), std::round (ends.getMaxValue()));
        });
    };

    VororoSplineHolderComp::loadDataFromEngine();
}

void VororoSplineHolderComp::loadDataFromEngine()
{
    // A notification would bring the values back through onValueChange and into another change.
    ends.setMinAndMaxValues (effect.getAttributeAt (input)->value.x, effect.getAttributeAt (output)->value.x, juce::dontSendNotification);
    repaint();
}

// Beyond its ends the curve goes on level.
void VororoSplineHolderComp::ApplyEffect (const Spline::Points& points)
{
    change ([&]
    {
        auto& curve = effect.GetCurve (effect.GetCurrentChannel());
        // The points are stored and sampled in one step, so the table is made from what the effect
        // now holds.
        const auto samples = Spline::GetCurve (curve.points = points);

        // Both 0 and side are levels, so the table needs room for 256 values.
        for (int level = 0; level <= strip.side; ++level)
        {
            const auto next = std::find_if (samples.begin(), samples.end(), [level] (auto& sample) { return sample.x >= level; });
            // Before the first sample its height holds, after the last one that one's. Between two
            // samples the height is interpolated: with (10, 200) and (14, 190), level 12 gives
            // 195. The left sample lies below the level and the right one does not, so their
            // distance is not zero.
            const auto y = next == samples.begin() ? next->y : next == samples.end() ? samples.back().y
                                                             : juce::jmap ((double) level, next[-1].x, next->x, next[-1].y, next->y);
            // Pixels count downwards and levels upwards, so a height of 195 becomes the output 60.
            curve.table.outputval[level] = juce::jlimit (0, strip.side, strip.side - juce::roundToInt (y));
        }
    });
}

void VororoSplineHolderComp::resized()
{
    // Taking off the margin puts the square itself, not the strip around it, at 30.
    strip.setTopLeftPosition ((getWidth() - strip.getWidth()) / 2, 30 - strip.margin);
    ends.setBounds (strip.getX() - 3, strip.getBottom() + 4, strip.getWidth() + 6, 22);
}

// How bright each level is: those that come in below, those that go out on the left
void VororoSplineHolderComp::paint (juce::Graphics& g)
{
    const auto square = strip.getSquare() + strip.getPosition();
    // The bars take width and height from the square, so each shade lines up with its level on the
    // curve.
    const auto below = square.withY (ends.getY() - 6).withHeight (6), beside = square.withX (square.getX() - 12).withWidth (6);
    g.fillAll (wellColour);
    g.setGradientFill (juce::ColourGradient::horizontal (juce::Colours::black, juce::Colours::white, below));
    g.fillRect (below);
    g.setGradientFill (juce::ColourGradient::vertical (juce::Colours::white, juce::Colours::black, beside));
    g.fillRect (beside);
}
