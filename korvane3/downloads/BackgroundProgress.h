// Where a job that runs in the background says how it is getting on. Called from the job's thread.
#pragma once

#include <toolkit/toolkit.h>

struct TzExternalProgressWnd
{
    virtual ~TzExternalProgressWnd() = default;
    virtual void SetMessage (const juce::String&) = 0;
    virtual void SetProgressValue (float fraction) = 0;    // -1: there is nothing more to wait for
};
