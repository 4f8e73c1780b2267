// Work that waits for servers runs on a thread of its own, so that this program hears meanwhile what else is wanted. The main program
// doesn't start before its updates are installed: that order ends the work early.
#pragma once

#include <toolkit/toolkit.h>

namespace SlowWork
{
    bool isInstallWanted();

    // On the message thread. False also when the work was ended.
    bool run (const std::function<bool()>& work);
}
