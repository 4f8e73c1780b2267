/*
 * Paints the surroundings, then a checkerboard or a plain colour where the picture lies, then the
 * frame over it. A new frame or a changed look asks for a repaint.
 */
#include <korvane3/preview/canvas/FrameBackdrop.h>

static constexpr int checkerSize = 10;    // at every zoom

FrameBackdrop::FrameBackdrop()
{
    setOpaque (true);
    // Keeps the painted result, so that repainting what lies above doesn't scale the frame again.
    setBufferedToImage (true);
    setInterceptsMouseClicks (false, false);
}

void FrameBackdrop::setFrame (juce::Image newFrame)
{
    frame = std::move (newFrame);
    repaint();
}

void FrameBackdrop::setLook (const Look& newLook)
{
    if (look == newLook)
        return;

    look = newLook;
    repaint();
}

void FrameBackdrop::paint (juce::Graphics& g)
{
    g.fillAll (look.around);

    const auto shown = look.bounds.getIntersection (getLocalBounds().toFloat());

    if (shown.isEmpty())
        return;

    if (look.hasCheckerBoard)
        g.fillCheckerBoard (shown, checkerSize, checkerSize, look.firstChecker, look.secondChecker);
    else
    {
        // Alpha is dropped, as the component has promised to be opaque.
        g.setColour (look.behind.withAlpha (1.0f));
        g.fillRect (shown);
    }

    if (frame.isValid())
        g.drawImage (frame, look.bounds);
}
