// While one exists, its thread asks the catalog only once whether it has a volume: the items of a list mostly share a few.
#pragma once

#include <toolkit/toolkit.h>

class VolumesAskedOnce
{
public:
    VolumesAskedOnce()     { current = this; }
    ~VolumesAskedOnce()    { current = nullptr; }
    JUCE_DECLARE_NON_COPYABLE (VolumesAskedOnce)

    static bool isVolumeValid (const juce::String& volume);

private:
    static thread_local VolumesAskedOnce* current;
    std::map<juce::String, bool> answers;
};
