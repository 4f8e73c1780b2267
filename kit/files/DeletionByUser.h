// What the user deletes of his own goes to the trash, as it may have been another thing that he meant.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    enum class Deletion { finished, refused, failed };

    // He has been asked whether to delete these. Some drives have no trash, and a full or protected one takes nothing: he is asked again
    // before they go for good.
    Deletion deleteForUser (std::vector<juce::File>);
}
