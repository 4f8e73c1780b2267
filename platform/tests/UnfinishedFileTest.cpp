/*
 * Tries out how a file is written under a temporary name beside its target and then takes the
 * target's name, and what becomes of links, rights, tags, other people's saves and the leftovers
 * of killed programs on the way. The program defines fstat, renameat2, fsync and unlink itself, so
 * code linked into it that calls them by these names arrives here first. Static switches make
 * these functions fail, misreport or keep a record; otherwise they pass the call to the kernel.
 * The tests set a switch for a scope, or clear it by hand, because the next test runs in the same
 * process. Several tests fork a child that kills itself or gives up root, and the parent then
 * looks at what is left on the drive.
 */
#include <platform/Leftovers.h>
#include <platform/MadeFiles.h>
#include <platform/NotedWrites.h>
#include <platform/SamePeople.h>
#include <platform/SettingsFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Documents.h>
#include <testkit/ExchangedNames.h>
#include <testkit/FullDrive.h>
#include <testkit/Tags.h>
#include <testkit/TestKit.h>
#include <csignal>
#include <filesystem>
#include <fcntl.h>
#include <grp.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <sys/xattr.h>
#include <unistd.h>

using juce::File;

// These stand in the place of the system's, for the whole test program.
static thread_local juce::StringArray* syncedNames = nullptr;
// Being thread_local, these switches affect only calls made on the test's own thread. Work that is
// handed to another thread sees the defaults.
static thread_local bool isDriveDying = false, isPulledOut = false, countsNames = true;

// Asks the kernel directly, since calling fstat by its name from here would only come back to this
// function. An empty path with AT_EMPTY_PATH makes newfstatat describe the handle itself.
extern "C" int fstat (int file, struct stat* info) noexcept
{
    const auto result = (int) syscall (SYS_newfstatat, file, "", info, AT_EMPTY_PATH);

    // With countsNames off, a regular file seems to have no name left, just as one that was
    // deleted while open. Folders keep their count.
    if (! countsNames && S_ISREG (info->st_mode))
        info->st_nlink = 0;

    return result;
}

// Runs on the thread that exchanges, just before the kernel is asked. What a test puts here refers
// to its local variables, so it must be emptied before they go.
static std::function<void()> beforeExchange;
// False refuses each exchange. Unlike the flags above, this and beforeExchange are shared by the
// threads.
static bool canExchange = true;

// Only calls whose flags are exactly RENAME_EXCHANGE are touched; a rename with other flags goes
// straight through. The tests' own exchanges come by here as well.
extern "C" int renameat2 (int from, const char* name, int to, const char* newName, unsigned flags) noexcept
{
    if (flags == RENAME_EXCHANGE && beforeExchange != nullptr)
        beforeExchange();

    // EINVAL is the kernel's answer where a file system does not support a flag, so callers can't
    // tell this from a real drive of that kind.
    if (flags == RENAME_EXCHANGE && ! canExchange)
        return errno = EINVAL, -1;

    return (int) syscall (SYS_renameat2, from, name, to, newName, flags);
}

// Fails, or notes the name and goes on to the real fsync, so a test that listens still has its
// data on the drive.
extern "C" int fsync (int handle)
{
    if (isDriveDying)
    {
        // A caller sees the same as on a broken drive: -1, and EIO in errno. Nothing is noted
        // then.
        errno = EIO;
        return -1;
    }

    // The link in /proc shows the name that the file has at this very moment. So a file that is
    // synced before its rename is noted as .part, and one that is synced after it under its final
    // name, which is how the order can be checked.
    if (syncedNames != nullptr)
        syncedNames->add (File ("/proc/self/fd/" + juce::String (handle)).getLinkedTarget().getFileName());

    return (int) syscall (SYS_fsync, handle);
}

// Refuses to delete .part files while isPulledOut is set. Other names are still deleted, so the
// notes about leftovers can be changed in the meantime.
extern "C" int unlink (const char* path) noexcept
{
    const bool isOnStick = std::string_view (path).ends_with (".part");    // the notes lie at home
    // unlinkat with AT_FDCWD and no flags does what unlink does, without calling back into this
    // function.
    return isPulledOut && isOnStick ? (errno = EIO, -1) : (int) syscall (SYS_unlinkat, AT_FDCWD, path, 0);
}

TEST (UnfinishedFile, ReachesTheDriveBeforeItTakesItsName)
{
    const auto folder = test::temporaryFolder(), copy = test::temporaryFolder().getChildFile ("copy");
    juce::StringArray synced;
    // The setter puts the former pointer back at the end of the test. Otherwise a later fsync on
    // this thread would write into a list that is gone.
    const juce::ScopedValueSetter listening (syncedNames, &synced);

    ASSERT_TRUE (desktop::UnfinishedFile::write (folder.getChildFile ("a"), "a", 1));
    // For the target "a" the temporary name is .a-, something, and .part. Had the rename come
    // first, the list would say "a".
    EXPECT_TRUE (synced.joinIntoString (" ").matchesWildcard (".a-*.part", false)) << synced.joinIntoString (" ");

    synced.clear();
    desktop::copy (folder, copy);    // new files are waited for at the end, and their folder too
    // The folder is new here, so nothing can be overwritten and the files are written under their
    // own names. What is noted is the folder "copy" and the file "a" in it.
    EXPECT_EQ (synced.joinIntoString (" "), "copy a");

    synced.clear();
    desktop::copy (folder, copy);
    // This time "a" is there already, so it is replaced by way of a .part file. That one is synced
    // before it takes the name, and the folder after it, so that the new name reaches the drive
    // too.
    EXPECT_TRUE (synced.joinIntoString (" ").matchesWildcard (".a-*.part copy", false)) << synced.joinIntoString (" ");
}

