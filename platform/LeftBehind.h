// Threads that can't be stopped where they are: a decoder may work on one large picture for minutes. Whoever needs them no more leaves them
// behind, with all that they use. Message thread.
#pragma once

#include <toolkit/toolkit.h>

namespace LeftBehind
{
    // Asks it to end, waits for a moment, and deletes it then or later.
    void end (std::unique_ptr<juce::Thread>);

    // For such a thread, before it begins: not too many may work on in vain. False: it is to end meanwhile.
    bool waitForRoom();

    bool isAny();    // that still works
}
