#include <platform/SettingsFile.h>
#include <testkit/TestKit.h>

TEST (SettingsFile, StaysWhereTheUserKeepsIt)
{
    const auto folder = test::temporaryFolder(), drive = folder.getChildFile ("drive"), away = folder.getChildFile ("away");
    const auto link = folder.getChildFile ("Preference.xml"), kept = drive.getChildFile ("Preference.xml##host.laptop");
    ASSERT_TRUE (desktop::writeSettings (link, "first"));
    ASSERT_TRUE (drive.createDirectory() && link.moveFileTo (kept) && kept.createSymbolicLink (link, false));

    EXPECT_TRUE (desktop::writeSettings (link, "second"));
    EXPECT_EQ (kept.loadFileAsString(), "second");

    ASSERT_TRUE (drive.moveFileTo (away));
    EXPECT_FALSE (desktop::writeSettings (link, "those of a new user"));
    ASSERT_TRUE (away.moveFileTo (drive));
    EXPECT_TRUE (link.isSymbolicLink());
    EXPECT_EQ (link.loadFileAsString(), "second");
}
