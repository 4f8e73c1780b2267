#include <motionstage/preview/FrameBackdrop.h>
#include <toolkit/WorkPool.h>

static constexpr int checkerSize = 10;    // at every zoom
static constexpr int rowsInBand = 50;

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
        bands.resize ((size_t) (size.getHeight() + rowsInBand - 1) / rowsInBand);

        WorkPool::run ((int) bands.size(), [&] (int number)
        {
            // Each has a picture of its own: one that several threads draw into loses track of who watches it.
            auto& band = bands[(size_t) number];
            const int top = number * rowsInBand, rows = juce::jmin (rowsInBand, size.getHeight() - top);

            if (band.getWidth() != size.getWidth() || band.getHeight() != rows)
                band = juce::Image (juce::Image::RGB, size.getWidth(), rows, false);

            juce::Graphics part (band);
            part.addTransform (juce::AffineTransform::scale (scale).translated (0, (float) -top));
            draw (part);
        });

        drawnScale = scale;
    }

    for (size_t i = 0; i < bands.size(); ++i)
        g.drawImageTransformed (bands[i], juce::AffineTransform::translation (0, (float) i * rowsInBand).scaled (1 / scale));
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
    {
        // The squares stand still while the frame moves over them: a grey one lies in the lower left corner of the view.
        constexpr int twoRows = 2 * checkerSize;
        const int rows = (getHeight() + twoRows - 1) / twoRows * twoRows;
        const juce::Graphics::ScopedSaveState wholeView (g);
        g.reduceClipRegion (shown.toNearestInt());
        g.fillCheckerBoard (getLocalBounds().withTop (getHeight() - rows).toFloat(), checkerSize, checkerSize,
                            juce::Colours::white, juce::Colour (175, 175, 175));
    }
    else
    {
        g.setColour (look.behind.withAlpha (1.0f));
        g.fillRect (shown);
    }

    if (frame.isValid())
        g.drawImage (frame, bounds);
}
