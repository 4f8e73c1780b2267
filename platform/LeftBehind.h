// Threads that can't be stopped where they are: a decoder may work on one large picture for minutes. Whoever needs them no more leaves them
// behind, with all that they use.
#pragma once

#include <toolkit/toolkit.h>

namespace LeftBehind
{
    // Asks it to end, waits for a moment, and deletes it then or later. Message thread.
    void end (std::unique_ptr<juce::Thread>);

    // For such a thread, before it begins: each that was left can hold a gigabyte, so there are never many. False: it is to end.
    bool awaitRoom (const juce::Thread& next);

    bool isAny (int patienceMs = 0);    // that still works then. Message thread
}
