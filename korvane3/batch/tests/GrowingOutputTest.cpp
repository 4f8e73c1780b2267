/*
 * Tests how files that take long to write stay hidden until they are whole and only then get their
 * names. startOf() gives the place to write to, and complete() moves the result to its name and
 * puts the path it really got into its argument. Where a process is killed first, notes on disk
 * let Leftovers::sweep() do this later, so those tests fork a child, kill it and sweep in the
 * parent. Other tests rename, delete or replace the folder between these steps.
 */
#include <korvane3/batch/GrowingOutput.h>
#include <platform/FileMode.h>
#include <platform/Leftovers.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Folders.h>
#include <platform/media/Movie.h>
#include <platform/media/SoundFile.h>
#include <testkit/TestKit.h>
#include <testkit/WithoutPrivileges.h>
#include <csignal>
#include <fcntl.h>
#include <fstream>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

using juce::File;
using juce::String;

TEST (GrowingOutput, ReplacesNothingThatHasComeMeanwhile)
{
    const auto folder = test::temporaryFolder();

    // Two render the same item into one folder, and a third gives up.
    struct Render
    {
        // Each render has its own GrowingOutput but wants the same path. movie holds that path
        // until complete() replaces it by the one that was free.
        explicit Render (const File& place, const String& text) : movie (place.getChildFile ("DB0101.mov").getFullPathName())
        {
            EXPECT_TRUE (growing.startOf (File (movie)).replaceWithText (text));
            EXPECT_TRUE (growing.startOf (place.getChildFile ("Frames/1.png")).create());
        }

        String movie;
        GrowingOutput growing;
    };

    Render first (folder, "1"), second (folder, "2");

    {
        const Render third (folder, "3");
        // third is still alive here, so three films and three pictures exist by now, all of them
        // hidden.
        EXPECT_TRUE (folder.findChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles, false).isEmpty());
    }

    for (auto* render : { &first, &second })
        EXPECT_TRUE (render->growing.complete (render->movie));

    EXPECT_EQ (File (first.movie).getFileName(), "DB0101.mov");
    EXPECT_EQ (File (second.movie).getFileName(), "DB0101_1.mov");
    EXPECT_EQ (File (first.movie).loadFileAsString() + File (second.movie).loadFileAsString(), "12");
    EXPECT_TRUE (folder.getChildFile ("Frames_1/1.png").existsAsFile());
    // Two films and two Frames folders. Hidden entries count here, so no work folder may remain,
    // not even that of third.
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFilesAndDirectories), 4);
}

TEST (GrowingOutput, OfASessionThatEndsHasPicturesAndNoHalfFilm)
{
    const auto folder = test::temporaryFolder();
    GrowingOutput growing;
    EXPECT_TRUE (growing.startOf (folder.getChildFile ("Frames")).getChildFile ("1.png").create());
    EXPECT_TRUE (growing.startOf (folder.getChildFile ("Frames.wav")).replaceWithText ("sound"));
    // Marks what has been written so far as whole. The mark is made through a temporary copy and
    // has to hold for growing as well. The film is started after it and so stays unfinished.
    GrowingOutput (growing).noteWhole();
    EXPECT_TRUE (growing.startOf (folder.getChildFile ("DB0101.mov")).replaceWithText ("half a film"));
    growing.nameSequences();
    growing.discard();
    EXPECT_TRUE (folder.getChildFile ("Frames/1.png").existsAsFile());
    EXPECT_EQ (folder.getChildFile ("Frames.wav").loadFileAsString(), "sound");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFilesAndDirectories), 2);
}

// Films take hours, and the user tidies up meanwhile: their folder looks empty until the first one is whole.
TEST (GrowingOutput, HasItsPlaceWhenTheFolderWasRenamed)
{
    const auto folder = test::temporaryFolder().getChildFile ("Job");
    auto movie = folder.getChildFile ("DB0101.mov").getFullPathName();
    const auto chosen = movie;
    GrowingOutput growing;
    ASSERT_TRUE (folder.createDirectory());
    ASSERT_TRUE (growing.startOf (File (movie)).replaceWithText ("film"));
    // The hidden work folder lies inside Job and moves along with it, so the path from startOf()
    // no longer leads to the film.
    ASSERT_TRUE (folder.moveFileTo (folder.getSiblingFile ("Job for Anna")));

    EXPECT_TRUE (growing.complete (movie));
    // The film goes where the user asked for it, in a new Job folder, and not into the renamed
    // one.
    EXPECT_EQ (movie, chosen);
    EXPECT_EQ (File (movie).loadFileAsString(), "film");
}

