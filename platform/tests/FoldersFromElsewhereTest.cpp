#include <platform/InPlace.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/Trash.h>
#include <testkit/TestKit.h>

using juce::File;
namespace elsewhere = desktop::foldersFromElsewhere;

// A catalog from an archive, with links to the user's letters. One came with a second archive.
TEST (FoldersFromElsewhere, LeadNowhereWithoutTheUsersConsent)
{
    const auto folder = test::temporaryFolder(), catalog = folder.getChildFile ("Bob/catalog"), letters = folder.getChildFile ("Letters"),
               films = folder.getChildFile ("Films"), his = letters.getChildFile ("To Anna.xml"), link = catalog.getChildFile ("Filter");
    ASSERT_TRUE (catalog.createDirectory() && films.createDirectory() && his.create() && his.replaceWithText ("his"));
    ASSERT_TRUE (films.createSymbolicLink (catalog.getChildFile ("Films"), false));
    elsewhere::takeOver (catalog, { films });
    ASSERT_TRUE (letters.createSymbolicLink (link, false));

    const auto behind = link.getChildFile (his.getFileName()), fresh = link.getChildFile ("new");
    EXPECT_FALSE (desktop::UnfinishedFile::write (behind, "x", 1));
    EXPECT_EQ (errno, ELOOP);
    EXPECT_FALSE (fresh.create() || fresh.createDirectory());
    EXPECT_FALSE (behind.deleteFile() || desktop::moveToTrash (behind) || desktop::inPlace::removeTree (behind));
    EXPECT_FALSE (behind.moveFileTo (catalog.getChildFile ("mine")));
    EXPECT_EQ (his.loadFileAsString(), "his");
    EXPECT_EQ (letters.getNumberOfChildFiles (File::findFilesAndDirectories), 1);

    for (const auto* place : { "own/a", "Films/a", "Films/below/a" })
        EXPECT_TRUE (catalog.getChildFile (place).create() && catalog.getChildFile (place).deleteFile()) << place;

    // The way through his own folders doesn't matter, nor does that of the catalog itself.
    const auto moved = folder.getChildFile ("Moved"), stick = folder.getChildFile ("Stick");
    ASSERT_TRUE (catalog.moveFileTo (moved) && folder.createSymbolicLink (stick, false));
    elsewhere::moved (catalog, stick.getChildFile ("Moved"));
    const auto now = stick.getChildFile ("Moved");
    EXPECT_TRUE (now.getChildFile ("a").create() && now.getChildFile ("Films/a").create());
    EXPECT_FALSE (now.getChildFile ("Filter/a").create());

    elsewhere::takeOver (now, { letters });
    EXPECT_TRUE (now.getChildFile ("Filter/a").create());
    EXPECT_FALSE (now.getChildFile ("Films/b").create());
    elsewhere::forget (now);
    EXPECT_TRUE (now.getChildFile ("Films/b").create() && folder.getChildFile ("Letters/b").create());
}
