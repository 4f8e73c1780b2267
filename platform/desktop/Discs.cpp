#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Programs.h>
#include <toolkit/OutOfReach.h>
#include <filesystem>
#include <mntent.h>

namespace desktop
{
    using juce::File;
    using juce::String;

    struct Mount
    {
        String device;
        File folder { "/" };
    };

    static Mount mountOf (const File& file, const char* list = "/proc/self/mounts")
    {
        Mount found;

        if (auto* table = setmntent (list, "r"))
        {
            while (const auto* entry = getmntent (table))
            {
                const auto path = String::fromUTF8 (entry->mnt_dir);
                const File folder (File::isAbsolutePath (path) ? path : String());    // swap has none

                // Later entries lie over earlier ones.
                if ((file == folder || file.isAChildOf (folder)) && (folder == found.folder || folder.isAChildOf (found.folder)))
                    found = { String::fromUTF8 (entry->mnt_fsname), folder };
            }

            endmntent (table);
        }

        return found;
    }

    File mountPoint (const File& file)    { return mountOf (file).folder; }

    // Folders are often links to another drive.
    static File behindLinks (const File& file)
    {
        if (isOutOfReach (file.getFullPathName().toRawUTF8()))
            return file;

        std::error_code error;
        const auto place = std::filesystem::weakly_canonical (file.getFullPathName().toStdString(), error);
        return error ? file : File (String::fromUTF8 (place.c_str()));
    }

    bool isUnmounted (const File& file, const File& listOfDrives)
    {
        const auto place = behindLinks (file), usual = mountOf (place, listOfDrives.getFullPathName().toRawUTF8()).folder;
        const auto now = mountOf (place).folder;
        return now != usual && ! now.isAChildOf (usual)
            && usual.getNumberOfChildFiles (File::findFilesAndDirectories) == 0;    // else it has become a folder like others
    }

    String volumeName (const File& file)
    {
        for (auto& root : Folders::volumeRoots())    // a copy of a disc in a plain folder counts as the disc
            if (file.isAChildOf (root))
                return file.getRelativePathFrom (root).upToFirstOccurrenceOf ("/", false, false);

        const auto folder = mountOf (behindLinks (file)).folder;
        return folder.isRoot() ? "/" : folder.getFileName();
    }

    void ejectDisc (const File& root)
    {
        if (const auto mount = mountOf (root); mount.folder == root && mount.device.startsWith ("/dev/sr"))
            Programs::run (File ("/usr/bin/eject"), { root.getFullPathName() });
    }
}
