#include <kit/dialogs/PatientWork.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

static bool wait (const juce::String& message, const std::function<bool (int)>& isDone, int passesBefore, bool canBeGivenUp)
{
    constexpr int pauseMs = 50;

    if (passesBefore != Utilities::atOnce && isDone (passesBefore))
        return true;

    struct Waiting : KvThread
    {
        explicit Waiting (const std::function<bool (int)>& question) : KvThread ("Waiting"), isOver (question) {}
        void run() override    { while (! threadShouldExit() && ! isOver (pauseMs)) {} }

        const std::function<bool (int)>& isOver;
    } waiting (isDone);

    TzThreadWithProgressWindow window (ProgressWindow, canBeGivenUp);
    window.setThread (&waiting);
    window.setNumberOfProgressBars (0);
    window.SetMesaage (message, true);
    return window.runThread();
}

bool Utilities::waitInWindow (const juce::String& message, const std::function<bool (int)>& isDone, int passesBefore)
{
    return wait (message, isDone, passesBefore, true);
}

void Utilities::doInWindow (const juce::String& message, const std::function<void()>& work)
{
    if (! juce::MessageManager::existsAndIsCurrentThread())
        return work();

    auto done = std::async (std::launch::async, work);
    wait (message, [&] (int ms) { return done.wait_for (std::chrono::milliseconds (ms)) == std::future_status::ready; }, soonMs, false);
    done.get();    // the program may have been told to quit meanwhile
}