// Follows links, as stat does. A file that can't be looked at gives 0, which equals none of the
// modes that the tests expect. The bits above 0777, such as the one that hands on a folder's
// group, are cut off.
static mode_t modeOf (const File& file)
{
    struct stat info {};
    return stat (file.getFullPathName().toRawUTF8(), &info) == 0 ? info.st_mode & 0777 : 0;
}

// chmod is not narrowed by the umask, so the mode is exactly the given one. A failed ASSERT leaves
// only this function; the calling test is marked as failed and goes on.
static void setMode (const File& file, mode_t mode)    { ASSERT_EQ (chmod (file.getFullPathName().toRawUTF8(), mode), 0); }

TEST (UnfinishedFile, ReplacesALinkAndLeavesWhatItStoodFor)
{
    const auto folder = test::temporaryFolder(), link = folder.getChildFile ("link"), thesis = folder.getChildFile ("thesis");
    ASSERT_TRUE (thesis.replaceWithText ("mine") && thesis.createSymbolicLink (link, false));
    // behindLink only says where a link leads. A name under which nothing lies comes back as it
    // is, so it can be asked about new files too.
    EXPECT_EQ (desktop::behindLink (link), thesis);
    EXPECT_EQ (desktop::behindLink (folder.getChildFile ("new")), folder.getChildFile ("new"));

    // write() itself does not follow the link but takes its place. Who wants to change the file
    // behind it has to ask behindLink() first.
    ASSERT_TRUE (desktop::UnfinishedFile::write (link, "new", 3));
    EXPECT_FALSE (link.isSymbolicLink());
    EXPECT_EQ (link.loadFileAsString(), "new");
    EXPECT_EQ (thesis.loadFileAsString(), "mine");
}

// Whoever saves a list into a folder that others can write to may find one of their links there.
TEST (UnfinishedFile, LeavesWhatAStrangersLinkLeadsTo)
{
    const auto folder = test::temporaryFolder(), shared = folder.getChildFile ("shared");
    // Two links in a row: own.k3b in the user's folder leads to list.k3b in the shared one, and
    // that leads to mine.k3b.
    const auto own = folder.getChildFile ("own.k3b"), link = shared.getChildFile ("list.k3b"), other = shared.getChildFile ("other.k3b");
    const auto mine = folder.getChildFile ("mine.k3b"), thesis = folder.getChildFile ("thesis.odt");
    // Here the link is not the file but a folder on the way: shared/lists leads back to the user's
    // folder, so lists/mine.k3b is mine.k3b itself.
    const auto lists = shared.getChildFile ("lists"), inLists = lists.getChildFile ("mine.k3b");
    ASSERT_TRUE (shared.createDirectory() && mine.create() && thesis.create() && mine.createSymbolicLink (link, false)
                  && thesis.createSymbolicLink (other, false) && link.createSymbolicLink (own, false)
                  && folder.createSymbolicLink (lists, false));
    // Others can now make, rename and delete names in here, so a link in it is only as good as its
    // owner.
    setMode (shared, 0777);
    EXPECT_EQ (desktop::behindLink (own), mine);
    EXPECT_EQ (desktop::behindLink (inLists), mine);
    // Like list.k3b, this link is still the user's own, but it leads from a .k3b name to an .odt
    // file, and it is not followed.
    EXPECT_EQ (desktop::behindLink (other), other);

    // lchown changes the owner of the link itself, where chown would change that of the file
    // behind it. Without root the test ends here, after the checks above have run.
    for (const auto& his : { link, lists })
        if (lchown (his.getFullPathName().toRawUTF8(), 12345, 12345) != 0)
            GTEST_SKIP() << "Only root can give links away.";

    EXPECT_EQ (desktop::behindLink (link), link);
    // The first link is still the user's, but the way goes on through the stranger's. The answer
    // is then the name that was asked for, not the place halfway.
    EXPECT_EQ (desktop::behindLink (own), own);
    EXPECT_EQ (desktop::behindLink (inLists), inLists);
}

// The colleague's link leads to a list of his when it is judged, and elsewhere a moment later.
TEST (UnfinishedFile, GoesToNothingPrivateByALinkThatIsExchangedMeanwhile)
{
    const auto folder = test::unusedOnOtherDrive(), shared = folder.getChildFile ("shared");
    const auto settings = folder.getChildFile ("settings.xml");
    // The folder lies on another drive, so the test removes it itself, also when it is skipped.
    const juce::ScopeGuard atLast { [&] { folder.deleteRecursively(); } };
    const auto mine = folder.getChildFile ("mine.xml"), his = shared.getChildFile ("his.xml");
    const auto link = shared.getChildFile ("link.xml"), other = shared.getChildFile ("other.xml");
    ASSERT_TRUE (his.create() && mine.replaceWithText ("mine") && his.createSymbolicLink (link, false)
                  && mine.createSymbolicLink (other, false) && link.createSymbolicLink (settings, false));
    setMode (folder, 0755);
    setMode (shared, 0777);

    // User 1 now owns his file, the link to it and the link to the user's mine.xml. So link.xml
    // alone is harmless to follow, and what it leads to changes only by the exchange.
    for (const auto& each : { his, link, other })
        if (lchown (each.getFullPathName().toRawUTF8(), 1, 1) != 0)
            GTEST_SKIP() << "Only root can give files away.";

    test::ExchangedNames exchanged (link, other);

    int leads = 0;

    // The wrong answer needs an exchange at just the right moment, so the question is put 2000
    // times. Each wrong answer adds one, and a single one fails the test.
    for (int i = 0; i < 2000; ++i)
        leads += desktop::behindLink (link) == mine;

    // Whether settings can be saved doesn't matter here, only that mine.xml stays as it is. If the
    // save has put a file in the place of the link, the link is laid again, so that the next round
    // goes through it too.
    for (int i = 0; i < 200; ++i)
        if (desktop::writeSettings (settings, "new"); ! settings.isSymbolicLink())
            EXPECT_TRUE (settings.deleteFile() && link.createSymbolicLink (settings, false));

    exchanged.end();
    EXPECT_EQ (leads, 0);
    EXPECT_EQ (mine.loadFileAsString(), "mine");
}

