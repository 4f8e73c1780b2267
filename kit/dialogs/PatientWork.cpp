#include <kit/dialogs/PatientWork.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

bool Utilities::waitInWindow (const juce::String& message, const std::function<bool (int)>& isDone, int passesBefore)
{
    constexpr int pauseMs = 50;

    if (passesBefore != atOnce && isDone (passesBefore))
        return true;

    struct Waiting : KvThread
    {
        explicit Waiting (const std::function<bool (int)>& question) : KvThread ("Waiting"), isOver (question) {}
        void run() override    { while (! threadShouldExit() && ! isOver (pauseMs)) {} }

        const std::function<bool (int)>& isOver;
    } waiting (isDone);

    TzThreadWithProgressWindow window;
    window.setThread (&waiting);
    window.setNumberOfProgressBars (0);
    window.SetMesaage (message, true);
    return window.runThread();
}
