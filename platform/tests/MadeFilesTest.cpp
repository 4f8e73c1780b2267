/*
 * Exercises the notes that are kept of written files, and what may be overwritten or removed later
 * because of them. MadeFiles keeps its list under a name, so a second object with that name finds
 * the notes as the next start of the program would. Its tests write and note files, then change,
 * move, copy or link them as a user or an archive might, and check that made files are still told
 * from the user's. Later tests cover NotesOfAll, which searches the lists, NotedWrites, which has
 * copyFile note what it writes, and work folders that delete themselves.
 */
#include <platform/MadeFiles.h>
#include <platform/NotedWrites.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/UsersLinks.h>
#include <testkit/TestKit.h>
#include <linux/magic.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/vfs.h>
#include <unistd.h>
#include <regex>

using desktop::MadeFiles;
using juce::File;

// Read by the statfs below. Only the test with the stick sets it, for one case at a time, so the
// other tests see the true type of their drive.
static bool isOnStick = false;

// Takes the place of the C library's function in this program, so code linked into it can be told
// that a folder lies on a FAT drive. The system call still does the real query, and only the type
// is replaced, so sizes and free space stay true.
extern "C" int statfs (const char* path, struct statfs* drive) noexcept
{
    const auto result = (int) syscall (SYS_statfs, path, drive);
    drive->f_type = isOnStick ? MSDOS_SUPER_MAGIC : drive->f_type;
    return result;
}

// The folder is made through the same notes, so that remove can take it away as well when it is
// empty. The file is noted only after its text is written, because the note has to describe the
// finished file. Files with the default text all have 7 bytes, so their size can't tell them
// apart.
static File write (MadeFiles& made, const File& file, const char* text = "preview")
{
    EXPECT_TRUE (made.makeFolder (file.getParentDirectory()));
    file.replaceWithText (text);
    made.add (file);
    return file;
}

TEST (MadeFiles, AloneAreRemoved)
{
    const auto place = test::temporaryFolder(), volume = place.getChildFile ("Loops"), beside = test::temporaryFolder();
    File preview, edited, retouched, colleagues, strangeName;

    {
        MadeFiles made ("volume Loops");
        preview = write (made, volume.getChildFile ("clips/a.mov"));
        edited = write (made, volume.getChildFile ("clips/b.mov"));
        retouched = write (made, volume.getChildFile ("clips/d.bmp"));
        colleagues = write (made, volume.getChildFile ("clips/e.mov"));
        // A line break in a name must not split its note in two, or the file would not be found
        // again in the list.
        strangeName = write (made, volume.getChildFile ("x\n~"));
        write (made, volume.getChildFile ("empty then/c.mov"));
    }

    const auto own = volume.getChildFile ("clips/mine.txt"), outside = beside.getChildFile ("a.mov");
    own.replaceWithText ("notes");
    outside.replaceWithText ("preview");
    // These are 16 bytes instead of 7, so the size alone shows the change. The next file keeps its
    // 7 bytes, and only its time can tell.
    edited.replaceWithText ("my own cut of it");
    retouched.replaceWithText ("PREVIEW");    // some formats keep their length, and chance the minute
    // Whole hours are what another time zone would explain, but that excuse holds only for a
    // stick. Here they have to count as a change.
    retouched.setLastModificationTime (juce::Time::getCurrentTime() + juce::RelativeTime::hours (3));
    // A group of -1 leaves the group as it is. Without root the call fails, the file still belongs
    // to the one who made it, and it has to go like the others. The check after remove follows
    // either outcome.
    const bool isGivenAway = chown (colleagues.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) == 0;    // as root only

    MadeFiles made ("volume Loops");    // as the next start finds it
    EXPECT_TRUE (made.mayWrite (preview));
    EXPECT_FALSE (made.mayWrite (edited) || made.mayWrite (own));
    EXPECT_FALSE (MadeFiles ("volume Other").mayWrite (preview));

    EXPECT_TRUE (made.remove());
    // The folder of c.mov goes because it was made and nothing is left in it. The clips folder
    // can't go, as the user's mine.txt lies there.
    EXPECT_FALSE (preview.exists() || strangeName.exists() || volume.getChildFile ("empty then").exists());
    EXPECT_TRUE (own.exists() && edited.exists() && retouched.exists() && outside.exists() && place.exists());
    EXPECT_EQ (colleagues.exists(), isGivenAway);
    // Files that were kept because they have changed are no longer noted either. From now on they
    // are simply the user's.
    EXPECT_TRUE (MadeFiles ("volume Loops").isEmpty());
}