TEST (UnfinishedFile, StaysAsPrivateAsTheOneBefore)
{
    const auto folder = test::temporaryFolder(), settings = folder.getChildFile ("private/settings"), copy = folder.getChildFile ("copy");
    // create() also makes the folder "private" around the file.
    ASSERT_TRUE (settings.create());
    setMode (settings, 0600);
    setMode (settings.getParentDirectory(), 0700);
    ASSERT_TRUE (desktop::UnfinishedFile::write (settings, "new", 3));
    EXPECT_EQ (modeOf (settings), 0600u);

    // Both are new in the copy, the folder and the file, and each must take over the mode of its
    // original instead of what the umask would give.
    desktop::copy (settings.getParentDirectory(), copy);
    EXPECT_EQ (modeOf (copy), 0700u);
    EXPECT_EQ (modeOf (copy.getChildFile ("settings")), 0600u);
}

// Whoever shares the folder can take a private file away, or give its name to one that all can read, if only for a moment.
TEST (UnfinishedFile, OpensNothingToThoseWhoTookThePrivateOneAway)
{
    const auto folder = test::temporaryFolder(), list = folder.getChildFile ("list"), aside = folder.getChildFile ("aside");
    // Saves the list with the given privacy and returns the mode that it has afterwards. What is
    // passed as meanwhile runs after the temporary file was opened and before it takes the name.
    const auto save = [&] (const desktop::Privacy& privacy, const std::function<void()>& meanwhile = [] {})
    {
        desktop::UnfinishedFile unfinished (list, privacy);
        // close() gives 0 only for a valid handle, so this checks the open() as well.
        EXPECT_EQ (close (unfinished.open (O_WRONLY)), 0);
        // Until finish() the file is readable by the user alone, whatever the list will allow in
        // the end. Whoever opened it earlier would keep his handle.
        EXPECT_EQ (modeOf (unfinished.file()), 0600u);
        meanwhile();
        EXPECT_TRUE (unfinished.finish());
        return modeOf (list);
    };

    ASSERT_TRUE (list.create());
    setMode (list, 0600);
    const int handle = open (list.getFullPathName().toRawUTF8(), O_RDONLY);
    // Taken by the handle and not by the name, while the list is still at 0600. The privacy thus
    // belongs to this very file, even if the name later stands for another one.
    const auto privacy = desktop::Privacy::of (handle);
    setMode (list, 0644);
    EXPECT_EQ (save (privacy), 0644u);    // so the user wants it now
    close (handle);

    // Once nothing takes the place of the deleted list, and once a new file of the same name does.
    // Neither says that the user wants the contents to be read by others, so 0600 stays.
    for (const auto& inItsPlace : { std::function<bool()> ([&] { return true; }), { [&] { return list.create().wasOk(); } } })
    {
        ASSERT_TRUE (list.deleteFile() && inItsPlace());
        EXPECT_EQ (save (privacy), 0600u);
    }

    const auto exchange = [&] { ASSERT_EQ (renameat2 (AT_FDCWD, list.getFullPathName().toRawUTF8(), AT_FDCWD,
                                                      aside.getFullPathName().toRawUTF8(), RENAME_EXCHANGE), 0); };
    ASSERT_TRUE (aside.create());
    // The last save has left the list at 0600. Now "list" names the new file, and the private one
    // is called "aside".
    exchange();
    // The save begins while the name stands for the new file, and the exchange gives the name back
    // to the private one before finish(). So it is not enough to look at the rights at the
    // beginning.
    EXPECT_EQ (save ({}, exchange), 0600u);
}

// Of the group nobody, but one other person: as `setfacl -m u:12345:rw` leaves it.
static bool shareWithOnePerson (const File& file)
{
    // Each entry takes 2 + 2 + 4 = 8 bytes without gaps, so an array of them can be copied as a
    // whole into the attribute.
    struct Entry { juce::uint16 kind, rights; juce::uint32 id; };
    constexpr juce::uint32 none = 0xffffffff;
    constexpr Entry entries[] { { 1, 6, none }, { 2, 6, 12345 }, { 4, 0, none }, { 16, 6, none }, { 32, 0, none } };
    // Four bytes come first, of which only the first is set, then the five entries: 4 + 5 * 8 = 44
    // bytes.
    std::array<char, 4 + sizeof (entries)> list { 2 };
    std::memcpy (list.data() + 4, entries, sizeof (entries));
    // Fails on drives that keep no such lists. The caller then leaves out this part of the test.
    return setxattr (file.getFullPathName().toRawUTF8(), "system.posix_acl_access", list.data(), list.size(), 0) == 0;
}

