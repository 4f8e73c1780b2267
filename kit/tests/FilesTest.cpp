/*
 * Tries the kit's file helpers on real files in a temporary folder: deleting for the user, copying
 * folders, choosing free or visible names, unpacking an entry, checking an operation beforehand
 * and holding on to an opened document. Tests built on Files share its folder and helpers.
 * CopyingThread runs a whole copy within its constructor, so a test can read the status as soon as
 * it has the object, and its progress callback can stop the copy or change the destination
 * halfway. The replaced faccessat serves the whole program and refuses a file only while
 * closedFile names one.
 */
#include <kit/files/DeletionByUser.h>
#include <kit/files/DocumentAtHand.h>
#include <kit/files/FileJobs.h>
#include <kit/files/FileOperationCheck.h>
#include <kit/files/ForeignFileNames.h>
#include <kit/files/FreeFileNames.h>
#include <kit/files/KvCopyThread.h>
#include <kit/files/RealFolders.h>
#include <platform/FileMode.h>
#include <platform/desktop/Archive.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>
#include <testkit/Dialogs.h>
#include <testkit/FullDrive.h>
#include <testkit/Tags.h>
#include <testkit/TestKit.h>
#include <fcntl.h>
#include <fstream>
#include <sys/syscall.h>
#include <thread>
#include <unistd.h>

using juce::File;
using juce::String;

// Root may read everything.
static std::string closedFile;

// Takes the place of the C library's function, so it has to go to the system call directly;
// calling faccessat by name would end up here again. The system call has no flags, hence the
// unnamed last parameter.
extern "C" int faccessat (int folder, const char* path, int mode, int) noexcept    // by which the silent drive's "access" asks
{
    // Each path ends with an empty string, so without the first check every file would be refused
    // while closedFile is empty.
    const bool isClosed = ! closedFile.empty() && std::string_view (path).ends_with (closedFile);
    return isClosed ? (errno = EACCES, -1) : (int) syscall (SYS_faccessat, folder, path, mode);
}

// GoogleTest makes a new Files for each test, so folder is asked for again before each body runs.
struct Files : testing::Test
{
    // create() also makes the parent folders that are missing, so tests can write "a/b/.hidden"
    // straight away. Handing the file back lets a caller go on with it in the same expression.
    static File write (const File& file, const String& text)
    {
        file.create();
        file.replaceWithText (text);
        return file;
    }

    // Counts at every depth, hidden files included, but not the folder itself.
    static int countIn (const File& folder)    { return folder.findChildFiles (File::findFilesAndDirectories, true).size(); }

    const File folder = test::temporaryFolder();
};

// With a trash that works, the file moves there without a question. Once the trash can take
// nothing, the user is asked, and his answer decides about all the files together.
TEST_F (Files, OfTheUsersGoForGoodOnlyWhenHeSaysSo)
{
    const auto trash = File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash");
    const auto layout = write (folder.getChildFile ("Titles.tzlayout"), "his"), font = write (folder.getChildFile ("Gold.tzfont"), "his");
    using Utilities::Deletion;
    EXPECT_EQ (Utilities::deleteForUser ({ layout }), Deletion::finished);
    EXPECT_EQ (trash.getChildFile ("files/Titles.tzlayout").loadFileAsString(), "his");

    // create() leaves an ordinary file where the trash folder was, so nothing can be put beneath
    // it. The layout has to be written again because the first call moved it away.
    ASSERT_TRUE (trash.deleteRecursively() && trash.create() && write (layout, "his").existsAsFile());    // so it takes nothing
    const auto question = "would be deleted for good:\n\n" + layout.getFullPathName() + "\n" + font.getFullPathName();
    {
        // The answers stand in the order of the calls: "No" for the first, which must leave both
        // files, and "Yes" for the second. The question lists the full paths in the order given.
        const test::ModalAnswers answers ({ test::saying (question, "No"), test::saying (question, "Yes") });
        EXPECT_EQ (Utilities::deleteForUser ({ layout, font }), Deletion::refused);
        EXPECT_TRUE (layout.existsAsFile() && font.existsAsFile());
        EXPECT_EQ (Utilities::deleteForUser ({ layout, font }), Deletion::finished);
    }
    EXPECT_EQ (countIn (folder), 0);
    // A file that is no longer there counts as deleted, and this call stands outside the block
    // that holds the answers.
    EXPECT_EQ (Utilities::deleteForUser ({ font }), Deletion::finished) << "it has gone meanwhile";
    // Removes the file that stood in for the trash, so that a folder can be made there again.
    trash.deleteFile();
}

