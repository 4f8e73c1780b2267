/*
 * Holds two XML trees, settings and web links, and publishes the whole tree again whenever one
 * entry changes. Construction first points the environment at the settings file and then fills it,
 * so started programs read what this process has in memory. A setting goes both to that file and
 * into the running process; a link goes into the document served at linksPath. Destruction stops
 * the server before this process reads its settings anew, without the variable.
 */
#include <standin/StandIn.h>
#include <platform/InstallationSettings.h>
#include <standin/Signing.h>

namespace standin
{
    using juce::String;

    static void setChild (juce::XmlElement& parent, const String& name, const String& text)
    {
        // Taking the earlier element out first leaves one entry per name: a key that is set twice
        // has the last text.
        parent.deleteAllChildElementsWithTagName (name);
        parent.createNewChildElement (name)->addTextElement (text);
    }

    StandIn::StandIn()
    {
        setenv ("KORVANE_SETTINGS", getSettingsFile().getFullPathName().toRawUTF8(), 1);

        for (auto* setting : { &installation::webServiceHost, &installation::linksHost, &installation::makerSite,
                               &installation::storeHost })
            setSetting (*setting, host());

        setSetting (installation::probedHost, "127.0.0.1");
        setSetting (installation::linksDocument, address (linksPath));
        setSetting (installation::downloadsPage, address ("/downloads"));
        setSetting (installation::registrationPage, address ("/register"));
        setSetting (installation::passwordResetPage, address ("/password"));
        setSetting (installation::projectFiles, address ("/projects/"));
        setSetting (installation::signingIdentity, signingIdentity());
        setLink ("TzDownloadContentURL", address ("/downloads"));
        setLink ("SubmitBugURL", address ("/bug"));
        setLink ("FeatureRequestURL", address ("/feature"));
    }

    StandIn::~StandIn()
    {
        stop();
        unsetenv ("KORVANE_SETTINGS");
        installation::readSettingsAgain();
    }

    void StandIn::setLink (const String& key, const String& value)
    {
        setChild (links, key, value);
        juce::XmlElement document ("AllPaths");
        // The document owns and deletes what is added to it, so it gets a copy and links stays
        // whole for the next call.
        document.addChildElement (new juce::XmlElement (links));
        serve (linksPath, document.toString().toStdString());
    }

    void StandIn::setSetting (const installation::Setting& setting, const String& value)
    {
        setChild (settings, setting.name, value);
        getSettingsFile().replaceWithText (settings.toString());
        setting.set (value);
    }
}
