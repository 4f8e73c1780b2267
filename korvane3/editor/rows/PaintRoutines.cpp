#include <korvane3/editor/rows/PaintRoutines.h>
#include <triadframe/rows/Row.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

static void paintHeading (juce::Graphics& g, const Combination& row, int width, int height, SkinColour colour)
{
    const auto& skin = SkinSelector::getSkinInstance();
    const auto area = juce::Rectangle (width, height).withTrimmedLeft (row.GetIndent (0));
    g.setColour (skin.getColour (colour));
    g.fillRect (area);
    g.setColour (skin.getLinesDrawnColour());
    g.drawRect (area.withTop (-1));
}

void EffectMainHeaderPaintRoutine::PaintCombination (juce::Graphics& g, int width, int height, bool)
{
    paintHeading (g, row, width, height, SkinColour::EffectsMainHeadingBgColour);
}

void EffectSubHeaderPaintRoutine::PaintCombination (juce::Graphics& g, int width, int height, bool selected)
{
    paintHeading (g, row, width, height, selected ? SkinColour::PopUpMenuBackgroundHighlightColour : SkinColour::EffectsSubHeadingBgColour);
}

void LayerPaintRoutine::PaintCombination (juce::Graphics& g, int width, int height, bool selected)
{
    const SkinStrip normal { "volume_tab_start_big_nor.png"_skin, "volume_tab_big_tile_nor.png"_skin, "volume_tab_end_big_nor.png"_skin };
    const SkinStrip lit { "volume_tab_start_big_over.png"_skin, "volume_tab_big_tile_over.png"_skin, "volume_tab_end_big_over.png"_skin };
    (selected ? lit : normal).drawAcross (g, juce::Rectangle (width, height).withTrimmedLeft (row.GetIndent (0)));
}