// Runs one copy from start to end while its constructor waits. Fractions end at 1, so a stop of 2
// is never reached and lets the copy finish, while 0.5 ends it halfway.
struct CopyingThread : KvThread
{
    CopyingThread (const File& s, const File& d, double stop, std::function<void()> meanwhile = {})
        : KvThread ("copy"), source (s), dest (d), stopAt (stop), onProgress (std::move (meanwhile))
    {
        // Started in the body and not among the initialisers: by now every field has its value,
        // and run() and setProgress() of this class are the ones that get called.
        startThread();
        EXPECT_TRUE (test::pumpUntil ([&] { return ! isThreadRunning(); }));
    }

    // Waits without a limit. If the wait above gave up, run() may still be using the fields, which
    // are gone by the time the base class is destroyed.
    ~CopyingThread() override    { stopThread (-1); }

    void run() override    { status = Utilities::copyDirectories (source, dest, *this, true); }

    // Progress may stand still but never go back. The value is kept before anything else, and
    // onProgress is called even in the step that asks the thread to stop.
    void setProgress (double fraction) override
    {
        EXPECT_GE (fraction, lastProgress);
        lastProgress = fraction;

        // This is only a request; the copy has to notice it by itself, and status then tells
        // whether it did.
        if (fraction >= stopAt)
            signalThreadShouldExit();

        // Calling an empty std::function would throw, and most copies here come without a
        // callback.
        if (onProgress)
            onProgress();
    }

    const File source, dest;
    const double stopAt;
    const std::function<void()> onProgress;
    double lastProgress = 0;
    // Written by the copying thread and read by the test once that thread has ended, so it needs
    // no lock.
    FolderCopy::Status status {};
};

TEST_F (Files, foldersAreCopiedWholeOrNotAtAll)
{
    const auto source = folder.getChildFile ("source");
    // Two files of ten characters, one hidden and two folders deep, and an empty folder: a copy
    // that skips hidden files or empty folders would fail the count below.
    write (source.getChildFile ("a/b/.hidden"), "1234567890");
    write (source.getChildFile ("c"), "1234567890");
    source.getChildFile ("empty").createDirectory();
    // juce::Time counts months from 0, so this is noon on 1 July 2019.
    const juce::Time recorded (2019, 6, 1, 12, 0);
    source.getChildFile ("c").setLastModificationTime (recorded);
    // The link leads to the folder that holds source itself; whoever followed it would come back
    // to source again and again.
    const File strangersLink (source.getChildFile ("Extras"));
    ASSERT_TRUE (folder.createSymbolicLink (strangersLink, false));

    // Not every drive keeps tags. Where one can't be set, the comparison below is left out and the
    // rest is still tested.
    const bool takesTags = test::tag (source.getChildFile ("a"), "dunes") && test::tag (source.getChildFile ("c"), "best of all");

    const auto copy = folder.getChildFile ("copy");
    const CopyingThread whole (source, copy, 2);
    EXPECT_EQ (whole.status, FolderCopy::done);

    if (takesTags)
        EXPECT_EQ (test::getTag (copy.getChildFile ("a")) + ", " + test::getTag (copy.getChildFile ("c")), "dunes, best of all");

    EXPECT_EQ (whole.lastProgress, 1.0);
    EXPECT_EQ (copy.getChildFile ("c").getLastModificationTime(), recorded);
    EXPECT_FALSE (copy.getChildFile (strangersLink.getFileName()).isSymbolicLink());
    // The copy has no such link, so it goes before the counting. What remains is a, a/b,
    // a/b/.hidden, c and empty: five on each side.
    strangersLink.deleteFile();
    EXPECT_EQ (countIn (copy), countIn (source));

    // Stopped at the half, the copy must also take back the folder that it had made.
    EXPECT_EQ (CopyingThread (source, folder.getChildFile ("stopped"), 0.5).status, FolderCopy::stopped);
    EXPECT_FALSE (folder.getChildFile ("stopped").exists());

    // A file stands where a folder belongs: what existed stays.
    const auto existing = folder.getChildFile ("existing");
    // In source a/b is a folder, here it is a file. The copy must fail without replacing it, and
    // its read-only mode has to stay as well.
    const auto mine = write (existing.getChildFile ("a/b"), "mine");
    ASSERT_TRUE (desktop::FileMode (mine).set (0444));
    EXPECT_EQ (CopyingThread (source, existing, 2).status, FolderCopy::failed);
    EXPECT_EQ (mine.loadFileAsString(), "mine");
    EXPECT_EQ (desktop::FileMode (mine).get(), 0444u);

    // A folder can't be copied into itself, but copying it onto itself is done at once in effect.
    // The count of five shows that neither attempt left anything in source.
    EXPECT_EQ (CopyingThread (source, source.getChildFile ("inside"), 2).status, FolderCopy::failed);
    EXPECT_EQ (CopyingThread (source, source, 2).status, FolderCopy::done);
    EXPECT_EQ (countIn (source), 5);

    // Where a link that leads nowhere can't be made, the rest arrives all the same.
    const auto other = folder.getChildFile ("other");
    // The destination already has a folder called "dead", so the link of that name can't be made
    // there, and its target "missing" doesn't exist.
    ASSERT_TRUE (other.getChildFile ("dead").createDirectory()
                 && folder.getChildFile ("missing").createSymbolicLink (source.getChildFile ("dead"), false));
    EXPECT_EQ (CopyingThread (source, other, 2).status, FolderCopy::done);
    EXPECT_TRUE (other.getChildFile ("c").existsAsFile());
}

