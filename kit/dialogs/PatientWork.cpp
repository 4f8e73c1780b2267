/*
 * Keeps a window alive on the message thread while something slow goes on elsewhere. Both entry
 * points end in wait(), which first asks the question without a window and then lets a small
 * thread repeat it until the answer is yes or the window is cancelled.
 */
#include <kit/dialogs/PatientWork.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

// Whether it comes depends on the machine. By its mark tests know that they needn't wait for it.
struct PassingWindow : TzThreadWithProgressWindow
{
    explicit PassingWindow (bool canBeGivenUp) : TzThreadWithProgressWindow (ProgressWindow, canBeGivenUp) {}

    std::unique_ptr<FakeWindow> createWindow (const ProgressReport& reported) override
    {
        auto window = TzThreadWithProgressWindow::createWindow (reported);
        window->setComponentID ("passes");
        return window;
    }
};

static bool wait (const juce::String& message, const std::function<bool (int)>& isDone, int passesBefore, TzThreadWithProgressWindow& window)
{
    constexpr int pauseMs = 50;

    // This first question blocks the calling thread for up to passesBefore milliseconds; work that
    // ends within that time never shows a window.
    if (passesBefore != Utilities::atOnce && isDone (passesBefore))
        return true;

    struct Waiting : KvThread
    {
        explicit Waiting (const std::function<bool (int)>& question) : KvThread ("Waiting"), isOver (question) {}
        // The pause lies in the question itself, which may wait up to 50 ms. A cancel is therefore
        // noticed between two questions.
        void run() override    { while (! threadShouldExit() && ! isOver (pauseMs)) {} }

        // Only a reference, which holds because runThread() returns before the caller's function
        // goes away.
        const std::function<bool (int)>& isOver;
    } waiting (isDone);

    window.setThread (&waiting);
    window.setNumberOfProgressBars (0);
    window.SetMesaage (message, true);
    return window.runThread();
}

bool Utilities::waitInWindow (const juce::String& message, const std::function<bool (int)>& isDone, int passesBefore)
{
    TzThreadWithProgressWindow certain;
    PassingWindow late (true);
    return wait (message, isDone, passesBefore, passesBefore == atOnce ? certain : late);
}

void Utilities::doInWindow (const juce::String& message, const std::function<void()>& work)
{
    if (! juce::MessageManager::existsAndIsCurrentThread())
        return work();

    PassingWindow window (false);
    auto done = std::async (std::launch::async, work);
    wait (message, [&] (int ms) { return done.wait_for (std::chrono::milliseconds (ms)) == std::future_status::ready; }, soonMs, window);
    // Blocks until the work has ended, even if the window closed early, and rethrows here what the
    // work threw.
    done.get();    // the program may have been told to quit meanwhile
}
