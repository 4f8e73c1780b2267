#include <platform/desktop/Discs.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/Machines.h>
#include <platform/desktop/Programs.h>
#include <toolkit/NewFiles.h>
#include <toolkit/OutOfReach.h>
#include <atomic>
#include <climits>
#include <fcntl.h>
#include <filesystem>
#include <mntent.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/sysmacros.h>
#include <unistd.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    struct Mount
    {
        String device;
        File folder { "/" };
        String form {};
    };

    template <typename Use>
    static void forEachEntry (const char* list, const Use& use)
    {
        std::array<char, 4 * PATH_MAX> text;
        mntent entry {};

        if (auto* table = setmntent (list, "r"))
        {
            while (getmntent_r (table, &entry, text.data(), int (text.size())) != nullptr)
            {
                const auto path = String::fromUTF8 (entry.mnt_dir);
                const File folder (File::isAbsolutePath (path) ? path : String());    // swap has none
                use (entry, folder);
            }

            endmntent (table);
        }
    }

    static Mount mountOf (const File& file, const char* list = "/proc/self/mounts", int notedSince = 0)
    {
        Mount found;
        forEachEntry (list, [&] (auto& entry, auto& folder)
        {
            // Later entries lie over earlier ones.
            if (entry.mnt_freq >= notedSince && (file == folder || file.isAChildOf (folder))
                 && (folder == found.folder || folder.isAChildOf (found.folder)))
                found = { String::fromUTF8 (entry.mnt_fsname), folder, String::fromUTF8 (entry.mnt_type) };
        });

        return found;
    }

    File mountPoint (const File& file)    { return mountOf (file).folder; }

    File findMountIn (const File& folder)
    {
        File found;
        const auto real = behindLinks (folder);
        forEachEntry ("/proc/self/mounts", [&] (auto&, auto& mount) { found = mount.isAChildOf (real) ? mount : found; });
        return found;
    }

    File deviceOf (const File& file)
    {
        const auto device = mountOf (file).device;
        return File::isAbsolutePath (device) ? File (device) : File();
    }

    bool isReadOnly (const File& file)
    {
        struct statvfs drive {};
        return mayLookInto (file) && statvfs (file.getFullPathName().toRawUTF8(), &drive) == 0 && (drive.f_flag & ST_RDONLY) != 0;
    }

    // By the system's own way: links can lead through folders whose path is too long to be told, to one with a short path.
    static File placeOfExisting (const File& file)
    {
        const int handle = ::open (file.getFullPathName().toRawUTF8(), O_PATH | O_CLOEXEC);

        if (handle < 0)
            return {};

        const auto place = inPlace::asNamed (inPlace::behindHandle (handle));
        close (handle);
        return place;
    }

    File behindLinks (const File& file)
    {
        const auto find = [file]
        {
            std::error_code error;
            const auto place = std::filesystem::weakly_canonical (file.getFullPathName().toStdString(), error);

            if (! error)
                return inPlace::fileOf (place.native());

            const auto existing = placeOfExisting (file);
            return existing != File() ? existing : file;
        };
        return answerWithinReach<File> (file.getFullPathName().toRawUTF8(), find, file);
    }

    bool isMountPoint (const File& folder)
    {
        const auto place = behindLinks (folder);
        return mountPoint (place) == place;
    }

    // The drive itself isn't asked: its server may take a while.
    static bool isMounted (const File& drive, const File& place)
    {
        if (drive.isRoot())
            return true;

        const auto now = mountOf (place).folder;
        return now == drive || now.isAChildOf (drive);
    }

    // It may have thousands of files. File managers leave hidden ones wherever the user has looked.
    static bool isEmpty (const File& folder)
    {
        const juce::RangedDirectoryIterator first (folder, false, "*", File::findFilesAndDirectories | File::ignoreHiddenFiles);
        return first == juce::RangedDirectoryIterator();
    }

    // Those on which something was made. The system doesn't mount all of them by itself: not a server's folder that the user mounts, nor an
    // encrypted one. They stand in a list of the system's form, with the day in place of a number that nobody needs.
    namespace drivesInUse
    {
        static constexpr auto startOfName = "Drives-";

        static String list()    { return Folders::maker().getChildFile (startOfName + markOfMachine()).getFullPathName(); }

        // The machine may have had other names.
        static juce::Array<File> allLists()
        {
            auto all = Folders::maker().findChildFiles (File::findFiles, false, String (startOfName) + "*", File::FollowSymlinks::no);
            all.removeIf ([] (auto& file)
            {
                return file.hasFileExtension ("part") || ! isOfThisMachine (file.getFileName().substring (String (startOfName).length()));
            });
            return all;
        }

        static int today()    { return int (juce::Time::currentTimeMillis() / (24 * 60 * 60 * 1000)); }

        static File find (const File& place, int lastDays)
        {
            File nearest ("/");

            for (const auto& list : allLists())
                if (const auto drive = mountOf (place, list.getFullPathName().toRawUTF8(), today() - lastDays).folder; drive.isAChildOf (nearest))
                    nearest = drive;

            return nearest;
        }

        static dev_t numberOfDrive (const File& folder)
        {
            struct stat info {};
            return statWithinReach (folder.getFullPathName().toRawUTF8(), info) == 0 ? info.st_dev : 0;
        }

        static void noteThatOf (const File& folder)
        {
            constexpr int daysUntilNotedAgain = 30;
            const auto own = Folders::maker();

            if (numberOfDrive (folder) == numberOfDrive (own))    // as for nearly all files
                return;

            const auto place = behindLinks (folder), drive = mountOf (place).folder;

            if (drive.isRoot() || own.isAChildOf (drive) || find (place, daysUntilNotedAgain) == drive)
                return;

            if (auto* table = setmntent (list().toRawUTF8(), "a"))
            {
                char unknown[] = "none";
                auto path = drive.getFullPathName().toStdString();
                const mntent entry { unknown, path.data(), unknown, unknown, today(), 0 };
                addmntent (table, &entry);
                endmntent (table);
                FileMode (File (list())).set (0600);    // others may pass to the user's library, which lies beside it
            }
        }

        static void forget (const File& drive, const String& list)
        {
            char* others = nullptr;
            size_t size = 0;

            if (auto* table = open_memstream (&others, &size))
            {
                forEachEntry (list.toRawUTF8(), [&] (auto& entry, auto& folder)
                {
                    if (folder != drive)
                        addmntent (table, &entry);
                });

                endmntent (table);
                UnfinishedFile::write (File (list), others, size);    // on a full drive all stay
                free (others);
            }
        }

        static void forget (const File& drive)
        {
            static std::atomic_flag isForgetting;

            if (isForgetting.test_and_set())    // whoever writes the list asks here, too
                return;

            for (const auto& list : allLists())
                forget (drive, list.getFullPathName());

            isForgetting.clear();
        }
    }

    // "UUID=1234-ABCD", "LABEL=Films", "/dev/sdb1"
    static bool isConnected (const String& device)
    {
        const auto kind = device.upToFirstOccurrenceOf ("=", false, false).toLowerCase();
        return File::isAbsolutePath (device) ? device.startsWith ("/dev/") && File (device).exists()
                                             : linksToDrives().getSiblingFile ("by-" + kind)
                                                   .getChildFile (device.fromFirstOccurrenceOf ("=", false, false).unquoted()).exists();
    }

    File findUnmounted (const File& file, const File& listOfDrives)
    {
        constexpr int daysUntilForgotten = 3 * 365;    // some only look at their films there for many months
        const auto place = behindLinks (file), drive = drivesInUse::find (place, daysUntilForgotten);

        // A backup that ran without the drive leaves files in its place, too.
        if (const auto listed = mountOf (place, listOfDrives.getFullPathName().toRawUTF8()); ! isMounted (listed.folder, place)
             && (isEmpty (listed.folder) || listed.folder == drive || isConnected (listed.device)))
            return listed.folder;

        if (isMounted (drive, place))
            return {};

        if (isEmpty (drive))
            return drive;

        drivesInUse::forget (drive);    // it has become a folder like others, also when the user empties it
        return {};
    }

    bool isUnmounted (const File& file, const File& listOfDrives)    { return findUnmounted (file, listOfDrives) != File(); }

    bool isExpectedBySystem (const File& drive)    { return ! drive.isRoot() && mountOf (drive, "/etc/fstab").folder == drive; }

    void expectFilesIn (const File& folder)
    {
        if (folder != File())
            drivesInUse::noteThatOf (folder);
    }

    // Most files come in rows, and a drive that is written to isn't unmounted in their midst. The folder's number is kept, as the program's
    // last files are written when the objects of a thread are gone.
    static bool mayMake (const char* path)
    {
        constexpr juce::uint32 holdsForMs = 100;
        thread_local std::array<char, PATH_MAX> known {};
        thread_local bool wasStrangers = false;
        thread_local juce::uint32 whenAsked = 0;
        const auto folder = File (String::fromUTF8 (path)).getParentDirectory();
        const auto now = juce::Time::getMillisecondCounter();

        if (! foldersFromElsewhere::mayChangeIn (folder))
            return false;

        if (now - whenAsked < holdsForMs && wasStrangers == StrangersFiles::areAny() && folder.getFullPathName() == known.data())
            return true;

        if (StrangersFiles::areAny() && leadsAmongSettings (folder))
        {
            errno = EACCES;
            return false;
        }

        if (isUnmounted (folder))
        {
            errno = ENODEV;
            return false;
        }

        drivesInUse::noteThatOf (folder);
        wasStrangers = StrangersFiles::areAny();
        folder.getFullPathName().copyToUTF8 (known.data(), known.size());    // one that is cut off is asked for again
        whenAsked = now;
        return true;
    }

    static const bool isKnownToToolkit = (makingQuestion = mayMake, true);

    String volumeName (const File& file)
    {
        for (auto& root : Folders::volumeRoots())    // a copy of a disc in a plain folder counts as the disc
            if (file.isAChildOf (root))
                return file.getRelativePathFrom (root).upToFirstOccurrenceOf ("/", false, false);

        const auto folder = mountOf (behindLinks (file)).folder;
        return folder.isRoot() ? "/" : folder.getFileName();
    }

    bool isDisc (const File& root)
    {
        const auto mount = mountOf (root);
        const bool isImage = mount.form == "iso9660" || (mount.form == "udf" && mount.device.startsWith ("/dev/loop"));
        return mount.folder == root && (mount.device.startsWith ("/dev/sr") || isImage);
    }

    File& notesOfDevices()
    {
        static File folder ("/run/udev/data");
        return folder;
    }

    static juce::StringArray readNotesOfDevice (const File& root)
    {
        struct stat info {};
        juce::StringArray notes;

        if (statWithinReach (root.getFullPathName().toRawUTF8(), info) == 0)
            notesOfDevices().getChildFile ("b" + String (major (info.st_dev)) + ":" + String (minor (info.st_dev))).readLines (notes);

        return notes;
    }

    String labelOf (const File& root)
    {
        const String start ("E:ID_FS_LABEL_ENC=");
        std::string label;

        if (isMountPoint (root))
            for (const auto& note : readNotesOfDevice (root))
                if (note.startsWith (start))
                    label = note.substring (start.length()).toStdString();

        for (auto at = label.find ("\\x"); at != label.npos && at + 4 <= label.size(); at = label.find ("\\x", at + 1))    // a blank is "\x20"
            label.replace (at, 4, 1, (char) String (label.substr (at + 2, 2)).getHexValue32());

        return String::fromUTF8 (label.c_str());
    }

    bool isBurned (const File& root)
    {
        const auto notes = isDisc (root) ? readNotesOfDevice (root) : juce::StringArray();
        return std::ranges::any_of (notes, [] (const String& note)    // a pressed one is a "DVD", others are "DVD_R", "DVD_PLUS_RW"...
        {
            const auto kind = note.fromFirstOccurrenceOf ("E:ID_CDROM_MEDIA_", false, false);
            return kind.startsWith ("CD_") || kind.startsWith ("DVD_") || kind.startsWith ("BD_");
        });
    }

    void ejectDisc (const File& root)
    {
        if (const auto mount = mountOf (root); mount.folder == root && mount.device.startsWith ("/dev/sr"))
            Programs::run (File ("/usr/bin/eject"), { root.getFullPathName() }, {}, 10);
    }
}