TEST (UnfinishedFile, IsForTheSamePeopleAsTheOneBefore)
{
    const auto folder = test::temporaryFolder(), list = folder.getChildFile ("list"), copy = folder.getChildFile ("copy");
    // Gives the size of the list, or -1 where there is none. The bytes themselves are not looked
    // at.
    const auto readList = [&] (const File& file)
    {
        std::array<char, 100> people;
        return getxattr (file.getFullPathName().toRawUTF8(), "system.posix_acl_access", people.data(), people.size());
    };

    ASSERT_TRUE (list.create());

    if (shareWithOnePerson (list))
    {
        const auto size = readList (list);
        ASSERT_EQ (modeOf (list), 0660u);    // which speaks of him, and not of the group
        ASSERT_TRUE (desktop::UnfinishedFile::write (list, "new", 3));
        // The size must be the same 44 bytes as before. A file without the list would give -1.
        EXPECT_EQ (readList (list), size);
        EXPECT_EQ (modeOf (list), 0660u);

        desktop::copy (list, copy);
        // If the copy took the 0660 without the list, the middle digit would let the group in,
        // which the original keeps out.
        EXPECT_EQ (modeOf (copy), 0600u);
    }

    constexpr gid_t friends = 12345, studio = 23456;
    const auto shared = folder.getChildFile ("shared"), theirs = shared.getChildFile ("list");
    ASSERT_TRUE (theirs.create());

    constexpr uid_t owner = 12345;

    // An owner of -1 leaves the folder's owner as he is and changes only the group. Now the file
    // belongs to one group and its folder to another.
    if (chown (theirs.getFullPathName().toRawUTF8(), owner, friends) != 0
         || chown (shared.getFullPathName().toRawUTF8(), uid_t (-1), studio) != 0)
        GTEST_SKIP() << "Only root has other groups.";

    setMode (theirs, 0660);
    setMode (shared, 02775);    // what is new there belongs to the studio
    // The temporary file starts out in the group of the folder. Its group has to be set back to
    // that of the old list, or 0660 would let the studio in and shut the friends out.
    ASSERT_TRUE (desktop::UnfinishedFile::write (theirs, "new", 3));
    struct stat info {};
    EXPECT_TRUE (stat (theirs.getFullPathName().toRawUTF8(), &info) == 0 && info.st_gid == friends && (info.st_mode & 0777) == 0660);
    EXPECT_EQ (info.st_uid, owner);    // also after a sudo

    desktop::copy (theirs, shared.getChildFile ("copy"));
    // The copy belongs to the studio, while the 6 in the middle of 0660 was meant for the friends.
    // So the group gets nothing.
    EXPECT_EQ (modeOf (shared.getChildFile ("copy")), 0600u);
    setMode (theirs, 0664);
    desktop::copy (theirs, shared.getChildFile ("open"));
    // When all may read the original, the studio may as well: 0664 without 022 is 0644. Only the
    // right to write is not handed on.
    EXPECT_EQ (modeOf (shared.getChildFile ("open")), 0664u & ~022u);
}

// As getfacl says it, by the numbers of the system.
static juce::String describePeople (const File& file)
{
    struct Entry { juce::uint16 kind, rights; juce::uint32 id; };
    std::array<char, 200> list;
    const auto size = getxattr (file.getFullPathName().toRawUTF8(), "system.posix_acl_access", list.data(), list.size());
    juce::String text;

    // Skips the four bytes at the start and goes on in steps of eight. The size is compared as a
    // signed number, so the -1 of a file without a list ends the loop at once and the text stays
    // empty.
    for (ssize_t at = 4; at + (ssize_t) sizeof (Entry) <= size; at += sizeof (Entry))
    {
        Entry entry;
        // The entries lie in an array of char, which need not be aligned for an Entry, so the
        // bytes are copied out.
        std::memcpy (&entry, list.data() + at, sizeof (entry));
        // An entry of kind 2 with the rights 6 for 12345 becomes "2 of 12345: 6, ", and one that
        // names nobody becomes "1: 6, ".
        text << entry.kind << (entry.id == ~0u ? juce::String() : " of " + juce::String (entry.id)) << ": " << entry.rights << ", ";
    }

    return text;
}

TEST (UnfinishedFile, KeepsTheTagsThatTheUserGaveTheOneBefore)
{
    const auto folder = test::temporaryFolder(), list = folder.getChildFile ("list"), moved = folder.getChildFile ("moved");
    ASSERT_TRUE (list.create());

    if (! test::tag (list, "this week"))
        GTEST_SKIP() << "The drive takes none";

    ASSERT_TRUE (desktop::UnfinishedFile::write (list, "new", 3));
    EXPECT_EQ (test::getTag (list), "this week");
    ASSERT_TRUE (desktop::moveFile (list, moved, {}));
    EXPECT_EQ (test::getTag (moved), "this week");

    // Here open() is not called and the file is written by its name. So finish() can't rely on a
    // handle to bring the tags over.
    desktop::UnfinishedFile byName (moved);    // as textures are, and looks
    ASSERT_TRUE (byName.file().replaceWithText ("newer") && byName.finish());
    EXPECT_EQ (test::getTag (moved), "this week");
}

// Who saves another's file becomes its owner, and may not be in its group.
TEST (UnfinishedFile, LeavesTheFormerOwnerHisRights)
{
    constexpr uid_t ann = 12345, bob = 23456;
    struct Case { mode_t mode; gid_t group; mode_t after; const char* people; };

    // Ann owned the list and bob saves it. In the first case the mode is enough and no list of
    // people is made. In the second, 0600 shows as 0660 afterwards, because ann has got an entry
    // of her own, and the middle digit then tells the most that such entries allow. In the last,
    // 12345 is both the former owner and the former group, hence two entries with that number,
    // while the group of the new file gets nothing.
    for (const auto& [mode, group, after, people] : { Case { 0664, bob, 0664, "" },
                                                      { 0600, bob, 0660, "1: 6, 2 of 12345: 6, 4: 0, 16: 6, 32: 0, " },
                                                      { 0644, ann, 0664, "1: 6, 2 of 12345: 6, 4: 4, 16: 6, 32: 4, " },
                                                      { 0660, ann, 0660, "1: 6, 2 of 12345: 6, 4: 0, 8 of 12345: 6, 16: 6, 32: 0, " } })
    {
        const auto shared = test::unusedOnOtherDrive();
        const auto list = shared.getChildFile ("list"), saved = shared.getChildFile ("saved");
        const juce::ScopeGuard atLast { [&] { shared.deleteRecursively(); } };
        ASSERT_TRUE (list.create() && saved.create());
        setMode (list, mode);
        setMode (saved, 0600);
        // The child works as bob, who could otherwise change nothing in a folder of root's.
        setMode (shared, 0777);

        if (chown (list.getFullPathName().toRawUTF8(), ann, group) != 0 || chown (saved.getFullPathName().toRawUTF8(), bob, bob) != 0)
            GTEST_SKIP() << "Only root has other users.";

        // A process that has given up root can't get it back, so a child does it and the tests
        // after this one still run as root.
        if (const auto child = fork(); child == 0)
        {
            // The groups go first: once the user is bob, the kernel would refuse to change them.
            const bool isBob = setgroups (0, nullptr) == 0 && setresgid (bob, bob, bob) == 0 && setresuid (bob, bob, bob) == 0;
            desktop::letSamePeopleIn (saved, list);
            // Leaves without the destructors, so the guard above does not delete the folder before
            // the parent has looked. The status tells only whether the child became bob; what it
            // did is checked below.
            _exit (isBob ? 0 : 1);
        }
        else
        {
            int status = 0;
            EXPECT_TRUE (waitpid (child, &status, 0) == child && status == 0);
        }

        EXPECT_EQ (describePeople (saved), people);
        EXPECT_EQ (modeOf (saved), after);
    }
}

