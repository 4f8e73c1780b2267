// Says that files were written, and offers the way to them.
#pragma once

#include <toolkit/toolkit.h>

// True when the user wants to see the folder.
bool showRenderCompleteDialog (const juce::String& text = "Render Complete",
                               const juce::String& folderText = "Show folder containing the rendered output.");
