/*
 * Runs the makeskin program as a child process and judges it from outside, by exit code, messages
 * and written files. makeSkin puts the small tables into a temporary folder, with one text
 * replaced if a test asks for it, starts the program and returns the outcome as a Made. The tests
 * cover strips that join, a folder that must be left alone, and faulty tables.
 */
#include <testkit/TestKit.h>

using juce::File;
using juce::String;

namespace
{
    // A skin of one button and one text.
    const std::map<String, String> smallSkin
    {
        { "images.tsv", "folder\tfile\twidth\theight\trecipe\n"
                        "Common\tstart.png\t8\t21\tstrip button left normal\n"
                        "Common\ttile.png\t2\t21\tstrip button tile normal\n"
                        "Common\tend.png\t8\t21\tstrip button right normal\n"
                        "Common\tadd.png\t12\t12\ticon plus normal\n" },
        { "colours.tsv", "kind\tname\tvalue\tdrawn_on\n"
                         "colour\tLabelTextColour\t214 214 214\tart.button\n"
                         "font\tFontType\tLiberation Sans\n"
                         "art\tart.button\t62 62 62\n"
                         "art\tart.button.down\t50 50 50\n"
                         "art\tart.icon\t200 200 200\n" },
        { "icons.txt", "plus w3 P 12,4 12,20 P 4,12 20,12\n" },
        { "scenes.xml", "<scenes/>" }
    };

    struct Made
    {
        // The header's path is derived from shared, so shared must be declared first; setting it
        // moves the header along. The program checks for an empty folder before it writes the
        // header there.
        File shared = test::temporaryFolder(), header = shared.getChildFile ("Names.h");
        String messages;
        juce::uint32 exitCode = 0;

        juce::Image image (const char* name) const
        {
            return juce::ImageFileFormat::loadFrom (shared.getChildFile ("Skins/default/Resource/Common").getChildFile (name));
        }
    };

    Made makeSkin (const String& table = {}, const String& from = {}, const String& to = {}, const File& shared = test::temporaryFolder())
    {
        const auto tables = test::temporaryFolder();

        for (auto& [name, text] : smallSkin)
        {
            // The default, an empty table name, matches no file and leaves all tables as they are.
            // Otherwise the text to replace must occur, or the run would test faultless tables.
            EXPECT_TRUE (name != table || text.contains (from));
            tables.getChildFile (name).replaceWithText (name == table ? text.replace (from, to) : text, false, false, "\n");
        }

        Made made { .shared = shared };
        juce::ChildProcess program;
        const auto makeskin = File::getSpecialLocation (File::currentExecutableFile).getSiblingFile ("makeskin").getFullPathName();
        EXPECT_TRUE (program.start (juce::StringArray { makeskin, tables.getFullPathName(), made.shared.getFullPathName(),
                                                        made.header.getFullPathName() }));
        // Reading comes before waiting: a program that has filled the pipe would block until
        // somebody reads. ChildProcess collects stderr, too, where the errors go.
        made.messages = program.readAllProcessOutput();
        EXPECT_TRUE (program.waitForProcessToFinish (10000));
        made.exitCode = program.getExitCode();
        return made;
    }
}

TEST (MakeSkin, DrawsPiecesThatMeetAndNamesThem)
{
    const auto made = makeSkin();
    ASSERT_EQ (made.exitCode, 0u) << made.messages;

    const auto start = made.image ("start.png"), tile = made.image ("tile.png"), end = made.image ("end.png");

    // start.png is 8 wide, so its last column, 7, meets column 0 of the tile, whose column 1 meets
    // column 0 of the end.
    for (int y = 0; y < 21; ++y)
    {
        EXPECT_EQ (start.getPixelAt (7, y), tile.getPixelAt (0, y));
        EXPECT_EQ (tile.getPixelAt (1, y), end.getPixelAt (0, y));
    }

    EXPECT_TRUE (
        made.header.loadFileAsString().contains ("\"add.png\",\n        \"end.png\",\n        \"start.png\",\n        \"tile.png\""));
}

TEST (MakeSkin, WritesIntoNoLibraryOfAUser)
{
    // The program would put its own start.png here, so the unchanged text shows that it refused
    // before deleting or writing.
    const auto shared = test::temporaryFolder(), own = shared.getChildFile ("Skins/default/Resource/Common/start.png");
    ASSERT_TRUE (own.create() && own.replaceWithText ("mine"));
    const auto made = makeSkin ({}, {}, {}, shared);
    EXPECT_NE (made.exitCode, 0u);
    EXPECT_TRUE (made.messages.contains (shared.getFullPathName())) << made.messages;
    EXPECT_EQ (own.loadFileAsString(), "mine");
}

TEST (MakeSkin, RefusesTablesWithFaults)
{
    const char* cases[][4] =
    {
        { "images.tsv",  "icon plus",        "icon pluss",         "images.tsv:5: add.png: unknown icon pluss" },
        { "images.tsv",  "icon plus normal", "sticker plus",       "add.png: unknown recipe sticker" },
        { "images.tsv",  "strip button tile", "strip knob tile",   "tile.png: unknown strip knob" },
        { "images.tsv",  "tile.png\t2\t21",  "tile.png\t2\t20",    "images.tsv:3: tile.png is 20 high, its neighbour in the strip 21" },
        { "colours.tsv", "art.icon\t",       "art.ikon\t",         "unknown colour art.icon" },
        { "colours.tsv", "214 214 214",      "150 150 150",        "colours.tsv:2: LabelTextColour on art.button has a contrast of 3.6" }
    };

    for (auto& [table, from, to, message] : cases)
    {
        const auto made = makeSkin (table, from, to);
        EXPECT_NE (made.exitCode, 0u) << message;
        EXPECT_TRUE (made.messages.contains (message)) << made.messages;
    }
}
