// Starts the program beside the stand-in for the maker's servers, and ends with it.
//
//     build/bin/trial [FOLDER]     FOLDER is served below /files/; its AllPaths.xml, with $SERVER for the stand-in, gives the web links,
//                                  and its Installation.xml further settings, such as the key that its updates are signed with
#include <korvane3/presets/TextureImporter.h>
#include <kit/system/UpdateFiles.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/SignedList.h>
#include <standin/Signing.h>
#include <standin/StandIn.h>
#include <iostream>

// Both have bought the demo packages.
static void addDemoCustomers (standin::StandIn& servers)
{
    // The folder is served before the purchases are entered, because each purchase names an
    // address below /shop/ that has to lead to a file in it.
    const auto packages = desktop::Folders::resources().getSiblingFile ("Packages");
    servers.serveFolder ("/shop/", packages);

    for (const standin::Community::Account& account : { standin::Community::Account { "ann@example.org", "trial", "Ann", "Lee" },
                                                        { "bob@example.org", "trial", "Bob", "Ray", true } })
    {
        servers.community.addAccount (account);
        std::cout << "Sign in as " << account.email << " with the password " << account.password << std::endl;

        for (auto& package : packages.findChildFiles (juce::File::findFiles, false))
            servers.community.addPurchase (account.email, package.getFileNameWithoutExtension(),
                                           servers.address ("/shop/" + package.getFileName()), package.getFileName(), package.getSize());
    }
}

static std::string asPng (const juce::Image& picture)
{
    juce::MemoryOutputStream out;
    juce::PNGImageFormat().writeImageToStream (picture, out);
    // Built from pointer and length: a picture holds zero bytes, and a string made from the
    // pointer alone would end at the first one.
    return { static_cast<const char*> (out.getData()), out.getDataSize() };
}

// As if they had shared the looks of the demo's picture font.
static void addSharedFonts (standin::StandIn& servers)
{
    const auto folder = desktop::Folders::resources().getSiblingFile ("Volumes/DEMO_TZF_D02/Fonts");
    auto fonts = folder.findChildFiles (juce::File::findFiles, false, "*.tzfont");
    // The order in which a folder lists its files isn't fixed. Owner, rating and downloads follow
    // from the index, so without sorting they could change from run to run.
    fonts.sort();

    for (int i = 0; i < fonts.size(); ++i)
    {
        const TextureImporter package (fonts[i]);
        const auto id = package.GetUniqueIdForTzX();
        juce::MemoryBlock bytes;
        fonts[i].loadFileAsData (bytes);

        // With i = 3 the owner is Ann (3 % 3 is 0), the rating is 2 + 3 % 4 = 5 and the downloads
        // are 21 % 10 = 1. Ratings stay between 2 and 5, downloads between 0 and 9.
        servers.community.addPreset ({ .uniqueId = id, .name = package.getInfo().getStringAttribute ("presetName"),
                                       .productId = "TzFonts_002",
                                       .bytes = { bytes.begin(), bytes.end() }, .owner = i % 3 == 0 ? "ann@example.org" : "bob@example.org",
                                       .ratings = { { "cy@example.org", 2 + i % 4 } }, .comments = { "Just right for our titles." },
                                       .downloads = i * 7 % 10 });

        servers.serve ("/presets/" + id + "_t.png", asPng (package.GetThumbnailImageForTzX()));

        // Both endings get the same preview picture; the addresses are made from the same id as
        // the preset and its thumbnail.
        for (auto* ending : { "_1.png", "_2.png" })
            servers.serve ("/presets/" + id + ending, asPng (package.GetPreviewImageForTzX()));
    }
}