// Or he takes it to another drive: a file manager copies it, and deletes the first one.
TEST (GrowingOutput, IsWholeWhenTheFolderWasDeleted)
{
    const auto folder = test::temporaryFolder().getChildFile ("Job");
    auto movie = folder.getChildFile ("DB0101.mov").getFullPathName();
    GrowingOutput growing;
    ASSERT_TRUE (folder.createDirectory());

    {
        desktop::UnfinishedFile film (growing.startOf (File (movie)));
        const int out = film.open (O_RDWR);
        // Deleting takes away the name only: on POSIX systems an open file keeps its contents
        // until the last descriptor is closed. So the second write still succeeds, and both parts
        // must be in the result.
        ASSERT_TRUE (film.writeAll (out, "first ", 6) && folder.deleteRecursively() && film.writeAll (out, "last", 4));
        close (out);
        EXPECT_TRUE (film.finish());
    }

    EXPECT_TRUE (growing.complete (movie));
    EXPECT_EQ (File (movie).loadFileAsString(), "first last");
    EXPECT_EQ (folder.findChildFiles (File::findFilesAndDirectories, true).size(), 1);
}

// It may have been at work for days.
TEST (GrowingOutput, LeavesWhatIsWholeWhenTheProgramIsKilled)
{
    const auto folder = test::temporaryFolder();

    // SIGKILL lets no destructor run, so the parent has only what the child left on disk.
    // waitpid() makes sure that the child is gone before the sweep.
    if (const auto killed = fork(); killed == 0)
    {
        GrowingOutput growing;

        // The two hidden .part files are unfinished and must be gone in the end, while the other
        // two get their names.
        for (auto* name : { "DB0101.mov", "Frames/1.png", "Frames/.2.part", ".DB0101_alpha.part" })
            growing.startOf (folder.getChildFile (name)).create();

        raise (SIGKILL);
    }
    else
        waitpid (killed, nullptr, 0);

    EXPECT_FALSE (folder.getChildFile ("DB0101.mov").exists());

    // Its drive may not be ready yet, and lists nothing.
    const auto frames = folder.findChildFiles (File::findDirectories, true, "Frames").getFirst().getFullPathName().toStdString();
    EXPECT_EQ (chmod (frames.c_str(), 0), 0);

    {
        // Modes don't hold back root, so the sweep runs without privileges. It must keep its notes
        // when it can't look into the folder, or the second sweep would have nothing to go by.
        const test::WithoutPrivileges asUser;
        desktop::Leftovers::sweep (desktop::Folders::notesOfUnfinished());
    }

    EXPECT_EQ (chmod (frames.c_str(), 0755), 0);
    desktop::Leftovers::sweep (desktop::Folders::notesOfUnfinished());
    EXPECT_TRUE (folder.getChildFile ("DB0101.mov").exists() && folder.getChildFile ("Frames/1.png").exists());
    EXPECT_EQ (folder.findChildFiles (File::findFilesAndDirectories, true).size(), 3);
}

TEST (GrowingOutput, GetsItsNameWhenItsStickIsBackThoughAnotherHadItsPlace)
{
    const auto stick = test::temporaryFolder().getChildFile ("stick"), away = stick.getSiblingFile ("away");
    ASSERT_TRUE (stick.createDirectory());

    if (const auto killed = fork(); killed == 0)
    {
        GrowingOutput growing;
        growing.startOf (stick.getChildFile ("DB0101.mov")).create();
        raise (SIGKILL);
    }
    else
        waitpid (killed, nullptr, 0);

    const auto notes = desktop::Folders::notesOfUnfinished();
    // Another folder now has the stick's path. The sweep finds no film there and must not take
    // that as a reason to forget it.
    ASSERT_TRUE (stick.moveFileTo (away) && stick.createDirectory());
    desktop::Leftovers::sweep (notes);
    // deleteFile() removes a folder only when it is empty, so this also checks that the sweep has
    // put nothing into the other one.
    ASSERT_TRUE (stick.deleteFile() && away.moveFileTo (stick));
    desktop::Leftovers::sweep (notes);
    EXPECT_EQ (stick.findChildFiles (File::findFilesAndDirectories, true), juce::Array { stick.getChildFile ("DB0101.mov") });
}

