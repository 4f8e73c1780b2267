#include <fetchqueue/DownloadManager.h>
#include <platform/desktop/Programs.h>
#include <iostream>

int main()
{
    desktop::Folders::initialise();

    if (! desktop::SingleInstance::claim (desktop::Program::downloads, {}))
        return 0;

    const juce::ScopedJuceInitialiser_GUI messages;    // opens no display
    desktop::SingleInstance::onLaunch ([] (auto& launch) { launch.take(); });
    int result = 0;

    if (DownloadManager manager (desktop::SingleInstance::secret(), [] { juce::MessageManager::getInstance()->stopDispatchLoop(); });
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
