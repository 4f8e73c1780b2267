// Asks the user for a file or folder, in the desktop's own dialog where it has one. The menus are locked meanwhile.
#pragma once

#include <toolkit/toolkit.h>

namespace Utilities
{
    // `pattern` as in "*.tzmusic;*.tzslidewisps". Without a folder the dialog starts in the home folder. No file: cancelled.
    juce::File chooseFileToOpen (const juce::String& title, const juce::String& pattern, const juce::File& folder = {});

    juce::File chooseFolder (const juce::String& title, const juce::File& start = {});

    // Archives keep links, and where one leads can't be seen by its name: asks once whether a folder behind one is meant. For those that the
    // user types.
    bool isFolderMeant (const juce::File&);

    // `start` is a folder, or a file to propose. `complete` tells which file is written under the name that was chosen. The user has agreed
    // to replace it if it exists.
    juce::File chooseFileToSave (const juce::String& title, const juce::String& pattern, const juce::File& start = {},
                                 const std::function<juce::File (const juce::File&)>& complete = nullptr);
}
