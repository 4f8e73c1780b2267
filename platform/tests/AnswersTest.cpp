/*
 * Tests how file calls behave when a network drive falls silent or its server holds data back.
 * They have to give up in time and report failure, leave local files usable, and work again once
 * the drive is back. The tests steer the drive through global switches in test:: and shorten
 * desktop::longestCallMs, so a test must put back what it changed or the next one starts with a
 * silent drive. Recovery takes a while, which is why it is awaited with pumpUntil rather than
 * checked once.
 */
#include <platform/FileMode.h>
#include <platform/Leftovers.h>
#include <platform/MadeFiles.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/SlowServer.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <thread>

TEST (Answers, NobodyWaitsTwiceForASilentDrive)
{
    const auto drive = test::temporaryFolder().getChildFile ("Network drive");
    drive.createDirectory();
    // The question is whether the drive answers, not whether the file exists, so a missing file
    // gives true.
    EXPECT_TRUE (desktop::answers (drive.getChildFile ("missing")));

    test::isDriveSilent = true;
    EXPECT_FALSE (desktop::answers (drive));

    // The call before may have waited for the drive. This one asks for another path on it and must
    // profit from that result, hence the 200 ms.
    const auto start = juce::Time::getMillisecondCounter();
    EXPECT_FALSE (desktop::answers (drive.getChildFile ("Loops")));
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 200u);
    // The silence counts against the drive alone, not against the folder that contains it.
    EXPECT_TRUE (desktop::answers (drive.getParentDirectory()));

    test::isDriveSilent = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return desktop::answers (drive); }));
}

TEST (Answers, FilesOfASilentNetworkDriveAreMissingOnTheMessageThread)
{
    const auto folder = test::temporaryFolder();
    const auto drive = test::mountNetworkDrive (folder);
    const auto film = drive.getChildFile ("Films/a.mov"), link = folder.getChildFile ("Films on the server");
    ASSERT_TRUE (film.create().wasOk() && drive.getChildFile ("Films").createSymbolicLink (link, true));
    // The same film by a path that starts in the local folder and reaches the drive only through
    // the link. Both paths have to be recognised as lying on the silent drive.
    const auto seen = link.getChildFile ("a.mov");
    EXPECT_TRUE (seen.existsAsFile());

    desktop::MadeFiles made ("silent films");
    made.add (film);
    EXPECT_TRUE (made.contains (film));

    test::silenceDrive();
    // One limit for the whole loop and the calls on made: five seconds in all, not for each call.
    const auto start = juce::Time::getMillisecondCounter();

    for (const auto& file : { film, seen })
    {
        EXPECT_FALSE (file.exists());
        EXPECT_FALSE (file.getParentDirectory().isDirectory());
        EXPECT_FALSE (file.deleteFile());
        EXPECT_FALSE (desktop::UnfinishedFile::write (file, "new", 3));
        EXPECT_TRUE (juce::FileInputStream (file).failedToOpen() && juce::FileOutputStream (file).failedToOpen());
    }

    // remove is reached only because contains gives false, and it must fail as well. The film
    // stays in the list, as the end of the test shows by finding and removing it.
    EXPECT_FALSE (made.contains (film) || made.remove());
    EXPECT_TRUE (folder.isDirectory());
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 5000u);

    // Another thread may wait where the message thread gives up. If it asks during the silence, it
    // must still find the film once the drive is back.
    std::atomic<bool> isThere { false };
    std::thread other ([&] { isThere = film.existsAsFile(); });
    test::isDriveSilent = false;
    other.join();
    EXPECT_TRUE (isThere);
    EXPECT_TRUE (test::pumpUntil ([&] { return seen.existsAsFile(); }));

    // On a busy machine a call can take so long that the drive counts as silent for another second.
    EXPECT_TRUE (test::pumpUntil ([&] { return made.contains (film); }) && test::pumpUntil ([&] { return made.remove(); }));
    test::mountedDrive = juce::File();
}

TEST (Answers, ASilentDriveOnWhichAKilledProgramWroteIsLeftForLater)
{
    const auto folder = test::temporaryFolder(), notes = folder.getChildFile ("notes"), drive = test::mountNetworkDrive (folder);
    const auto unfinished = drive.getChildFile (".film.part");
    // note is given no folder, so this sweep has to come first: the notes are looked for in this
    // folder below.
    desktop::Leftovers::sweep (notes);
    ASSERT_TRUE (unfinished.create().wasOk());
    desktop::Leftovers::note (unfinished);

    // The name of a note holds the number of the process that wrote it. Changing it, say from
    // -1234- to -999999-, makes the note look like one left by another program, so that a sweep
    // takes care of it.
    for (const auto& note : notes.findChildFiles (juce::File::findFiles, false))
        ASSERT_TRUE (note.moveFileTo (note.getSiblingFile (note.getFileName().replace ("-" + juce::String (getpid()) + "-", "-999999-"))));

    test::silenceDrive();
    desktop::Leftovers::sweep (notes);
    test::isDriveSilent = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return drive.isDirectory(); }));
    // The sweep during the silence could not delete the file. That the next one does proves that
    // the note was kept as well.
    EXPECT_TRUE (unfinished.exists());
    desktop::Leftovers::sweep (notes);
    EXPECT_FALSE (unfinished.exists());
    test::mountedDrive = juce::File();
}

