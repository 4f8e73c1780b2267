#include <fetchqueue/DownloadManager.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Programs.h>
#include <iostream>

int main()
{
    desktop::Folders::initialise();

    if (! desktop::SingleInstance::claim (desktop::Program::downloads, {}))
        return 0;

    const juce::ScopedJuceInitialiser_GUI messages;    // opens no display
    desktop::SingleInstance::onLaunch ([] (auto& launch) { launch.take(); });
    const int port = installation::downloadQueuePort().getIntValue();
    int result = 0;

    if (DownloadManager manager (port, [] { juce::MessageManager::getInstance()->stopDispatchLoop(); }); manager.isListening())
    {
        juce::MessageManager::getInstance()->runDispatchLoop();
    }
    else
    {
        std::cerr << "fetchqueue can't listen on port " << port << "." << std::endl;
        result = 1;
    }

    desktop::SingleInstance::release();
    return result;
}
