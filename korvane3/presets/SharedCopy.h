// A package on its way to strangers. Earlier versions left in it where the user's textures lie, and what his photographs tell of him.
#pragma once

#include <toolkit/toolkit.h>

namespace SharedCopy
{
    // Changes the file. False: it is no package, holds a document that can't be read, or couldn't be written. Any thread.
    bool makeReady (const juce::File& package);
}