// Its disks have gone to sleep, and wake up while the program starts.
TEST (Answers, FinishedPicturesOfAKilledProgramWaitForTheirServer)
{
    const auto folder = test::temporaryFolder(), notes = folder.getChildFile ("notes"), drive = test::mountNetworkDrive (folder);
    // The inner folder has the same name as the outer one, so the finished pictures lie two levels
    // deep in folders called .work-1.part.
    const auto outer = drive.getChildFile (".work-1.part"), inner = outer.getChildFile (outer.getFileName());
    desktop::Leftovers::sweep (notes);
    ASSERT_TRUE (inner.getChildFile ("Frames/1.png").create().wasOk() && desktop::FileMode (outer).set (0700));
    desktop::Leftovers::note (outer, desktop::Leftovers::closedFolder);
    desktop::Leftovers::note (inner, desktop::Leftovers::films);

    for (const auto& note : notes.findChildFiles (juce::File::findFiles, false))
        ASSERT_TRUE (note.moveFileTo (note.getSiblingFile (note.getFileName().replace ("-" + juce::String (getpid()) + "-", "-999999-"))));

    test::silenceDrive();
    {
        // The sweep starts while the drive is silent and the thread ends the silence after five
        // seconds. A jthread joins at the closing brace, so the drive is back for certain before
        // the loop below begins.
        const std::jthread waking ([] { juce::Thread::sleep (5000); test::isDriveSilent = false; });
        desktop::Leftovers::sweep (notes);
    }

    // Done means that Frames has moved out of both work folders to the top of the drive and that
    // the outer one is gone. One sweep may not be enough, so it is repeated for up to 30 seconds.
    EXPECT_TRUE (test::pumpUntil ([&]
    {
        attemptOfThread = 0;    // the next start is another program
        desktop::Leftovers::sweep (notes);
        return drive.getChildFile ("Frames/1.png").existsAsFile() && ! outer.exists();    // a thread goes on after a sweep
    }, 30000));
    EXPECT_FALSE (outer.exists());
    test::mountedDrive = juce::File();
}

