// Pictures that lie in a package, an archive or the program's own folders, for another program to open. A copy is the user's from the
// beginning, and lies where he finds it, among his documents: he may save into it, and a layout may link to it. So it is neither replaced
// nor removed. One that is still as it was is given again: to the editor that had it in this session, and to layouts, which may link to it,
// if it was dragged out of the window before. Another editor would change it there. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace CopiesForEditors
{
    // A file without a path when it can't be written.
    juce::File make (const juce::String& name, const juce::File& editor, const std::function<bool (const juce::File& copy)>& write);

    juce::File copyToDrag (const juce::File& picture, const std::function<bool (double)>& progress = {});    // false: it gives up
    bool isPictureOfProgram (const juce::File&);

    // Such a picture is copied, and what was unpacked for the moment moves to where it lasts. Any other file stays, and is returned.
    juce::File keep (const juce::File&, const juce::File& editor);
}
