// Settings say with which programs the user edits his files, and menus show only their names. With settings that he got from somebody else
// he would start what that one has put there. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop::programsInSettings
{
    bool isAmongOwnFiles (const juce::File&);    // of this program: its settings, libraries and temporary files. Nothing there is started

    // Those of settings that were written in another home. He is asked about each, but about the system's only when the whole folder of
    // settings came from elsewhere.
    bool noteFromElsewhere (const juce::StringArray& paths);    // false: it can't be noted, and so below
    bool isUnknown (const juce::File&);
    bool agreeTo (const juce::File&);

    inline bool mayStart (const juce::File& program)    { return ! isAmongOwnFiles (program) && ! isUnknown (program); }
}
