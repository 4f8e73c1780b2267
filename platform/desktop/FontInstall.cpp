#include <platform/desktop/FontInstall.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Trash.h>
#include <sys/stat.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    File Fonts::folder()           { return Folders::support().getChildFile ("fonts/Tessary"); }
    File Fonts::sessionFolder()    { return Folders::support().getChildFile ("fonts/Tessary-session"); }

    File Fonts::ownSessionFolder()    { return Folders::maker().getChildFile ("FontsInUse"); }

    // It holds copies of activated fonts, and a mark for each font that is to be removed.
    static File session()                            { return Fonts::sessionFolder(); }
    static File markOf (const String& fileName)      { return session().getChildFile (fileName + ".removed"); }

    static std::atomic<int> changes { 0 };
    int Fonts::getNumberOfChanges()    { return changes; }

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

    void Fonts::refresh()
    {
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

    static constexpr const char* activated = "fonts of a session";

    // A list may ask for a font with each of its texts, and to look at it takes time.
    struct KnownFonts
    {
        bool contain (const File& font)    { const std::scoped_lock hold (lock); return known.contains (describe (font)); }
        void add (const File& font)        { const std::scoped_lock hold (lock); known.insert (describe (font)); }

    private:
        static String describe (const File& font)    { return stateOf (font) + font.getFullPathName(); }

        std::mutex lock;
        std::set<String> known;
    };

    static KnownFonts needless, harmful, quick;    // programs have the letters of the first ones already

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

    // All programs of the user read what lies here.
    static bool copyToSession (const File& font, const File& own)
    {
        const WorkFolder work (own);
        const auto copy = work.get().getChildFile (font.getFileName());

        if (! work.isThere() || ! Fonts::copyToCheck (font, copy))
            return false;

        if (const auto harm = Fonts::findHarm (copy); harm.isNotEmpty())
        {
            harmful.add (font);
            throw Error (harm.toStdString());
        }

        const bool isNeedless = Fonts::isOfSystemFamily (copy) || Fonts::findTwin (copy) != File();
        const bool isForOthers = ! isNeedless && ! Fonts::isOfKnownFamily (copy);

        if (! Fonts::areNamesReadInTime (copy))
        {
            harmful.add (font);
            throw Error ("Its names take too long to read.");
        }

        if (isNeedless)
        {
            needless.add (font);
            return true;
        }

        if (! isForOthers)    // texts of his in other programs would be drawn with it
        {
            const auto folder = Fonts::ownSessionFolder();
            return folder.createDirectory() && copyFile (copy, folder.getChildFile (own.getFileName()), {});
        }

        MadeFiles (activated).add (copy, own);
        return inPlace::rename (copy, own);
    }

    juce::uint32 Fonts::activate (const File& font)
    {
        static std::atomic<juce::uint32> lastHandle { 0 };

        if (! font.existsAsFile() || harmful.contain (font) || ! makeSession())
            return 0;

        const auto own = session().getChildFile (String::toHexString (font.getFullPathName().hashCode64()) + "-" + font.getFileName());

        const auto unseen = ownSessionFolder().getChildFile (own.getFileName());

        if (FileMode (own).isFile() || FileMode (unseen).isFile() || needless.contain (font))
            return ++lastHandle;

        try
        {
            if (! copyToSession (font, own))
                return 0;
        }
        catch (const Error& error)
        {
            juce::Logger::writeToLog (font.getFullPathName() + " is not used: " + String::fromUTF8 (error.what()));
            return 0;
        }

        for (const auto& copy : { own, unseen })
            if (copy.exists())
                listFonts (copy.getParentDirectory());

        return ++lastHandle;
    }

    void Fonts::endSession()
    {
        forgetThoseInstalledAgain();    // also by hand

        for (auto& font : folder().findChildFiles (File::findFiles, false))
            if (markOf (font.getFileName()).exists() && ! moveToTrash (font))    // letters of his may have been written in it
                font.deleteFile();

        MadeFiles (activated).remove();

        for (auto& entry : session().findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            if (entry.isSymbolicLink() || entry.hasFileExtension ("removed"))    // the user's fonts can lie in a folder that got this name
                entry.deleteFile();

        session().deleteFile();    // when it is empty
        removePrivateFolder (ownSessionFolder());
    }
}
