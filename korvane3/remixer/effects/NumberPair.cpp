#include <korvane3/remixer/effects/NumberPair.h>

NumberPair::NumberPair (const juce::String& name, Kind kind) : x (name + "X", 0), y (name + "Y", 0), link (name + " Aspect")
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

void NumberPair::setDelta (double ofX, double ofY)
{
    x.setDelta (ofX);
    y.setDelta (ofY);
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
    constexpr int gap = 5, placeWidth = 50;    // "-1920.5"
    const auto picture = link.getNormalImage();
    const int between = gap + (link.isVisible() ? picture.getWidth() + gap : 0),
              width = juce::jmin (link.isVisible() ? numberWidth : placeWidth, (getWidth() - between) / 2);
    x.setBounds (0, 0, width, height);
    link.setBounds (width + gap, (height - picture.getHeight()) / 2, picture.getWidth(), picture.getHeight());
    y.setBounds (width + between, 0, width, height);
}
