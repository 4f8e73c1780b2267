/*
 * Sets up the two models for editing a text's layers, which differ in their family and in the rows
 * that they add.
 */
#include <korvane3/editor/model/ProductModels.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/editor/rows/EffectRows.h>
#include <korvane3/editor/rows/LayerRows.h>
#include <korvane3/editor/rows/OptionRows.h>
#include <korvane3/editor/rows/SourceRows.h>

K4FontsMvcModel::K4FontsMvcModel (Controller& c, EditedText& t) : K4CompositionModel (c, t.getLayersOfLetters(), fonts, &t) {}
K4MyFontsModel::K4MyFontsModel (Controller& c, EditedText& t) : K4CompositionModel (c, t.getLayersOfLetters(), customFonts, &t) {}

void K4MyFontsModel::addOptionRows (Combination& area)
{
    // The base's rows come first, and the extra options follow them.
    K4CompositionModel::addOptionRows (area);
    area.AddCombination (OptionRows::GetExtraOptionsCombination (*this));
}

// Takes the place of the base's version without calling it, so these three rows are all that it
// adds.
void K4MyFontsModel::addRowsOfLayer (Combination& row, Layer& layer)
{
    row.AddCombination (CreateLayerCombination::AddBlendModeCombinationForGBK (*this, layer));
    row.AddCombination (SourceRows::GetSourceCombination (*this, layer));
    row.AddCombination (CreateEffectsCombination::GetEffectHeaderCombination (*this, layer));
}