// As on sticks
static void openWorkFolderToAll (const File& folder)
{
    // startOf() makes the work folder, so this has to come after it and before the kill. Mode 0777
    // lets every user write there.
    const auto work = folder.findChildFiles (File::findDirectories, false, ".work-*").getFirst();
    EXPECT_TRUE (desktop::FileMode (work).set (0777));
    desktop::Leftovers::note (work, desktop::Leftovers::openFolder);
}

TEST (GrowingOutput, GetsItsNameInAFolderThatWasRenamedAfterTheProgramWasKilled)
{
    const auto folder = test::temporaryFolder().getChildFile ("Job"), renamed = folder.getSiblingFile ("Job for Anna");
    ASSERT_TRUE (folder.createDirectory());

    if (const auto killed = fork(); killed == 0)
    {
        GrowingOutput growing;

        for (auto* name : { "DB0101.mov", ".DB0101_alpha.part" })
            growing.startOf (folder.getChildFile (name)).create();

        openWorkFolderToAll (folder);
        raise (SIGKILL);
    }
    else
        waitpid (killed, nullptr, 0);

    // Another gives the sweep a second folder to choose from, so it has to recognise the right
    // one.
    ASSERT_TRUE (folder.moveFileTo (renamed) && folder.getSiblingFile ("Another").createDirectory());
    desktop::Leftovers::sweep (desktop::Folders::notesOfUnfinished());
    EXPECT_EQ (renamed.findChildFiles (File::findFilesAndDirectories, true), juce::Array { renamed.getChildFile ("DB0101.mov") });
}

// Or he has taken it anywhere, for instance to another drive.
TEST (GrowingOutput, GetsItsNameInAFolderThatWasTakenElsewhereAfterTheProgramWasKilled)
{
    const auto home = test::temporaryFolder(), folder = home.getChildFile ("Job"), moved = home.getChildFile ("Films/2026/Job");
    ASSERT_TRUE (folder.createDirectory() && moved.getParentDirectory().createDirectory());

    if (const auto killed = fork(); killed == 0)
    {
        GrowingOutput growing;

        for (auto* name : { "1.png", ".2.part" })
            growing.startOf (folder.getChildFile ("Frames")).getChildFile (name).create();

        openWorkFolderToAll (folder);
        raise (SIGKILL);
    }
    else
        waitpid (killed, nullptr, 0);

    ASSERT_TRUE (folder.moveFileTo (moved));
    desktop::Leftovers::sweep (desktop::Folders::notesOfUnfinished());
    // Job is neither at its old path nor among its old neighbours, so the search starts from home
    // and has to go down to Films/2026/Job.
    desktop::Leftovers::giveFromMovedFolders ({ home }, [] { return true; });
    EXPECT_EQ (moved.findChildFiles (File::findFiles, true), juce::Array { moved.getChildFile ("Frames/1.png") });
    EXPECT_EQ (moved.getNumberOfChildFiles (File::findFilesAndDirectories), 1);
}

// Pictures that were complete have gone with it, into a folder that nothing shows.
TEST (GrowingOutput, TellsWhereItIsWhenTheFolderWasTakenAway)
{
    const auto folder = test::temporaryFolder().getChildFile ("Job");
    ASSERT_TRUE (folder.createDirectory());
    GrowingOutput growing;
    const auto picture = growing.startOf (folder.getChildFile ("Frames")).getChildFile ("1.png");
    // startOf() has made the work folder already, and nothing else is in Job yet, so the first
    // folder found is that one.
    const auto hidden = folder.findChildFiles (File::findDirectories, false)[0].getFileName();
    ASSERT_TRUE (picture.create());
    EXPECT_EQ (growing.tellWhereTheyWent(), "");

    {
        GrowingOutput other;
        EXPECT_TRUE (desktop::WorkFolder::bringBackAround (other.startOf (folder.getChildFile ("2.png"))));
        EXPECT_TRUE (other.tellWhereTheyWent().isNotEmpty()) << "only a picture has gone";
    }

    ASSERT_TRUE (folder.deleteRecursively());
    EXPECT_TRUE (growing.tellWhereTheyWent().contains (hidden)) << growing.tellWhereTheyWent();
    // This makes the folder anew but can't bring 1.png back, so the message must not fall silent
    // because the folder exists.
    EXPECT_TRUE (desktop::WorkFolder::bringBackAround (picture.getParentDirectory()));
    EXPECT_TRUE (growing.tellWhereTheyWent().contains (hidden)) << "the next picture has made it anew";
}

