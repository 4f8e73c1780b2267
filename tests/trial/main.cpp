// Starts the program beside the stand-in for the maker's servers, and ends with it.
//
//     build/bin/trial [FOLDER]     FOLDER is served below /files/; its AllPaths.xml, with $SERVER for the stand-in, gives the web links,
//                                  and its Installation.xml further settings, such as the key that its updates are signed with
#include <kit/system/UpdateFiles.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Programs.h>
#include <standin/StandIn.h>
#include <iostream>

// Both have bought the demo packages.
static void addDemoCustomers (standin::StandIn& servers)
{
    const auto packages = desktop::Folders::resources().getSiblingFile ("Packages");
    servers.serveFolder ("/shop/", packages);

    for (const standin::Community::Account& account : { standin::Community::Account { "ann@example.org", "trial", "Ann", "Lee" }, { "bob@example.org", "trial", "Bob", "Ray", true } })
    {
        servers.community.addAccount (account);
        std::cout << "Sign in as " << account.email << " with the password " << account.password << std::endl;

        for (auto& package : packages.findChildFiles (juce::File::findFiles, false))
            servers.community.addPurchase (account.email, package.getFileNameWithoutExtension(), servers.address ("/shop/" + package.getFileName()), package.getFileName(), package.getSize());
    }
}

// With updates waiting, the program hands over to the updates manager, and that starts it again. Each takes a moment to be seen.
static void waitForRelaunch()
{
    const auto isAnyRunning = [] { return desktop::Programs::isRunning (desktop::Program::updates) || desktop::Programs::isRunning (desktop::Program::korvane); };

    for (int quietTenths = UpdateFiles::marker().exists() ? 0 : 30; quietTenths < 30; quietTenths = isAnyRunning() ? 0 : quietTenths + 1)
        juce::Thread::sleep (100);
}

int main (int argc, char** argv)
{
    desktop::Folders::initialise();
    standin::StandIn servers;

    addDemoCustomers (servers);

    if (argc > 1)
    {
        const auto folder = juce::File::getCurrentWorkingDirectory().getChildFile (juce::String::fromUTF8 (argv[1]));
        servers.serveFolder ("/files/", folder);

        if (const auto document = juce::parseXML (folder.getChildFile ("AllPaths.xml")))
            for (auto* links : document->getChildWithTagNameIterator ("WebLinks"))
                for (auto* link : links->getChildIterator())
                    servers.setLink (link->getTagName(), link->getAllSubText().replace ("$SERVER", "http://" + servers.host()));

        if (const auto settings = juce::parseXML (folder.getChildFile ("Installation.xml")))
            for (auto* setting : settings->getChildIterator())
                servers.setSetting ({ setting->getTagName().toRawUTF8(), "" }, setting->getAllSubText().trim());
    }

    std::cout << "The stand-in listens at " << servers.address ("/") << std::endl;
    const int status = desktop::Programs::run (desktop::Programs::file (desktop::Program::korvane), {});
    waitForRelaunch();
    return status;
}
