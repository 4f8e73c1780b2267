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

    static Mount mountOf (const File& file)
    {
        Mount found;

        if (auto* table = setmntent ("/proc/self/mounts", "r"))
        {
            while (const auto* entry = getmntent (table))
            {
                const File folder (String::fromUTF8 (entry->mnt_dir));

                // Later entries lie over earlier ones.
                if ((file == folder || file.isAChildOf (folder)) && (folder == found.folder || folder.isAChildOf (found.folder)))
                    found = { String::fromUTF8 (entry->mnt_fsname), folder };
            }

            endmntent (table);
        }

        return found;
    }

    File mountPoint (const File& file)    { return mountOf (file).folder; }

    String volumeName (const File& file)
    {
        for (auto& root : Folders::volumeRoots())    // a copy of a disc in a plain folder counts as the disc
            if (file.isAChildOf (root))
                return file.getRelativePathFrom (root).upToFirstOccurrenceOf ("/", false, false);

        if (isOutOfReach (file.getFullPathName().toRawUTF8()))
            return mountOf (file).folder.getFileName();

        std::error_code error;
        // Folders are often links to another drive.
        const auto place = std::filesystem::weakly_canonical (file.getFullPathName().toStdString(), error);
        const auto folder = mountOf (error ? file : File (String::fromUTF8 (place.c_str()))).folder;
        return folder.isRoot() ? "/" : folder.getFileName();
    }

    void ejectDisc (const File& root)
    {
        if (const auto mount = mountOf (root); mount.folder == root && mount.device.startsWith ("/dev/sr"))
            Programs::run (File ("/usr/bin/eject"), { root.getFullPathName() });
    }
}
