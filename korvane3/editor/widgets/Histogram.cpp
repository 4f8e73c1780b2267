#include <korvane3/editor/widgets/Histogram.h>
#include <korvane3/editor/model/K4CompositionModel.h>
#include <korvane3/editor/rows/RowParts.h>
#include <triadframe/view/CombinationHolderComp.h>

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
    const auto picture = findThumbnail (editor);
    std::array<int, 256> counts {};

    // What lies around the layer doesn't count.
    for (int y = 0; y < picture.getHeight(); ++y)
        for (int x = 0; x < picture.getWidth(); ++x)
            if (const auto c = picture.getPixelAt (x, y); ! c.isTransparent())
                ++counts[channel == Red ? c.getRed() : channel == Green ? c.getGreen() : channel == Blue ? c.getBlue()
                          : channel == Alpha ? c.getAlpha() : (size_t) (c.getRed() + c.getGreen() + c.getBlue()) / 3];

    const int most = std::max (1, *std::max_element (counts.begin(), counts.end()));
    g.setColour (juce::Colour (82, 90, 107));

    for (int x = 0; x < area.getWidth(); ++x)
        if (const int height = counts[(size_t) (x * 256 / area.getWidth())] * area.getHeight() / most; height > 0)
            g.fillRect (area.getX() + x, area.getBottom() - height, 1, height);
}
