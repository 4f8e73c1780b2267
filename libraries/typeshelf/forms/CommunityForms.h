// What a user fills in to share a preset or to comment on one. Each is true when he has sent it, and hands
// back what he typed either way.
#pragma once

#include <toolkit/toolkit.h>

namespace RUiAlertWindowManager
{
    // "Upload" is there once he has agreed to the terms in the file.
    bool ShowUploadPresetDialog (const juce::String& title, juce::String& fontName, juce::String& description, juce::String& keywords,
                                 const juce::File& agreement);

    bool ShowCommentsDialog (const juce::String& title, const juce::String& presetName, juce::String& comments,
                             const juce::String& familyName);
}
