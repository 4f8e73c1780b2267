/*
 * Edits the curves of a bevel on strips whose points are stored as text in two attributes. A strip
 * gets its points through getPoints, which reads the text anew, and hands an edit to onEdit, which
 * writes the text back by way of change(). An empty second text means one curve for both, so the
 * stored value and not the toggle decides which strips resized() shows. After an edit change()
 * calls loadDataFromEngine(), which brings toggle and layout in line with the values.
 */
#include <korvane3/editor/widgets/BevelCurves.h>
#include <motionstage/maths/NumberText.h>

// The second attribute of the pair has no editor of its own.
static const KvAttributeComponent::Registration<DoubleSplineComp> known { [] (const Attribute& a) { return a.type == ATTR_SPLINE
                                                                                                     && a.name == "SplineCurve"; } };

// The points as levels from 0 to 255, from the lower left: "0,0,128,200,255,255". Strips count from the upper left.
static Spline::Points pointsIn (const VororoSplineStripComp& strip, const juce::String& text)
{
    constexpr int longest = 10000;    // letters: a stranger's can have millions, and they are read with each picture
    const auto levels = NumberText::parse (text.substring (0, longest));
    // fmax and fmin pass over a NaN, so even that becomes 0. On a side of 128, level 128 lies at
    // 64.25 and level 300 is held to 128.
    const auto inside = [&strip] (double level) { return std::fmin (std::fmax (level, 0.0), 255.0) * strip.side / 255; };
    Spline::Points points;

    // A last number without a partner is dropped. 255 - level turns the height over: on a side of
    // 255 the pair 128,200 becomes the point (128, 55).
    for (size_t i = 0; i + 1 < levels.size(); i += 2)
        points.emplace_back (inside (levels[i]), inside (255 - levels[i + 1]));

    std::sort (points.begin(), points.end(), [] (auto& a, auto& b) { return a.x < b.x; });
    // The strip needs two points to draw a line, so an empty or too short text gives the straight
    // one.
    return points.size() >= 2 ? points : strip.getStraight();
}

// The way back from pointsIn(), in whole levels: on a side of 128 the point (64, 28) is written as
// 128 and 199.
static juce::String textOf (const VororoSplineStripComp& strip, const Spline::Points& points)
{
    const double scale = 255.0 / strip.side;
    juce::StringArray levels;

    for (const auto& point : points)
        levels.add (NumberText::list ({ std::round (point.x * scale), std::round (255 - point.y * scale) }));

    return levels.joinIntoString (",");
}

// The lambdas hold this and the attribute by reference, so a Curve has to stay where it was built
// and the attribute has to outlive it.
DoubleSplineComp::Curve::Curve (DoubleSplineComp& owner, Attribute& value, int side, const char* caption) : strip (side), name (caption)
{
    strip.getPoints = [this, &value] { return pointsIn (strip, value.value.text); };
    strip.onEdit = [this, &owner, &value] (const Spline::Points& edited)
    {
        owner.change ([&] { value.SetValue (textOf (strip, edited)); });
    };
}

static Attribute& attributeAfter (const Attribute& attribute)
{
    auto& effect = *static_cast<Effect*> (attribute.owner);

    // Attributes are told apart by address. The loop stops one short of the end, so that i + 1
    // still names an attribute.
    for (int i = 0; i < effect.getNumberOfAttribute() - 1; ++i)
        if (effect.getAttributeAt (i) == &attribute)
            return *effect.getAttributeAt (i + 1);

    jassertfalse;
    return *effect.getAttributeAt (0);
}

DoubleSplineComp::DoubleSplineComp (Attribute& a) : EffectEditor (a), ofShadow (attributeAfter (a))
{
    toggle.setTitle (toggleCaption.getText());
    toggle.onClick = [this]
    {
        // The height is told inside the edit, after combine() has set the value that isCombined()
        // and so getComponentHeight() read.
        change ([this]
        {
            combine (toggle.getToggleState());
            tellHeightChanged();
        });
    };

    addAndMakeVisible (toggle);
    addAndMakeVisible (toggleCaption);

    for (auto* curve : { &both, &shadow, &highlight })
    {
        addChildComponent (curve->strip);
        addChildComponent (curve->name);
    }

    DoubleSplineComp::loadDataFromEngine();
}

// The shadow's curve begins as the one for both was.
void DoubleSplineComp::combine (bool shouldBe)
{
    // textOf() gives at least two points here, so the text is not empty and isCombined() turns
    // false. Combining again drops the shadow's own curve.
    ofShadow.SetValue (shouldBe ? juce::String() : textOf (both.strip, both.strip.getPoints()));
}

void DoubleSplineComp::loadDataFromEngine()
{
    // A notification would run onClick and so write the value that was just read.
    toggle.setToggleState (isCombined(), juce::dontSendNotification);
    resized();
    repaint();
}

void DoubleSplineComp::resized()
{
    constexpr int headerHeight = 20;
    toggleCaption.setBounds (startPosition, 2, getWidth() / 2 - startPosition, 15);
    toggle.setBounds (getWidth() / 2 + 5, 2, 15, 15);

    for (auto* curve : { &both, &shadow, &highlight })
    {
        const auto whole = getLocalBounds().withTrimmedTop (headerHeight);
        const auto half = whole.withWidth (getWidth() / 2).withX (curve == &highlight ? getWidth() / 2 : 0);
        const auto area = curve == &both ? whole : half.withTrimmedTop (headerHeight);
        // True for the large strip when combined, and for the two small ones when not.
        curve->strip.setVisible ((curve == &both) == isCombined());
        curve->name.setVisible (curve->strip.isVisible());
        curve->strip.setCentrePosition (area.getCentre());
        curve->name.setBounds (curve->strip.getX(), headerHeight + 2, 100, 15);
    }
}

void DoubleSplineComp::paint (juce::Graphics& g)
{
    g.setColour (juce::Colour (33, 33, 33));
    g.fillRect (getLocalBounds().withTrimmedTop (19));
}
