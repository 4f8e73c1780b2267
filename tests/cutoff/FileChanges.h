// Counts each change that this process makes to files, and cuts it off before a chosen one: as a kill does, a full drive, or the user.
#pragma once

#include <functional>

namespace FileChanges
{
    // From now on, and until the process ends. `cutOff` is called before the change of that number; 0: none.
    void count (int cutAt, const std::function<void()>& cutOff);
    int getNumber();

    void end();             // nothing of this process runs after it
    void fillDrive();       // nothing can grow from here on
    void makeRoom();

    constexpr int ended = 77;    // the exit status
}
