// When a file was written, to the nanosecond: among those that came together the time tells which was first.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    std::optional<timespec> getTimeOf (const juce::File&);    // nothing: it is no plain file
    bool giveTime (const juce::File&, timespec written);
}
