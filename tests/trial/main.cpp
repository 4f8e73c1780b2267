// Starts the program beside the stand-in for the maker's servers, and ends with it.
//
//     build/bin/trial [FOLDER]     FOLDER is served below /files/; its AllPaths.xml, with $SERVER for the stand-in, gives the web links
#include <platform/desktop/Programs.h>
#include <standin/StandIn.h>
#include <iostream>

int main (int argc, char** argv)
{
    desktop::Folders::initialise();
    standin::StandIn servers;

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