// As another member of a shared folder could do it, with a file of his under the name that is about to be taken.
TEST (UnfinishedFile, OpensNothingPrivateToOthers)
{
    const auto shared = test::temporaryFolder(), home = test::temporaryFolder(), target = shared.getChildFile ("list");
    setMode (home, 0700);
    ASSERT_TRUE (target.create());
    setMode (target, 0777);

    const auto older = shared.getChildFile ("salaries");
    ASSERT_TRUE (older.create());
    // This file was private before it came under the temporary name, and it must stay so although
    // the target is open to everybody.
    setMode (older, 0600);

    {
        desktop::UnfinishedFile unfinished (target);
        close (unfinished.open (O_WRONLY));
        // The file that open() made is deleted, and the private one gets its name before finish().
        ASSERT_TRUE (unfinished.file().deleteFile() && older.moveFileTo (unfinished.file()));
        unfinished.finish();
    }

    // 0777 here would mean that the target's rights were laid upon whatever bore the temporary
    // name.
    EXPECT_EQ (modeOf (target), 0600u);
    setMode (target, 0777);

    desktop::UnfinishedFile unfinished (target);
    // A link to the user's home now has the temporary name. A chmod by name would follow it and
    // open the home to others.
    ASSERT_TRUE (home.createSymbolicLink (unfinished.file(), false));
    unfinished.finish();
    EXPECT_EQ (modeOf (home), 0700u);

    // The same trap inside a folder that is made writable: the link named "home" must not be
    // followed.
    EXPECT_TRUE (home.createSymbolicLink (shared.getChildFile ("home"), true) && desktop::makeWritable (shared, true));
    EXPECT_EQ (modeOf (home), 0700u);
}

// It may take an hour to write, and the drive another minute.
TEST (UnfinishedFile, LeavesWhatSomebodySavedMeanwhile)
{
    const auto folder = test::temporaryFolder(), fresh = folder.getChildFile ("new"), older = folder.getChildFile ("older");
    desktop::MadeFiles made ("a copy");
    const desktop::NotedWrites noted (made);
    ASSERT_TRUE (desktop::UnfinishedFile::write (older, "old", 3));

    // The first target does not exist when the writing begins, the second does. Either way
    // somebody saves under its name before finish().
    for (const auto& target : { fresh, older })
    {
        desktop::UnfinishedFile unfinished (target);
        ASSERT_TRUE (unfinished.file().replaceWithText ("ours") && target.replaceWithText ("my thesis"));
        // EEXIST tells the caller that the name is another's now, as opposed to a drive that
        // fails.
        EXPECT_TRUE (! unfinished.finish() && errno == EEXIST);
        EXPECT_EQ (target.loadFileAsString(), "my thesis");
        // What somebody else saved must not be noted as made by the program.
        EXPECT_FALSE (made.contains (target));
    }

    desktop::UnfinishedFile unfinished (fresh);
    // The target was there at the beginning and is gone now. There is nothing left to overwrite,
    // so finish() goes through.
    ASSERT_TRUE (unfinished.file().replaceWithText ("ours") && fresh.deleteFile());
    EXPECT_TRUE (unfinished.finish());
    // Only "new" and "older" are left, so the three refused or finished attempts have left no
    // temporary file.
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 2);
}

// Between the last look and the new name. Then another one comes while the first gets its place again.
TEST (UnfinishedFile, LeavesWhatColleaguesSaveAtTheSameMoment)
{
    for (int colleagues = 0; colleagues < 3; ++colleagues)
    {
        const auto folder = test::temporaryFolder(), list = folder.getChildFile ("Team.k3b");
        ASSERT_TRUE (list.replaceWithText ("as both have opened it"));
        int saved = 0;
        // Runs before each exchange, the one that brings our file in and the one that takes it
        // back. With two colleagues the first saves before the one and the second before the
        // other.
        beforeExchange = [&]
        {
            if (saved < colleagues)
                EXPECT_TRUE (list.replaceWithText ("of colleague " + juce::String (++saved)));
        };

        {
            desktop::UnfinishedFile unfinished (list);
            ASSERT_TRUE (unfinished.file().replaceWithText ("ours"));
            // The exchange hands us what lay under the name until then. If that is not the list as
            // it was opened, it is put back, and finish() fails.
            EXPECT_EQ (unfinished.finish(), colleagues == 0);
            EXPECT_TRUE (colleagues == 0 || errno == EEXIST);
        }

        // The function refers to the folder and the counter of this round, so it goes before they
        // do.
        beforeExchange = {};
        // With one colleague the second exchange gives him back his place. With two, that exchange
        // brings out what the second one has just saved over ours, and this gets the free name
        // Team(2).k3b.
        EXPECT_EQ (list.loadFileAsString(), colleagues == 0 ? "ours" : "of colleague 1");
        // A file that does not exist is read as empty text, as in the first two rounds.
        EXPECT_EQ (list.getSiblingFile ("Team(2).k3b").loadFileAsString(), colleagues == 2 ? "of colleague 2" : "");
        // One file for no colleague or one, two files for two. A forgotten temporary file would
        // make it one more.
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), std::max (1, colleagues));
    }
}