// As a download that he has begun in the catalog that both use.
TEST_F (Files, whatAColleagueKeepsToHimselfStaysBehind)
{
    const auto source = folder.getChildFile ("source"), copy = folder.getChildFile ("copy");
    const auto his = write (source.getChildFile ("a/film_part"), "half");
    write (source.getChildFile ("a/film"), "film");

    // A group of -1 leaves the group as it is; only the owner changes.
    if (chown (his.getFullPathName().toRawUTF8(), 12345, gid_t (-1)) != 0)
        GTEST_SKIP() << "Only root can give files away.";

    // Needed because root could read the file whatever its mode. The setter empties closedFile
    // again at the end of the test, so later tests aren't refused anything.
    const juce::ScopedValueSetter<std::string> closed (closedFile, "film_part");
    // The unreadable file of another user doesn't make the copy fail; it is left out, and "film"
    // is the one child that arrives.
    EXPECT_EQ (CopyingThread (source, copy, 2).status, FolderCopy::done);
    EXPECT_EQ (copy.getChildFile ("a").getNumberOfChildFiles (File::findFilesAndDirectories), 1);
}

// The user may sort his clips by them. The first folder goes when the copy is a move to another drive.
TEST_F (Files, linksInACopiedFolderLeadToWhatWasCopied)
{
    const auto source = folder.getChildFile ("source"), trip = source.getChildFile ("Trip"), best = source.getChildFile ("Best"),
        copy = folder.getChildFile ("copy");
    write (trip.getChildFile ("film.mov"), "film");
    // Four kinds of link: "whole" names the folder by its full path, "short" by a relative one,
    // "same.mov" leads to a file within source, and "film.mov" to one outside it.
    // createSymbolicLink writes full paths, so the relative link needs symlink().
    ASSERT_TRUE (best.createDirectory() && trip.createSymbolicLink (best.getChildFile ("whole"), false)
                 && symlink ("../Trip", best.getChildFile ("short").getFullPathName().toRawUTF8()) == 0
                 && trip.getChildFile ("film.mov").createSymbolicLink (best.getChildFile ("same.mov"), false)
                 && write (folder.getChildFile ("key"), "secret").createSymbolicLink (best.getChildFile ("film.mov"), false));
    // Never started: run() works on the test's own thread and gets the worker only as an argument.
    const KvCopyThread worker;
    EXPECT_EQ (FolderCopy (worker, [] (double) {}).run (source, copy, true), FolderCopy::done);
    // With source gone, a link that still led there would be dead, so the film can be read below
    // only if the links lead into the copy.
    ASSERT_TRUE (source.deleteRecursively());

    for (auto* link : { "whole", "short" })
        EXPECT_EQ (copy.getChildFile ("Best").getChildFile (link).getChildFile ("film.mov").loadFileAsString(), "film") << link;

    EXPECT_TRUE (copy.getChildFile ("Best/film.mov").isSymbolicLink()) << "a copy would pass as a film";
    EXPECT_TRUE (copy.getChildFile ("Best/same.mov").getLinkedTarget() == copy.getChildFile ("Trip/film.mov")) << "else he has two films";
}

