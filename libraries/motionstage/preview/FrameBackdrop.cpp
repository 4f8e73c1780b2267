#include <motionstage/preview/FrameBackdrop.h>
#include <toolkit/WorkPool.h>

static constexpr int checkerSize = 10;    // at every zoom

FrameBackdrop::FrameBackdrop()
{
    setOpaque (true);
    setInterceptsMouseClicks (false, false);
}

void FrameBackdrop::changed()
{
    drawnScale = 0;
    repaint();
}

void FrameBackdrop::setFrame (juce::Image newFrame)
{
    frame = std::move (newFrame);
    changed();
}

void FrameBackdrop::paint (juce::Graphics& g)
{
    const auto scale = g.getInternalContext().getPhysicalPixelScaleFactor();

    if (scale != drawnScale)
    {
        const auto size = (getLocalBounds().toFloat() * scale).getSmallestIntegerContainer();

        if (drawn.getBounds() != size)
            drawn = juce::Image (juce::Image::RGB, size.getWidth(), size.getHeight(), false);

        inBands (size.getHeight(), 50, [&] (long first, long end)
        {
            juce::Graphics band (drawn);
            band.reduceClipRegion (0, (int) first, size.getWidth(), (int) (end - first));
            band.addTransform (juce::AffineTransform::scale (scale));
            draw (band);
        });

        drawnScale = scale;
    }

    g.drawImageTransformed (drawn, juce::AffineTransform::scale (1 / scale));
}

void FrameBackdrop::draw (juce::Graphics& g) const
{
    g.fillAll (look.around);

    // Edges between two pixels would let the background through.
    const auto bounds = look.bounds.toNearestIntEdges().toFloat();
    const auto shown = bounds.getIntersection (getLocalBounds().toFloat());

    if (shown.isEmpty())
        return;

    if (look.hasCheckerBoard)
        g.fillCheckerBoard (shown, checkerSize, checkerSize, look.firstChecker, look.secondChecker);
    else
    {
        g.setColour (look.behind.withAlpha (1.0f));
        g.fillRect (shown);
    }

    if (frame.isValid())
        g.drawImage (frame, bounds);
}
