// What is wrong with the media of an item, for the user; empty: nothing, as far as anyone knows. Without asking, a render would go on
// without them.
#pragma once

#include <motionstage/scene/Source.h>

namespace MediaFaults
{
    juce::String findProblem (const std::vector<Source*>&);     // of those that were found for it
    juce::String ofMovie (const SourceSettings&);               // why one that is there can't be used
    juce::String ofSound (const SourceSettings&);
    FieldOptions findFields (const SourceSettings& clip);       // none of one that can't be read: the renderer says it
}
