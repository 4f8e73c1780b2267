#include <fetchqueue/DownloadManager.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Programs.h>
#include <iostream>
#include <thread>

// A transfer can be writing to a drive that no longer answers. The queue is saved all the same, and the next start needs a manager that
// serves it.
static void end()
{
    constexpr int longestEndMs = 10000;
    juce::MessageManager::getInstance()->stopDispatchLoop();
    std::thread ([]
    {
        juce::Thread::sleep (longestEndMs);
        desktop::SingleInstance::release();    // some drives keep the process for as long as they are silent
        std::_Exit (EXIT_SUCCESS);
    }).detach();
}

int main (int argc, char** argv)
{
    if (desktop::Installation::isTrialOfStart (argc, argv))
        return 0;

    desktop::Folders::initialise();

    if (! desktop::SingleInstance::claim (desktop::Program::downloads, {}))
        return 0;

    const juce::ScopedJuceInitialiser_GUI messages;    // opens no display
    desktop::SingleInstance::onLaunch ([] (auto& launch) { launch.take(); });
    int result = 0;

    if (DownloadManager manager (desktop::SingleInstance::secret(), end);
        manager.getPort() != 0 && desktop::SingleInstance::servesAt (manager.getPort()))
    {
        juce::MessageManager::getInstance()->runDispatchLoop();
    }
    else
    {
        std::cerr << "fetchqueue can't be reached by those who need it." << std::endl;
        result = 1;
    }

    desktop::SingleInstance::release();
    return result;
}
