// What a feature does when the program starts or ends. It says so beside its code, and nobody keeps a list:
//
//     static const ProgramStep loading { ProgramStep::windowShown, [] { loadDownloadSettings(); } };
//
// Steps of one moment know nothing of each other's order.
#pragma once

#include <toolkit/toolkit.h>

class ProgramStep
{
public:
    enum Moment
    {
        beforeWindow,    // catalog, preferences and skin stand; the user waits
        windowShown,     // the user can work: what takes longer than a frame goes to a thread
        stopWork,        // the program ends. Threads stop here, while all that they use still stands
        saveSettings,    // the window is gone
        releaseItems     // whoever holds items or settings of product lines lets go of them: lines and render engine go next
    };

    ProgramStep (Moment when, std::function<void()> step) : moment (when), run (std::move (step))    { all().push_back (this); }
    ~ProgramStep()                                                                                  { std::erase (all(), this); }
    JUCE_DECLARE_NON_COPYABLE (ProgramStep)

    static void runAll (Moment);    // message thread

private:
    static std::vector<const ProgramStep*>& all();

    const Moment moment;
    const std::function<void()> run;
};
