/*
 * Paints one tile, or a strip of three pieces, into an area. The strip methods work on their own
 * copy of the area: the two ends are cut off it first, so that the middle tile gets what is left.
 * drawAcross and drawDown hand their pieces to drawTiled, which tries fillBars for opaque drawing
 * and otherwise repeats the image; drawStretched scales the pieces instead.
 */
#include <widgetry/skin/SkinDrawing.h>

// Most tiles are narrow and consist of bars of one colour. These are filled much faster than the tile is repeated.
static bool fillBars (juce::Graphics& g, const juce::Image& tile, juce::Rectangle<int> area)
{
    constexpr int widest = 16;

    // Between the pixels of a screen with another scale the edges of the bars would show.
    if (tile.getWidth() > widest || g.getInternalContext().getPhysicalPixelScaleFactor() != 1.0f)
        return false;

    const juce::Image::BitmapData pixels (tile, juce::Image::BitmapData::readOnly);
    std::vector<juce::Colour> rows;

    // Rows below the area are never read. At least one is, since drawTiled turns away null tiles
    // and empty areas, so the modulo in colourAt never divides by zero.
    for (int y = 0; y < std::min (tile.getHeight(), area.getHeight()); ++y)
    {
        rows.push_back (pixels.getPixelColour (0, y));

        for (int x = 0; x < tile.getWidth(); ++x)
            if (! rows.back().isOpaque() || pixels.getPixelColour (x, y) != rows.back())
                return false;
    }

    const auto colourAt = [&] (int y) { return rows[(size_t) y % rows.size()]; };

    // Neighbouring rows of one colour become one rectangle, also across the seam between two
    // repeats. Rows A, B, A in an area 6 high give A, B, AA, B, A: five fills.
    for (int top = 0, bottom = 0; top < area.getHeight(); top = bottom)
    {
        while (bottom < area.getHeight() && colourAt (bottom) == colourAt (top))
            ++bottom;

        g.setColour (colourAt (top));
        g.fillRect (area.getX(), area.getY() + top, area.getWidth(), bottom - top);
    }

    return true;
}

void drawTiled (juce::Graphics& g, const juce::Image& tile, juce::Rectangle<int> area, float opacity)
{
    if (tile.isNull() || area.isEmpty())
        return;

    // Both ways of filling change the context's fill, which the caller gets back as it was.
    const juce::Graphics::ScopedSaveState saved (g);

    if (opacity >= 1.0f && fillBars (g, tile, area))
        return;

    g.setTiledImageFill (tile, area.getX(), area.getY(), opacity);
    g.fillRect (area);
}

void SkinStrip::drawAcross (juce::Graphics& g, juce::Rectangle<int> area, float opacity) const
{
    // In an area 100 wide, with ends of 10 and 20, the tile gets the 70 from x = 10 on.
    drawTiled (g, start, area.removeFromLeft (start.getWidth()).withHeight (start.getHeight()), opacity);
    drawTiled (g, end, area.removeFromRight (end.getWidth()).withHeight (end.getHeight()), opacity);
    drawTiled (g, tile, area.withHeight (tile.getHeight()), opacity);
}

void SkinStrip::drawDown (juce::Graphics& g, juce::Rectangle<int> area, float opacity) const
{
    drawTiled (g, start, area.removeFromTop (start.getHeight()).withWidth (start.getWidth()), opacity);
    drawTiled (g, end, area.removeFromBottom (end.getHeight()).withWidth (end.getWidth()), opacity);
    drawTiled (g, tile, area.withWidth (tile.getWidth()), opacity);
}

void SkinStrip::drawStretched (juce::Graphics& g, juce::Rectangle<int> area, float opacity) const
{
    const auto draw = [&] (const juce::Image& piece, juce::Rectangle<int> place)
    {
        if (piece.isValid() && ! place.isEmpty())
            g.drawImage (piece, place.getX(), place.getY(), place.getWidth(), place.getHeight(), 0, 0, piece.getWidth(), piece.getHeight());
    };

    const juce::Graphics::ScopedSaveState saved (g);
    g.setOpacity (opacity);
    draw (start, area.removeFromLeft (start.getWidth()));
    draw (end, area.removeFromRight (end.getWidth()));
    draw (tile, area);
}
