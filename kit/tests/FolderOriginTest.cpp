/*
 * Checks that what a user agreed to counts only in the very folder where it was noted, that files
 * older than the program are recognised, and that notes outlast a new start of the system. statx,
 * fopen64 and statfs are replaced for the whole program; they ask the system and alter the answer
 * only for certain paths or while the two static switches are set. Those switches are set in child
 * processes only, so they never reach the other tests.
 */
#include <kit/system/UpdateFiles.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/ProgramsInSettings.h>
#include <platform/desktop/UsersLinks.h>
#include <testkit/TestKit.h>
#include <dlfcn.h>
#include <linux/magic.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/vfs.h>
#include <unistd.h>

using desktop::Folders;
using juce::File;

// In place of the system's own: in a folder "Server home" no file tells when it was made, and one "of last year" hasn't changed since.
extern "C" int statx (int folder, const char* path, int flags, unsigned mask, struct statx* info) noexcept
{
    const auto result = (int) syscall (SYS_statx, folder, path, flags, mask, info);

    if (result == 0 && std::strstr (path, "Server home") != nullptr)
    {
        // The mask tells the caller which fields are filled in, so clearing the bit is how a drive
        // says that it knows no time of making.
        info->stx_mask &= ~(unsigned) STATX_BTIME;
        info->stx_btime = {};

        // No program can set the time of the last change of a file's state, unlike that of its
        // content, so it is moved back here by 365 days.
        if (std::strstr (path, "of last year") != nullptr)
            info->stx_ctime.tv_sec -= 365 * 24 * 3600;
    }

    return result;
}

// The system as it starts from a stick.
static const char* numberOfSystem = nullptr;
static bool isOnStick = false;

// RTLD_NEXT finds the library's own function behind this one. While numberOfSystem is null, every
// path goes there.
extern "C" FILE* fopen64 (const char* path, const char* mode)
{
    static const auto ofSystem = reinterpret_cast<FILE* (*) (const char*, const char*)> (dlsym (RTLD_NEXT, "fopen64"));

    if (numberOfSystem == nullptr || std::strcmp (path, "/etc/machine-id") != 0)
        return ofSystem (path, mode);

    FILE* file = tmpfile();
    std::fputs (numberOfSystem, file);
    // After writing, the position is at the end, and the reader would find nothing. The caller
    // closes the file, which also removes it.
    std::rewind (file);
    return file;
}

extern "C" int statfs (const char* path, struct statfs* info) noexcept
{
    const auto result = (int) syscall (SYS_statfs, path, info);

    if (isOnStick && std::strcmp (path, "/") == 0)
        info->f_type = OVERLAYFS_SUPER_MAGIC;

    return result;
}

// Somebody else has agreed to it, or he himself on another computer. His own links, programs and backups are others.
TEST (FolderOrigin, WhatWasAgreedToCountsOnlyInItsFolder)
{
    namespace programs = desktop::programsInSettings;
    namespace origin = desktop::folderOrigin;
    const auto place = test::temporaryFolder(), link = place.getChildFile ("link"), editor = place.getChildFile ("editor");
    ASSERT_TRUE (editor.create() && place.createSymbolicLink (link, false) && UpdateFiles::rollBackScript().replaceWithText ("<a/>"));
    ASSERT_TRUE (programs::noteFromElsewhere ({ editor.getFullPathName() }) && programs::agreeTo (editor));
    ASSERT_TRUE (desktop::usersLinks::agreeToLink (link));
    UpdateFiles::noteBackUp();

    // Both folders are noted as begun here, since the agreements above are to be believed only
    // together with that.
    for (const auto& folder : { Folders::maker(), Folders::settings() })
        ASSERT_TRUE (origin::note (folder, origin::begunHere) && origin::isKnown (folder));

    // Asks anew at each call: the link, the program, the backup and then the two folders.
    const auto isBelieved = [&]
    {
        return std::array { desktop::usersLinks::contain (link), ! programs::isUnknown (editor), UpdateFiles::isBackUpNoted(),
                            origin::isKnown (Folders::maker()), origin::isKnown (Folders::settings()) };
    };
    EXPECT_EQ (isBelieved(), (std::array { true, true, true, true, true }));

    for (const auto& folder : { Folders::maker(), Folders::settings() })
    {
        const auto first = folder.getSiblingFile ("first");    // with the log, which stays open
        // The original moves aside and a copy takes its path. Contents and place are the same, yet
        // nothing in it may be believed.
        ASSERT_TRUE (folder.moveFileTo (first) && first.copyDirectoryTo (folder));
    }

    EXPECT_EQ (isBelieved(), (std::array { false, false, false, false, false }));

    for (const auto& folder : { Folders::maker(), Folders::settings() })    // it is the same folder wherever it lies
        ASSERT_TRUE (folder.deleteRecursively() && folder.getSiblingFile ("first").moveFileTo (folder));

    // With the originals back in place everything counts again, so it is the folder itself that
    // matters.
    EXPECT_EQ (isBelieved(), (std::array { true, true, true, true, true }));
    EXPECT_TRUE (UpdateFiles::rollBackScript().deleteFile());
}