// Some programs give it its former time again. No test can wait so long, nor set back what the drive tells, so the note has an earlier time.
TEST (MadeFiles, StayWhenOnlyTheirDriveKnowsThatTheyHaveChanged)
{
    const auto file = test::temporaryFolder().getChildFile ("Songs/a.mp3");

    // The note is set back by 100 seconds, which still passes as the same file, so it is removed.
    // With 200 seconds it counts as changed and stays. The tolerance therefore lies somewhere
    // between the two.
    for (const auto& [seconds, hasChanged] : { std::pair (100, false), { 200, true } })
    {
        { MadeFiles made ("volume Songs"); write (made, file); }

        // The name of the list's own file isn't known here, so all lists are read, and only one
        // that names this path gets another time.
        for (const auto& list : desktop::Folders::maker().getChildFile ("Made").findChildFiles (File::findFiles, false))
        {
            juce::MemoryBlock notes;
            ASSERT_TRUE (list.loadFileAsData (notes));
            std::string text (notes.begin(), notes.end());
            // The time stands between the last colon and the space before the path, in hundredths
            // of a second. For 100 seconds, 10000 is taken off, so ":500000 /x/a.mp3" would become
            // ":490000 /x/a.mp3". Without a match, begin has no meaning, which is why end is
            // tested before the text is changed.
            const auto end = text.rfind (" " + file.getFullPathName().toStdString()), begin = text.rfind (':', end) + 1;

            if (end != std::string::npos)
                text.replace (begin, end - begin, std::to_string (std::stoll (text.substr (begin, end - begin)) - 100 * seconds));

            ASSERT_TRUE (list.replaceWithData (text.data(), text.size()));
        }

        EXPECT_TRUE (MadeFiles ("volume Songs").remove());
        EXPECT_EQ (file.existsAsFile(), hasChanged);
    }
}

// Which stores the clock on the wall, and the system knows only the present time zone.
TEST (MadeFiles, AreKnownOnAStickAfterAJourney)
{
    // Time zones differ by whole quarters of an hour. On the stick 345 minutes are 23 quarters and
    // pass, while 340 are no whole number of them and don't. The last case has a plausible shift,
    // but its drive is no stick.
    const struct { bool isStick; int minutes; bool areKnown; } cases[]
    {
        { true, -9 * 60, true }, { true, 5 * 60 + 45, true }, { true, 5 * 60 + 40, false }, { false, -9 * 60, false }
    };

    for (const auto& c : cases)
    {
        SCOPED_TRACE (c.minutes);
        const juce::ScopedValueSetter<bool> drive (isOnStick, c.isStick);
        const auto folder = test::temporaryFolder().getChildFile ("Loops");
        const auto shift = [&] (const File& file, int seconds)
        {
            EXPECT_TRUE (file.setLastModificationTime (file.getLastModificationTime() + juce::RelativeTime (60 * c.minutes + seconds)));
        };
        MadeFiles made ("volume on a stick");

        // Every other file is one second earlier as well, since FAT stores times in steps of two
        // seconds. The notes have to bear this rounding on top of the shift.
        for (int i = 0; i < 50; ++i)
            shift (write (made, folder.getChildFile (juce::String (i) + ".mov")), -(i % 2));

        const auto retouched = write (made, folder.getChildFile ("retouched.bmp"));
        retouched.replaceWithText ("PREVIEW");
        // Has the shift of the others and 17 minutes more, so -540 becomes -523, which is no whole
        // number of quarters. It must stay even where the other fifty are recognised.
        shift (retouched, 17 * 60);
        EXPECT_EQ (made.mayWrite (folder.getChildFile ("7.mov")), c.areKnown);
        made.remove();
        // Fifty clips and the retouched picture make 51. Where the shift is accepted only the
        // picture is left, otherwise nothing may go.
        EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), c.areKnown ? 1 : 51);
        EXPECT_EQ (retouched.loadFileAsString(), "PREVIEW");
        // The next case uses the same name, so it must not find the notes of this one.
        made.forget();
        folder.deleteRecursively();
    }
}

TEST (MadeFiles, FollowNoLinkThatCameInTheirPlace)
{
    const auto place = test::temporaryFolder(), users = test::temporaryFolder();
    MadeFiles made ("volume Linked");
    const auto preview = write (made, place.getChildFile ("Linked/clips/a.mov"));
    const auto twin = users.getChildFile ("a.mov");
    // The user's file gets the same name, size and time as the made one. Only the link on the way
    // to it can then show that it is another.
    ASSERT_TRUE (preview.copyFileTo (twin) && twin.setLastModificationTime (preview.getLastModificationTime()));

    ASSERT_TRUE (preview.deleteFile() && preview.getParentDirectory().deleteFile());
    // The object it is called on is the target, and the argument is where the link is put. The
    // path that was noted now leads into the user's folder.
    ASSERT_TRUE (users.createSymbolicLink (preview.getParentDirectory(), false));

    // An existing file, a new file and a new folder are all refused, since each would be reached
    // through the link.
    EXPECT_FALSE (made.mayWrite (preview) || made.mayWrite (preview.getSiblingFile ("new.mov"))
                  || made.makeFolder (preview.getSiblingFile ("x")));
    made.remove();
    EXPECT_TRUE (twin.exists());
}

