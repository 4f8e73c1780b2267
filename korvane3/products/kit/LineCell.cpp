#include <korvane3/products/kit/LineCell.h>
#include <korvane3/browser/grid/KvThumbnailViewport.h>
#include <korvane3/products/kit/LineBatchImages.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

ThumbnailPlace LineCell::findThumbnail()
{
    const auto* record = getRecord();
    return record != nullptr && record->contentIndex > 0 ? ThumbnailPlace { getThumbnailPack (*record), record->contentIndex - 1 } : ThumbnailPlace();
}

juce::Rectangle<int> LineCell::getPlaceOf (const juce::Image& picture) const
{
    using Fit = juce::RectanglePlacement;
    const auto* grid = getGrid();
    const int limit = grid != nullptr && grid->cellLook.enlargesPictures ? 0 : Fit::onlyReduceInSize;
    return Fit (Fit::centred | limit).appliedTo (picture.getBounds(), getPictureBox());
}

void LineCell::paintBehind (juce::Graphics& g)
{
    g.setColour (SkinSelector::getSkinInstance().getBrowserThumbnailPreviewNormalColour());
    g.fillRect (getPictureBox());
}

std::vector<LineCell::Mark> LineCell::getMarks() const
{
    std::vector<Mark> marks;

    if (item->productData != nullptr && item->productData->alphaType == 1)
        marks.push_back ({ "alpha_single_icon.png"_skin, "Animated Background with Alpha", {} });

    addSwitches (marks, "Noisewell");
    return marks;
}

void LineCell::addSwitches (std::vector<Mark>& marks, const char* column) const
{
    auto* data = item->productData.get();
    const auto switches = data != nullptr ? data->getSwitches (column) : std::vector<KvProductData::Switch>();

    for (int i = (int) switches.size(); --i >= 0;)
    {
        const auto& [icon, tip, isDimmed] = switches[(size_t) i];
        marks.push_back ({ skinImage (icon), tip, isDimmed ? std::function<void()>() : [=] { data->useSwitch (column, i); }, isDimmed ? 0.4f : 1.0f });
    }
}

template <typename Function>
void LineCell::forEachMark (Function&& function) const
{
    constexpr int gap = 3;
    auto row = getLocalBounds().withTrimmedBottom (gap).removeFromBottom (captionHeight - inset);    // level with the caption

    for (const auto& mark : getMarks())
    {
        row.removeFromRight (gap);
        function (mark, row.removeFromRight (mark.icon.getWidth()).withSizeKeepingCentre (mark.icon.getWidth(), mark.icon.getHeight()));
    }
}

void LineCell::paintMarks (juce::Graphics& g)
{
    forEachMark ([&] (const Mark& mark, juce::Rectangle<int> place)
    {
        g.setOpacity (mark.opacity);
        g.drawImageAt (mark.icon, place.getX(), place.getY());
    });
}

juce::String LineCell::getTooltipAt (juce::Point<int> position)
{
    juce::String text;
    forEachMark ([&] (const Mark& mark, juce::Rectangle<int> place) { text = place.contains (position) ? mark.tip : text; });
    return text;
}

bool LineCell::clickMark (juce::Point<int> position)
{
    std::function<void()> clicked;
    forEachMark ([&] (const Mark& mark, juce::Rectangle<int> place) { clicked = place.contains (position) ? mark.clicked : clicked; });

    if (clicked != nullptr)
        clicked();

    return clicked != nullptr;
}
