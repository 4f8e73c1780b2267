/*
 * Turns a mouse position on a round pad into two whole angles, and keeps the pad in step with two
 * number labels. A drag stores the angles in the pad and calls onChange, through which the holder
 * writes them to the attribute; a change in a label writes the attribute directly.
 * loadDataFromEngine() goes the other way and fills both labels and the pad from the attribute.
 */
#include <korvane3/editor/widgets/LightDirection.h>
#include <widgetry/skin/SkinImage.h>

static const KvAttributeComponent::Registration<TrackballComponentHolder> known
{
    [] (const Attribute& a) { return a.type == ATTR_POINT && a.units == AttributeUnits::light; }
};

void TrackballComponent::mouseDrag (const juce::MouseEvent& e)
{
    // Both run from -1 to 1 across the ball, with y turned round so that up is positive.
    const auto x = e.x / (double) (getWidth() / 2) - 1, y = 1 - e.y / (double) (getHeight() / 2);
    const auto around = (int) juce::radiansToDegrees (std::atan2 (y, x));
    // The distance from the centre is the cosine of the height: the centre gives 90 degrees, the
    // rim 0. Outside the ball the distance exceeds 1, where acos has no result, so it is cut to 1
    // and counts as the rim.
    const auto up = (int) juce::radiansToDegrees (std::acos (std::min (1.0, std::hypot (x, y))));

    if (! isEnabled())
        return;

    // atan2 gives negative angles for the lower half. Straight down is -90, which becomes 270.
    angles = juce::Point ((around + 360) % 360, up).toDouble();
    onChange();
}

void TrackballComponent::paint (juce::Graphics& g)
{
    const auto ball = getLocalBounds().toFloat().reduced (1);
    g.setColour (juce::Colour (32, 32, 32));
    g.fillEllipse (ball);
    g.setColour (juce::Colour (48, 56, 65));
    g.drawEllipse (ball, 1.5f);
    g.setColour (juce::Colours::white);
    g.fillEllipse (ball.withSizeKeepingCentre (3, 3));

    // The reverse of mouseDrag(): 0 degrees lies on the rim, 60 halfway in, 90 at the centre. The
    // label allows up to 180, and beyond 90 the cosine is negative, which puts the mark on the
    // opposite side of the centre.
    const auto distance = ball.getWidth() / 2 * (float) std::cos (juce::degreesToRadians (angles.y));
    // JUCE measures this angle clockwise from the top, while the stored one runs anticlockwise
    // from the right, hence 90 minus it.
    const auto mark = ball.getCentre().getPointOnCircumference (distance, (float) juce::degreesToRadians (90 - angles.x)).roundToInt();
    const auto cross = "Cross.png"_skin.get();
    g.drawImageAt (cross, mark.x - cross.getWidth() / 2, mark.y - cross.getHeight() / 2);
}

TrackballComponentHolder::TrackballComponentHolder (Attribute& a) : AttributeRow (a)
{
    for (auto* label : { &zLabel, &yLabel })
    {
        label->setMinimum (0);
        label->setMaximum (label == &zLabel ? 359 : 180);
        label->setNumOfDecimalPlaces (0);
        label->setSufix (juce::String::charToString (0xb0));
        label->addChangeListener (this);
        addControl (*label);
    }

    trackball.onChange = [this]
    {
        setValue ({ trackball.angles.x, trackball.angles.y });
        UpdateUI();
    };

    addControl (trackball);
    TrackballComponentHolder::loadDataFromEngine();
}

void TrackballComponentHolder::loadDataFromEngine()
{
    zLabel.setValue (attribute.value.x);
    yLabel.setValue (attribute.value.y);
    trackball.angles = { attribute.value.x, attribute.value.y };
    // The angles are a plain field, so setting them doesn't redraw the ball.
    trackball.repaint();
}

// The sender doesn't matter, since both labels are read and written together as one point.
void TrackballComponentHolder::changeListenerCallback (juce::ChangeBroadcaster*)    { setValue ({ zLabel.getValue(), yLabel.getValue() }); }

void TrackballComponentHolder::placeControls (juce::Rectangle<int> column)
{
    zLabel.setBounds (column.getX(), 2, 50, controlHeight);
    yLabel.setBounds (zLabel.getBounds().withY (22));
    trackball.setBounds (zLabel.getRight() + 10, 2, 35, 35);
}