TEST_F (Files, programsOfAStrangersVolumeStayBehind)
{
    const auto source = folder.getChildFile ("source"), copy = folder.getChildFile ("copy");
    write (source.getChildFile ("film.mov"), "film");
    write (source.getChildFile ("Title.aep"), "MZ");
    // Made before the copy and alive until the test ends; nothing refers to it by name.
    const desktop::OnlyDocuments written;
    const KvCopyThread worker;
    EXPECT_EQ (FolderCopy (worker, [] (double) {}).run (source, copy, true), FolderCopy::done);
    // Comparing the whole list checks both sides at once: the film has arrived and the other file
    // hasn't, although the copy reports done.
    EXPECT_EQ (copy.findChildFiles (File::findFiles, true), juce::Array<File> (copy.getChildFile ("film.mov")));
}

// As on a drive that doesn't tell capitals apart: the first file has the name already when the second one comes.
TEST_F (Files, aCopyReplacesNothingInAFolderThatItMade)
{
    const auto source = folder.getChildFile ("source"), copy = folder.getChildFile ("copy");
    write (source.getChildFile ("roof.png"), "1234567890");
    write (source.getChildFile ("wall.png"), "1234567890");
    File taken;

    const CopyingThread copying (source, copy, 2, [&]
    {
        // A file under way shows as a hidden one that starts with its name. The order in which a
        // folder lists its files isn't fixed, so the callback looks which one is being copied and
        // takes the name of the other.
        const bool isRoofFirst = copy.getNumberOfChildFiles (File::findFiles, ".roof-*") > 0;

        // Only the first call writes; later ones find taken set already.
        if (taken == File())
            taken = write (copy.getChildFile (isRoofFirst ? "wall.png" : "roof.png"), "mine");
    });

    EXPECT_EQ (copying.status, FolderCopy::failed);
    EXPECT_EQ (taken.loadFileAsString(), "mine");
}

// A large folder takes its time, and the user may work in the copy already.
TEST_F (Files, whatWasSavedInAFolderStaysWhenItsCopyIsStopped)
{
    const auto source = folder.getChildFile ("source"), copy = folder.getChildFile ("copy");
    write (source.getChildFile ("a"), "1234567890");
    write (source.getChildFile ("b"), "1234567890");
    File graded;

    const CopyingThread copying (source, copy, 0.9, [&]
    {
        // Either clip may arrive first, so both are tried. Once graded is set, the other one is
        // left as it was copied.
        for (const auto* name : { "a", "b" })
            if (const auto clip = copy.getChildFile (name); graded == File() && clip.existsAsFile())
                graded = write (clip, "graded by hand");
    });

    EXPECT_EQ (copying.status, FolderCopy::stopped);
    // Of the two clips only the changed one may remain: what the copy brought itself is taken
    // back, what the user has saved since is not.
    EXPECT_EQ (countIn (copy), 1);
    EXPECT_EQ (graded.loadFileAsString(), "graded by hand");
}

// To find out whether a film is there already takes as long as to copy it.
TEST_F (Files, aCopyCanBeStoppedWhileItComparesWhatIsThere)
{
    const auto source = folder.getChildFile ("source"), copy = folder.getChildFile ("copy");
    // Four characters repeated 1,048,576 times make 4 MiB, long enough for progress to be told
    // while the two files are still being compared.
    const auto film = juce::String::repeatedString ("film", 1 << 20);
    write (source.getChildFile ("film"), film);
    const auto there = write (copy.getChildFile ("film"), film);
    EXPECT_EQ (CopyingThread (source, copy, 0.5).status, FolderCopy::stopped);
    // Stopping must not harm the file that was there before the copy began.
    EXPECT_TRUE (there.hasIdenticalContentTo (source.getChildFile ("film")));
    EXPECT_EQ (CopyingThread (source, copy, 2).status, FolderCopy::done);
}

