// The two things that the roll-back program does.
#pragma once

#include <toolkit/toolkit.h>

struct MainApplication
{
    // BACKUP -b "installed version" -c "new version", from the updates manager; the user starts it without arguments to roll back.
    // 0 only when that was done.
    static int carryOut (const juce::String& commandLine);

    static bool StartBackUp (const juce::String& backUpVersion, const juce::String& newVersion);
    static bool StartRollback();
};
