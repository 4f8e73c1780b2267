#include <platform/desktop/FontInstall.h>
#include <platform/Error.h>
#include <platform/FileMode.h>
#include <platform/FullDriveWatch.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Trash.h>
#include <platform/desktop/VeryFont.h>
#include <sys/stat.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    File Fonts::folder()           { return Folders::support().getChildFile ("fonts/Tessary"); }
    File Fonts::sessionFolder()    { return Folders::support().getChildFile ("fonts/Tessary-session"); }

    File Fonts::ownSessionFolder()    { return Folders::maker().getChildFile ("FontsInUse"); }
    File Fonts::unlistedFolder()      { return Folders::maker().getChildFile ("FontsByContents"); }

    // It holds copies of activated fonts, and a mark for each font that is to be removed.
    static File session()                            { return Fonts::sessionFolder(); }
    static File markOf (const String& fileName)      { return session().getChildFile (fileName + ".removed"); }

    static std::atomic<int> changes { 0 };
    int Fonts::getNumberOfChanges()    { return changes; }

    // An archive that was unpacked in the home can have a link there to the user's documents. What lies behind it is none of the session's.
    static void removeLinkInPlaceOfSession()
    {
        if (FileMode (session()).isLink())
            inPlace::remove (session());
    }

    // The toolkit reads the font folders once, and keeps the substitute it found for an unknown name.
    static void listFonts (const File& newFonts)
    {
        const auto list = [newFonts]
        {
            juce::Typeface::scanFolderForFonts (newFonts);
            juce::Typeface::clearTypefaceCache();
            ++changes;
        };

        if (juce::MessageManager::existsAndIsCurrentThread())
            list();
        else
            juce::MessageManager::callAsync (list);
    }

    // Tells a file from another that is put in its place.
    static String stateOf (const File& file)
    {
        struct stat status {};
        stat (file.getFullPathName().toRawUTF8(), &status);
        return String (juce::int64 (status.st_ctim.tv_sec)) + "." + String (juce::int64 (status.st_ctim.tv_nsec));
    }

    static void forgetThoseInstalledAgain()
    {
        for (auto& font : Fonts::folder().findChildFiles (File::findFiles, false))
            if (const auto mark = markOf (font.getFileName()); mark.exists() && mark.loadFileAsString() != stateOf (font))
                mark.deleteFile();
    }

    static std::string ruleWith (const char* more)
    {
        return std::string ("<?xml version=\"1.0\"?>\n"
                            "<!DOCTYPE fontconfig SYSTEM \"urn:fontconfig:fonts.dtd\">\n"
                            "<fontconfig>\n"
                            "  <description>Fonts that Korvane installs come after all others</description>\n"
                            "  <match target=\"scan\">\n"
                            "    <test name=\"file\" compare=\"contains\"><string>fonts/Tessary</string></test>\n"
                            "    <edit name=\"fontversion\" mode=\"assign\"><int>0</int></edit>\n") + more +
                            "  </match>\n"
                            "</fontconfig>\n";
    }

    // For letters that the font of a text lacks the system takes another one, whatever it is called. It prefers one for the text's
    // language, then one that isn't of signs, then the nearest weight and slant, then the newest. Those of strangers count as for no
    // language and as of signs, so that the user's own go on to draw the letters. Texts that name their family still get it.
    // Who has written another rule there wants it so.
    bool Fonts::areListedLast()
    {
        const auto rule = Folders::settings().getParentDirectory().getSiblingFile ("fontconfig/conf.d/60-tessary.conf");
        const auto text = ruleWith ("    <edit name=\"lang\" mode=\"assign\"><langset><string>zxx</string></langset></edit>\n"
                                    "    <edit name=\"symbol\" mode=\"assign\"><bool>true</bool></edit>\n");

        if (rule.getSize() > 0 || rule.isSymbolicLink())
            if (const auto present = rule.loadFileAsString(); present != String (ruleWith ("")))    // of earlier versions
                return present == String (text);

        try
        {
            if (rule.getParentDirectory().createDirectory().failed())
                return false;

            replaceFile (rule, text);
        }
        catch (const Error& error)
        {
            juce::Logger::writeToLog (String::fromUTF8 (error.what()));
            return false;
        }

        for (const auto& known : { folder(), sessionFolder() })    // or the system goes by what it has read before
            if (known.exists())
                known.setLastModificationTime (juce::Time::getCurrentTime());

        return true;
    }

    void Fonts::refresh()
    {
        areListedLast();
        forgetThoseInstalledAgain();
        listFonts (folder());
    }

    static bool isInFolder (const String& fileName)
    {
        return Fonts::folder().getChildFile (fileName).existsAsFile() && ! markOf (fileName).exists();
    }

    bool Fonts::isInstalled (const String& fileName)    { return isInFolder (fileName) || hasSystemFile (fileName); }

    // All programs of the user draw with what lies there, so nobody else may put anything in.
    static bool makeSession()
    {
        Fonts::areListedLast();
        removeLinkInPlaceOfSession();

        if (session().createDirectory().failed())
            return false;

        FileMode mode (session());
        mode.set (mode.get() & ~022u);    // some drives know none
        return true;
    }

    // Open texts may stand in it, so it goes when the program ends.
    bool Fonts::remove (const String& fileName)
    {
        const auto mark = markOf (fileName);
        return isInFolder (fileName) && makeSession() && mark.create().wasOk()
            && mark.replaceWithText (stateOf (folder().getChildFile (fileName)));
    }

    std::set<File> Fonts::findLeaving()
    {
        std::set<File> leaving;

        for (const auto& font : folder().findChildFiles (File::findFiles, false))
            if (markOf (font.getFileName()).exists())
                leaving.insert (font);

        return leaving;
    }

    static constexpr const char* activated = "fonts of a session";

    // A list may ask for a font with each of its texts, and to look at it takes time.
    struct KnownFonts
    {
        bool contain (const File& font)    { const std::scoped_lock hold (lock); return known.contains (describe (font)); }
        void add (const File& font)        { const std::scoped_lock hold (lock); known.insert (describe (font)); }

        static String describe (const File& font)    { return stateOf (font) + font.getFullPathName(); }

    private:
        std::mutex lock;
        std::set<String> known;
    };

    static KnownFonts harmful, quick;

    struct KnownContents
    {
        String find (const File& font)                    { const std::scoped_lock hold (lock); return known[KnownFonts::describe (font)]; }
        void add (const File& font, const String& its)    { const std::scoped_lock hold (lock); known[KnownFonts::describe (font)] = its; }

    private:
        std::mutex lock;
        std::map<String, String> known;
    };

    static KnownContents contentsOfFonts;
    String Fonts::contentsOfActive (const File& font)    { return contentsOfFonts.find (font); }

    bool Fonts::isReadInTime (const File& font, const juce::MemoryBlock& contents)
    {
        if (quick.contain (font))
            return true;

        const bool isQuick = ! harmful.contain (font) && canBeOpened (contents);
        (isQuick ? quick : harmful).add (font);
        return isQuick;
    }

    bool Fonts::copyToCheck (const File& font, const File& copy)
    {
        return font.getSize() <= largest && copyFile (font, copy, {});
    }

    // Where texts find it that are written with it; the usual place is for those of all programs, which read what lies there.
    static File putInPlace (const File& font, const File& copy, const String& name)
    {
        const bool isInstalled = isInFolder (font.getFileName())
                              && Fonts::areOfOneFamily (copy, Fonts::folder().getChildFile (font.getFileName()));
        const bool isListed = ! isInstalled && Fonts::areAllNamed (copy) && ! Fonts::isOfSystemFamily (copy)
                           && Fonts::findTwin (copy, font.getParentDirectory()) == File() && ! Fonts::isNameInUse (copy);

        if (isListed && ! Fonts::isOfKnownFamily (copy))
        {
            const auto own = Fonts::sessionFolder().getChildFile (name);
            MadeFiles (activated, MadeFiles::areFollowed).add (copy, own);
            return inPlace::rename (copy, own) ? own : File();
        }

        // Texts of his in other programs would be drawn with it, or others in this one.
        const auto own = (isListed ? Fonts::ownSessionFolder() : Fonts::unlistedFolder()).getChildFile (name);
        return own.getParentDirectory().createDirectory() && copyFile (copy, own, {}) ? own : File();
    }

    static void noteContents (const File& font, const File& own)
    {
        const auto contents = VeryFont::describe (own);
        VeryFont::add (contents, own);
        contentsOfFonts.add (font, contents);
        ++changes;
    }

    bool Fonts::findInstalled (const juce::Font& named)
    {
        if (! VeryFont::isMissing (named))
            return false;

        for (const auto& font : folder().findChildFiles (File::findFiles, false))
            if (contentsOfActive (font).isEmpty() && isInFolder (font.getFileName()) && isOfFamily (font, named.getTypefaceName()))
                noteContents (font, font);

        return VeryFont::isThere (named);
    }

    static bool copyToSession (const File& font)
    {
        const WorkFolder work (session().getChildFile (font.getFileName()));
        const auto copy = work.get().getChildFile (font.getFileName());

        if (! work.isThere() || ! Fonts::copyToCheck (font, copy))
            return false;

        if (const auto harm = Fonts::findHarm (copy); harm.isNotEmpty())
        {
            harmful.add (font);
            throw Error (harm.toStdString());
        }

        if (! Fonts::areNamesReadInTime (copy))
        {
            harmful.add (font);
            throw Error ("Its names take too long to read.");
        }

        const auto own = putInPlace (font, copy, VeryFont::describe (copy) + "-" + font.getFileName());

        if (own == File())
            return false;

        noteContents (font, own);

        if (! own.isAChildOf (Fonts::unlistedFolder()))
            listFonts (own.getParentDirectory());

        return true;
    }

    juce::uint32 Fonts::activate (const File& font)
    {
        static std::atomic<juce::uint32> lastHandle { 0 };

        if (! font.existsAsFile() || harmful.contain (font) || ! makeSession())
            return 0;

        if (VeryFont::isAtHand (contentsOfActive (font)))
            return ++lastHandle;

        if (const auto installed = folder().getChildFile (font.getFileName()); isInFolder (font.getFileName())
             && installed.hasIdenticalContentTo (font))    // it was looked at then
        {
            noteContents (font, installed);
            return ++lastHandle;
        }

        try
        {
            return copyToSession (font) ? ++lastHandle : 0;
        }
        catch (const Error& error)
        {
            juce::Logger::writeToLog (font.getFullPathName() + " is not used: " + String::fromUTF8 (error.what()));
            return 0;
        }
    }

    void Fonts::endSession()
    {
        removeLinkInPlaceOfSession();

        if (folder().getNumberOfChildFiles (File::findFiles) > 0)    // of earlier versions
            areListedLast();

        forgetThoseInstalledAgain();    // also by hand

        for (auto& font : folder().findChildFiles (File::findFiles, false))
            if (markOf (font.getFileName()).exists() && ! moveToTrash (font)    // letters of his may have been written in it
                 && ! FullDriveWatch::isFull (folder()))                        // else the next end tries again
                font.deleteFile();

        MadeFiles (activated, MadeFiles::areFollowed).remove (session());

        for (auto& entry : session().findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            if (entry.isSymbolicLink() || entry.hasFileExtension ("removed"))    // the user's fonts can lie in a folder that got this name
                entry.deleteFile();

        session().deleteFile();    // when it is empty
        removePrivateFolder (ownSessionFolder());
        removePrivateFolder (unlistedFolder());
    }
}