TEST_F (Files, aFolderIsCopiedUnderAProgressWindow)
{
    write (folder.getChildFile ("source/a/b"), "text");

    // The window is made before the thread and so destroyed after it, which keeps the progress
    // handler alive as long as the thread may use it. hasCopied() has to agree with the message:
    // copied exactly when there is none.
    const auto copy = [&] (const char* source, const char* destination)
    {
        TzThreadWithProgressWindow window;
        KvCopyThread thread;
        thread.setProgressBarHandler (&window);
        thread.setSourcePath (folder.getChildFile (source));
        thread.setDestinationPath (folder.getChildFile (destination));
        window.setThread (&thread);
        window.runThread();
        EXPECT_EQ (thread.hasCopied(), thread.CopyAppErrorMessage.isEmpty());
        return thread.CopyAppErrorMessage;
    };

    EXPECT_EQ (copy ("source", "copy"), "");
    EXPECT_EQ (folder.getChildFile ("copy/a/b").loadFileAsString(), "text");
    EXPECT_EQ (copy ("missing", "copy"), "Invalid Source Path.");
    // The first copy has made copy/a/b a file, so it can't serve as a folder.
    EXPECT_EQ (copy ("source", "copy/a/b"), "The destination folder does not have enough permissions.");

    // The lone byte \xfc is not valid UTF-8, so the name is put together as a std::string. The
    // message must nevertheless show it readably, with the letter in UTF-8.
    const auto old = folder.getFullPathName().toStdString() + "/source/a/M\xfcller.mov";
    std::ofstream (old) << "film";
    EXPECT_EQ (copy ("source", "other").upToFirstOccurrenceOf (",", false, false),
               folder.getFullPathName() + String::fromUTF8 ("/source/a/M\xc3\xbcller.mov can't be copied: its name isn't in UTF-8"));
    // Has to go before the next copy, which would otherwise stop at this name again. It is removed
    // by its bytes, as it was made.
    EXPECT_EQ (std::remove (old.c_str()), 0);

    // 4 times 1000 characters, against the four of the other file, so it is the film that the
    // message must name.
    const auto film = write (folder.getChildFile ("source/a/film.mov"), String::repeatedString ("film", 1000));
    const FullDrive takesNoLargeFiles;
    EXPECT_TRUE (copy ("source", "stick").startsWith (film.getFullPathName() + " could not be copied."));
}

TEST_F (Files, outputNamesAreFree)
{
    for (auto* taken : { "a.mov", "a_1.mov", "b.mov" })
        write (folder.getChildFile (taken), {});

    // The name of 201 characters loses its last 3 and gets "~1", which makes 200 before the
    // ending. The one of 63 characters keeps its end, by which such names may differ.
    const String longName = String::repeatedString ("n", 201), itsEndTells = String::repeatedString ("n", 60) + "_DE";
    const std::pair<String, String> cases[] { { "a", "a_2.mov" }, { "b", "b_1.mov" }, { "c", "c.mov" },
                                              { itsEndTells, itsEndTells + ".mov" },
                                              { longName, longName.dropLastCharacters (3) + "~1.mov" } };

    for (auto& [base, expected] : cases)
    {
        auto path = folder.getChildFile (base).getFullPathName();
        // The path goes in without an ending and is changed in place. With a.mov and a_1.mov
        // taken, "a" becomes a_2.mov.
        Utilities::getUniqueOutputFilename (path, ".mov");
        EXPECT_EQ (File (path).getFileName(), expected);
    }
}

// Lists and packages of others say how something is called that lies among the user's own films.
TEST_F (Files, namesOfOthersMeanNoFileOfTheUsers)
{
    // Slashes, backslashes and control characters become "-", while dots and blanks at the start
    // and the line break at the end vanish. A percent sign is replaced only where it begins a
    // format such as %04d, so "50% Off" stays, and "$(" loses its dollar.
    for (const auto& [given, shown] : { std::pair ("wed\\ding", "wed-ding"), { "IMG_%04d", "IMG_-04d" }, { "a $(reboot)", "a (reboot)" },
                                        { " ..x/y\n", "x-y" }, { "a\033[2Jb", "a-[2Jb" }, { "Why?", "Why?" },
                                        { "5* Hotel", "5* Hotel" }, { "50% Off", "50% Off" },
                                        { "12\" Vinyl", "12\" Vinyl" } })
        EXPECT_EQ (Utilities::asVisibleName (given), shown);
}

