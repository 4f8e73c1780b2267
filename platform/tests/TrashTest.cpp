#include <platform/desktop/Trash.h>
#include <testkit/ExchangedNames.h>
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

// An install has moved a preview away, and is given up. Meanwhile the user has emptied the trash, and thrown away a film of his.
TEST (Trash, GivesBackWhatWasMovedAwayAndNothingElse)
{
    const auto preview = test::temporaryFolder().getChildFile ("DB0101.mov"), film = test::temporaryFolder().getChildFile ("DB0101.mov");
    ASSERT_TRUE (preview.replaceWithText ("preview") && film.replaceWithText ("film"));
    const auto trashed = desktop::moveOutOfWay (preview);
    EXPECT_TRUE (desktop::bringBack (trashed, preview) && preview.loadFileAsString() == "preview");

    ASSERT_EQ (desktop::moveOutOfWay (preview), trashed);
    ASSERT_TRUE (trashed.deleteFile() && getTrash().getChildFile ("info/DB0101.mov.trashinfo").deleteFile() && desktop::moveToTrash (film));
    EXPECT_FALSE (desktop::bringBack (trashed, preview));
    EXPECT_EQ (trashed.loadFileAsString(), "film");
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

    test::ExchangedNames exchanged (volume, link);

    for (int i = 0; i < 300; ++i)
        for (const auto& folder : { volume, link })
            if (const auto clip = folder.getChildFile ("thesis"); clip.create())
                desktop::moveToTrash (clip);

    exchanged.end();
    EXPECT_TRUE (thesis.exists());
}

// He exchanges the file for another one, which goes to the trash in its place, and the note that he has laid beside it for a link.
TEST (Trash, NotesNothingInAPrivateFileBehindAColleaguesLink)
{
    const auto shared = test::temporaryFolder(), documents = test::temporaryFolder();
    const auto clip = shared.getChildFile ("clip"), other = shared.getChildFile ("files/clip");
    const auto note = shared.getChildFile ("info/clip.trashinfo"), link = note.getSiblingFile ("link");
    const auto login = documents.getChildFile (".profile");
    ASSERT_TRUE (login.replaceWithText ("mine") && note.create() && login.createSymbolicLink (link, true));
    ASSERT_TRUE (note.replaceWithText ("Path=/x\na stranger's program\n"));
    EXPECT_EQ (chmod (shared.getFullPathName().toRawUTF8(), 0777) + chmod (documents.getFullPathName().toRawUTF8(), 0700), 0);

    if (lchown (link.getFullPathName().toRawUTF8(), 1, 1) != 0)
        GTEST_SKIP() << "Only root can make links for others.";

    const auto exchange = [] (const File& one, const File& two)
    {
        renameat2 (AT_FDCWD, one.getFullPathName().toRawUTF8(), AT_FDCWD, two.getFullPathName().toRawUTF8(), RENAME_EXCHANGE);
    };

    std::atomic<bool> isDone = false;
    std::thread colleague ([&]
    {
        while (! isDone)
        {
            exchange (clip, other);
            exchange (note, link);
        }
    });

    for (int i = 0; i < 300 && login.loadFileAsString() == "mine"; ++i)
        if (clip.create() && other.create())
            desktop::moveToTrash (clip);

    isDone = true;
    colleague.join();
    EXPECT_EQ (login.loadFileAsString(), "mine");
}

TEST (Trash, GivesBackWhatMadeWayForAFileThatCantCome)
{
    const auto folder = test::temporaryFolder(), place = folder.getChildFile ("Oak.tzTexture"), fresh = folder.getChildFile ("fresh");
    ASSERT_TRUE (place.create() && place.replaceWithText ("the user's"));
    EXPECT_FALSE (desktop::moveInPlaceOf (fresh, place));    // its drive was taken away
    EXPECT_EQ (place.loadFileAsString(), "the user's");

    ASSERT_TRUE (fresh.create() && fresh.replaceWithText ("new"));
    EXPECT_TRUE (desktop::moveInPlaceOf (fresh, place) && ! fresh.exists());
    EXPECT_EQ (place.loadFileAsString(), "new");
    EXPECT_EQ (getTrash().getChildFile ("files/Oak.tzTexture").loadFileAsString(), "the user's");
    getTrash().deleteRecursively();
}
