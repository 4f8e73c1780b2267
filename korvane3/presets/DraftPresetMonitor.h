// The drafts that were written since the program started. They go with the items that they belong to, and when it ends. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace DraftPresetMonitor
{
    void AddFiles (const juce::File&);
    void clearFiles();
}
