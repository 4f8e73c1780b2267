/*
 * Draws a bar chart of how often each level occurs in one channel of a layer's thumbnail. The
 * editor's place in the component tree leads to the layer; its picture is cropped to what is
 * visible, counted, and scaled to the area.
 */
#include <korvane3/editor/widgets/Histogram.h>
#include <korvane3/editor/model/CompositionRows.h>
#include <korvane3/editor/rows/RowParts.h>
#include <motionstage/packages/PackagePictures.h>
#include <triadframe/view/CombinationHolderComp.h>

// Climbs from the holder's row to the nearest layer around it; without a holder or a layer the
// image is invalid.
static juce::Image findThumbnail (const juce::Component& editor)
{
    auto* holder = editor.findParentComponentOfClass<CombinationHolderComp>();

    for (auto* row = holder != nullptr ? &holder->GetCombination() : nullptr; row != nullptr; row = row->GetParentCombination())
        if (row->is ("Layer"))
            return RowParts::thumbnailOf (*row).image;

    return {};
}

void DrawHistogram (juce::Graphics& g, juce::Rectangle<int> area, const juce::Component& editor, Channel channel)
{
    auto picture = PackagePictures::canvasOf (findThumbnail (editor));

    // What lies around the layer doesn't count.
    long left = 0, top = 0, width = 0, height = 0;
    picture.run (CanvasFunctions::GetVisibleBounds, left, top, width, height);
    // Negative growth crops: with a width of 100, a left of 10 and 60 visible, it takes 10 off the
    // left and 30 off the right.
    picture.growBounds (-left, -top, left + width - picture.getWidth(), top + height - picture.getHeight());

    const auto counts = CanvasFunctions::GenerateHistogram (picture.getFrameBuffer(), picture.getWidth(), picture.getHeight(), channel);
    // At least 1, as it divides below.
    const int most = std::max (1, *std::max_element (counts.begin(), counts.end()));
    g.setColour (juce::Colour (82, 90, 107));

    // Spreads 256 levels over the width: at 128 columns, column 5 shows level 10 and odd levels
    // are skipped.
    for (int x = 0; x < area.getWidth(); ++x)
        if (const int height = counts[(size_t) (x * 256 / area.getWidth())] * area.getHeight() / most; height > 0)
            g.fillRect (area.getX() + x, area.getBottom() - height, 1, height);
}
