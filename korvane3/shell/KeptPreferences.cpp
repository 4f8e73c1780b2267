// How the user likes to see things stays as he left it, even if the session is killed.
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>

namespace
{
    struct Keeper : juce::Timer
    {
        Keeper()
        {
            KvUserPreferences::getInstance()->writeChangesSoon();    // there are none yet
            startTimer (5000);
        }

        void timerCallback() override
        {
            if (! juce::ModifierKeys::currentModifiers.isAnyMouseButtonDown())
                KvUserPreferences::getInstance()->writeChangesSoon();
        }
    };

    std::unique_ptr<Keeper> keeper;
    const ProgramStep starting { ProgramStep::windowShown, [] { keeper = std::make_unique<Keeper>(); } };
    const ProgramStep stopping { ProgramStep::stopWork, [] { keeper.reset(); } };
}
