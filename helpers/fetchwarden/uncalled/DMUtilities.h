// Folders and programs by their names.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    juce::String getFullPathOnName (const juce::String& name);    // "SHARED" or "SKINS", in any case; else the resources

    // Asks the one of our programs whose executable has that name to end. 0; -1 when none such runs.
    int QuitApplication (const juce::String& processName);
}
