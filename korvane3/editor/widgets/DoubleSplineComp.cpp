/*
 * Shows either one large curve strip or two small ones, as the toggle says. Each strip reads and
 * writes the points held beside it in its Curve, which begin as a straight line. The three lists
 * are separate, so each curve is as it was left when the toggle is switched back.
 */
#include <korvane3/editor/widgets/DoubleSplineComp.h>

// The second attribute of the pair has no editor of its own.
static const KvAttributeComponent::Registration<DoubleSplineComp> known { [] (const Attribute& a) { return a.type == ATTR_SPLINE
                                                                                                     && a.name == "SplineCurve"; } };

DoubleSplineComp::Curve::Curve (int side, const char* caption) : strip (side), name (caption)
{
    // The strip gets a copy of the points and gives back an edited one. Both lambdas hold this, so
    // a Curve must not be moved.
    strip.getPoints = [this] { return points; };
    strip.onEdit = [this] (const Spline::Points& edited) { points = edited; };
}

DoubleSplineComp::DoubleSplineComp (Attribute& a) : KvAttributeComponent (a)
{
    toggle.setTitle (toggleCaption.getText());
    // isCombined() reads the toggle, so this decides the first height and layout.
    toggle.setToggleState (true, juce::dontSendNotification);

    toggle.onClick = [this]
    {
        // resized() is called directly because it also chooses the visible strips, which has to
        // happen even if the size stays the same.
        resized();
        tellHeightChanged();
    };

    addAndMakeVisible (toggle);
    addAndMakeVisible (toggleCaption);

    for (auto* curve : { &both, &shadow, &highlight })
    {
        addChildComponent (curve->strip);
        addChildComponent (curve->name);
    }
}

void DoubleSplineComp::resized()
{
    constexpr int headerHeight = 20;
    toggleCaption.setBounds (startPosition, 2, getWidth() / 2 - startPosition, 15);
    toggle.setBounds (getWidth() / 2 + 5, 2, 15, 15);

    for (auto* curve : { &both, &shadow, &highlight })
    {
        const auto half = getLocalBounds().withTrimmedTop (headerHeight).withWidth (getWidth() / 2).withX (curve == &highlight
                                                                                                               ? getWidth() / 2 : 0);
        const auto area = curve == &both ? getLocalBounds().withTrimmedTop (headerHeight) : half.withTrimmedTop (headerHeight);
        // Compares two truths: the large strip shows when combined, the small ones when not.
        curve->strip.setVisible ((curve == &both) == isCombined());
        curve->name.setVisible (curve->strip.isVisible());
        curve->strip.setCentrePosition (area.getCentre());
        // The caption takes its left edge from the strip, so the strip is placed first.
        curve->name.setBounds (curve->strip.getX(), headerHeight + 2, 100, 15);
    }
}

void DoubleSplineComp::paint (juce::Graphics& g)
{
    g.setColour (juce::Colour (33, 33, 33));
    g.fillRect (getLocalBounds().withTrimmedTop (19));
}
