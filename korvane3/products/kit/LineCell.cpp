/*
 * Supplies a cell's picture and marks from the item's record. The marks come from the switches
 * that the record has for a named column; addSwitches makes buttons of them, and BackgroundCell
 * puts its alpha mark in front. An item without product data gets no marks.
 */
#include <korvane3/products/kit/LineCell.h>
#include <korvane3/data/state/ProductLine.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

ThumbnailPlace LineCell::findThumbnail()
{
    const auto* record = getRecord();
    // contentIndex counts from 1, the place in the pack from 0. An index of 0, or a record of
    // another type, gives an empty place.
    return record != nullptr && record->contentIndex > 0 ? ThumbnailPlace { record->getThumbnailPack(), record->contentIndex - 1 }
                                                         : ThumbnailPlace();
}

juce::Colour LineCell::getCellColour() const    { return SkinSelector::getSkinInstance().getThumbnailImageBgColour(); }

std::vector<LineCell::Mark> LineCell::getMarks() const
{
    if (item->productData == nullptr)
        return {};

    std::vector<Mark> marks;
    addSwitches (marks, "Noisewell", ProductLine::of (item->productData->productType).preview.soundNeedsMovie);
    return marks;
}

std::vector<LineCell::Mark> BackgroundCell::getMarks() const
{
    auto marks = LineCell::getMarks();

    if (item->productData != nullptr && item->productData->alphaType == 1)
        marks.insert (marks.begin(), { "alpha_single_icon.png"_skin, "Animated Background with Alpha", {} });

    return marks;
}

void LineCell::addSwitches (std::vector<Mark>& marks, const char* column, bool needsPreview) const
{
    auto* data = item->productData.get();
    const auto switches = data != nullptr ? data->getSwitches (column) : std::vector<KvProductData::Switch>();

    // Added from last to first, as a row of marks runs from the right: of three switches without
    // tips, NWX 3 is added first and NWX 1 ends up leftmost.
    for (int i = (int) switches.size(); --i >= 0;)
    {
        const auto& [icon, tip, isDimmed] = switches[(size_t) i];
        const bool isMatte = juce::String (column) == "Matte";    // dimmed while it is off; any other is then not to be had
        // This copies the pointers only: the record must outlive the mark, and `column` has to be
        // a string that lasts, such as a literal.
        const auto use = [=] { data->useSwitch (column, i); };
        const auto name = tip.isEmpty() && switches.size() > 1 ? "NWX " + juce::String (i + 1) : tip;
        marks.push_back ({ .icon = skinImage (icon), .tip = name, .clicked = isDimmed && ! isMatte ? std::function<void()>() : use,
                           .opacity = isDimmed || (needsPreview && ! isPreviewHere()) ? 0.4f : 1.0f, .changesPreview = ! isMatte,
                           .standsApart = isMatte });
    }
}
