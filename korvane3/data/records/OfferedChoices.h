// Of item settings with choices that only some items of their line offer. As the default settings, those of an item that doesn't offer
// one leave it as it was.
#pragma once

class KvItemSettings;

struct OfferedChoices
{
    virtual ~OfferedChoices() = default;
    virtual void keepWhatIsNotOffered (const KvItemSettings& asTheyWere) = 0;
};
