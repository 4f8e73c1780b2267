#include <korvane3/frame/InternetCheck.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/system/SystemInformation.h>
#include <kit/web/WebLinks.h>

namespace
{
    struct InternetCheck : juce::FocusChangeListener
    {
        InternetCheck()              { juce::Desktop::getInstance().addFocusChangeListener (this); }
        ~InternetCheck() override    { juce::Desktop::getInstance().removeFocusChangeListener (this); }

        void globalFocusChanged (juce::Component* focused) override
        {
            if (std::exchange (wasAway, focused == nullptr) && focused != nullptr)
                askAgainWhetherOnline();
        }

        bool wasAway = false, isAsking = false;
        std::optional<bool> lastAnswer;
        std::function<void()> whenOnline;
    };

    std::unique_ptr<InternetCheck> check;
}

// Nobody can wait for the name look-up, which may take long and can't be stopped: not the user, and not the program's end.
void askAgainWhetherOnline (std::function<void()> whenOnline)
{
    if (check == nullptr)
        return;

    if (whenOnline != nullptr)
        check->whenOnline = std::move (whenOnline);

    if (std::exchange (check->isAsking, true))
        return;

    std::thread ([]
    {
        juce::MessageManager::callAsync ([isOnline = Utilities::isConnectedToInternet()]
        {
            if (check == nullptr)
                return;

            check->isAsking = false;

            // A start without a network got no links; nor did one behind the gate of a hotel, which counts as online.
            if (auto& links = *KvPathsManager::getInstance(); isOnline && (check->lastAnswer == false || links.haveFailed()))
                links.loadAllPathsFromXML();

            if (std::exchange (check->lastAnswer, isOnline) != isOnline)
                juce::Logger::writeToLog (isOnline ? "The machine is online." : "The machine is offline.");

            KvStateManager::getInstance()->internetReachable = isOnline;

            if (const auto action = std::exchange (check->whenOnline, nullptr); isOnline && action != nullptr)
                action();
        });
    }).detach();
}

static const ProgramStep starting { ProgramStep::windowShown, []
{
    check = std::make_unique<InternetCheck>();
    askAgainWhetherOnline();
} };

static const ProgramStep ending { ProgramStep::stopWork, [] { check.reset(); } };