// Tutorials are pages on the web. The updates manager fetches what is told of them, one archive for each.
static void addTrainings (standin::StandIn& servers)
{
    struct { const char *id, *title, *line, *picture, *steps; } const tutorials[]
    {
        { "Masks", "Cut a Shape out of a Loop", "Swoopets", "DEMO_CVN_D01/Korvane3/CV0101.jpg",
          "<li>Add a loop to the Batch List and edit it.<li>Open the masks of its layer and add one.<li>Drag its corners, and soften its "
          "edge.<li>Render." },
        { "Titles", "Type a Title with a Look", "Tz Fonts", "DEMO_CVN_D01/Korvane3/CV0102.jpg",
          "<li>Choose a look below Fonts and add it to the Batch List.<li>Edit it and type over the text.<li>Make the canvas as large as "
          "your video.<li>Render." }
    };

    // The name is fixed, so a later run finds the folder of an earlier one. Files are replaced
    // there under the same names.
    const auto site = juce::File::getSpecialLocation (juce::File::tempDirectory).getChildFile ("trainings");
    const auto discs = desktop::Folders::resources (desktop::Program::korvane).getSiblingFile ("Volumes");
    juce::String list;

    for (const auto& [id, title, line, picture, steps] : tutorials)
    {
        const juce::String name (id);
        const auto folder = site.getChildFile (name), archive = site.getChildFile (name + ".zip");
        folder.createDirectory();
        // The copy gets the tutorial's name, which the description and the script below both use
        // for the picture.
        discs.getChildFile (picture).copyFileTo (folder.getChildFile (name + ".jpg"));
        folder.getChildFile (name + "_TzT.xml").replaceWithText (
            "<browser><content id='" + name + "' type1='16' displayname='" + title + "' title='" + title
                + "' Version='1' softwareUsed='Korvane 3' productUsed='" + line + "' description='" + title
                + "' thumbnailfilename='" + name + ".jpg' Url1='" + servers.address ("/trainings/" + name + ".html") + "'/></browser>");
        folder.getChildFile ("Run.xml").replaceWithText (
            "<items><item operation='1' name='" + name + ".jpg' srcLocation='13' destLocation='3' toFolder='TzTraining'/>"
            "<item operation='2' name='" + name + "_TzT.xml' srcLocation='13' destLocation='13'/></items>");
        site.getChildFile (name + ".html").replaceWithText ("<!DOCTYPE html><meta charset=utf-8><title>" + juce::String (title)
                                                            + "</title><h1>" + title + "</h1><ol>" + steps + "</ol>");

        // Picture, description and script must lie in the folder by now, and the signature comes
        // last, over the finished archive. The page lies beside the folder, not in it, because its
        // address is opened on the web.
        desktop::Archive::pack (folder, archive);
        standin::sign (archive);
        list << "<item itemType='3' displayName='" << name << "' version='1' operation='9' url='3' name='" << archive.getFileName()
             << "' destLocation='13'/>";
    }

    site.getChildFile ("Training.xml").replaceWithText ("<items>" + list + "</items>");
    // The list is signed after the loop: the archives that it names must lie beside it, complete
    // and signed.
    standin::signList (site.getChildFile ("Training.xml"), desktop::SignedList::trainings);
    servers.serveFolder ("/trainings/", site);
    servers.setLink ("TzTrainingURL", servers.address ("/trainings/"));
    servers.setLink ("TzTrainingXmlFileName", "Training.xml");
}

// With updates waiting, the program hands over to the updates manager, and that starts it again. Each takes a moment to be seen.
static void waitForRelaunch()
{
    const auto isAnyRunning = [] { return desktop::Programs::isRunning (desktop::Program::updates)
                                    || desktop::Programs::isRunning (desktop::Program::korvane); };

    // Without a marker the count starts at 30 and the loop isn't entered. Otherwise it sleeps a
    // tenth of a second per turn and ends after 30 quiet turns in a row, about 3 seconds. A
    // program that shows up after 12 quiet turns sets the count back to 0, so the gap between one
    // program's end and the other's start doesn't end the wait.
    for (int quietTenths = UpdateFiles::marker().exists() ? 0 : 30; quietTenths < 30; quietTenths = isAnyRunning() ? 0 : quietTenths + 1)
        juce::Thread::sleep (100);
}

int main (int argc, char** argv)
{
    desktop::Folders::initialise();
    standin::StandIn servers;

    addDemoCustomers (servers);
    addSharedFonts (servers);
    addTrainings (servers);

    for (auto* form : { "/bug", "/feature" })
        servers.serve (form, "<p>Here the maker asks what you have to say.</p>");

    if (argc > 1)
    {
        const auto folder = juce::File::getCurrentWorkingDirectory().getChildFile (juce::String::fromUTF8 (argv[1]));
        servers.serveFolder ("/files/", folder);

        // A file that is missing or can't be parsed gives null and is passed over, so the folder
        // may hold either document, both or neither. The links come after those set above and
        // replace them where the names are the same.
        if (const auto document = juce::parseXML (folder.getChildFile ("AllPaths.xml")))
            for (auto* links : document->getChildWithTagNameIterator ("WebLinks"))
                for (auto* link : links->getChildIterator())
                    servers.setLink (link->getTagName(), link->getAllSubText().replace ("$SERVER", "http://" + servers.host()));

        if (const auto settings = juce::parseXML (folder.getChildFile ("Installation.xml")))
            for (auto* setting : settings->getChildIterator())
                servers.setSetting ({ setting->getTagName().toRawUTF8(), "" }, setting->getAllSubText().trim());
    }

    // The line is flushed before the program runs, so the address can be read while it is in use.
    std::cout << "The stand-in listens at " << servers.address ("/") << std::endl;
    const int status = desktop::Programs::run (desktop::Programs::file (desktop::Program::korvane), {});
    // The server ends with main's scope. Returning before the relaunched program has ended would
    // take the server from it. The status stays that of the first run.
    waitForRelaunch();
    return status;
}
