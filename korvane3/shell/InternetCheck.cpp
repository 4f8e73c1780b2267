#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/system/SystemInformation.h>

// Nobody can wait for the name look-up, which may take long and can't be stopped: not the user, and not the program's end.
static const ProgramStep step { ProgramStep::windowShown, []
{
    std::thread ([]
    {
        const bool isOnline = Utilities::isConnectedToInternet();
        juce::MessageManager::callAsync ([isOnline] { KvStateManager::getInstance()->internetReachable = isOnline; });
    }).detach();
} };
