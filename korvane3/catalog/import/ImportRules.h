// How the catalog documents and rows of some product lines differ from those of all others.
#pragma once

#include <kit/ProductTypes.h>

struct ImportRules
{
    enum Trait : int
    {
        refersToItems     = 1,     // names of sounds, wipes and documents become the numbers of their items
        keepsSourceSize   = 2,     // in a column of its own too
        namesAuthors      = 4,     // who can be searched for like keywords
        foldersShareIndex = 8      // a folder has the thumbnail of its first item
    };

    ProductTypes line;
    int traits = 0;
    const char *soundKey = nullptr, *palOffsetKey = nullptr;    // of a sound that another volume attaches
    std::array<const char*, 3> laterKeys {};                    // that older documents lack

    bool has (Trait trait) const    { return (traits & trait) != 0; }

    static const ImportRules& of (ProductTypes);
    static ProductTypes lineOfDocument (const juce::String& productId);    // documents don't agree on the case
};
