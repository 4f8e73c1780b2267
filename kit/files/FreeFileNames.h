// Names for new files that take no existing one's place.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    // `basePath` comes without extension and becomes a full path that nothing has: "name_1.mov" for instance.
    void getUniqueOutputFilename (juce::String& basePath, const juce::String& extension);
    juce::String getUniqueOutputFolderName (const juce::String& path);

    // One name, with the same number, for files that belong together: nothing has it with any of these endings.
    juce::String getFreeNameFor (const juce::StringArray& endings, const juce::String& basePath);
}
