/*
 * Writes settings and lists through symbolic links and looks at both ends afterwards. A link to
 * the user's own settings has to stay and be written through, even if its target can't be reached
 * for a while. A link to some other document must give way to a file of the program's own.
 */
#include <platform/SettingsFile.h>
#include <testkit/TestKit.h>
#include <toolkit/OutOfReach.h>

TEST (SettingsFile, StaysWhereTheUserKeepsIt)
{
    const auto folder = test::temporaryFolder(), drive = folder.getChildFile ("drive"), away = folder.getChildFile ("away");
    const auto link = folder.getChildFile ("Preference.xml"), kept = drive.getChildFile ("Preference.xml##host.laptop");
    ASSERT_TRUE (folder.deleteFile() && desktop::writeSettings (link, "first"));
    // The settings move to the drive under another name, and the link takes their former place.
    ASSERT_TRUE (drive.createDirectory() && link.moveFileTo (kept) && kept.createSymbolicLink (link, false));

    EXPECT_TRUE (kept.replaceWithData ("\0\0\0\0", 4));    // after a loss of power
    EXPECT_TRUE (desktop::writeSettings (link, "second"));
    EXPECT_EQ (kept.loadFileAsString(), "second");

    ASSERT_TRUE (drive.moveFileTo (away));
    // The link now leads nowhere. A new file in its place would cut the user off from the settings
    // that come back with the drive.
    EXPECT_FALSE (desktop::writeSettings (link, "those of a new user"));
    ASSERT_TRUE (away.moveFileTo (drive));
    EXPECT_TRUE (link.isSymbolicLink());
    EXPECT_EQ (link.loadFileAsString(), "second");

    const auto asked = reachQuestion.exchange ([] (const char*) { return true; });    // the server is gone
    EXPECT_FALSE (desktop::writeSettings (link, "those of a new user"));
    reachQuestion = asked;
    EXPECT_EQ (link.loadFileAsString(), "second");
}

// He has taken over a settings folder with such a link.
TEST (SettingsFile, ReplacesNoOtherDocumentOfTheUsers)
{
    const auto folder = test::temporaryFolder(), drawing = folder.getChildFile ("Drawing.svg"), link = folder.getChildFile ("Preference.xml");
    const auto text = "<?xml version='1.0'?><!-- his --><svg width='9'/>";
    ASSERT_TRUE (drawing.replaceWithText (text) && drawing.createSymbolicLink (link, false));
    // Both texts begin with the same XML declaration, so this alone must not make the drawing pass
    // for settings.
    EXPECT_TRUE (desktop::writeSettings (link, "<?xml version='1.0'?>\n<Preferences/>"));
    EXPECT_EQ (drawing.loadFileAsString(), text);
    EXPECT_TRUE (link.loadFileAsString().endsWith ("<Preferences/>") && ! link.isSymbolicLink());
    EXPECT_FALSE (desktop::lastSettings (drawing).exists());
}

TEST (SettingsFile, ListsOfTheProgramsAreNotContinuedInADocumentOfTheUsers)
{
    const auto folder = test::temporaryFolder(), notes = folder.getChildFile ("Notes.txt"), list = folder.getChildFile ("settings/List.txt");
    ASSERT_TRUE (notes.replaceWithText ("his") && list.getParentDirectory().createDirectory() && notes.createSymbolicLink (list, false));
    // The first call has to replace the link, and the second has to continue the new file.
    EXPECT_TRUE (desktop::append (list, "a\n") && desktop::append (list, "b\n"));
    EXPECT_EQ (notes.loadFileAsString(), "his");
    EXPECT_EQ (list.loadFileAsString(), "a\nb\n");
}