TEST (UnfinishedFile, TakesItsPlaceOnANetworkDriveToo)
{
    // The exchange is refused with EINVAL, so finish() has to take the name in another way, and
    // nothing may be left over from the first attempt.
    const juce::ScopedValueSetter network (canExchange, false);
    const auto folder = test::temporaryFolder(), list = folder.getChildFile ("Team.k3b");
    ASSERT_TRUE (list.replaceWithText ("before"));
    desktop::UnfinishedFile unfinished (list);
    EXPECT_TRUE (unfinished.file().replaceWithText ("ours") && unfinished.finish());
    EXPECT_EQ (list.loadFileAsString(), "ours");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 1);
}

TEST (UnfinishedFile, ANewNameIsNeverAnothersFile)
{
    const auto folder = test::temporaryFolder(), mine = folder.getChildFile ("mine"), result = folder.getChildFile ("result"),
        link = folder.getChildFile ("link");
    ASSERT_TRUE (mine.replaceWithText ("mine") && result.replaceWithText ("result"));
    // This link leads to nothing. Who looks through it finds no file and could think that the name
    // is free.
    ASSERT_TRUE (File::createSymbolicLink (link, "nowhere", false));

    for (const auto& taken : { mine, link })
    {
        // Refused in both cases, and errno must say why, since callers tell a taken name from
        // other failures by it.
        EXPECT_FALSE (desktop::renameUnlessTaken (result, taken));
        EXPECT_EQ (errno, EEXIST);
    }

    EXPECT_EQ (mine.loadFileAsString(), "mine");
    EXPECT_TRUE (desktop::renameUnlessTaken (result, folder.getChildFile ("free")));
}

TEST (UnfinishedFile, FitsBesideTheLongestName)
{
    // 63 * 4 = 252 bytes, and Linux drives commonly take 255 for a name. With a dot before it, a
    // dash and .part after it, it would have at least 259, so the temporary name has to be
    // shortened.
    const auto letters = juce::String::repeatedString (juce::String::charToString (0x1f3ac), 63);    // of four bytes each
    EXPECT_TRUE (desktop::UnfinishedFile::write (test::temporaryFolder().getChildFile (letters), "x", 1)) << strerror (errno);
}

TEST (UnfinishedFile, AMoveToADyingDriveKeepsTheOriginal)
{
    // Between two drives a rename is impossible. A move has to copy, make sure of the copy and
    // only then delete the original.
    const File otherDrive ("/dev/shm");

    if (! otherDrive.hasWriteAccess())
        GTEST_SKIP() << "There is no other drive.";

    const auto folder = test::temporaryFolder(), original = folder.getChildFile ("textures"),
        moved = otherDrive.getNonexistentChildFile ("korvane-test", {});
    ASSERT_TRUE (original.getChildFile ("mine").create());

    {
        // Each fsync fails within this scope. The original may only go after the copy was synced,
        // so the move must throw before that and take away what it had begun.
        const juce::ScopedValueSetter dying (isDriveDying, true);
        EXPECT_THROW (desktop::move (original, moved), desktop::Error);
    }

    EXPECT_TRUE (original.getChildFile ("mine").existsAsFile());
    EXPECT_FALSE (moved.exists());
}

