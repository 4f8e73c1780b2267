#include <widgetry/grid/CellSizes.h>

static constexpr int frame = 2 * 2, caption = 20;    // of a cell, around and below its picture

static int getPictureHeight (int width, CellRatioType ratio)
{
    switch (ratio)
    {
        case eHD:       return juce::roundToInt (width * 9 / 16.0);
        case eNormal:   return width;
        case eCTARatio: return width * 4 / 3;
        case eSD:       break;
    }

    return juce::roundToInt (width * 3 / 4.0);
}

ListSettings getThumbnailSizes (const ThumbnailView& view, CellRatioType ratio, int gridWidth, bool hasCaptionStrip)
{
    constexpr int least = 20;
    const int gap = juce::jmax (0, view.gap);
    const int perCell = (gridWidth - 1 - gap) / juce::jmax (1, view.cells) - gap;

    ListSettings sizes;
    sizes.interCellSpacingX = sizes.interCellSpacingY = sizes.leftMargin = sizes.rightMargin = sizes.topMargin = sizes.bottomMargin = gap;
    sizes.cellWidth = juce::jmax (least, view.sizeFixed ? view.size + frame : perCell);
    sizes.cellHeight = getPictureHeight (sizes.cellWidth - frame, ratio) + frame + (hasCaptionStrip ? caption : 0);
    return sizes;
}
