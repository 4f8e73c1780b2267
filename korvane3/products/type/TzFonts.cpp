#include <korvane3/products/type/TzFonts.h>

std::optional<juce::String> LettrifyFacade::sourceRoot (KvBatchItemDS& item, const juce::String&)
{
    return item.productData != nullptr ? std::optional<juce::String> (item.productData->presetPath) : std::nullopt;
}