TEST (UnfinishedFile, OfAKilledProgramIsRemovedAtTheNextStart)
{
    const auto folder = test::temporaryFolder(), cache = test::temporaryFolder(), notes = cache.getChildFile ("notes");
    const auto stick = test::temporaryFolder().getChildFile ("stick"), pulledOut = stick.getSiblingFile ("pulled out");
    const auto shared = test::temporaryFolder(), project = shared.getChildFile ("project");
    // Besides sweeping, this settles where the notes of this process and of its child will lie:
    // note() is not given the folder.
    desktop::Leftovers::sweep (notes);
    // Belongs to this process, which goes on running, so neither sweep may touch its file.
    const desktop::UnfinishedFile ofALivingOne (folder.getChildFile ("b.mov"));
    ofALivingOne.file().create();

    const auto killed = fork();

    if (killed == 0)
    {
        const desktop::UnfinishedFile unfinished (folder.getChildFile ("a.mov")), onStick (stick.getChildFile ("a.mov"));
        // The second work folder lies where others can write. Its name is given to something else
        // further down.
        const desktop::WorkFolder work (folder.getChildFile ("a.mov")), exchanged (shared.getChildFile ("a.mov"));
        unfinished.file().create();
        onStick.file().create();
        work.get().getChildFile ("a.png").create();

        // Both are noted in the same way, but only the first lies in the cache. A folder outside
        // must stay even if a note names it, as checked at the end.
        for (const auto& other : { cache.getChildFile ("unpacked"), folder.getChildFile ("mine") })
        {
            desktop::Leftovers::note (other);
            other.getChildFile ("c.png").create();
        }

        // When "unpacked" is removed, this link must go as a link. Following it would empty the
        // user's folder.
        folder.createSymbolicLink (cache.getChildFile ("unpacked/link"), false);
        // SIGKILL can't be caught, so no destructor runs and the files and their notes stay.
        raise (SIGKILL);
    }

    siginfo_t end;
    // WNOWAIT leaves the dead child unreaped until the waitpid() below. Its number still exists
    // then, and a sweep that only asks for the number would take it for alive.
    ASSERT_EQ (waitid (P_PID, (id_t) killed, &end, WEXITED | WNOWAIT), 0);    // still in the list of processes
    // The child's unfinished film and that of this process.
    ASSERT_EQ (folder.getNumberOfChildFiles (File::findFiles), 2);

    // The process number stands between two dashes in a note's name, which is how this one is
    // found.
    const auto note = notes.findChildFiles (File::findFiles, false, "*-" + juce::String (killed) + "-*")[0];

    // One that a program on another machine writes, which shares this home
    const auto ofAnotherMachine = notes.getChildFile ("another-" + juce::String (killed) + "-1"),
        elsewhere = cache.getChildFile ("c.mov.part");
    // It has the dead child's number but another machine at the start of its name. Whether that
    // program still runs can't be told from here, so its file has to stay.
    ASSERT_TRUE (elsewhere.create() && ofAnotherMachine.replaceWithText (elsewhere.getFullPathName()));

    // Notes as others could lay them there: one of theirs, and one that leads out of the cache.
    const auto lay = [&] (const char* name, const juce::String& path)
    {
        // The name only gets one more digit at its end, so by its name the note still belongs to
        // the killed process.
        const auto laid = note.getSiblingFile (note.getFileName() + name);
        EXPECT_TRUE (laid.replaceWithText (path));
        return laid;
    };
    const auto users = cache.getChildFile ("user's.part");
    const auto theirs = lay ("1", users.getFullPathName());
    // This path begins with the cache but goes up again with "..", to the folder "mine". Comparing
    // only the beginnings of the texts would accept it.
    lay ("2", cache.getFullPathName() + "/../" + folder.getRelativePathFrom (cache.getParentDirectory()) + "/mine");
    const auto download = test::temporaryFolder().getChildFile ("film.mp4.part");    // the notes can have come from another home
    lay ("3", download.getFullPathName());
    const auto letter = test::temporaryFolder().getChildFile ("Letters/a.odt"), link = cache.getChildFile ("link out");
    ASSERT_TRUE (letter.create() && letter.getParentDirectory().getParentDirectory().createSymbolicLink (link, false));
    // This one has no "..", but "link out" is a link that leads from the cache to where the
    // letters lie.
    lay ("4", link.getChildFile ("Letters").getFullPathName());
    // Given to another user, the first note may no longer be obeyed. Without root it stays the
    // user's own.
    const bool canGiveAway = download.create() && users.create() && chown (theirs.getFullPathName().toRawUTF8(), 12345, 12345) == 0;    // as root only

    // Who can write there, too, gives the name of a work folder to a project of the user's.
    const auto place = shared.findChildFiles (File::findDirectories, false)[0];
    // The work folder is set aside, and the project, with one file in it, gets its name. The note
    // now leads to the project.
    ASSERT_TRUE (place.moveFileTo (shared.getChildFile ("aside")) && project.getChildFile (place.getFileName()).create()
                  && project.moveFileTo (place));
    setMode (place, 0755);

    // The path in the note is gone, as when the stick is pulled out. The sweep can't delete the
    // file then, and it must not forget the note.
    stick.moveFileTo (pulledOut);
    desktop::Leftovers::sweep (notes);
    EXPECT_EQ (place.getNumberOfChildFiles (File::findFiles), 1);
    // With the note given away the file stays. Otherwise it is an ordinary leftover in the cache
    // and is removed.
    EXPECT_EQ (users.exists(), canGiveAway);
    EXPECT_TRUE (download.exists()) << "a web browser's";
    EXPECT_TRUE (letter.exists());
    EXPECT_EQ (pulledOut.getNumberOfChildFiles (File::findFiles), 1);
    pulledOut.moveFileTo (stick);
    // The stick is back, and the note that was kept leads this sweep to the file.
    desktop::Leftovers::sweep (notes);
    EXPECT_EQ (stick.getNumberOfChildFiles (File::findFiles), 0);
    waitpid (killed, nullptr, 0);
    EXPECT_EQ (folder.findChildFiles (File::findFiles, false), juce::Array { ofALivingOne.file() });
    EXPECT_EQ (folder.findChildFiles (File::findDirectories, false), juce::Array { folder.getChildFile ("mine") });
    EXPECT_TRUE (folder.getChildFile ("mine/c.png").existsAsFile());
    EXPECT_FALSE (cache.getChildFile ("unpacked").exists());
    EXPECT_TRUE (elsewhere.exists());
    // The note of the living file and that of the other machine. Those of the dead process are
    // gone.
    EXPECT_EQ (notes.getNumberOfChildFiles (File::findFiles), 2);
}

// The system shows a stick for a moment after it was pulled out.
TEST (UnfinishedFile, StaysNotedWhereItsDriveTakesNoChangeAnyMore)
{
    const auto folder = test::temporaryFolder(), notes = test::temporaryFolder().getChildFile ("notes");
    desktop::Leftovers::sweep (notes);

    // In the first round the file can be deleted as usual, in the second its deletion fails.
    for (const bool isLast : { false, true })
    {
        // Declared before the unfinished file and so destroyed after it: the switch is still set
        // when that one deletes its file.
        const juce::ScopedValueSetter pulledOut (isPulledOut, isLast);
        const desktop::UnfinishedFile unfinished (folder.getChildFile ("a.mov"));
        EXPECT_TRUE (unfinished.file().create());
    }

    const auto left = folder.findChildFiles (File::findFiles, false);
    ASSERT_EQ (left.size(), 1);
    EXPECT_TRUE (desktop::Leftovers::contain (left[0]));
    // One file, one note: the first round has removed both of its own.
    EXPECT_EQ (notes.getNumberOfChildFiles (File::findFiles), 1);
}

