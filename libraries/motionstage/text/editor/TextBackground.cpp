#include <motionstage/text/editor/TextBackground.h>
#include <rasterdeck/CanvasFunctions.h>

using Placement = juce::RectanglePlacement;

static bool keepsSize (Placement placement)
{
    return placement.testFlags (Placement::onlyReduceInSize) && placement.testFlags (Placement::onlyIncreaseInSize);
}

void TextBackground::paint (juce::Graphics& g, juce::Rectangle<int> canvas, float zoom) const
{
    if (status == checkerBoardBackground)
    {
        // Far quicker than cell by cell
        juce::Image cells (juce::Image::RGB, 16, 16, false);
        juce::Graphics (cells).fillCheckerBoard (cells.getBounds().toFloat(), 8, 8, checkerColour1, checkerColour2);
        g.setTiledImageFill (cells, canvas.getX(), canvas.getY(), 1.0f);
        return g.fillRect (canvas);
    }

    g.setColour (colour.withAlpha (1.0f));
    g.fillRect (canvas);

    if (status != imageBackground || ! image.isValid())
        return;

    if (isTiled)
    {
        g.setFillType (juce::FillType (image, juce::AffineTransform::scale (zoom)));
        g.fillRect (canvas);
    }
    else if (keepsSize (placement))
    {
        const auto size = image.getBounds().toFloat() * zoom;
        g.drawImage (image, size.withCentre (canvas.toFloat().getCentre()));
    }
    else
        g.drawImageWithin (image, canvas.getX(), canvas.getY(), canvas.getWidth(), canvas.getHeight(), placement);
}

void TextBackground::drawInto (juce::Image& target, juce::Rectangle<int> area, bool fillWithColour, int interpolation) const
{
    juce::Graphics g (target);

    if (fillWithColour)
        g.fillAll (colour.withAlpha (1.0f));

    if (status != imageBackground || ! image.isValid() || area.isEmpty())
        return;

    if (isTiled)
    {
        g.setTiledImageFill (image, area.getX(), area.getY(), 1.0f);
        return g.fillAll();
    }

    if (keepsSize (placement))
        return g.drawImageAt (image, area.getCentreX() - image.getWidth() / 2, area.getCentreY() - image.getHeight() / 2);

    auto x = (double) area.getWidth() / image.getWidth(), y = (double) area.getHeight() / image.getHeight();

    if (placement.testFlags (Placement::xMid) || placement.testFlags (Placement::yMid))
        x = y = std::min (x, y);
    else if (placement.testFlags (Placement::fillDestination))
        x = y = std::max (x, y);

    // A narrow strip of colours that fills the canvas would become many times as long as that.
    constexpr double mostWhole = 1 << 26;    // pixels

    if (image.getWidth() * x * image.getHeight() * y > mostWhole)
        return g.drawImageWithin (image, area.getX(), area.getY(), area.getWidth(), area.getHeight(), placement);

    const auto width = std::max (1, juce::roundToInt (image.getWidth() * x)),
        height = std::max (1, juce::roundToInt (image.getHeight() * y));
    g.drawImageWithin (CanvasFunctions::Rescale (image, width, height, (FREE_IMAGE_FILTER) interpolation), area.getX(), area.getY(),
                       area.getWidth(),
                       area.getHeight(), placement);
}
