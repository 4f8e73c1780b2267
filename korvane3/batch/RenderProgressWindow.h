// The window of a render and of other long jobs that end in files. It asks the user what to do when something keeps the job from
// going on, and renders the items that need the message thread.
#pragma once

#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class KvRenderThread;

class KvRenderProgressWindow : public TzThreadWithProgressWindow
{
public:
    void SetIfSkipRequired (bool b)    { canSkip = b; }    // whether the user may go on without the step that failed

    bool runThread (juce::Thread::Priority = juce::Thread::Priority::normal) override;
    void setProgress (double value, int bar) override;
    void setLeftMessage (const juce::String&, int bar) override;

    static juce::uint32 askedAfterMs;    // before a cancel: what takes less is soon made again

protected:
    std::unique_ptr<FakeWindow> createWindow (const ProgressReport&) override;
    int threadReportedError (juce::Thread*, const juce::String& message) override;
    void CancelledRendering() override;
    bool mayLeaveWorker() override;

private:
    int ask (const juce::String& message);
    int renderHere (KvRenderThread&);
    int reportTroubles (KvRenderThread&);

    // Tells which drive the worker waits for when it says nothing for long.
    struct Silence : juce::Timer
    {
        explicit Silence (KvRenderProgressWindow& w) : window (w) {}
        void timerCallback() override    { window.showWhatItWaitsFor(); }

        KvRenderProgressWindow& window;
    };

    void showWhatItWaitsFor();
    bool isStopMeant() const;

    juce::uint32 begun = 0;
    bool canSkip = true;
    Silence silence { *this };
    std::atomic<bool> hasNews { true };
    std::optional<juce::uint32> waitsSince;                // for a worker that should end
    SharedText step;                                       // below which the item's bar stands
};
