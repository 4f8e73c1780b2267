// What the tools have made for the build they may replace as a whole. Anywhere else it can be somebody's own.
#pragma once

#include <toolkit/toolkit.h>

// The build folder may have been named by a link, and the tool can have been copied elsewhere.
inline bool isOfBuild (const juce::File& folder)
{
    const auto tools = juce::File::getSpecialLocation (juce::File::currentExecutableFile).getParentDirectory();

    for (auto above = folder.getParentDirectory(); ! above.isRoot(); above = above.getParentDirectory())
        if (above.getFileName() == "Program" && above.getSiblingFile ("CMakeCache.txt").existsAsFile()
             && above.getSiblingFile (tools.getFileName()).getFileIdentifier() == tools.getFileIdentifier())
            return true;

    return false;
}
