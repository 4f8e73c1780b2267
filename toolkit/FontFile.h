#pragma once

#include <toolkit/toolkit.h>

namespace juce
{
    // By its file, whatever others are called like it. One without a name can't be read.
    Typeface::Ptr openTypeface (const File&);
}
