// A stick that is found by its name, or a further disk by its place. Another one of that name can take its place.
#pragma once

#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <testkit/TestKit.h>
#include <sys/stat.h>

namespace test
{
    class NamedDrive
    {
    public:
        explicit NamedDrive (const juce::String& name)
            : NamedDrive (desktop::Folders::volumeRoots().getFirst().getChildFile (name)) {}

        // The node gets the device number of the file system that holds the folder, so under its
        // name it stands for that very drive. While the object lives, links to drives are looked
        // up beside the node. The steps stop at the first failure, and a test has to ask canBeMade
        // before it relies on the drive.
        explicit NamedDrive (const juce::File& place)
            : folder (place), number (temporaryFolder().getChildFile (first)),
              drives (desktop::linksToDrives(), number.getParentDirectory())
        {
            struct stat info {};
            canBeMade = folder.createDirectory() && stat (folder.getFullPathName().toRawUTF8(), &info) == 0
                     && mknod (number.getFullPathName().toRawUTF8(), S_IFBLK | 0600, info.st_dev) == 0;
        }

        ~NamedDrive()    { folder.deleteRecursively(); }

        // Only the node's name changes: the device number and the folder's files stay. The new
        // name is noted after the rename has worked, so a later call can change it back.
        void exchange (const char* other = second)
        {
            const auto next = number.getSiblingFile (other);
            ASSERT_EQ (rename (number.getFullPathName().toRawUTF8(), next.getFullPathName().toRawUTF8()), 0);
            number = next;
        }

        static constexpr const char *first = "1111-AAAA", *second = "2222-BBBB";

        const juce::File folder;
        bool canBeMade = false;    // by root alone

    private:
        juce::File number;
        const juce::ScopedValueSetter<juce::File> drives;
    };
}
