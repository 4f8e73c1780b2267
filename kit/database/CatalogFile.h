// Sees to it at the start that there is a sound catalog to work with. Before any statement runs.
#pragma once

#include <toolkit/toolkit.h>

namespace CatalogFile
{
    struct Start
    {
        juce::File setAside;       // where a damaged catalog lies now; an empty one has taken its place
        juce::String obstacle;     // why the program can't have one, for the user
    };

    Start prepare();

    // A statement has met damage: the next start looks closely, however large the file is. Any thread.
    void noteDamage();
}