// The user may leave the old disk connected for a while.
TEST (UnfinishedFile, OfACopiedHomeIsGivenBackThere)
{
    const auto home = File::getSpecialLocation (File::userHomeDirectory), former = test::temporaryFolder(),
               notes = test::temporaryFolder().getChildFile ("notes"), films = former.getChildFile ("Films"), copy = home.getChildFile ("Films");
    ASSERT_TRUE (films.createDirectory());
    desktop::Leftovers::sweep (notes);
    const auto killed = fork();

    if (killed == 0)
    {
        // Set only in the child, so its notes are those of the former home, while this process
        // keeps its own.
        setenv ("HOME", former.getFullPathName().toRawUTF8(), 1);
        const desktop::WorkFolder work (films.getChildFile ("Clip"));
        // Marks what is in the work folder as films, which are given back to the user instead of
        // being thrown away.
        desktop::Leftovers::note (work.get(), desktop::Leftovers::films);
        work.get().getChildFile ("Clip/1.png").create();
        raise (SIGKILL);
    }

    waitpid (killed, nullptr, 0);
    // Takes the hidden work folder along. At the sweep it exists twice, on the old disk, as noted,
    // and in the present home.
    std::filesystem::copy (films.getFullPathName().toStdString(), copy.getFullPathName().toStdString(),
                           std::filesystem::copy_options::recursive);
    desktop::Leftovers::sweep (notes);
    EXPECT_TRUE (copy.getChildFile ("Clip/1.png").existsAsFile());
    // Only "Clip" is there, so the work folder itself is gone after its contents were moved out.
    EXPECT_EQ (copy.getNumberOfChildFiles (File::findFilesAndDirectories), 1);
    // The films are given back only once, in the present home, and not on the old disk as well.
    EXPECT_FALSE (films.getChildFile ("Clip").exists());
    EXPECT_TRUE (copy.deleteRecursively());
}

// Each boot numbers its processes anew, and a user's session has a thousand of them. Networks give the computer other names.
TEST (UnfinishedFile, OfAnEarlierBootIsRemovedThoughAnotherProgramHasItsNumber)
{
    for (const bool isRenamed : { false, true })
    {
        const auto cache = test::temporaryFolder(), notes = cache.getChildFile ("notes"),
                   unfinished = test::temporaryFolder().getChildFile (".film.part");
        desktop::Leftovers::sweep (notes);
        ASSERT_TRUE (unfinished.create());
        desktop::Leftovers::note (unfinished);
        const auto noted = notes.findChildFiles (File::findFiles, false)[0];
        const auto machine = noted.getFileName().upToFirstOccurrenceOf ("-", false, false);
        // The parent process surely runs during the test. The note now bears its number, as if
        // that process had made the file.
        const auto note = noted.getSiblingFile ((isRenamed ? "another" : machine) + "-" + juce::String (getppid()) + "-1");
        ASSERT_TRUE (noted.moveFileTo (note));
        desktop::Leftovers::sweep (notes);
        // As long as the boot in the note is the present one, a running process protects the file,
        // also under another machine name.
        EXPECT_TRUE (unfinished.exists()) << "its program runs";

        juce::MemoryBlock text;
        ASSERT_TRUE (note.loadFileAsData (text));
        // The boot is what follows the last space. Searching from the end matters, since the path
        // before it can have spaces too.
        const auto boot = std::string (text.begin(), text.end()).rfind (' ');
        ASSERT_NE (boot, std::string::npos);
        text.setSize (boot);
        // A space and seven letters, eight bytes without the closing zero. Now the number belongs
        // to a process of another boot, and that the parent runs means nothing.
        text.append (" another", 8);
        ASSERT_TRUE (note.replaceWithData (text.getData(), text.getSize()));
        desktop::Leftovers::sweep (notes);
        EXPECT_FALSE (unfinished.exists()) << isRenamed;
    }
}

TEST (UnfinishedFile, IsThereAlsoWhereTheDriveCountsNoNames)
{
    const desktop::WorkFolder work (test::temporaryFolder().getChildFile ("a.mov"));
    const auto film = work.get().getChildFile ("a.mov");
    // From here on fstat shows each regular file as if it had been deleted. write() must not
    // conclude from that alone that its file is lost.
    const juce::ScopedValueSetter<bool> odd (countsNames, false);
    EXPECT_TRUE (desktop::UnfinishedFile::write (film, "film", 4));
    EXPECT_EQ (film.loadFileAsString(), "film");
}

// As long as somebody has it open. NTFS and NFS drives do so.
TEST (UnfinishedFile, IsWholeWhereADriveOnlyHidesWhatIsDeleted)
{
    const desktop::WorkFolder work (test::temporaryFolder().getChildFile ("a.mov"));
    const auto film = work.get().getChildFile ("a.mov"), hidden = film.getSiblingFile (".hidden");
    desktop::UnfinishedFile unfinished (film);
    const int out = unfinished.open (O_RDWR);
    // The file gets another name while it is open, as such a drive does when it is deleted. Its
    // count of names stays at one, so only a look at the temporary name shows that it is missing.
    ASSERT_TRUE (unfinished.writeAll (out, "film", 4) && unfinished.file().moveFileTo (hidden));
    // While the handle is open the contents can still be read, so this is the last moment to put
    // the file back under its name.
    EXPECT_TRUE (unfinished.close (out));
    // Cuts the contents off before the name goes. If the restored file were only a second name for
    // the same data, the film would now be empty; it has to be a copy.
    std::filesystem::resize_file (hidden.getFullPathName().toStdString(), 0);    // now it is gone for good
    EXPECT_TRUE (hidden.deleteFile() && unfinished.finish());
    EXPECT_EQ (film.loadFileAsString(), "film");
}

TEST (UnfinishedFile, IsNeverCutOffWhenItsDriveIsFullForAMoment)
{
    const desktop::WorkFolder work (test::temporaryFolder().getChildFile ("a.mov"));
    const auto film = work.get().getChildFile ("a.mov");
    const std::string contents (5000, 'f');
    desktop::UnfinishedFile unfinished (film);
    const int out = unfinished.open (O_RDWR);
    ASSERT_TRUE (unfinished.writeAll (out, contents.data(), contents.size()) && unfinished.file().deleteFile());

    {
        const FullDrive full;
        // There is no room to restore the file now. What this returns is not checked; it counts
        // that no shortened file passes for the whole one afterwards.
        unfinished.close (out);
    }

    EXPECT_TRUE (unfinished.finish());
    // The size must be the full 5000 bytes, since a copy that broke off on the full drive would
    // still have a file to show.
    EXPECT_EQ (film.getSize(), (juce::int64) contents.size());
}
