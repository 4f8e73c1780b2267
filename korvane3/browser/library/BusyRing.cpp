/*
 * Dims a busy area and turns a ring over it, all from one timer whose first tick also makes the
 * component visible.
 */
#include <korvane3/browser/library/BusyRing.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

WaitComponent::WaitComponent()    { setAlwaysOnTop (true); }

void WaitComponent::ShowDialog (juce::Component& parent, juce::Rectangle<int> place)
{
    angle = 0;
    parent.addChildComponent (*this);
    setBounds (place);
    startTimer (150);
}

void WaitComponent::hide()
{
    stopTimer();
    setVisible (false);

    // Without a parent, as when nothing was shown, there is nothing to detach.
    if (auto* parent = getParentComponent())
        parent->removeChildComponent (this);
}

void WaitComponent::timerCallback()
{
    if (! isVisible())
    {
        // This first tick comes 150 ms after the start, so work that hide() ends sooner shows no
        // ring; from here on the ticks are 50 ms apart.
        setVisible (true);
        startTimer (50);
    }

    // At 20 ticks a second this makes 20 * 0.075 = 1.5 turns a second.
    angle += 0.075f;
    repaint();
}

void WaitComponent::paint (juce::Graphics& g)
{
    const juce::Image ring = "Please_wait_ring.png"_skin;
    g.fillAll (SkinSelector::getSkinInstance().getBrowserBackgroundColour().withMultipliedAlpha (0.8f));
    g.setOpacity (1);
    g.drawImageTransformed (ring, juce::AffineTransform::rotation (juce::MathConstants<float>::twoPi * angle, (float) ring.getWidth() / 2,
                                                                   (float) ring.getHeight() / 2)
                                      .translated ((float) (getWidth() - ring.getWidth()) / 2,
                                                   (float) (getHeight() - ring.getHeight()) / 2));
}
