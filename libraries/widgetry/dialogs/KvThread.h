// Base of every long job that reports progress in a window and can be cancelled, skipped forward or resumed. The same
// object may run several times in a row, so `run` keeps its position in members and goes on from there.
#pragma once

#include <toolkit/toolkit.h>

class KvThread : public juce::Thread
{
public:
    explicit KvThread (const juce::String& threadName) : Thread (threadName) {}

    // Message thread, while the worker stands still; it is started again right after the call.
    virtual void skipToNext() {}    // after an error that the user chose to skip: move past the failed item
    virtual void moveToNext() {}    // a step that the message thread did for the worker succeeded

    // From the worker's thread, by routines that do a part of its job: the fraction of that part which is done.
    virtual void setProgress (double fraction) {}
};