// It answers, and sends and takes nothing.
TEST (Answers, TheWindowGivesUpFilesThatAServerKeepsBack)
{
    const auto folder = test::temporaryFolder(), drive = test::mountNetworkDrive (folder), text = drive.getChildFile ("Films/text");
    // Five characters 200,000 times make a million bytes, enough for a read to stop in the middle.
    const auto contents = juce::String::repeatedString ("film ", 200'000);
    ASSERT_TRUE (text.create().wasOk() && text.replaceWithText (contents));
    EXPECT_EQ (text.loadFileAsString(), contents);
    EXPECT_TRUE (folder.getChildFile ("text").replaceWithText (contents));

    // exchange returns the former limit, which is put back at the end. With 300 ms the test
    // needn't wait for the usual one.
    const int usualMs = desktop::longestCallMs.exchange (300);
    test::mayWindowWait = true;

    for (const bool writes : { false, true })
    {
        juce::MemoryBlock data;
        // Opened before the server slows down, so that there is a descriptor to close while it
        // keeps everything back.
        const int open = ::open (text.getFullPathName().toRawUTF8(), O_RDONLY);
        test::isServerSlow = true;

        if (writes)
            EXPECT_FALSE (desktop::UnfinishedFile::write (text, "new", 3));
        else
            EXPECT_TRUE (text.loadFileAsString().isEmpty() && ! text.loadFileAsData (data));

        // Whoever takes it for damaged now can't move or replace it.
        EXPECT_FALSE (text.exists() || text.moveFileTo (text.getSiblingFile ("damaged")) || desktop::UnfinishedFile::write (text, "new", 3));
        withinReach().close (open);
        // Giving up on the server must not affect files on the local disk.
        EXPECT_EQ (folder.getChildFile ("text").loadFileAsString(), contents);

        test::isServerSlow = false;
        EXPECT_TRUE (test::pumpUntil ([&] { return text.loadFileAsString() == contents; }));
        // In the first round the write is refused after the read has given up, and leaves nothing:
        // 1 entry. In the second it is the first call to meet the slow server, and an entry of its
        // own stays beside the text: 2.
        EXPECT_EQ (text.getParentDirectory().getNumberOfChildFiles (juce::File::findFilesAndDirectories), writes ? 2 : 1);
    }

    // One switch at a time, since a server can hold back what it knows of a file or the list of a
    // folder. Either must make the file count as absent and the folder as empty.
    for (auto* answers : { &test::doesServerTell, &test::doesServerList })
    {
        juce::Thread::sleep (60);    // what it has told is known for a moment
        *answers = false;
        test::isServerSlow = true;
        EXPECT_EQ (text.getParentDirectory().getNumberOfChildFiles (juce::File::findFilesAndDirectories), 0);
        EXPECT_FALSE (text.exists()) << "or what wasn't listed would count as deleted";
        test::isServerSlow = false;
        *answers = true;
        EXPECT_TRUE (test::pumpUntil ([&] { return text.exists() && text.getParentDirectory().isDirectory(); }));
    }

    test::mayWindowWait = false;
    desktop::longestCallMs = usualMs;
    test::mountedDrive = juce::File();
}

// As a search does while it completes its hits.
TEST (Answers, AThreadThatTheWindowWaitsForGivesUpToo)
{
    const auto drive = test::mountNetworkDrive (test::temporaryFolder()), film = drive.getChildFile ("Films/A.mov");
    const int usualMs = desktop::longestCallMs.exchange (300);
    ASSERT_TRUE (film.create().wasOk() && film.exists());
    juce::Thread::sleep (60);    // what the server has told is known for a moment
    // isThere starts as true, so that the false expected below can only come from exists.
    std::atomic<bool> isOver = false, isThere = true;
    test::doesServerTell = false;
    test::isServerSlow = test::mayWindowWait = true;
    std::thread search ([&]
    {
        // While the thread holds this lock the message thread stands still, so its calls need the
        // limit of the window.
        const juce::MessageManagerLock window;
        isThere = film.exists();
        isOver = true;
    });
    // The lock is granted only while messages are being handled, so this has to come before join,
    // which would otherwise wait for ever.
    EXPECT_TRUE (test::pumpUntil ([&] { return isOver.load(); }));
    search.join();
    EXPECT_FALSE (isThere);
    test::isServerSlow = test::mayWindowWait = false;
    test::doesServerTell = true;
    EXPECT_TRUE (test::pumpUntil ([&] { return film.exists(); }));
    desktop::longestCallMs = usualMs;
    test::mountedDrive = juce::File();
}

TEST (Answers, AllFilesThatTheWindowWaitsForAtOnceHaveOneLimit)
{
    const auto drive = test::mountNetworkDrive (test::temporaryFolder());
    // At 300 ms a file, 20 files would take 6000 ms, four times the limit of 1500. If each file
    // had a limit of its own, all 20 would arrive.
    const int usualMs = desktop::longestCallMs.exchange (1500), usualTimeMs = test::serverTakesMs.exchange (300), many = 20;
    // Compares the contents, so a file that came empty or in part doesn't count as sent.
    const auto isSent = [&] (int font) { return drive.getChildFile ("Fonts/" + juce::String (font)).loadFileAsString() == "font"; };
    int numSent = 0;

    for (int i = 0; i < many; ++i)
        ASSERT_TRUE (drive.getChildFile ("Fonts").createDirectory() && drive.getChildFile ("Fonts/" + juce::String (i)).replaceWithText ("font"));

    test::isServerSlow = test::mayWindowWait = true;

    for (int i = 0; i < many; ++i)
        numSent += isSent (i) ? 1 : 0;

    EXPECT_GT (numSent, 0);
    EXPECT_LT (numSent, many);
    test::isServerSlow = test::mayWindowWait = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return isSent (many - 1); }));
    desktop::longestCallMs = usualMs;
    test::serverTakesMs = usualTimeMs;
    test::mountedDrive = juce::File();
}

// A volume shows many files, and each of them is asked for again whenever it is painted.
TEST (Answers, ManyQuestionsThatAServerAnswersSoonHaveTheSameLimit)
{
    // The pause of 60 ms outlasts what is remembered of the film, so each round asks the server
    // again. Fifty answers of 80 ms add up to 4000, well over the limit of 1000, though a single
    // one is far below it.
    constexpr int many = 50, toldForMs = 60;
    const auto film = test::mountNetworkDrive (test::temporaryFolder()).getChildFile ("Films/a.mov");
    const int usualMs = desktop::longestCallMs.exchange (1000), usualTimeMs = test::serverTakesMs.exchange (80);
    ASSERT_TRUE (film.create().wasOk());

    test::doesServerTell = false;
    test::isServerSlow = test::mayWindowWait = desktop::isUserAtWork = true;
    int numFound = 0;

    for (; numFound < many && film.exists(); ++numFound)
        juce::Thread::sleep (toldForMs);

    // Some answers must come through before the limit is used up, and it must be used up before
    // the last.
    EXPECT_GT (numFound, 0);
    EXPECT_LT (numFound, many);
    test::isServerSlow = test::mayWindowWait = desktop::isUserAtWork = false;
    test::doesServerTell = true;
    EXPECT_TRUE (test::pumpUntil ([&] { return film.exists(); }));
    desktop::longestCallMs = usualMs;
    test::serverTakesMs = usualTimeMs;
    test::mountedDrive = juce::File();
}