TEST (GrowingOutput, OfSoundIsWholeWhenTheFolderWasDeleted)
{
    const auto folder = test::temporaryFolder().getChildFile ("Job");
    auto song = folder.getChildFile ("LH4101.wav").getFullPathName();
    GrowingOutput growing;
    ASSERT_TRUE (folder.createDirectory());

    {
        // A 16 bit sample takes 2 bytes, so these 2000 bytes are the 1000 mono samples of one
        // write.
        const std::vector<char> silence (2000);
        media::SoundFile sound (growing.startOf (File (song)), false, 44100, 16, 1);
        sound.write (silence.data(), 1000);
        ASSERT_TRUE (folder.deleteRecursively());
        sound.write (silence.data(), 1000);
        sound.close();
    }

    EXPECT_TRUE (growing.complete (song));
    // Both writes count, before and after the deletion: 1000 + 1000 samples at 44100 a second.
    EXPECT_EQ (media::SoundReader (File (song)).seconds(), 2000 / 44100.0);
}

// He keeps that film on another drive, which is away, and has a link to it here. Of the other one there is no room for a number.
TEST (GrowingOutput, LeavesWhatIsWholeWhereItsNameIsTaken)
{
    const auto folder = test::temporaryFolder();
    // With .mov this makes 255 characters, the longest name on the usual Linux file systems.
    constexpr int longest = 251;
    const auto longName = String::repeatedString ("x", longest) + ".mov";
    // The target is missing, so a plain check for existence, which follows the link, would call
    // the name free.
    ASSERT_TRUE (File::createSymbolicLink (folder.getChildFile ("DB0101.mov"), "/media/away/DB0101.mov", false));
    // replaceWithText() goes through a temporary file with a longer name next to the target, for
    // which longName leaves no room, so a stream writes directly.
    const auto write = [] (const File& file, const char* text) { return bool (std::ofstream (file.getFullPathName().toStdString()) << text); };
    ASSERT_TRUE (write (folder.getChildFile (longName), "earlier"));

    if (const auto killed = fork(); killed == 0)
    {
        GrowingOutput growing;

        for (auto& name : { String ("DB0101.mov"), longName })
            write (growing.startOf (folder.getChildFile (name)), "film");

        raise (SIGKILL);
    }
    else
        waitpid (killed, nullptr, 0);

    // The second round shows that a sweep can be repeated without harm to either film. Two files
    // have longName: the earlier one and the film that still waits in its hidden work folder.
    for (int start = 0; start < 2; ++start)
    {
        desktop::Leftovers::sweep (desktop::Folders::notesOfUnfinished());
        EXPECT_EQ (folder.getChildFile ("DB0101(2).mov").loadFileAsString(), "film");
        EXPECT_EQ (folder.findChildFiles (File::findFiles, true, longName).size(), 2);
    }

    ASSERT_TRUE (folder.getChildFile (longName).deleteFile());
    desktop::Leftovers::sweep (desktop::Folders::notesOfUnfinished());
    EXPECT_EQ (folder.getChildFile (longName).loadFileAsString(), "film");
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFilesAndDirectories), 3);
}

// A full network drive may take no name, for instance. Here the next free one is too long.
TEST (GrowingOutput, GetsItsNameAtTheNextStartWhenItHasNoneAtTheEnd)
{
    const auto folder = test::temporaryFolder(), frames = folder.getChildFile (String::repeatedString ("x", 255));
    ASSERT_TRUE (frames.createDirectory());

    if (const auto program = fork(); program == 0)
    {
        {
            // The inner block runs the destructor before _Exit(), which would skip it. The end of
            // growing must keep the picture that got no name.
            GrowingOutput growing;
            String path;
            growing.startOf (frames).getChildFile ("1.png").create();
            EXPECT_FALSE (growing.complete (path));
        }

        std::_Exit (EXIT_SUCCESS);
    }
    else
        waitpid (program, nullptr, 0);

    // This works only on an empty folder, so the picture hasn't been put into the one that had the
    // name.
    ASSERT_TRUE (frames.deleteFile());
    desktop::Leftovers::sweep (desktop::Folders::notesOfUnfinished());
    EXPECT_TRUE (frames.getChildFile ("1.png").existsAsFile());
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFilesAndDirectories), 1);
}

