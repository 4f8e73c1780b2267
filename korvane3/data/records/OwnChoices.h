// Of item settings with choices that stay the item's own when others get its settings: the user is told what they are.
#pragma once

class KvProductData;

struct OwnChoices
{
    virtual ~OwnChoices() = default;
    virtual const char* getOwnChoice (const KvProductData&, bool inFile) const = 0;    // null: it is as the product brings it
};
