// A search for new content that runs while the user works. It lives as long as the program; a row of the product tree only shows
// it, since the tree is made anew with whatever it finds. Message thread, but for what its worker reports.
#pragma once

#include <korvane3/downloads/BackgroundProgress.h>

class BackgroundScan : public TzExternalProgressWnd, juce::Timer
{
public:
    struct Report
    {
        juce::String message;
        float progress = 0;
        bool isBusy = false;
    };

    explicit BackgroundScan (const juce::String& textWhenIdle) : idleText (textWhenIdle) {}

    virtual void PerformTzScanAndInstall() = 0;            // the user asks for it
    bool GetIsThreadIsRunning() const                      { return worker != nullptr || isAsking; }
    Report getReport() const;

    void Cancel();                                         // doesn't wait
    void StopThread();                                     // waits, and nothing is shown

    void SetMessage (const juce::String&) override;
    void SetProgressValue (float) override;

protected:
    void setOutcome (const juce::String& text)             { outcome = text; }    // stands in the row until the next start
    const juce::Thread* getWorkerAtWork() const            { return worker != nullptr && worker->isThreadRunning() ? worker.get() : nullptr; }

    // What follows may ask the user, and start the next worker.
    template <typename Worker>
    void start (std::unique_ptr<Worker> thread, std::type_identity_t<std::function<void (Worker&, bool wasCancelled)>> follow)
    {
        afterwards = [follow, &own = *thread] (bool cancelled) { follow (own, cancelled); };
        run (std::move (thread));
    }

private:
    void run (std::unique_ptr<juce::Thread>);
    void timerCallback() override;

    const juce::String idleText;
    juce::String outcome;
    juce::CriticalSection lock;
    Report report;                                         // under the lock
    std::unique_ptr<juce::Thread> worker;
    std::function<void (bool)> afterwards;
    bool isCancelled = false, isAsking = false;
};
