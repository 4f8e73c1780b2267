/*
 * Copies an item's settings to serve as defaults, then lets the former defaults fill in what this
 * item doesn't offer or wasn't given. The item itself stays unchanged.
 */
#include <korvane3/data/records/OfferedChoices.h>
#include <korvane3/data/records/FittingOutput.h>

std::unique_ptr<KvItemSettings> OfferedChoices::asDefaults (const KvBatchItemDS& item, const KvItemSettings* former)
{
    auto defaults = item.itemSettings->createCopy();
    defaults->removeEditingHelpers();

    if (auto* offered = dynamic_cast<OfferedChoices*> (defaults.get()); offered != nullptr && former != nullptr)
        offered->keepWhatIsNotOffered (*former);

    auto* clip = dynamic_cast<KvVideoItemSettings*> (defaults.get());

    // clip points into the copy, so what is kept lands in the result. It needs video settings on
    // both sides.
    if (const auto* before = dynamic_cast<const KvVideoItemSettings*> (former); clip != nullptr && before != nullptr)
        keepWhatIsNotGiven (*item.itemSettings, *before, *clip);

    return defaults;
}

std::unique_ptr<KvOutputSettings> OfferedChoices::outputAsDefaults (const KvBatchItemDS& item, const KvOutputSettings* former)
{
    // An item without output settings gives null, even if there were former defaults.
    auto defaults = item.outputSettings != nullptr ? item.outputSettings->createCopy() : nullptr;

    if (defaults != nullptr && former != nullptr)
        keepSoundNotGiven (*item.itemSettings, *former, *defaults);

    return defaults;
}
