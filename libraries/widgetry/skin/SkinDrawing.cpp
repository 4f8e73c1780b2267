#include <widgetry/skin/SkinDrawing.h>

void drawTiled (juce::Graphics& g, const juce::Image& tile, juce::Rectangle<int> area, float opacity)
{
    if (tile.isNull() || area.isEmpty())
        return;

    const juce::Graphics::ScopedSaveState saved (g);
    g.setTiledImageFill (tile, area.getX(), area.getY(), opacity);
    g.fillRect (area);
}

void SkinStrip::drawAcross (juce::Graphics& g, juce::Rectangle<int> area, float opacity) const
{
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
