// Work that waits for servers runs on a thread of its own, so that this program hears meanwhile what else is wanted. The main program
// doesn't start before its updates are installed: that order ends the work early. So does the user's wish for updates: at once when nobody has
// asked for what runs, as it looks for the same, or else when he has waited for a while.
#pragma once

#include <toolkit/toolkit.h>

namespace SlowWork
{
    bool isInstallWanted();
    inline bool isUnasked = false;    // message thread

    // On the message thread. False also when the work was ended.
    bool run (const std::function<bool()>& work);
}
