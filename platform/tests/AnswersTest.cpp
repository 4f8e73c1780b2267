#include <platform/Leftovers.h>
#include <platform/MadeFiles.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/tests/SilentDrive.h>
#include <testkit/TestKit.h>
#include <thread>

TEST (Answers, NobodyWaitsTwiceForASilentDrive)
{
    const auto drive = test::temporaryFolder().getChildFile ("Network drive");
    drive.createDirectory();
    EXPECT_TRUE (desktop::answers (drive.getChildFile ("missing")));

    test::isDriveSilent = true;
    EXPECT_FALSE (desktop::answers (drive));

    const auto start = juce::Time::getMillisecondCounter();
    EXPECT_FALSE (desktop::answers (drive.getChildFile ("Loops")));
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 200u);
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
    const auto seen = link.getChildFile ("a.mov");
    EXPECT_TRUE (seen.existsAsFile());

    desktop::MadeFiles made ("silent films");
    made.add (film);
    EXPECT_TRUE (made.contains (film));

    test::silenceDrive();
    const auto start = juce::Time::getMillisecondCounter();

    for (const auto& file : { film, seen })
    {
        EXPECT_FALSE (file.exists());
        EXPECT_FALSE (file.getParentDirectory().isDirectory());
        EXPECT_FALSE (file.deleteFile());
        EXPECT_FALSE (desktop::UnfinishedFile::write (file, "new", 3));
        EXPECT_TRUE (juce::FileInputStream (file).failedToOpen() && juce::FileOutputStream (file).failedToOpen());
    }

    EXPECT_FALSE (made.contains (film) || made.remove());
    EXPECT_TRUE (folder.isDirectory());
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 5000u);

    std::atomic<bool> isThere { false };
    std::thread other ([&] { isThere = film.existsAsFile(); });
    test::isDriveSilent = false;
    other.join();
    EXPECT_TRUE (isThere);
    EXPECT_TRUE (test::pumpUntil ([&] { return seen.existsAsFile(); }));
    EXPECT_TRUE (made.contains (film) && made.remove());
    test::mountedDrive = juce::File();
}

TEST (Answers, ASilentDriveOnWhichAKilledProgramWroteIsLeftForLater)
{
    const auto folder = test::temporaryFolder(), notes = folder.getChildFile ("notes"), drive = test::mountNetworkDrive (folder);
    const auto unfinished = drive.getChildFile (".film.part");
    desktop::Leftovers::sweep (notes);
    ASSERT_TRUE (unfinished.create().wasOk());
    desktop::Leftovers::note (unfinished);

    for (const auto& note : notes.findChildFiles (juce::File::findFiles, false))
        ASSERT_TRUE (note.moveFileTo (note.getSiblingFile (note.getFileName().replace ("-" + juce::String (getpid()) + "-", "-999999-"))));

    test::silenceDrive();
    desktop::Leftovers::sweep (notes);
    test::isDriveSilent = false;
    EXPECT_TRUE (test::pumpUntil ([&] { return drive.isDirectory(); }));
    EXPECT_TRUE (unfinished.exists());
    desktop::Leftovers::sweep (notes);
    EXPECT_FALSE (unfinished.exists());
    test::mountedDrive = juce::File();
}
