#include <platform/desktop/Trash.h>
#include <testkit/TestKit.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

using juce::File;

static File getTrash()    { return File::getSpecialLocation (File::userHomeDirectory).getChildFile (".local/share/Trash"); }

TEST (Trash, TellsWhereAFileWas)
{
    const auto file = test::temporaryFolder().getChildFile (juce::String::fromUTF8 ("50% größer.mov"));
    ASSERT_TRUE (file.create() && desktop::moveToTrash (file) && ! file.exists());

    const auto note = getTrash().getChildFile ("info").getChildFile (file.getFileName() + ".trashinfo").loadFileAsString();
    const auto path = note.fromFirstOccurrenceOf ("Path=", false, false).upToFirstOccurrenceOf ("\n", false, false);
    EXPECT_EQ (juce::URL::removeEscapeChars (path), file.getFullPathName()) << note;
    EXPECT_TRUE (note.contains ("DeletionDate=")) << note;
}

// A colleague gives the folder's name to a link again and again. Once in thirty times that was the moment between the look and the move.
TEST (Trash, TakesNothingPrivateFromBehindAColleaguesLink)
{
    const auto shared = test::temporaryFolder(), documents = test::temporaryFolder();
    const auto volume = shared.getChildFile ("volume"), link = shared.getChildFile ("link");
    const auto thesis = documents.getChildFile ("thesis");
    ASSERT_TRUE (volume.createDirectory() && thesis.create() && documents.createSymbolicLink (link, true));
    EXPECT_EQ (chmod (shared.getFullPathName().toRawUTF8(), 0777) + chmod (documents.getFullPathName().toRawUTF8(), 0700), 0);

    if (lchown (link.getFullPathName().toRawUTF8(), 1, 1) != 0)
        GTEST_SKIP() << "Only root can make links for others.";

    std::atomic<bool> isDone = false;
    std::thread colleague ([&]
    {
        while (! isDone)
            renameat2 (AT_FDCWD, volume.getFullPathName().toRawUTF8(), AT_FDCWD, link.getFullPathName().toRawUTF8(), RENAME_EXCHANGE);
    });

    for (int i = 0; i < 300; ++i)
        for (const auto& folder : { volume, link })
            if (const auto clip = folder.getChildFile ("thesis"); clip.create())
                desktop::moveToTrash (clip);

    isDone = true;
    colleague.join();
    EXPECT_TRUE (thesis.exists());
}
