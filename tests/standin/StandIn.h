// All the maker's servers in one. While it stands, the installation's settings name it: for this process and for every
// program that it starts. Tests add the routes, files and links that they need.
//
//     standin::StandIn servers;
//     servers.serveFolder ("/updates/", folder);
//     servers.setLink ("KorvaneUpdatesURL", servers.address ("/updates/"));
//     servers.setFault ("/updates/a.zip", { .cutAt = 1000 });
#pragma once

#include <standin/Community.h>

namespace installation { struct Setting; }

namespace standin
{
    class StandIn : public Server
    {
    public:
        StandIn();
        ~StandIn() override;

        void setLink (const juce::String& key, const juce::String& value);    // in the document of web links
        void setSetting (const installation::Setting&, const juce::String& value);

        juce::File getSettingsFile() const    { return settingsFile.getFile(); }

        Community community { *this };

        static constexpr const char* linksPath = "/links/AllPaths.xml";

    private:
        const juce::TemporaryFile settingsFile { ".xml" };
        juce::XmlElement settings { "Installation" }, links { "WebLinks" };
    };
}
