#include <korvane3/downloads/BackgroundSearch.h>
#include <korvane3/frame/OpenedDocument.h>
#include <platform/LeftBehind.h>

BackgroundScan::Report BackgroundScan::getReport() const
{
    const juce::ScopedLock locked (lock);
    return GetIsThreadIsRunning() && report.message.isNotEmpty() ? report
                                                                 : Report { outcome.isNotEmpty() ? outcome : idleText, 0,
                                                                            worker != nullptr };
}

void BackgroundScan::SetMessage (const juce::String& message)
{
    const juce::ScopedLock locked (lock);
    report.message = message;
}

void BackgroundScan::SetProgressValue (float value)
{
    const juce::ScopedLock locked (lock);

    if (value < 0)
        report.isBusy = false;
    else
        report.progress = value;
}

void BackgroundScan::run (std::unique_ptr<juce::Thread> thread)
{
    report = { {}, 0, true };
    isCancelled = false;
    outcome.clear();
    worker = std::move (thread);
    worker->startThread();
    startTimer (100);
}

void BackgroundScan::Cancel()
{
    if (worker == nullptr)
        return;

    isCancelled = true;
    SetProgressValue (-1);
    worker->signalThreadShouldExit();
    worker->notify();
}

void BackgroundScan::StopThread()
{
    constexpr int longestMs = 10000;    // a server may never send the package that is read
    stopTimer();

    if (worker == nullptr)
        return;

    worker->signalThreadShouldExit();
    worker->notify();
    worker->waitForThreadToExit (longestMs);
    LeftBehind::end (std::exchange (worker, nullptr));
}

// The result makes the product tree anew: not under the hands of a dialog or a menu. It may ask, too, and whoever has a list rendered may
// not sit here.
void BackgroundScan::timerCallback()
{
    if (worker->isThreadRunning() || juce::Component::getCurrentlyModalComponent() != nullptr || OpenedDocument::isRendered())
        return;

    stopTimer();
    SetProgressValue (-1);
    const auto ended = std::move (worker);
    const juce::ScopedValueSetter<bool> asking (isAsking, true);
    std::exchange (afterwards, nullptr) (isCancelled);
}
