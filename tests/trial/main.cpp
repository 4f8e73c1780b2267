// Starts the program beside the stand-in for the maker's servers, and ends with it.
//
//     build/bin/trial [FOLDER]     FOLDER is served below /files/; its AllPaths.xml, with $SERVER for the stand-in, gives the web links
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
    }

    std::cout << "The stand-in listens at " << servers.address ("/") << std::endl;
    return desktop::Programs::run (desktop::Programs::file (desktop::Program::korvane), {});
}