// He may have moved what was made to a larger drive. Archives can bring links, too, and files of the same names, sizes and times.
TEST (MadeFiles, BehindLinksCountOnlyWhereTheUserHasAgreed)
{
    const auto place = test::temporaryFolder(), location = place.getChildFile ("Bob/Previews"), volume = location.getChildFile ("Loops");
    File preview;

    {
        MadeFiles made ("volume Led");
        preview = write (made, volume.getChildFile ("clips/a.mov"));
    }

    // Puts the folder elsewhere and leaves a link at its former path, so the noted paths still
    // open the same files, now through a link.
    const auto moveBehindLink = [&] (const File& folder, const char* newPlace)
    {
        const auto elsewhere = place.getChildFile (newPlace);
        EXPECT_TRUE (folder.moveFileTo (elsewhere) && elsewhere.createSymbolicLink (folder, false));
    };

    // In the second round the outer folder moves too, and the noted path then passes two links:
    // Previews leads to Disk, and Loops in it leads to Films. The inner one was agreed to in the
    // first round, so only the outer one may be asked about.
    for (const auto& [folder, newPlace] : { std::pair (volume, "Films"), std::pair (location, "Disk") })
    {
        moveBehindLink (folder, newPlace);
        const MadeFiles made ("volume Led");
        EXPECT_FALSE (made.contains (preview) || made.mayWrite (preview.getSiblingFile ("new.mov")) || made.isInPlace (volume));
        EXPECT_EQ (made.findLedElsewhere().at (0), folder);

        ASSERT_TRUE (desktop::usersLinks::agreeTo (volume));
        EXPECT_TRUE (made.contains (preview) && made.isInPlace (volume) && made.findLedElsewhere().empty());
    }

    // It says the same as before, but the next archive lets that lead elsewhere.
    const auto films = place.getChildFile ("Films"), letters = place.getChildFile ("Letters");
    // The link at Loops still names Films, but Films is now a link itself. An agreement that
    // looked only at the text of the first link would go on holding, so the whole way has to
    // count.
    ASSERT_TRUE (films.moveFileTo (letters) && letters.createSymbolicLink (films, false));
    MadeFiles made ("volume Led");
    EXPECT_FALSE (made.contains (preview));
    // Having nothing to delete is no failure. The files and the user's link stay.
    EXPECT_TRUE (made.remove() && preview.exists() && volume.isSymbolicLink());
}

// Whoever chooses the names can give two paths one simple hash.
TEST (MadeFiles, KnowAnAcceptedLinkByWhereItLeads)
{
    const auto place = test::temporaryFolder(), link = place.getChildFile ("link");
    // JUCE multiplies by 101 and adds the next character. After the common "Fil", one name gives
    // 108 * 101 + 216 = 11124 and the other 109 * 101 + 115 = 11124, so both hashes are equal. An
    // agreement kept as such a hash would accept the second link for the first.
    const auto first = place.getChildFile (juce::String::fromUTF8 ("Fill\u00d8")), second = place.getChildFile ("Films");
    ASSERT_TRUE (first.createDirectory() && second.createDirectory() && File::createSymbolicLink (link, first.getFileName(), false));
    EXPECT_EQ (first.getFileName().hashCode64(), second.getFileName().hashCode64());
    EXPECT_TRUE (desktop::usersLinks::agreeTo (link) && desktop::usersLinks::contain (link));
    ASSERT_TRUE (link.deleteFile() && File::createSymbolicLink (link, second.getFileName(), false));
    EXPECT_FALSE (desktop::usersLinks::contain (link));
}

