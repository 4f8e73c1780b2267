// Of output settings with values that stay the item's own when it takes over those of another item, as its name does.
#pragma once

class KvOutputSettings;

struct OwnOutputValues
{
    virtual ~OwnOutputValues() = default;
    virtual void restoreOwnValues (const KvOutputSettings& asTheyWere) = 0;
    virtual const char* getChosenOwnValue() const    { return nullptr; }    // that the user may expect to be given; null: none
};