namespace
{
    // A server that keeps everything back while one lives
    struct SilentServer
    {
        SilentServer()
        {
            juce::Thread::sleep (60);    // what it has told is known for a moment
            test::doesServerTell = test::doesServerList = false;
            test::isServerSlow = test::isDriveSilent = true;
        }

        // Resets all four switches when the scope ends, so the code after it meets a server that
        // answers again.
        ~SilentServer()
        {
            test::isServerSlow = test::isDriveSilent = false;
            test::doesServerTell = test::doesServerList = true;
        }
    };
}

TEST (Answers, EachThreadGivesUpAfterItsLimitAndTakesNothingReadInPartForAll)
{
    const auto folder = test::temporaryFolder(), drive = test::mountNetworkDrive (folder), films = drive.getChildFile ("Films"), text = films.getChildFile ("text");
    const auto contents = juce::String::repeatedString ("film ", 200'000);
    ASSERT_TRUE (films.createDirectory() && text.replaceWithText (contents) && folder.getChildFile ("text").replaceWithText (contents));

    // Each of these gives true if the drive did anything at all, so a single false covers reading,
    // writing, deleting, moving and listing.
    const std::vector<std::function<bool()>> ways
    {
        [=] { return text.exists(); },
        [=] { return text.loadFileAsString().isNotEmpty(); },
        [=] { return desktop::UnfinishedFile::write (text, "new", 3); },
        [=] { return text.deleteFile() || text.moveFileTo (text.getSiblingFile ("moved")); },
        [=] { return films.getNumberOfChildFiles (juce::File::findFilesAndDirectories) > 0; },
        [=] { return films.getBytesFreeOnVolume() > 0; },
    };

    // Each way gets a fresh thread, since a used-up limit belongs to its thread. The join makes
    // them run one after the other, as they share the switches and the text.
    for (const auto& way : ways)
        std::thread ([&]
        {
            const auto start = juce::Time::getMillisecondCounter();

            {
                // Must outlive the silent server: the calls after it show that a thread which has
                // given up goes on failing until its limit ends, and so can't mix old failures
                // with new answers.
                const desktop::CallLimit limit (300);

                {
                    const SilentServer silent;
                    EXPECT_FALSE (way()) << "way " << &way - ways.data();
                }

                EXPECT_FALSE (text.exists() || way()) << "though the server is back";
                EXPECT_EQ (folder.getChildFile ("text").loadFileAsString(), contents);
            }

            EXPECT_LT (juce::Time::getMillisecondCounter() - start, 3000u);
            juce::Thread::sleep (200);    // until the calls that were left have ended
            // A write, deletion or move that was given up must not be carried out late.
            EXPECT_EQ (text.loadFileAsString(), contents);
        }).join();

    test::mountedDrive = juce::File();
}

TEST (Answers, AThreadThatIsToEndDoesSoThoughAServerSaysNothing)
{
    struct Reader : juce::Thread
    {
        explicit Reader (const juce::File& f) : Thread ("reader"), file (f) {}
        void run() override    { hasRead = file.loadFileAsString().isNotEmpty() || file.exists(); }

        const juce::File file;
        // Starts as true, so that false proves that run came to its end and read nothing.
        std::atomic<bool> hasRead { true };
    };

    const auto text = test::mountNetworkDrive (test::temporaryFolder()).getChildFile ("Films/text");
    const int usualMs = desktop::longestCallMs.exchange (400);
    ASSERT_TRUE (text.create().wasOk() && text.replaceWithText ("film"));

    {
        const SilentServer silent;
        // Declared after the silent server and so destroyed before it: the thread has to end while
        // the silence lasts.
        Reader reader (text);
        reader.startThread();
        // 500 ms is more than the limit of 400, which doesn't hold here because the window isn't
        // waiting for this thread.
        EXPECT_FALSE (reader.waitForThreadToExit (500));
        // stopThread first asks the thread to end, and that request must break off the waiting
        // call. It gives false if the thread is still running after two seconds.
        EXPECT_TRUE (reader.stopThread (2000));
        EXPECT_FALSE (reader.hasRead);
    }

    EXPECT_TRUE (test::pumpUntil ([&] { return text.exists(); }));
    desktop::longestCallMs = usualMs;
    test::mountedDrive = juce::File();
}