// He has moved the files once more since the last install, and another time that drive isn't connected.
TEST (MadeFiles, LeaveTheUsersLinkWhereverItLeadsByNow)
{
    for (const bool isConnected : { true, false })
    {
        const auto place = test::temporaryFolder(), link = place.getChildFile ("Loops"), second = place.getChildFile ("second");
        // Remembers in its own variable where the files lie now. In the first call that is the
        // folder itself, whose move frees the path for the link. In later calls the link is there
        // already and has to be deleted before a new one can take its place.
        auto moveTo = [&, now = link] (const File& drive) mutable
        {
            const auto before = std::exchange (now, drive);
            return before.moveFileTo (drive) && (before == link || link.deleteFile()) && drive.createSymbolicLink (link, false);
        };
        MadeFiles made ("volume Moved twice");
        write (made, link.getChildFile ("clips/a.mov"));
        ASSERT_TRUE (moveTo (place.getChildFile ("first")));
        ASSERT_TRUE (desktop::usersLinks::agreeTo (link));
        // Without the last move the link leads to a folder that is there, with it the link leads
        // nowhere, as when the drive is away.
        ASSERT_TRUE (moveTo (second) && desktop::usersLinks::agreeTo (link)
                     && (isConnected || second.moveFileTo (place.getChildFile ("away"))));
        made.remove();
        EXPECT_TRUE (link.isSymbolicLink());
        // If connected, the folder stays but its clips are gone. Otherwise the path doesn't exist,
        // which gives 0 as well. In both cases the link has to survive.
        EXPECT_EQ (second.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
        made.forget();
    }
}

// Films of one length often have one size.
TEST (MadeFiles, AreKnownByTheirTimesWhereTheseAreKept)
{
    const auto place = test::temporaryFolder();
    MadeFiles made ("volume Dated");
    std::vector<File> clips;

    for (auto* name : { "a.mov", "b.mov", "c.mov", "d.mov" })
        clips.push_back (write (made, place.getChildFile (name)));

    const auto later = juce::Time::getCurrentTime() + juce::RelativeTime::days (1);
    // The other three still have the times that were noted, so times are evidently kept here, and
    // a different one means a change.
    ASSERT_TRUE (clips[1].setLastModificationTime (later));
    EXPECT_TRUE (made.isAsMade (clips[0]) && ! made.isAsMade (clips[1]));

    for (const auto& clip : clips)    // the home is copied
        ASSERT_TRUE (clip.setLastModificationTime (later));

    // The five new files have the times that were noted, and there are more of them than of the
    // four copied ones. A simple majority over the whole list would now take clips[1] for changed.
    for (auto* name : { "e.mov", "f.mov", "g.mov", "h.mov", "i.mov" })    // and gets more of the volume
        write (made, place.getChildFile ("later").getChildFile (name));

    EXPECT_TRUE (made.isAsMade (clips[1]));
    // When times have lost their meaning the size still counts.
    EXPECT_TRUE (clips[1].replaceWithText ("of another size") && ! made.isAsMade (clips[1]));
    EXPECT_FALSE (made.isAsMade (place.getChildFile ("unknown.mov")));

    // Nothing tells of a copy: there is no other one, or he has changed two of three.
    for (const bool areThree : { false, true })
    {
        MadeFiles few ("volume Few");
        const auto folder = place.getChildFile (areThree ? "three" : "one"), picture = write (few, folder.getChildFile ("a.bmp"));

        if (areThree)
        {
            write (few, folder.getChildFile ("b.bmp"));
            // This one has changed before the picture does. Then two of three have a new time and
            // b.bmp still has its own, which must not be taken for a copy of the whole folder.
            ASSERT_TRUE (write (few, folder.getChildFile ("c.bmp")).setLastModificationTime (later));
        }

        EXPECT_TRUE (few.isAsMade (picture));
        EXPECT_TRUE (picture.setLastModificationTime (later) && ! few.isAsMade (picture)) << areThree;
        few.forget();
    }
}

TEST (MadeFiles, MoveWithTheirFolderAndWaitForTheirDrive)
{
    const auto drive = test::temporaryFolder(), other = test::temporaryFolder();
    MadeFiles made ("volume Moved");
    write (made, drive.getChildFile ("mount/Moved/a.mov"));
    ASSERT_TRUE (write (made, drive.getChildFile ("mount/Moved/b.mov")).replaceWithText ("by the user"));
    ASSERT_TRUE (drive.getChildFile ("mount/Moved").moveFileTo (other.getChildFile ("Moved")));
    MadeFiles::forEach ([&] (auto& each) { each.moved (drive.getChildFile ("mount/Moved"), other.getChildFile ("Moved")); });
    EXPECT_TRUE (MadeFiles ("volume Moved").contains (other.getChildFile ("Moved/a.mov")));
    // This object had read its notes before the lists were changed above, so it is told of the
    // move itself. Hearing of the same move again must do no harm.
    made.moved (drive.getChildFile ("mount/Moved"), other.getChildFile ("Moved"));

    const auto changed = other.getChildFile ("Moved/b.mov");
    // A changed file is still listed, but no longer counts as contained. It is deleted here, as it
    // would otherwise keep the folder from being removed below.
    EXPECT_TRUE (std::ranges::count (made.getFiles(), changed) == 1 && ! made.contains (changed) && changed.deleteFile());

    const auto away = other.getSiblingFile (other.getFileName() + " away");
    ASSERT_TRUE (other.moveFileTo (away));
    // Files that can't be reached are not taken for deleted ones. The call reports that it isn't
    // done and keeps the notes, so the same call succeeds once the folder is back.
    EXPECT_FALSE (made.remove());
    ASSERT_TRUE (away.moveFileTo (other));
    EXPECT_TRUE (made.remove());
    EXPECT_FALSE (other.getChildFile ("Moved").exists());
}

// Projects still name the former place, so the user lets a link lead from there to the new one. Later he moves the folder around one, too.
TEST (MadeFiles, AreNotAskedAboutWhereTheyLayBeforeAMove)
{
    const auto place = test::temporaryFolder(), library = place.getChildFile ("Library"), disk = place.getChildFile ("Disk"),
               drive = place.getChildFile ("Drive"), volume = drive.getChildFile ("Loops");
    ASSERT_TRUE (library.getChildFile ("Loops").createDirectory() && drive.createDirectory());
    MadeFiles made ("volume Taken along"), watched ("folders that are watched");
    made.add (library.getChildFile ("Loops"));    // it was found there
    write (made, library.getChildFile ("Loops/clips/a.mov"));
    // Notes the place without having made anything in it. This makes the difference below, where
    // both lists meet the same link.
    watched.notePlace (library);

    // Moves the folder on the drive first and then tells all lists, so that they find the files at
    // the new place when they are asked.
    const auto move = [&] (const File& from, const File& to)
    {
        EXPECT_TRUE (from.moveFileTo (to));
        MadeFiles::forEach ([&] (auto& each) { each.moved (from, to); });
    };
    const auto isAskedAbout = [] (const char* thing) { return ! MadeFiles (thing).findLedElsewhere().empty(); };

    move (library, disk);
    ASSERT_TRUE (disk.createSymbolicLink (library, false));
    EXPECT_FALSE (isAskedAbout ("volume Taken along"));
    EXPECT_TRUE (isAskedAbout ("folders that are watched")) << "nothing was made there, and it is still watched";

    // The volume leaves Disk before Disk itself becomes a link. What happens to that path
    // afterwards must not concern the volume any more.
    move (disk.getChildFile ("Loops"), volume);
    const auto elsewhere = place.getChildFile ("Elsewhere");
    ASSERT_TRUE (disk.moveFileTo (elsewhere) && elsewhere.createSymbolicLink (disk, false));
    EXPECT_FALSE (isAskedAbout ("volume Taken along"));

    MadeFiles then ("volume Taken along");
    EXPECT_TRUE (then.contains (volume.getChildFile ("clips/a.mov")) && then.remove() && ! volume.exists());
}

// He had deleted the one that was made. But a home is copied as well, and backups come back.
TEST (MadeFiles, LeaveAFolderThatTheUserHasMadeSince)
{
    using Change = std::function<void (const File& folder)>;
    // The result is a new folder with the same files in it, so it can be known only by what it
    // holds.
    const auto copyBack = [] (const File& folder)
    {
        const auto before = folder.getSiblingFile ("before");
        EXPECT_TRUE (folder.moveFileTo (before) && before.copyDirectoryTo (folder));
    };
    const auto makeAnew = [] (const File& folder) { EXPECT_TRUE (folder.deleteRecursively() && folder.createDirectory()); };
    const auto edit = [] (const File& file) { EXPECT_TRUE (file.replaceWithText ("what the user has made of it")); };
    const auto makeOlder = [] (const File& folder)
    {
        for (const auto& file : folder.findChildFiles (File::findFiles, true))
            EXPECT_TRUE (file.setLastModificationTime (juce::Time::getCurrentTime() - juce::RelativeTime::days (9)));
    };

    // Each case has its name, whether the folder must still count as the one that was made, and
    // what happens to it between two starts. Two things can speak for it: it is the same folder,
    // whatever has become of its files, or enough of its noted files are in it unchanged.
    const std::vector<std::tuple<const char*, bool, Change>> cases {
        { "as it was made", true, [] (auto&) {} },
        { "another name for a while", true, [] (auto& folder)
          {
              EXPECT_TRUE (folder.moveFileTo (folder.getSiblingFile ("x")) && folder.getSiblingFile ("x").moveFileTo (folder));
          } },
        { "all but one file deleted, and that edited", true, [&] (auto& folder)
          {
              // It is still the same folder, so it needs no unchanged file as proof. In a copy the
              // same loss would decide against it.
              EXPECT_TRUE (folder.getChildFile ("clips").deleteRecursively());
              edit (folder.getChildFile ("a.mov"));
          } },
        { "copied", true, copyBack },
        { "copied, and one file edited", true, [&] (auto& folder)
          {
              copyBack (folder);
              // The clips a.mov and c.mov are still as noted, which is enough for a copy.
              edit (folder.getChildFile ("clips/b.mov"));
          } },
        { "copied without times", true, [&] (auto& folder)
          {
              copyBack (folder);
              makeOlder (folder);
          } },
        { "his own, with files that are called alike", false, [&] (auto& folder)
          {
              copyBack (folder);

              // Now every noted file that had contents differs. Untitled.txt is still equal, but
              // empty files are all alike and prove nothing.
              for (auto* name : { "a.mov", "clips/b.mov", "clips/c.mov" })
                  edit (folder.getChildFile (name));
          } },
        { "his own, with one of the same files, and an empty one", false, [&] (auto& folder)
          {
              copyBack (folder);
              // Leaves a.mov as the only unchanged file with contents, beside the empty one. One
              // match could be a file that the user has taken over, so it isn't enough.
              EXPECT_TRUE (folder.getChildFile ("clips").deleteRecursively());
              edit (folder.getChildFile ("To Anna.txt"));
          } },
        { "another one, still empty for him", true, [&] (auto& folder)
          {
              makeAnew (folder);
              edit (folder.getChildFile (".directory"));    // of a file manager
          } },
        { "another one with a hidden letter", false, [&] (auto& folder)
          {
              makeAnew (folder);
              // A leading dot alone doesn't make a file unimportant. Only what a file manager
              // leaves by itself may be passed over.
              edit (folder.getChildFile (".diary.odt"));
          } },
        { "another one with his letters", false, [&] (auto& folder)
          {
              makeAnew (folder);
              edit (folder.getChildFile ("a.mov"));
              EXPECT_TRUE (folder.getChildFile ("clips/2027").createDirectory());
          } } };

    for (const auto& [name, isOurs, change] : cases)
    {
        SCOPED_TRACE (name);
        const auto place = test::temporaryFolder(), folder = place.getChildFile ("Letters");

        {
            MadeFiles made ("volume Letters");

            for (auto* file : { "a.mov", "clips/b.mov", "clips/c.mov", "gone.mov" })
                write (made, folder.getChildFile (file));

            write (made, folder.getChildFile ("Untitled.txt"), "");
            made.leave ({ folder.getChildFile ("gone.mov") });    // the list is written anew
        }

        // Two such steps, so a folder that is made anew in a case can't get the same age as the
        // first one.
        juce::Thread::sleep (20);    // some drives store hundredths of a second
        change (folder);
        MadeFiles made ("volume Letters");
        EXPECT_EQ (made.isInPlace (folder), isOurs);
        EXPECT_EQ (made.contains (folder), isOurs);
        // Asked for a file that doesn't exist in any case, so the answer has to come from the
        // folder above it.
        EXPECT_EQ (made.isInAnother (folder.getChildFile ("clips/new.mov")), ! isOurs);
        made.forget();
    }
}

// Earlier versions didn't note it, and with a home that is taken over the folders of somebody else were meant.
TEST (MadeFiles, KnowAFolderThoughItsAgeWasNotNoted)
{
    const auto place = test::temporaryFolder(), kept = place.getChildFile ("Kept"), copied = place.getChildFile ("Copied"),
               anew = place.getChildFile ("Anew"), emptied = place.getChildFile ("Emptied"), ofBob = place.getChildFile ("bob/Letters"),
               his = place.getChildFile ("home/Letters");
    ASSERT_TRUE (his.getChildFile ("To Anna.txt").create());

    {
        MadeFiles made ("volume Letters");

        for (const auto& folder : { kept, copied, anew, emptied, ofBob })
            for (auto* name : { "a.mov", "b.mov", "c.mov" })
                write (made, folder.getChildFile (name));
    }

    for (const auto& list : desktop::Folders::maker().getChildFile ("Made").findChildFiles (File::findFiles, false))
    {
        juce::MemoryBlock notes;
        ASSERT_TRUE (list.loadFileAsData (notes));
        // Cuts the number before each path, so ":1234 /x" becomes " /x". The check below wants
        // every list to get shorter, which shows that there was a number to cut.
        const auto earlier = std::regex_replace (std::string (notes.begin(), notes.end()), std::regex (":[0-9]+ /"), " /");
        ASSERT_TRUE (earlier.size() < notes.getSize() && list.replaceWithData (earlier.data(), earlier.size()));
    }

    // More than one second, so that whatever is written from here on differs in its whole seconds
    // as well.
    juce::Thread::sleep (1100);    // files are noted with whole seconds
    // Here the folder is the same, but two files are gone and the third is edited. It must still
    // not be taken for somebody else's.
    ASSERT_TRUE (kept.getChildFile ("a.mov").deleteFile() && kept.getChildFile ("b.mov").deleteFile()
                  && kept.getChildFile ("c.mov").replaceWithText ("edited"));
    ASSERT_TRUE (copied.moveFileTo (place.getChildFile ("x")) && place.getChildFile ("x").copyDirectoryTo (copied));
    ASSERT_TRUE (anew.deleteRecursively() && anew.getChildFile ("To Anna.txt").create());
    ASSERT_TRUE (emptied.deleteRecursively() && emptied.createDirectory() && ofBob.getParentDirectory().deleteRecursively());

    MadeFiles made ("volume Letters");
    // The noted place now is home/Letters, where none of the clips lie, only a letter of his. So
    // it has to count as his folder.
    made.moved (ofBob.getParentDirectory(), his.getParentDirectory(), MadeFiles::By::user);
    // Comes after the folder was emptied and made anew. It isn't another's then, but it may have
    // held something else in between, and heldOthers has to go on saying so.
    made.add (emptied);    // by the next install, and then he writes his letters there

    for (const auto& [folder, isHis, mayHoldHis] : { std::tuple (kept, false, false), { copied, false, true }, { emptied, false, true },
                                                     { anew, true, true }, { his, true, true } })
    {
        SCOPED_TRACE (folder.getFileName());
        EXPECT_EQ (made.isInAnother (folder), isHis);
        EXPECT_EQ (made.heldOthers (folder), mayHoldHis);
    }

    made.forget();
}

// Archives, copies and whatever else writes files
// A package is uninstalled while it is being installed once more.
TEST (MadeFiles, StayNotedWhenOthersWriteTheListAnew)
{
    const auto place = test::temporaryFolder();
    MadeFiles install ("package Busy");
    const auto first = write (install, place.getChildFile ("a.mov"));
    EXPECT_TRUE (MadeFiles ("package Busy").remove (first));
    // This object read its notes while the first file was still in them. Writing its list as it
    // remembers it would bring that note back, so it has to take in what others have changed.
    const auto second = write (install, place.getChildFile ("b.mov"));
    MadeFiles uninstall ("package Busy");
    EXPECT_FALSE (uninstall.contains (first));
    EXPECT_TRUE (uninstall.contains (second) && uninstall.remove());

    // Both have read the notes by now.
    const auto third = write (install, place.getChildFile ("c.mov")), fourth = write (uninstall, place.getChildFile ("d.mov"));
    EXPECT_TRUE (install.remove (third));
    EXPECT_TRUE (MadeFiles ("package Busy").contains (fourth) && install.contains (fourth) && install.remove());
}

// Also when a list changes that was read before.
TEST (NotesOfAll, SayWhoHasNotedAFile)
{
    const auto file = test::temporaryFolder().getChildFile ("a.mov");
    // Makes a new NotesOfAll for each question, so what is tested is that nothing stale is kept
    // between them. The set makes the order of the names irrelevant.
    const auto find = [&]
    {
        auto things = desktop::NotesOfAll().findThings (file);
        return std::set<juce::String> (things.begin(), things.end());
    };
    MadeFiles one ("volume One"), two ("package Two");
    write (one, file);
    EXPECT_EQ (find(), (std::set<juce::String> { "volume One" }));
    // A note in the same folder must not count for the file itself, so there is still one name.
    write (two, file.getSiblingFile ("b.mov"));
    EXPECT_EQ (find().size(), 1u);
    two.add (file);
    EXPECT_EQ (find(), (std::set<juce::String> { "package Two", "volume One" }));
    one.forget();
    EXPECT_EQ (find(), (std::set<juce::String> { "package Two" }));
    two.forget();
}

TEST (NotedWrites, KeepWhatIsSomebodyElses)
{
    const auto place = test::temporaryFolder(), source = place.getChildFile ("source"), users = place.getChildFile ("Loops/mine.mov"),
               made = place.getChildFile ("Loops/clips/a.mov");
    source.replaceWithText ("preview");
    users.create();
    MadeFiles files ("volume Noted");

    {
        // As long as this lives, copyFile notes its targets in these files and refuses to replace
        // one that was there before and isn't noted. Both end with the block.
        const desktop::NotedWrites noted (files);
        EXPECT_THROW (desktop::copyFile (source, users, {}), desktop::Error);

        for (int i = 0; i < 2; ++i)    // its own it replaces
            desktop::copyFile (source, made, {});
    }

    // Outside the block the same copy is allowed, but it isn't noted. That is why remove leaves
    // this file in place.
    desktop::copyFile (source, users, {});
    EXPECT_TRUE (MadeFiles ("volume Noted").remove());
    EXPECT_FALSE (made.getParentDirectory().exists());
    EXPECT_TRUE (users.existsAsFile());
}

TEST (WorkFolder, GoesWithWhatItHoldsButNotWithWhatItsLinksLeadTo)
{
    const auto users = test::temporaryFolder();
    users.getChildFile ("thesis.odt").replaceWithText ("years");
    File folder;

    // One is made without a place and one beside a given file. The list holds both until the loop
    // is over, and only then do they delete their folders, with the links still inside.
    for (const auto& work : { std::make_shared<desktop::WorkFolder>(), std::make_shared<desktop::WorkFolder> (users.getChildFile ("x")) })
    {
        folder = work->get();
        ASSERT_TRUE (work->isThere() && users.createSymbolicLink (folder.getChildFile ("link"), false));
    }

    EXPECT_FALSE (folder.exists());
    EXPECT_TRUE (users.getChildFile ("thesis.odt").exists());
    EXPECT_EQ (users.getNumberOfChildFiles (File::findFilesAndDirectories), 1);
}

// Who shares the folder can't delete another's project there, but he can rename it.
TEST (WorkFolder, IsKnownByMoreThanItsName)
{
    const auto shared = test::temporaryFolder(), project = shared.getChildFile ("project"), elsewhere = shared.getChildFile ("elsewhere");
    ASSERT_TRUE (project.getChildFile ("film.mov").create());
    std::optional<desktop::WorkFolder> work (std::in_place, shared.getChildFile ("x.mov"));
    // The work folder has a hidden name and is the only such folder here, so this pattern finds
    // just that one.
    const auto place = shared.findChildFiles (File::findDirectories, false, ".*")[0];
    // The work folder gets another name and the project takes its former one. From here on the
    // path leads to somebody else's files.
    ASSERT_TRUE (place.moveFileTo (elsewhere) && project.moveFileTo (place));
    EXPECT_TRUE (desktop::UnfinishedFile::write (work->get().getChildFile ("film.mov"), "x", 1));
    work.reset();
    // The write reached the renamed work folder, not the project's empty film of the same name.
    // After that the work folder was emptied where it now lies.
    EXPECT_EQ (place.getChildFile ("film.mov").getSize(), 0);
    EXPECT_EQ (place.getNumberOfChildFiles (File::findFilesAndDirectories), 1);
    EXPECT_EQ (elsewhere.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
}

// During a render, say, which makes the former one anew for its film.
TEST (WorkFolder, GoesAlsoWhenTheUserHasRenamedTheFolderAroundIt)
{
    for (const bool isMadeAnew : { true, false })
    {
        const auto films = test::temporaryFolder().getChildFile ("Films"), renamed = films.getSiblingFile ("Done");
        ASSERT_TRUE (films.createDirectory());
        std::optional<desktop::WorkFolder> work (std::in_place, films.getChildFile ("x.mov"));
        // Renames the folder around the work folder while that is in use. In one case an empty
        // folder then stands at the former path, so finding something there proves nothing.
        ASSERT_TRUE (work->get().getChildFile ("x.mov").create() && films.moveFileTo (renamed)
                     && (! isMadeAnew || films.createDirectory()));
        work.reset();
        EXPECT_EQ (renamed.getNumberOfChildFiles (File::findFilesAndDirectories), 0) << isMadeAnew;
    }
}

TEST (PrivateFolder, IsTheOnlyOneThatGoesAsAWhole)
{
    const auto own = desktop::Folders::maker().getChildFile ("Downloads/x"), users = File ("~").getChildFile ("Writing");
    // JUCE takes "~" for the home folder, so this writes into the home that the test runs with.
    ASSERT_TRUE (users.createDirectory().wasOk() && users.getChildFile ("thesis.odt").replaceWithText ("years"));
    const auto link = own.getSiblingFile ("link");
    ASSERT_TRUE (own.createDirectory().wasOk() && users.createSymbolicLink (link, false));

    const auto library = desktop::Folders::maker().getChildFile ("Korvane3"), textures = library.getChildFile ("Textures");
    const auto packages = desktop::Folders::settings().getChildFile ("TzDownloads");
    ASSERT_TRUE (textures.createDirectory() && packages.createDirectory());

    // Covers the home and what lies above it, the program's own main folders, a path that leaves
    // Downloads through a link, and folders that merely lie beside Downloads or have it in their
    // name.
    for (const auto& refused : { File ("~"), File ("~").getParentDirectory(), desktop::Folders::maker(), desktop::Folders::support(), users,
                                 link.getChildFile ("thesis.odt"), library, textures, packages })
        EXPECT_FALSE (desktop::removePrivateFolder (refused)) << refused.getFullPathName();

    EXPECT_TRUE (desktop::removePrivateFolder (own.getParentDirectory()));
    // The link in Downloads was deleted with it, but not followed.
    EXPECT_TRUE (! own.exists() && users.getChildFile ("thesis.odt").exists());
}

// Archives can bring them, and each that is being emptied is open.
TEST (WorkFolder, GoesWithFoldersInThousandsOfFolders)
{
    rlimit before {};
    getrlimit (RLIMIT_NOFILE, &before);
    // Only the soft limit is lowered. The hard one keeps its value, as without it the former limit
    // could not be set again.
    const rlimit few { 500, before.rlim_max };
    const auto place = test::temporaryFolder();

    {
        const desktop::WorkFolder work (place.getChildFile ("any"));
        auto path = work.get().getFullPathName().toStdString();

        // The path grows by two characters a level, 3000 in all, which stays below the 4096 that
        // Linux allows for one path.
        for (int depth = 0; depth < 1500; ++depth)
            ASSERT_EQ (mkdir ((path += "/a").c_str(), 0700), 0);

        ASSERT_TRUE (File (path + "/film").replaceWithText ("large"));
        // Set last, so that it holds when the work folder is deleted at the end of the block. With
        // 1500 levels and 500 files, keeping each parent open on the way down would fail.
        setrlimit (RLIMIT_NOFILE, &few);
    }

    setrlimit (RLIMIT_NOFILE, &before);
    EXPECT_EQ (place.getNumberOfChildFiles (File::findFilesAndDirectories), 0);
}
