#include <korvane3/frame/Commands.h>
#include <kit/web/WebLinks.h>
#include <platform/desktop/Programs.h>

// Not while the program changes what is installed. An updates manager that runs does this after what it is at.
static bool canUpdate()
{
    return KvStateManager::getInstance()->webUpdateState > 0 && desktop::Programs::file (desktop::Program::updates).existsAsFile();
}

Commands helpCommands()
{
    const Command::Keys helpKeys { commandAnd ('?'), commandAnd ('?', juce::ModifierKeys::shiftModifier),
                                   juce::KeyPress (juce::KeyPress::F1Key) };

    return
    {
        { 100, "Korvane 3 Help",              helpKeys, Event::showHelp },
        Command::line(),
        { 101, "Korvane 3 Updates...",        {}, Event::checkForUpdates, canUpdate },
        { 102, "Thumbnail Check and Restore", {}, Event::checkThumbnailPacks, canUpdate },
        Command::line(),
        { 103, "Submit Bug Report",           {}, Event::submitBug,
          [] { return KvPathsManager::getInstance()->SubmitBugURL.isNotEmpty(); } },
        { 104, "Submit Feature Request",      {}, Event::requestFeature,
          [] { return KvPathsManager::getInstance()->FeatureRequestURL.isNotEmpty(); } }
    };
}

Commands programCommands()
{
    return
    {
        { 105, "About Korvane3", {}, Event::showAbout },
        Command::line(),
        { 24,  "Preferences...", commandAnd (','), Event::showPreferences },
        Command::line(),
        { juce::StandardApplicationCommandIDs::quit, "Quit", commandAnd ('q'), Event::closeMainWindow }
    };
}
