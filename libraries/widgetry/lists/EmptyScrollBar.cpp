/*
 * Paints an upright scroll bar without a thumb: the ground, faint arrows, a line inside each arrow
 * and a frame over the edges.
 */
#include <widgetry/lists/EmptyScrollBar.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

void drawEmptyScrollBar (juce::Graphics& g, juce::Rectangle<int> strip)
{
    const auto& skin = SkinSelector::getSkinInstance();
    g.setColour (skin.getProductPanelBackgroundColour());
    g.fillRect (strip);
    g.setOpacity (0.4f);
    g.drawImageAt ("scroller_up_normal.png"_skin, strip.getX() + 1, strip.getY() + 1);
    g.drawImageAt ("scroller_down_normal.png"_skin, strip.getX() + 1, strip.getBottom() - 12);
    // A new colour also ends the opacity of the arrows, so the lines are drawn at full strength.
    g.setColour (skin.getLinesDrawnColour());
    // In a strip from 0 to 100 the lines lie at 12 and 87, and the arrows begin at 1 and 88.
    g.fillRect (strip.getX() + 1, strip.getY() + 12, strip.getWidth() - 2, 1);
    g.fillRect (strip.getX() + 1, strip.getBottom() - 13, strip.getWidth() - 2, 1);
    g.drawRect (strip);
}
