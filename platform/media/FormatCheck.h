// Whether a movie can be written as the user wishes, before anything is.
#pragma once

#include <platform/media/Movie.h>

namespace media
{
    // Why it can't, for the user; empty: it can. Opens no encoder, so that a long list is checked at once.
    juce::String findTrouble (const MovieWriter::Format&);
}
