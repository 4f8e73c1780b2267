#include <platform/desktop/DriveNumbers.h>
#include <platform/FileMode.h>
#include <platform/UnfinishedFile.h>
#include <platform/ZeroEnded.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Machines.h>
#include <platform/desktop/ServerDrives.h>
#include <filesystem>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/vfs.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    File& linksToDrives()
    {
        static File folder ("/dev/disk/by-uuid");
        return folder;
    }

    static bool isMountedByName (const File& file)
    {
        const auto roots = Folders::volumeRoots();
        return std::any_of (roots.begin(), roots.end(), [&] (auto& root) { return file.isAChildOf (root); });
    }

    // A folder of the user's home may be a link to such a drive.
    static File placeOf (const File& file)    { return isMountedByName (file) ? file : behindLinks (file); }

    bool isOnStick (const File& file)         { return isMountedByName (placeOf (file)); }

    // Such as /mnt/data. One disk can be mounted in several parts, with the home in one of them, and what begins within the home is his own.
    static bool isOnFurtherDisk (const File& place)
    {
        const auto home = behindLinks (File::getSpecialLocation (File::userHomeDirectory)), mount = mountPoint (place);
        const auto device = deviceOf (place);
        return ! mount.isRoot() && home != mount && ! home.isAChildOf (mount) && ! mount.isAChildOf (home)
            && (device == File() || (device != deviceOf (home) && device != deviceOf (File ("/"))));
    }

    bool mayBeShared (const File& file)
    {
        return isOnStick (file) || ! findFolderOnServer (file.getFullPathName().toStdString()).empty() || isOnFurtherDisk (placeOf (file));
    }

    // Empty: nobody knows it, as with a server's. Another drive needn't have the folder.
    static String numberOfDrive (File folder)
    {
        if (! mayLookInto (folder))
            return {};

        while (! folder.exists() && isMountedByName (folder.getParentDirectory()))
            folder = folder.getParentDirectory();

        struct stat held {}, device {}, drive {};
        std::error_code error;
        stat (deviceOf (folder).getFullPathName().toRawUTF8(), &device);    // some forms of drives give their files numbers of their own

        if (stat (folder.getFullPathName().toRawUTF8(), &held) == 0)
            for (const auto& link : std::filesystem::directory_iterator (linksToDrives().getFullPathName().toStdString(), error))
                if (stat (link.path().c_str(), &drive) == 0 && S_ISBLK (drive.st_mode)
                     && (drive.st_rdev == held.st_dev || drive.st_rdev == device.st_rdev))
                    return String::fromUTF8 (link.path().filename().c_str());

        return {};
    }

    String numberOfStick (const File& file)
    {
        const auto place = placeOf (file);
        return isMountedByName (place) ? numberOfDrive (place) : String();
    }

    static String pathOnStick (const File& file)
    {
        for (const auto& root : Folders::volumeRoots())
            if (file.isAChildOf (root))
                return file.getRelativePathFrom (root).fromFirstOccurrenceOf ("/", false, false);

        return {};
    }

    bool isSamePlace (const File& noted, const String& number, const File& now)
    {
        const auto former = behindLinks (noted), place = behindLinks (now);
        const auto path = pathOnStick (place);
        return former == place || (path.isNotEmpty() && path == pathOnStick (former) && isOnDrive (place, number));
    }

    String numberOfMount (const File& file)
    {
        struct statfs drive {};
        const bool isKnown = mayLookInto (file) && statfs (file.getFullPathName().toRawUTF8(), &drive) == 0;
        return isKnown ? String::toHexString (&drive.f_fsid, sizeof (drive.f_fsid), 0) : String();
    }

    String numbersOfMounts (const std::vector<File>& places)
    {
        String numbers;

        for (auto place : places)
        {
            while (! place.exists() && place != place.getParentDirectory())
                place = place.getParentDirectory();

            numbers << numberOfMount (place) << " ";
        }

        return numbers;
    }

    // Such as one at /mnt/data, or in a folder of the home. Whatever is mounted there next has that place.
    static String numberOfFurtherDisk (File folder)
    {
        if (folder == File() || ! mayLookInto (folder))
            return {};

        while (! folder.exists() && ! folder.isRoot())    // another disk needn't have it
            folder = folder.getParentDirectory();

        const auto numberNow = [] (const File& place)
        {
            struct stat info {};
            return stat (place.getFullPathName().toRawUTF8(), &info) == 0 ? info.st_dev : 0;
        };

        const std::array own { File::getSpecialLocation (File::userHomeDirectory), File ("/") };

        if (std::ranges::any_of (own, [&, now = numberNow (folder)] (auto& place) { return numberNow (place) == now; }))    // as mostly
            return {};

        // Some disks give each part of theirs a number of its own.
        if (const auto device = deviceOf (behindLinks (folder)); device != File()
             && std::ranges::any_of (own, [&] (auto& place) { return deviceOf (behindLinks (place)) == device; }))
            return {};

        // Disks of this form have their lasting number in that of the mount, also where the system has no links to them.
        struct statfs drive {};
        const bool isInMount = statfs (folder.getFullPathName().toRawUTF8(), &drive) == 0 && drive.f_type == EXT4_SUPER_MAGIC;
        return isInMount ? numberOfMount (folder) : numberOfDrive (folder);
    }

    String numberOfLibrarysDrive (const File& file)
    {
        const auto place = placeOf (file);
        return isMountedByName (place) ? numberOfDrive (place) : numberOfFurtherDisk (place);
    }

    namespace
    {
        struct KnownFolder
        {
            bool isOfThisMachine() const    { return desktop::isOfThisMachine (machine); }

            String machine, path, number;
        };

        constexpr auto ofOwnFiles = "FoldersOnDrives", ofResults = "ResultsOnDrives";

        struct KnownFolders
        {
            explicit KnownFolders (const char* name) : list (Folders::maker().getChildFile (name))
            {
                const auto texts = readZeroEnded (list);

                for (int i = 0; i + 2 < texts.size(); i += 3)
                    all.push_back ({ texts[i], texts[i + 1], texts[i + 2] });
            }

            // The nearest one: a folder of another drive may have been in use above it.
            const KnownFolder* findAround (const File& file) const
            {
                const KnownFolder* nearest = nullptr;

                for (const auto& known : all)
                    if (const File folder (known.path); known.isOfThisMachine() && (file == folder || file.isAChildOf (folder))
                         && (nearest == nullptr || known.path.length() > nearest->path.length()))
                        nearest = &known;

                return nearest;
            }

            void store() const
            {
                juce::StringArray texts;

                for (const auto& known : all)
                    texts.addArray ({ known.machine, known.path, known.number });

                if (const auto text = joinZeroEnded (texts); ! UnfinishedFile::write (list, text.data(), text.size()))
                    juce::Logger::writeToLog (list.getFullPathName() + " can't be written: " + String (strerror (errno)));

                FileMode (list).set (0600);    // others may pass to the user's library, which lies beside it
            }

            const File list;
            std::vector<KnownFolder> all;
        };
    }

    static std::mutex oneAtATime;

    String numberNotedFor (const File& folder)
    {
        const KnownFolders folders (ofOwnFiles);
        const auto* known = folders.findAround (placeOf (folder));
        return known != nullptr ? known->number : String();
    }

    static void note (const File& chosen, Drive drive, const char* list)
    {
        const auto folder = placeOf (chosen);
        const auto number = drive == Drive::noLonger ? String()
                          : list == ofOwnFiles       ? numberOfLibrarysDrive (folder) : numberOfStick (folder);

        if (drive != Drive::noLonger)
            expectFilesIn (folder);

        const std::lock_guard hold (oneAtATime);
        KnownFolders known (list);
        const auto isIt = [path = folder.getFullPathName()] (auto& other) { return other.path == path; };
        const auto before = std::find_if (known.all.begin(), known.all.end(),
                                          [&] (auto& other) { return isIt (other) && other.isOfThisMachine(); });
        const auto formerNumber = before != known.all.end() ? before->number : String();

        if (drive == Drive::inUse && (number.isEmpty() || formerNumber.isNotEmpty()))
            return;

        // What other machines know doesn't hold for the new one.
        if (drive != Drive::inUse && std::erase_if (known.all, isIt) == 0 && number.isEmpty())
            return;

        if (number.isNotEmpty())
        {
            for (auto& other : known.all)
                if (drive == Drive::chosen && other.isOfThisMachine() && other.number == formerNumber)
                    other.number = number;

            known.all.push_back ({ markOfMachine(), folder.getFullPathName(), number });
        }

        known.store();
    }

    void forgetDrivesIn (const File& folder)
    {
        const std::lock_guard hold (oneAtATime);
        KnownFolders known (ofOwnFiles);

        if (std::erase_if (known.all, [place = placeOf (folder)] (auto& other) { return File (other.path).isAChildOf (place); }) > 0)
            known.store();
    }

    void noteDriveOf (const File& folder, Drive drive)           { note (folder, drive, ofOwnFiles); }
    void noteDriveOfResults (const File& folder, Drive drive)    { note (folder, drive, ofResults); }

    // A home on a stick has these notes with it, also when it was copied to another one, and so has the program's folder on a further disk.
    // Films may go to any disk that is at /mnt.
    static bool isOnNamesake (const File& file, const char* list)
    {
        const auto place = placeOf (file);

        if (isMountedByName (place) ? place.isAChildOf (File::getSpecialLocation (File::userHomeDirectory))
                                    : list != ofOwnFiles || numberOfFurtherDisk (place).isEmpty())
            return false;

        const KnownFolders folders (list);
        const auto* known = folders.findAround (place);
        const auto now = known != nullptr ? numberOfLibrarysDrive (File (known->path)) : String();
        return now.isNotEmpty() && now != known->number && now != numberOfLibrarysDrive (Folders::maker());
    }

    bool isOnNamesake (const File& file)              { return isOnNamesake (file, ofOwnFiles); }
    bool areResultsOnNamesake (const File& folder)    { return isOnNamesake (folder, ofResults); }
}
