/*
 * Checks that settings outlast damage, links and a full drive. desktop::writeSettings keeps a
 * second copy of what it writes; readSettingsDocument turns to it when the file can't be parsed,
 * then restores the file and puts the damaged text aside. The documents differ only in their "by"
 * attribute, so the name that read() returns tells which version came back.
 */
#include <kit/files/SettingsDocument.h>
#include <platform/SettingsFile.h>
#include <testkit/FullDrive.h>
#include <testkit/TestKit.h>

using juce::File;

struct SettingsDocument : testing::Test
{
    // Larger than a full drive takes
    static juce::String made (const char* by)
    {
        // The 500 elements alone make 2000 characters, so the cuts at 100 and 1500 further down
        // fall inside the document.
        return "<settings by=\"" + juce::String (by) + "\">" + juce::String::repeatedString ("<a/>", 500) + "</settings>";
    }

    juce::String read() const
    {
        const auto document = readSettingsDocument (file);
        return document != nullptr ? document->getStringAttribute ("by") : "nobody";
    }

    const File folder = test::temporaryFolder(), file = folder.getChildFile ("Places.xml");
};

TEST_F (SettingsDocument, ComesBackAsItWasWrittenLast)
{
    const auto elsewhere = folder.getChildFile ("elsewhere.xml");
    EXPECT_EQ (read(), "nobody");

    // In the second round the file is a link to elsewhere.xml. The damage and the repair then
    // concern the file behind it, and the link has to remain one.
    for (const bool isLink : { false, true })
    {
        SCOPED_TRACE (isLink);
        const auto damaged = folder.getChildFile (isLink ? "elsewhere (damaged).xml" : "Places (damaged).xml");
        ASSERT_TRUE (! isLink || (file.moveFileTo (elsewhere) && elsewhere.createSymbolicLink (file, false)));
        ASSERT_TRUE (desktop::writeSettings (file, made ("Anna").toStdString()));
        const auto half = made ("Anna").substring (0, 100);
        ASSERT_TRUE ((isLink ? elsewhere : file).replaceWithText (half));
        EXPECT_EQ (read(), "Anna");
        EXPECT_EQ (file.loadFileAsString(), made ("Anna"));
        EXPECT_EQ (file.isSymbolicLink(), isLink);
        EXPECT_EQ (damaged.loadFileAsString(), half);
    }
}

TEST_F (SettingsDocument, OfAnEarlierVersionOrAnotherComputerComesBackToo)
{
    // Ben's text bypasses writeSettings, so the copy is still Anna's. Reading the intact file
    // renews the copy, which is why Ben comes back after the damage below.
    ASSERT_TRUE (desktop::writeSettings (file, made ("Anna").toStdString()) && file.replaceWithText (made ("Ben")));
    EXPECT_EQ (read(), "Ben");
    ASSERT_TRUE (file.replaceWithText ("<"));
    EXPECT_EQ (read(), "Ben");

    // The one written last can be damaged, too.
    ASSERT_TRUE (file.replaceWithText ("<") && desktop::lastSettings (file).replaceWithText ("<settings by=\"Ben"));
    EXPECT_EQ (read(), "nobody");
    EXPECT_FALSE (file.exists());
    ASSERT_TRUE (desktop::writeSettings (file, made ("Carla").toStdString()));
    // The next write mustn't destroy the damaged copy either, so it is found under another name.
    EXPECT_EQ (folder.getChildFile ("Places.xml (damaged).last").loadFileAsString(), "<settings by=\"Ben");
}

TEST_F (SettingsDocument, OutlastsAFullDrive)
{
    ASSERT_TRUE (desktop::writeSettings (file, made ("Anna").toStdString()));

    {
        const FullDrive full;
        EXPECT_FALSE (desktop::writeSettings (file, made ("Ben").toStdString()));
    }

    EXPECT_EQ (read(), "Anna");
    ASSERT_TRUE (file.replaceWithText (made ("Anna").substring (0, 1500)));

    {
        const FullDrive full;
        // The copy can be read, but there is no room to restore the file. That has to wait for the
        // read after this block.
        EXPECT_EQ (read(), "Anna");
    }

    EXPECT_EQ (read(), "Anna");
    EXPECT_EQ (file.loadFileAsString(), made ("Anna"));
}
