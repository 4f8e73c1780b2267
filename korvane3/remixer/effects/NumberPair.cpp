#include <korvane3/remixer/effects/NumberPair.h>

NumberPair::NumberPair (const juce::String& name, Kind k) : kind (k), x (name + "X", 0), y (name + "Y", 0), link (name + " Aspect")
{
    for (auto* number : { &x, &y })
    {
        number->addChangeListener (this);
        addAndMakeVisible (number);
    }

    setLinked (kind == linkable);
    addChildComponent (link);
    link.setVisible (kind == linkable);
    link.onClick = [this]
    {
        keepRatio();

        if (onLinkClick != nullptr)
            onLinkClick();
    };
}

// What the user just set comes back from the engine a little rounded; neither the ratio nor a number that is being typed may change.
void NumberPair::setValues (double newX, double newY)
{
    const auto isShown = [] (const KvDraggableLabel& number, double value) { return std::abs (number.getValue() - value) < 0.001; };

    if (isShown (x, newX) && isShown (y, newY))
        return;

    x.setValue (newX);
    y.setValue (newY);
    keepRatio();
}

void NumberPair::setLimits (double lowest, double highest)
{
    for (auto* number : { &x, &y })
    {
        number->setMinimum (lowest);
        number->setMaximum (highest);
    }
}

void NumberPair::setDelta (double delta)
{
    x.setDelta (delta);
    y.setDelta (delta);
}

// Only two positive numbers have a ratio that can be kept.
void NumberPair::keepRatio()
{
    if (getX() > 0 && getY() > 0)
        ratio = getX() / getY();
}

void NumberPair::changeListenerCallback (juce::ChangeBroadcaster* source)
{
    if (isLinked())
    {
        const bool xChanged = source == &x;
        auto& other = xChanged ? y : x;
        other.setValue (juce::jlimit (other.getMinimum(), other.getMaximum(), xChanged ? getX() / ratio : getY() * ratio));
    }

    sendSynchronousChangeMessage();
}

void NumberPair::resized()
{
    constexpr int gap = 3;
    auto area = getLocalBounds().withHeight (height);
    x.setBounds (area.removeFromLeft (numberWidth));
    area.removeFromLeft (gap);

    if (kind == linkable)
    {
        const auto picture = link.getNormalImage();
        link.setBounds (area.removeFromLeft (picture.getWidth()).withSizeKeepingCentre (picture.getWidth(), picture.getHeight()));
        area.removeFromLeft (gap);
    }

    y.setBounds (area.removeFromLeft (numberWidth));
}
