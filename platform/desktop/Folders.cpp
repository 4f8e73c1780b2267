#include <platform/desktop/Folders.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/Leftovers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FontInstall.h>
#include <platform/desktop/FoldersToTakeOver.h>
#include <platform/desktop/Programs.h>
#include <toolkit/OutOfReach.h>
#include <csignal>
#include <pwd.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    static String variable (const char* name)
    {
        const char* value = std::getenv (name);
        return value == nullptr ? String() : String::fromUTF8 (value);
    }

    static File testRoot()
    {
        const auto root = variable ("KORVANE_ROOT");
        return root.isEmpty() ? File() : File (root);
    }

    // Other programs work there, too. When the first start in a new home is one with sudo, they are still its owner's.
    static void leaveToOwnerOfHome (const File& newFolder)
    {
        if (struct stat above {}; geteuid() == 0 && stat (newFolder.getParentDirectory().getFullPathName().toRawUTF8(), &above) == 0)
            std::ignore = lchown (newFolder.getFullPathName().toRawUTF8(), above.st_uid, above.st_gid);
    }

    // A new one is for the user alone: it tells what he has bought, and holds his pictures. One that is there stays as he has it.
    static File madePrivate (const File& folder, bool isForAllPrograms = false)
    {
        if (! folder.isRoot() && ! folder.isDirectory())
        {
            madePrivate (folder.getParentDirectory(), isForAllPrograms);

            if (mkdir (folder.getFullPathName().toRawUTF8(), 0700) == 0 && isForAllPrograms)
                leaveToOwnerOfHome (folder);
        }

        return folder;
    }

    // The user's folders follow the desktop's variables, which the toolkit's own special locations ignore in part.
    static File userFolder (const char* name, const char* belowHome)
    {
        const auto value = variable (name);
        return madePrivate (File::isAbsolutePath (value) ? File (value) : File (variable ("HOME")).getChildFile (belowHome), true);
    }

    static File executable()
    {
        return File::getSpecialLocation (File::currentExecutableFile);
    }

    static bool makePrivate (const File& folder)
    {
        return folder.createDirectory().wasOk() && chmod (folder.getFullPathName().toRawUTF8(), 0700) == 0;
    }

    static bool isOpenToWriters (const File& folder)    { return (FileMode (folder).get() & 022) != 0; }

    static void takeRights (const File& file, mode_t rights)
    {
        if (FileMode mode (file); ! mode.isLink())
            mode.set (mode.get() & ~rights);
    }

    static mode_t currentMask()
    {
        const auto mask = umask (0);
        umask (mask);
        return mask;
    }

    // A folder can have a list of the rights that new files below it get, whatever the mask is. Some drives know none.
    namespace listForNewFiles
    {
        constexpr const char* name = "system.posix_acl_default";
        using List = std::array<juce::uint32, 7>;

        // As the system takes it: who, with what rights, and nobody by name. Only the owner may write.
        static List withoutWriters (mode_t mask)
        {
            constexpr juce::uint32 version = 2, owner = 1, group = 4, others = 32, nobody = ~0u, all = 7, reading = 5;
            const auto rightsOf = [] (juce::uint32 whom, juce::uint32 rights) { return whom | rights << 16; };
            return { version, rightsOf (owner, all), nobody, rightsOf (group, reading & ~(mask >> 3)), nobody,
                     rightsOf (others, reading & ~mask), nobody };
        }

        static bool has (const File& folder, const List& wanted)
        {
            List found {};
            return getxattr (folder.getFullPathName().toRawUTF8(), name, found.data(), sizeof (found)) == sizeof (found) && found == wanted;
        }

        static bool set (const File& folder, const List& list)
        {
            return setxattr (folder.getFullPathName().toRawUTF8(), name, list.data(), sizeof (list), 0) == 0;
        }
    }

    // What others have laid there stays theirs to change, and would tell the program what to run. It is kept under another name, but for
    // links, which hold nothing.
    static bool setAsideIfOfOthers (const File& file)
    {
        const FileMode mode (file);

        if (! mode.isThere() || mode.isOfUser())
            return false;

        return mode.isLink() ? inPlace::remove (file) : inPlace::rename (file, file.getNonexistentSibling());
    }

    static void keepWritersOutBelow (const File& folder, const File& library, const listForNewFiles::List& list)
    {
        for (const auto& file : folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
        {
            // Root in a container may work in a folder of somebody else's, which then holds what that one has made.
            const auto isOfOthers = [&] { return ! FileMode (file).isOfOwnerOf (folder) && setAsideIfOfOthers (file); };

            if (file == library || isOfOthers() || file.isSymbolicLink())
                continue;

            takeRights (file, 022);

            if (file.isDirectory())
            {
                listForNewFiles::set (file, list);
                keepWritersOutBelow (file, library, list);
            }
        }
    }

    // What lies there tells the program what to run and what to remove. Where the members of a group share their files, each of them could
    // write it: earlier versions let them. The library among it is the user's to share, so others may still pass.
    static void keepWritersOut (const File& ownFolder, const File& library = {})
    {
        const auto folder = behindLinks (ownFolder);
        const auto mask = currentMask();
        const auto list = listForNewFiles::withoutWriters (mask);
        const bool wasOpen = isOpenToWriters (folder);
        takeRights (folder, 022);

        if ((FileMode (folder).get() & 077) == 0 || (! wasOpen && listForNewFiles::has (folder, list)))
            return;

        const bool isListed = listForNewFiles::set (folder, list);

        if (! isListed)
            takeRights (folder, ((mask & 020) == 0 ? 070u : 0u) | ((mask & 002) == 0 ? 007u : 0u));

        if ((wasOpen || isListed) && ! isOpenToWriters (folder))    // some drives know no modes
            keepWritersOutBelow (folder, behindLinks (library), list);
    }

    // Whoever can write into a folder above can put one of his own in its place, or a link to any other. The user's own link leads where he
    // wants, and a folder that he shares stays as he has it.
    static void keepWritersOutAbove (const File& ownFolder)
    {
        const File home (variable ("HOME"));

        for (auto above = ownFolder.getParentDirectory(); ! home.isRoot() && above.isAChildOf (home); above = above.getParentDirectory())
        {
            takeRights (above, 022);

            if (above.isSymbolicLink())
                setAsideIfOfOthers (above);
        }

        const bool isLink = ownFolder.isSymbolicLink();
        const auto aside = ownFolder.getNonexistentSibling();

        if (isLink || (geteuid() != 0 && ownFolder.hasWriteAccess() && ! isOfOtherComputer (ownFolder)))    // root can write everywhere
            if (setAsideIfOfOthers (ownFolder) && ! isLink)
                foldersSetAside().add (aside);
    }

    // The user's own link can lead into a public folder that was emptied since, and where somebody else was quicker. He would tell the
    // program what to run.
    static void leaveFolderOfOthers (const File& ownFolder)
    {
        const auto place = behindLinks (ownFolder);
        const FileMode there (place);

        if (geteuid() == 0 || ! ownFolder.isSymbolicLink() || ! there.isThere() || there.isOfUser() || isOfOtherComputer (place))
            return;

        if (const auto aside = ownFolder.getNonexistentSibling(); inPlace::rename (ownFolder, aside))
            foldersSetAside().add (aside);
    }

    // Who keeps these folders on a larger drive gives the program an empty one there, or its own. But a link can have come with an archive
    // that was unpacked in the home, and lead to what he and his colleagues work on: all that would be closed to them.
    static void leaveFilesOfUser (const File& ownFolder, std::initializer_list<const char*> filesOfProgram)
    {
        if (! ownFolder.isSymbolicLink())
            return;

        const auto place = behindLinks (ownFolder);
        const auto isThere = [&] (const char* name) { return FileMode (place.getChildFile (name)).isThere(); };
        const juce::RangedDirectoryIterator files (place, true, "*", File::findFiles | File::ignoreHiddenFiles, File::FollowSymlinks::no);

        if (files == juce::RangedDirectoryIterator() || std::ranges::any_of (filesOfProgram, isThere))
            return;

        if (const auto aside = ownFolder.getNonexistentSibling(); inPlace::rename (ownFolder, aside))
            linksSetAside().add (aside);
    }

    // Nothing is made there before.
    static void leaveFilesOfUser()
    {
        const auto settings = userFolder ("XDG_CONFIG_HOME", ".config").getChildFile ("Tessary");
        leaveFilesOfUser (settings, { "Korvane3/Preference.xml", "Korvane3/DefaultPaths.settings", "Korvane3/TzDPreference.xml" });
        leaveFilesOfUser (settings.getChildFile ("Korvane3"), { "Preference.xml", "DefaultPaths.settings", "TzDPreference.xml" });
        leaveFilesOfUser (Folders::support().getChildFile ("Tessary"), { "Shared/Korvane.db", ".Korvane 3.0.lock" });
    }

    // For folders that the program can do without. The user's link can lead into /tmp, where somebody else was quicker after a restart.
    static bool isOutOfOthersReach (const File& ownFolder)
    {
        const auto folder = behindLinks (ownFolder);
        const auto isSafe = [&] (const File& above)
        {
            const FileMode mode (above);
            return mode.isOfOwnerOf (folder) && ((mode.get() & 022) == 0 || (mode.get() & S_ISVTX) != 0);
        };

        auto above = folder;

        while (isSafe (above) && ! above.isRoot())
            above = above.getParentDirectory();

        return isSafe (above) && FileMode (folder).isOfUser();
    }

    // Programs that were killed leave previews and copies there. A copy can have the time of its original, but not as that of its creation.
    static void removeOldFiles (const File& temporary)
    {
        for (const auto& file : temporary.findChildFiles (File::findFiles, false, "*", File::FollowSymlinks::no))
            if (juce::Time::getCurrentTime() - file.getCreationTime() > juce::RelativeTime::weeks (1))
                file.deleteFile();
    }

    // The notes lead to films of the user's, and who makes room empties his cache without a thought. Some lose it whenever they log out.
    static void sweepLeftovers (const File& cache)
    {
        if (const auto ofEarlierVersions = cache.getChildFile ("Unfinished"); ofEarlierVersions.isDirectory())
        {
            Leftovers::sweep (ofEarlierVersions);
            ofEarlierVersions.deleteFile();    // when it is empty
        }

        Leftovers::sweep (madePrivate (Folders::notesOfUnfinished()), cache);
    }

    // After "su" they can still lead to the home of the one who sat there before.
    static void forgetFoldersOfOthers()
    {
        for (auto* name : { "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME" })
            if (const auto path = variable (name); File::isAbsolutePath (path))
                if (const FileMode folder { File (path) }; folder.isThere() && ! folder.isOfUser())
                    unsetenv (name);
    }

    // "sudo -E" leaves root in the home of a user, whose links would lead him, with all his rights, to any place of the machine, and to whom
    // what he writes there would be closed. So he works in his own, as with a plain "sudo".
    static void useOwnHomeAfterSudo()
    {
        const File home (variable ("HOME"));
        const auto* root = geteuid() == 0 && variable ("SUDO_UID").getIntValue() != 0 ? getpwuid (0) : nullptr;

        if (struct stat info {}; root == nullptr || stat (home.getFullPathName().toRawUTF8(), &info) != 0 || info.st_uid == 0)
            return;

        setenv ("XAUTHORITY", home.getChildFile (".Xauthority").getFullPathName().toRawUTF8(), 0);    // without which there is no display
        setenv ("HOME", root->pw_dir, 1);
    }

    void Folders::initialise()
    {
        std::signal (SIGXFSZ, SIG_IGN);    // an account may have a limit for files: then a write fails, as on a full drive

        if (const auto root = testRoot(); root != File())
        {
            const auto home = root.getChildFile ("home");
            setenv ("HOME", home.getFullPathName().toRawUTF8(), 1);

            for (auto* name : { "XDG_CONFIG_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME" })
                unsetenv (name);

            home.createDirectory();
        }
        else if (variable ("HOME").isEmpty())
        {
            if (auto* user = getpwuid (getuid()))
                setenv ("HOME", user->pw_dir, 1);
        }

        if (testRoot() == File())
            useOwnHomeAfterSudo();

        forgetFoldersOfOthers();
        leaveFilesOfUser();

        for (const auto& own : { settings().getParentDirectory(), maker() })
            leaveFolderOfOthers (own);

        for (const auto& own : { settings().getParentDirectory(), settings(), maker() })
            if ((FileMode (own).get() & S_IWUSR) == 0)    // a home that was copied from a disc
                makeWritable (own, true);

        for (const auto& own : { maker(), settings().getParentDirectory(), Fonts::folder(), Fonts::sessionFolder() })
            keepWritersOutAbove (own);

        for (const auto& ofFonts : { Fonts::folder(), Fonts::sessionFolder() })
            takeRights (ofFonts, 022);

        keepWritersOut (maker(), libraries());
        madePrivate (maker().getChildFile ("Shared"));    // by all programs. He may let others pass to the library beside it

        keepWritersOut (settings().getParentDirectory());

        // So do notes about his drives, what he has installed, and where his purchases can be fetched. Downloads lie beside those.
        for (const auto& own : { maker(), settings() })
            if ((FileMode (behindLinks (own)).get() & 077) != 0)
                for (const auto& note : own.findChildFiles (File::findFiles, false, "*", File::FollowSymlinks::no))
                    takeRights (note, 077);

        const auto name = executable().getFileName();
        auto temporary = cache().getChildFile (name);

        // After a program was run with sudo the cache can be root's. In the system's folder others could see the files, and take their
        // names. And an archive that was unpacked in the home can have a link to the user's documents there: what is old would be removed.
        if (! isOutOfOthersReach (cache().getParentDirectory()) || FileMode (cache()).isLink() || FileMode (temporary).isLink()
             || ! makePrivate (cache()) || ! makePrivate (temporary))
        {
            temporary = maker().getChildFile ("Temporary").getChildFile (name);

            for (const auto& folder : { temporary.getParentDirectory(), temporary })
                if (FileMode (folder).isLink())
                    inPlace::remove (folder);
        }

        if (makePrivate (temporary))
        {
            setenv ("TMPDIR", temporary.getFullPathName().toRawUTF8(), 1);
            removeOldFiles (temporary);
        }

        asksForReach = true;    // this is to be the message thread, and no window appears before
        sweepLeftovers (temporary.getParentDirectory());
    }

    File Folders::installation()
    {
        if (const auto program = testRoot().getChildFile ("Program"); testRoot() != File() && program.isDirectory())
            return program;

        // <installation>/<bundle>/Contents/MacOS/<program>; a test program lies in no bundle and takes the build's.
        const auto contents = executable().getParentDirectory().getParentDirectory();

        if (contents.getFileName() == "Contents")
            return contents.getParentDirectory().getParentDirectory();

        return contents.getChildFile ("Program");
    }

    File Folders::resources (Program program)
    {
        return installation().getChildFile (Programs::bundle (program)).getChildFile ("Contents/Resources");
    }

    File Folders::resources()
    {
        const auto contents = executable().getParentDirectory().getParentDirectory();
        return contents.getFileName() == "Contents" ? contents.getChildFile ("Resources") : resources (Program::korvane);
    }

    static File created (File folder)
    {
        if (! folder.isDirectory() && folder.createDirectory())
            leaveToOwnerOfHome (folder);

        return folder;
    }

    File Folders::settings()    { return madePrivate (userFolder ("XDG_CONFIG_HOME", ".config").getChildFile ("Tessary/Korvane3")); }
    File Folders::support()     { return userFolder ("XDG_DATA_HOME", ".local/share"); }
    File Folders::maker()       { return madePrivate (support().getChildFile ("Tessary")); }
    File Folders::libraries()   { return maker().getChildFile ("Korvane3"); }
    File Folders::updates()     { return maker().getChildFile ("DOWNLOADS"); }
    File Folders::cache()       { return userFolder ("XDG_CACHE_HOME", ".cache").getChildFile ("Tessary"); }
    File Folders::notesOfUnfinished()    { return maker().getChildFile ("Unfinished"); }

    namespace
    {
        struct Documents
        {
            File there, wanted;    // the second as the desktop's settings name them, there or not
            bool isDriveAway = false;
        };
    }

    static File settingsOfDesktop (const File& home)    { return home.getChildFile (".config/user-dirs.dirs"); }

    static File folderOfDesktop (const File& home, const char* name)
    {
        for (const auto& line : juce::StringArray::fromLines (settingsOfDesktop (home).loadFileAsString()))
            if (line.trimStart().startsWith (name))
                return File (line.fromFirstOccurrenceOf ("=", false, false).trim().unquoted().replace ("$HOME", home.getFullPathName()));

        return {};
    }

    // Where he has only deleted them at home there is no drive to wait for. Elsewhere the empty place of a drive can hold something else.
    static bool isDriveOfDocumentsAway (const File& documents, const File& home)
    {
        return ! documents.exists()
            && (! documents.isAChildOf (home) || isUnmounted (documents)
                 || documents.getParentDirectory().getNumberOfChildFiles (File::findFilesAndDirectories) == 0);
    }

    // Every output's settings begin with them, and a batch list has thousands: the desktop's settings aren't read for each.
    static Documents findDocuments()
    {
        static std::mutex lock;
        static Documents known;
        static File ofHome;
        static juce::Time asSet;
        static juce::uint32 whenRead = 0;

        const std::lock_guard hold (lock);
        const auto now = juce::Time::getMillisecondCounter();
        const auto home = File::getSpecialLocation (File::userHomeDirectory);
        const auto set = settingsOfDesktop (home).getLastModificationTime();

        if (known.there == File() || home != ofHome || set != asSet || now - whenRead > 1000)
        {
            const auto there = created (File::getSpecialLocation (File::userDocumentsDirectory)), wanted = folderOfDesktop (home, "XDG_DOCUMENTS_DIR");
            known = { there, wanted == File() ? there : wanted, wanted != File() && isDriveOfDocumentsAway (wanted, home) };
            ofHome = home;
            asSet = set;
            whenRead = now;
        }

        return known;
    }

    static File folderOfDesktop (const File& home, const char* name, const char* usualName)
    {
        const auto set = folderOfDesktop (home, name);
        return set != File() ? set : home.getChildFile (usualName);
    }

    File Folders::downloads()
    {
        return folderOfDesktop (File::getSpecialLocation (File::userHomeDirectory), "XDG_DOWNLOAD_DIR", "Downloads");
    }

    std::vector<File> Folders::ofDesktop()
    {
        const auto home = File::getSpecialLocation (File::userHomeDirectory);
        std::vector<File> folders;

        for (const auto& [name, usualName] : { std::pair ("XDG_DESKTOP_DIR", "Desktop"), { "XDG_DOWNLOAD_DIR", "Downloads" },
                                               { "XDG_TEMPLATES_DIR", "Templates" }, { "XDG_PUBLICSHARE_DIR", "Public" },
                                               { "XDG_DOCUMENTS_DIR", "Documents" }, { "XDG_MUSIC_DIR", "Music" },
                                               { "XDG_PICTURES_DIR", "Pictures" }, { "XDG_VIDEOS_DIR", "Videos" } })
            folders.push_back (folderOfDesktop (home, name, usualName));

        return folders;
    }

    bool Folders::isOfDesktop (const File& folder)
    {
        return std::ranges::any_of (ofDesktop(), [place = behindLinks (folder)] (auto& own) { return place == behindLinks (own); });
    }

    File Folders::documents()           { return findDocuments().there; }
    File Folders::documentsAsSet()      { return findDocuments().wanted; }
    bool Folders::areDocumentsAway()    { return findDocuments().isDriveAway; }

    // A film would be in the folder that he has given up for them.
    File Folders::results()
    {
        const auto documents = findDocuments();
        return documents.isDriveAway ? documents.wanted : documents.there;
    }

    juce::Array<File> Folders::volumeRoots()
    {
        if (const auto root = testRoot(); root != File())
            return { root.getChildFile ("Volumes") };

        const auto* account = getpwuid (getuid());
        const auto user = account == nullptr ? variable ("USER") : String::fromUTF8 (account->pw_name);
        return { File ("/Volumes"), File ("/run/media").getChildFile (user), File ("/media").getChildFile (user),
                 resources (Program::korvane).getSiblingFile ("Volumes") };
    }
}