// When its drive is back, the folder may have another's file of that name.
TEST (GrowingOutput, NothingIsWrittenWhereTheFolderWasOutOfReach)
{
    const auto movie = test::temporaryFolder().getChildFile ("Gone/DB0101.mov");
    GrowingOutput growing;
    // Gone doesn't exist at this moment, and that settles it: although the folder appears in the
    // next step, start must stay unusable.
    const auto start = growing.startOf (movie);
    ASSERT_TRUE (movie.create().wasOk());
    EXPECT_FALSE (start.create().wasOk());
    EXPECT_EQ (growing.correct (start.getFullPathName() + " is missing"), movie.getFullPathName() + " is missing");
}

// What the system still holds in memory is lost when a stick is pulled out.
TEST (GrowingOutput, IsCompleteWhenTheStickHasIt)
{
    const auto stick = desktop::Folders::volumeRoots().getFirst().getChildFile ("Pulled stick");
    ASSERT_TRUE (stick.createDirectory());
    auto movie = stick.getChildFile ("DB0101.mov").getFullPathName();
    GrowingOutput growing;
    ASSERT_TRUE (growing.startOf (File (movie)).replaceWithText ("film"));
    // The text was written without an error, and yet the film doesn't count as complete until the
    // drive has it.
    EXPECT_FALSE (growing.complete (movie));
    stick.deleteRecursively();
}

// A large film can take its drive minutes. Whoever cancels it meanwhile wants none.
TEST (GrowingOutput, StaysWhenTheSessionEndsBeforeTheStickHasIt)
{
    struct Ending : juce::Thread
    {
        // The whole life of the thread lies in the constructor: stopThread (-1) tells run() to
        // end, wakes its wait and returns when complete() is through. So the caller can look at
        // the result at once.
        explicit Ending (const File& file) : Thread ("End of a render"), film (file)
        {
            EXPECT_TRUE (growing.startOf (film).replaceWithText ("film"));
            startThread();
            stopThread (-1);
        }

        void run() override
        {
            auto path = film.getFullPathName();
            wait (-1);    // until it is told to end
            growing.complete (path);
        }

        const File film;
        GrowingOutput growing;
    };

    const auto stick = desktop::Folders::volumeRoots().getFirst().getChildFile ("Stick"), film = stick.getChildFile ("DB0101.mov");
    ASSERT_TRUE (stick.createDirectory());
    const Ending cancelled (film);
    // Only the thread was told to end, which counts as cancelling, so the film gets no name.
    EXPECT_FALSE (film.exists());

    if (const auto program = fork(); program == 0)
    {
        // Here the whole program is ending, which is no cancelling, so the film is kept. A child
        // does this so that the stopped loop doesn't reach the other tests.
        juce::MessageManager::getInstance()->stopDispatchLoop();
        const Ending ended (film);
        std::_Exit (EXIT_SUCCESS);
    }
    else
        waitpid (program, nullptr, 0);

    EXPECT_EQ (film.loadFileAsString(), "film");
    stick.deleteRecursively();
}

// Whoever can write there too can give the hidden folder's name to one of the user's, which he couldn't touch otherwise.
TEST (GrowingOutput, TakesNothingOutOfAFolderThatGotTheNameOfItsOwn)
{
    const auto folder = test::temporaryFolder(), scene = folder.getChildFile ("Project/scene");
    auto movie = folder.getChildFile ("DB0101.mov").getFullPathName();
    GrowingOutput growing;
    // scene isn't created yet, so the only folder here is the work folder that startOf() has just
    // made.
    const auto written = growing.startOf (File (movie)), work = folder.findChildFiles (File::findDirectories, false)[0];
    ASSERT_TRUE (written.replaceWithText ("film") && scene.create());
    ASSERT_TRUE (work.moveFileTo (folder.getChildFile ("aside")) && scene.getParentDirectory().moveFileTo (work));

    // The old path now leads to the user's scene and the film lies in aside, so the work folder
    // has to be recognised by more than its name.
    EXPECT_TRUE (growing.complete (movie));
    EXPECT_EQ (File (movie).loadFileAsString(), "film");
    EXPECT_TRUE (work.getChildFile ("scene").exists());
}
