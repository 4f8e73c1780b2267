// Of item settings with choices that only some items of their line offer. As the default settings, those of an item that doesn't offer
// one leave it as it was.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>

struct OfferedChoices
{
    virtual ~OfferedChoices() = default;
    virtual void keepWhatIsNotOffered (const KvItemSettings& asTheyWere) = 0;

    // Copies that become the defaults of the item's line, or of its kind, in place of the former ones, if there were any.
    static std::unique_ptr<KvItemSettings> asDefaults (const KvBatchItemDS&, const KvItemSettings* former);
    static std::unique_ptr<KvOutputSettings> outputAsDefaults (const KvBatchItemDS&, const KvOutputSettings* former);
};
