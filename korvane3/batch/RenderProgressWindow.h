// The window of a render and of other long jobs that end in files. It asks the user what to do when something keeps the job from
// going on, and renders the items that need the message thread.
#pragma once

#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class KvRenderThread;

class KvRenderProgressWindow : public TzThreadWithProgressWindow
{
public:
    void SetIfSkipRequired (bool b)    { canSkip = b; }    // whether the user may go on without the step that failed

protected:
    int threadReportedError (juce::Thread*, const juce::String& message) override;
    void CancelledRendering() override;

private:
    int ask (const juce::String& message);
    int renderHere (KvRenderThread&);
    int reportTroubles (KvRenderThread&);

    bool canSkip = true;
};
