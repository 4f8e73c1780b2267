// Pictures that lie in a package, an archive or the program's own folders, for another program to open. What the user changes and saves is
// his: it is neither replaced by the next copy nor removed, and lies where he finds it, among his documents. The others go when the program
// ends. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace CopiesForEditors
{
    // A file without a path when it can't be written.
    juce::File make (const juce::String& name, const std::function<bool (const juce::File& copy)>& write);

    bool isPictureOfProgram (const juce::File&);

    // Such a picture is copied, and what was unpacked for the moment moves to where it lasts. Any other file stays, and is returned.
    juce::File keep (const juce::File&);
}
