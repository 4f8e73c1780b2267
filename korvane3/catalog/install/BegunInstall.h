// The folder that an install makes for a volume. When the program is killed in the middle, the next start removes it, unless the volume
// counts as installed by then: a part of the previews must not be taken for the whole.
#pragma once

#include <platform/desktop/BegunJob.h>

class BegunInstall
{
public:
    BegunInstall (const juce::File& folder, const juce::String& previewDiscId);    // one that is there already stays in any case

    static void settle();    // while the program starts

private:
    std::optional<desktop::BegunJob> job;
};
