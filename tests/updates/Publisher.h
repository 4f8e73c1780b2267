// The maker, publishing updates on the stand-in server.
#pragma once

#include <kit/system/UpdateFiles.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/SignedList.h>
#include <standin/Signing.h>
#include <standin/StandIn.h>
#include <testkit/Dialogs.h>
#include <unistd.h>

// A base for fixtures: it owns a site folder, a work folder and the server. Content is laid into
// work, packed and signed into site, and then named by a list there. Lists come last, because
// signing one reads the archives beside it.
struct Publisher
{
    static constexpr const char* oldVersion = "3.89 Build 172_a", * newVersion = "3.9 Build 180_a";

    Publisher()
    {
        servers.serveFolder ("/updates/", site);

        // The links share one folder on the server, so the lists and archives in it are told apart
        // by file name alone.
        for (auto* folder : { "KorvaneUpdatesURL", "TPKUpdatesURL", "TzTrainingURL", "KorvaneSkinsURL" })
            servers.setLink (folder, servers.address ("/updates/"));

        servers.setLink ("SmartUpdatesURL", "Smart.xml");
        servers.setLink ("PatchUpdatesXmlFileName", "Patch.xml");
        servers.setLink ("TzTrainingXmlFileName", "Training.xml");
    }

    static juce::File put (const juce::File& file, const juce::String& text)
    {
        // create makes missing parent folders as well. A failure is recorded, but the test goes
        // on.
        EXPECT_TRUE (file.create() && file.replaceWithText (text, false, false, "\n"));
        return file;
    }

    // With signfile's command "list". The archives must lie there, signed.
    void list (const juce::String& name, const juce::String& items, const char* kind = desktop::SignedList::updates)
    {
        // A list of the same name is replaced, so a test can publish several times.
        standin::signList (put (site.getChildFile (name), "<items>" + items + "</items>"), kind);
    }

    juce::File contents (const juce::String& archive) const            { return work.getChildFile (archive); }

    // Packs what lies in contents (name), with a script of these items. The answer is the rest of the item that downloads it.
    juce::String archive (const juce::String& name, const juce::String& items, int destLocation)
    {
        const auto zip = site.getChildFile (name + ".zip");
        put (contents (name).getChildFile ("Run.xml"), "<items>" + items + "</items>");
        // The old archive is removed first, and the signature is set on the newly packed one.
        zip.deleteFile();
        desktop::Archive::pack (contents (name), zip);
        standin::sign (zip);
        // The text begins with a space and leaves the tag open, so a caller can put attributes
        // before it and must close the item itself.
        return " operation='9' url='1' name='" + zip.getFileName() + "' destLocation='" + juce::String (destLocation) + "'";
    }

    // The item for the list.
    juce::String software (const juce::String& moreItems, const juce::String& versionInside = newVersion)
    {
        // The archive can carry another version than the list names, as in software (items, "3.5
        // Build 100_a"), where the list still promises newVersion.
        put (contents ("software").getChildFile ("version.txt"), versionInside);
        return "<item itemType='0' displayName='Korvane 3 - Software updates' version='" + juce::String (newVersion) + "'"
                 + archive ("software", "<item operation='1' name='version.txt' srcLocation='7' destLocation='1'/>" + moreItems, 7) + "/>";
    }

    // Every file with its bytes, and whether it is a program or a link.
    static std::map<juce::String, juce::String> stateOf (const juce::File& folder)
    {
        // Maps each relative path to a link's target or to the file's MD5, with an asterisk added
        // if it may be executed. Empty folders, dates and other mode bits don't show in it.
        std::map<juce::String, juce::String> state;

        for (auto& file : folder.findChildFiles (juce::File::findFiles, true, "*", juce::File::FollowSymlinks::no))
            state[file.getRelativePathFrom (folder)] = file.isSymbolicLink() ? file.getNativeLinkedTarget()
                                                                             : juce::MD5 (file).toHexString()
                                                                                 + (access (file.getFullPathName().toRawUTF8(), X_OK) == 0
                                                                                        ? "*" : "");
        return state;
    }

    const juce::File site = test::temporaryFolder(), work = test::temporaryFolder();
    standin::StandIn servers;
};
