#include <platform/InstallationSettings.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <iostream>

namespace installation
{
    using Values = std::map<juce::String, juce::String>;

    // The file says whose programs are run. Where they were unpacked without one in a folder into which the web browser saves, any page
    // could put it there; a browser gives a name that is taken to nothing else.
    static void keepNameFromWebPages (const juce::File& file)
    {
        using juce::File;
        const auto folder = desktop::behindLinks (file.getParentDirectory());

        for (const auto& usual : { desktop::Folders::downloads(), File::getSpecialLocation (File::userDesktopDirectory),
                                   desktop::Folders::documents(), File::getSpecialLocation (File::userHomeDirectory) })
            if (! file.exists() && folder == desktop::behindLinks (usual))
                file.replaceWithText ("<Installation/>\n");
    }

    static Values readFile()
    {
        const auto named = juce::SystemStats::getEnvironmentVariable ("KORVANE_SETTINGS", {});
        const auto file = juce::File::isAbsolutePath (named) ? juce::File (named)
                                                             : desktop::Folders::installation().getChildFile ("Installation.xml");
        Values values;
        keepNameFromWebPages (file);

        if (const auto root = juce::parseXML (file))
            for (auto* setting : root->getChildIterator())
                values[setting->getTagName()] = setting->getAllSubText().trim();
        else if (file.exists())
            std::cerr << file.getFullPathName() << " can't be read: the settings are as delivered." << std::endl;

        return values;
    }

    struct Settings
    {
        std::mutex lock;
        Values values = readFile();
    };

    static Settings& settings()
    {
        static auto* const all = new Settings();    // threads that nobody waits for ask until the process ends
        return *all;
    }

    juce::String Setting::operator()() const
    {
        const std::scoped_lock locked (settings().lock);
        const auto found = settings().values.find (name);
        return found == settings().values.end() ? juce::String (asDelivered) : found->second;
    }

    void Setting::set (const juce::String& value) const
    {
        const std::scoped_lock locked (settings().lock);
        settings().values[name] = value;
    }

    void readSettingsAgain()
    {
        const std::scoped_lock locked (settings().lock);
        settings().values = readFile();
    }
}