// Not every drive tells when a file was made. What an archive has brought has changed then, whatever times it sets.
TEST (FolderOrigin, IsAnEarlierVersionsAlsoWhereTheDriveTellsNoTimeOfMaking)
{
    const auto home = test::temporaryFolder().getChildFile ("Server home");
    // Asked is only the first part of each path. "updated" is itself new, but holds something that
    // hasn't changed for a year, and that is enough.
    const struct { const char* file; bool isOlder; } cases[]
    {
        { "updated/Korvane3/Textures of last year/a", true }, { "unpacked/Korvane3/Textures/a", false }, { "note of last year", true },
        { "note", false }
    };

    for (const auto& c : cases)
    {
        const auto file = home.getChildFile (c.file);
        // Every file claims to be from January 2020, so a test of that time alone would call them
        // all older.
        ASSERT_TRUE (file.create() && file.setLastModificationTime (juce::Time (2020, 0, 1, 0, 0)));
        const auto asked = home.getChildFile (juce::String (c.file).upToFirstOccurrenceOf ("/", false, false));
        EXPECT_EQ (desktop::folderOrigin::isOlderThanProgram (asked), c.isOlder) << c.file;
    }

    const auto link = home.getChildFile ("unpacked/link");
    ASSERT_TRUE (File ("/usr").createSymbolicLink (link, false));
    EXPECT_FALSE (desktop::folderOrigin::isOlderThanProgram (link.getParentDirectory())) << "it leads to what was there before";
}

// It has another number at each start, and the home is always the same.
TEST (FolderOrigin, IsKnownAgainWhenTheSystemStartsFromAStick)
{
    namespace origin = desktop::folderOrigin;
    // Runs as a process of its own and ends with 0 only if the folder was known or unknown as
    // expected and could then be noted.
    const auto program = [] (bool onStick, const char* number, bool isKnown)
    {
        const auto folder = Folders::maker();
        isOnStick = onStick;
        numberOfSystem = number;
        std::_Exit (origin::isNoted (folder, origin::linksShown) == isKnown && origin::note (folder, origin::linksShown) ? 0 : 1);
    };
    // The order matters, as each start finds the notes of those before. System 1 is still known
    // after 2 was noted; from a stick, 4 is known by the note of 3, although the numbers differ.
    const struct { bool onStick; const char* number; bool isKnown; } starts[]
    {
        { false, "1", false }, { false, "2", false }, { false, "1", true }, { true, "3", false }, { true, "4", true }
    };
    // In this style each child starts the test program afresh instead of going on from a fork of
    // the parent.
    GTEST_FLAG_SET (death_test_style, "threadsafe");

    for (const auto& s : starts)
        EXPECT_EXIT (program (s.onStick, s.number, s.isKnown), testing::ExitedWithCode (0), "") << s.onStick << s.number;

    // The notes lie on the drive and outlast the children, so they are removed for the next run.
    EXPECT_TRUE (Folders::maker().getChildFile ("Origin.txt").deleteFile());
}
