/*
 * Draws the picture for a type of light in the middle of the area, or an arrow and a folder side
 * by side.
 */
#include <widgetry/grid/Lamp.h>
#include <widgetry/skin/SkinImage.h>

void Lamp::paint (juce::Graphics& g, eLEDType type, juce::Rectangle<int> area)
{
    const auto draw = [&] (const juce::Image& image, juce::Rectangle<int> place)
    {
        g.drawImageAt (image, place.getCentreX() - image.getWidth() / 2, place.getCentreY() - image.getHeight() / 2);
    };
    // Taken from the clock, so lamps painted together blink in step: at 600 ms, 600 / 250 gives 2,
    // which is even, so lit.
    const bool isLit = juce::Time::getMillisecondCounter() / blinkMilliseconds % 2 == 0;

    switch (type)
    {
        case eNoLED:    return;
        case eDisable:  return draw ("butlet_nor.png"_skin, area);
        case eActive:   return draw ("butlet_active.png"_skin, area);
        case eAmber:    return draw ("butlet_amber.png"_skin, area);
        case eBlinking: return draw (isLit ? "butlet_active.png"_skin : "butlet_nor.png"_skin, area);

        case eFolderWithTwirlNor:
        case eFolderWithTwirlDwn:
            // removeFromLeft shortens the area, so the folder begins where the arrow ends.
            draw (type == eFolderWithTwirlNor ? "arrow_wb_normal.png"_skin : "arrow_wb_down.png"_skin, area.removeFromLeft (twirlWidth));
            return draw ("mylist_folder_nor.png"_skin, area.removeFromLeft (18));
    }
}