TEST_F (Files, anEntryOfAnArchiveBecomesAFile)
{
    const auto zip = folder.getChildFile ("a.zip");
    write (folder.getChildFile ("in/file"), "text");
    desktop::Archive::pack (folder.getChildFile ("in"), zip);
    // Entries carry the name of the packed folder, hence "in/file" and not "file".
    EXPECT_EQ (File (Utilities::UnZipTempFileLoc (zip.getFullPathName(), "in/file", "sub", false,
                                                  folder.getFullPathName() + "/")).loadFileAsString(), "text");

    // An entry that climbs out by ".." yields an empty path and no file.
    EXPECT_EQ (Utilities::UnZipTempFileLoc (zip.getFullPathName(), "../in/file", {}, false, folder.getChildFile ("sub").getFullPathName()), "")
        << "that was never unpacked";

    zip.replaceWithText ("no archive");
    EXPECT_FALSE (File (Utilities::UnZipTempFileLoc (zip.getFullPathName(), "other", {}, true, {})).exists());
}

TEST_F (Files, aRefusedOperationSaysWhy)
{
    const auto file = write (folder.getChildFile ("file"), {}).getFullPathName();
    const auto missing = folder.getChildFile ("missing").getFullPathName();
    // A text that no check returns, so it shows whether error was written to at all.
    String error = "untouched";
    // A refusal need not come with a message: for this operation error stays as it was.
    EXPECT_FALSE (KvFileUtils::PrepareFileForOprn (error, FileOperationsType (0), file));
    EXPECT_EQ (error, "untouched");

    const std::tuple<FileOperationsType, String, String, const char*> cases[]
    {
        { eReadAccess, file, {}, "" },
        { eWriteAccess, folder.getFullPathName(), {}, "" },
        { eWriteAccess, missing, {}, "File does not have permissions to perform this operation" },
        { eMoveFile, file, missing, "You dont have permissions to move this file. Choose different location" },
        { eCopyFolder, file, folder.getFullPathName(), "Error opening file. File does not exists or does not have permissions" },
        { eMoveFileCheckSource, missing, {}, "File does not exists or does not have permissions" }
    };

    // All cases share one error, so a success has to clear what was there: the first one starts
    // with "untouched" and must end with an empty text.
    for (auto& [operation, source, dest, expected] : cases)
    {
        EXPECT_EQ (KvFileUtils::PrepareFileForOprn (error, operation, source, dest), juce::StringRef (expected).isEmpty());
        EXPECT_EQ (error, expected);
    }
}

// As on drives with short names, /proc finds each thread by its number, but lists only processes.
TEST_F (Files, areKnownByTheNamesThatTheirFolderLists)
{
    // On the main thread the thread's number equals that of the process, so a second one is
    // needed. It asks about itself, because its entry in /proc is gone once it ends.
    std::thread ([] { EXPECT_TRUE (Utilities::hasOtherName (File ("/proc").getChildFile (String (gettid())))); }).join();
    EXPECT_FALSE (Utilities::hasOtherName (File ("/proc").getChildFile (String (getpid()))));
    EXPECT_FALSE (Utilities::hasOtherName (folder));
    EXPECT_FALSE (Utilities::hasOtherName (folder.getChildFile ("missing")));
}

// It is read several times, and each must say the same.
TEST (DocumentAtHand, OfAFolderOfSeveralUsersIsReadAsItWasOpened)
{
    // With 0755 only the owner can change what the folder holds, so the document itself is used.
    // With 0775 and 0777 others can as well, and get() has to lead to another file with the text
    // as it was at the opening.
    for (const mode_t mode : { 0755, 0775, 0777 })
    {
        const bool isOwn = mode == 0755;
        const auto folder = test::temporaryFolder().getChildFile (String (mode)), document = folder.getChildFile ("team.k3b");
        ASSERT_TRUE (folder.createDirectory() && document.replaceWithText ("the user's"));
        // chmod gives 0 or -1, so the sum is 0 only if both calls worked. The modes must be set
        // before DocumentAtHand is made, which chooses by them.
        ASSERT_EQ (chmod (document.getFullPathName().toRawUTF8(), 0644) + chmod (folder.getFullPathName().toRawUTF8(), mode), 0);
        const DocumentAtHand atHand (document, document);
        EXPECT_EQ (atHand.get() == document, isOwn);
        ASSERT_TRUE (document.replaceWithText ("somebody else's"));
        EXPECT_EQ (atHand.get().loadFileAsString(), isOwn ? "somebody else's" : "the user's");
    }
}
