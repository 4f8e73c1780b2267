#include <platform/InstallationSettings.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <iostream>

namespace installation
{
    using Values = std::map<juce::String, juce::String>;

    // The file says whose programs are run. Where they were unpacked in the web browser's folder without one, any page could save it there; a
    // browser gives a name that is taken to nothing else.
    static void keepNameFromWebPages (const juce::File& file)
    {
        if (! file.exists() && desktop::behindLinks (file.getParentDirectory()) == desktop::behindLinks (desktop::Folders::downloads()))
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
