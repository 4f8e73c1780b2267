// Of item settings with choices that only some items of their line offer. As the default settings, those of an item that doesn't offer
// one leave it as it was.
#pragma once

#include <korvane3/data/records/KvItemSettings.h>

struct OfferedChoices
{
    virtual ~OfferedChoices() = default;
    virtual void keepWhatIsNotOffered (const KvItemSettings& asTheyWere) = 0;

    // A copy that becomes the defaults of the item's line, or of its kind, in place of the former ones, if there were any.
    static std::unique_ptr<KvItemSettings> asDefaults (const KvItemSettings& ofItem, const KvItemSettings* former)
    {
        auto defaults = ofItem.createCopy();
        defaults->removeEditingHelpers();

        if (auto* offered = dynamic_cast<OfferedChoices*> (defaults.get()); offered != nullptr && former != nullptr)
            offered->keepWhatIsNotOffered (*former);

        return defaults;
    }
};
