/*
 * Runs the built makemedia program on small descriptions and looks at the files it leaves, its
 * exit code and its messages. makeMedia writes the description into a folder, starts the program
 * and collects the result. The tests vary one common disc by replacing pieces of its text, so they
 * depend on its exact wording. Those that run the program twice in one place pass the same folder
 * again; otherwise each run gets a temporary folder by default.
 */
#include <platform/desktop/Signature.h>
#include <platform/media/Movie.h>
#include <platform/media/Still.h>
#include <testkit/TestKit.h>

using juce::File;
using juce::String;

namespace
{
    // A disc with one movie, one layered picture and one song.
    const String disc = R"(
        <product id="Swoopets">
          <volume id="Small" preview_discid="SMALL" preview_install_dir="Korvane3">
            <disc id="SMALL"><parent id="Source">
              <category id="Loops">
                <media>
                  <movie file="{parent}/{id}.mov" width="64" height="48"/>
                  <document file="{parent}/{stem}.psd" width="40" height="30"/>
                  <thumbnail file="Korvane3/1.tpk" width="16" height="12"/>
                  <layers file="Korvane3/1.pth" width="20" height="15"/>
                </media>
                <content id="M1_LARGE" frames="6" originalfps="29.97">
                  <keywords>one</keywords>
                  <scene><gradient name="Ground" colours="2060a0"/><glow colours="ffffff" size="0.3"/></scene>
                </content>
              </category>
              <category id="Calm">
                <media><sound file="{category}/{id}.wav"/><sound file="{category}/{id}.ogg"/></media>
                <content id="S1"><score seconds="0.5"><harp notes="A4"/></score></content>
              </category>
            </parent></disc>
          </volume>
        </product>)";

    struct Made
    {
        File folder;
        String messages;
        juce::uint32 exitCode = 0;
    };

    // The program is expected beside the test's own executable. "more" goes behind the two fixed
    // arguments, as LIBRARY and LIST. A second call with the same place overwrites the description
    // but keeps the output, which the tests for existing files need.
    Made makeMedia (const String& text, const char* name = "SMALL", const File& place = test::temporaryFolder(),
                    const juce::StringArray& more = {})
    {
        const auto description = place.getChildFile ("description.xml");
        description.replaceWithText (text);

        Made made { place.getChildFile (name) };
        juce::ChildProcess program;
        const auto makemedia = File::getSpecialLocation (File::currentExecutableFile).getSiblingFile ("makemedia").getFullPathName();
        juce::StringArray command { makemedia, description.getFullPathName(), made.folder.getFullPathName() };
        command.addArray (more);
        EXPECT_TRUE (program.start (command));
        // Read before waiting: a program that fills the pipe would otherwise stand still until the
        // time is up.
        made.messages = program.readAllProcessOutput();
        EXPECT_TRUE (program.waitForProcessToFinish (30000));
        made.exitCode = program.getExitCode();
        return made;
    }
}

// Without a list the made files may join others in a folder, but the second run finds the entry
// "Source" taken and has to stop before it writes anything.
TEST (MakeMedia, LeavesTheOtherFilesOfItsFolderAlone)
{
    const auto place = test::temporaryFolder(), mine = place.getChildFile ("SMALL/notes.txt");
    ASSERT_TRUE (mine.create() && mine.replaceWithText ("mine"));
    EXPECT_EQ (makeMedia (disc, "SMALL", place).exitCode, 0u);

    const auto movie = mine.getSiblingFile ("Source/M1_LARGE.mov");
    // The user's text in a made file shows whether the failed run has touched it.
    ASSERT_TRUE (movie.existsAsFile() && movie.replaceWithText ("mine"));
    EXPECT_EQ (makeMedia (disc, "SMALL", place).exitCode, 1u);    // its names are taken now
    EXPECT_EQ (mine.loadFileAsString() + movie.loadFileAsString(), "minemine");
}

// Three kinds of files meet here: one that the user has added, one that was made and then changed,
// and those still as they were made. Only the last may be replaced or removed by the second run.
TEST (MakeMedia, ReplacesOnlyWhatItsListKnows)
{
    const auto place = test::temporaryFolder(), folder = place.getChildFile ("SMALL"), list = place.getChildFile ("list.txt");
    const juce::StringArray withList { place.getFullPathName(), list.getFullPathName() };
    const auto in = [&] (const char* name) { return folder.getChildFile (name); };
    const auto own = in ("Calm/own.wav"), changed = in ("Korvane3/SMALL.xml");
    ASSERT_TRUE (own.create() && own.replaceWithText ("mine"));
    // There is no list yet at this run; it writes the first one.
    ASSERT_EQ (makeMedia (disc, "SMALL", place, withList).exitCode, 0u);
    ASSERT_TRUE (changed.replaceWithText ("changed") && in ("Source/M1.psd").exists());
    // Taken now, since the next run puts another sound in this place.
    const auto sound = desktop::digestOf (in ("Calm/S1.wav"));

    // The new id gives the movie and the picture other names, while the new note changes only the
    // content of S1.wav.
    const auto again = makeMedia (disc.replace ("M1_LARGE", "M2_LARGE").replace ("A4", "C4"), "SMALL", place, withList);
    ASSERT_EQ (again.exitCode, 0u) << again.messages;
    // The user's own file keeps its name. The changed one no longer has the digest in the list, so
    // it is renamed and the new catalog takes its place.
    EXPECT_EQ (own.loadFileAsString() + in ("Korvane3/SMALL(2).xml").loadFileAsString(), "minechanged");
    EXPECT_TRUE (again.messages.contains ("SMALL(2).xml")) << again.messages;
    EXPECT_TRUE (changed.loadFileAsString().contains ("M2_LARGE"));
    // The picture of the old id was unchanged and listed, so it goes, though no new file takes its
    // name.
    EXPECT_TRUE (in ("Source/M2.psd").exists() && ! in ("Source/M1.psd").exists());
    EXPECT_NE (desktop::digestOf (in ("Calm/S1.wav")), sound);
    // An unchanged sound is replaced without a copy being kept, and a file that wasn't made
    // doesn't get into the list.
    EXPECT_FALSE (in ("Calm/S1(2).wav").exists() || list.loadFileAsString().contains ("own.wav"));
}

TEST (MakeMedia, MakesADiscFromItsDescription)
{
    const auto made = makeMedia (disc);
    ASSERT_EQ (made.exitCode, 0u) << made.messages;

    media::MovieReader movie (made.folder.getChildFile ("Source/M1_LARGE.mov"));
    EXPECT_EQ (movie.info().frames, 6);
    EXPECT_NEAR (movie.info().frameRate, 29.97, 0.01);

    auto document = media::readStill (made.folder.getChildFile ("Source/M1.psd"));
    // Stops here if the width is wrong, as the index below is worked out with it.
    ASSERT_EQ (document.width, 40);
    // The corner lies outside the glow, so it shows the plain ground colour; the mask takes off
    // the alpha.
    EXPECT_EQ (document.pixels.front() & 0xffffff, 0x2060a0u);
    // Row 15, column 20 is the middle of 40 x 30. The ground has a blue of a0 there, and only the
    // white glow can raise it above b0.
    EXPECT_GT (document.pixels[15 * 40 + 20] & 0xff, 0xb0u) << "the flattened picture has all layers";

    juce::FileInputStream file (made.folder.getChildFile ("Korvane3/1.pth"));
    juce::GZIPDecompressorInputStream patch (file);
    // One byte more than is read, so that a zero ends the text: 4 bytes, the byte 6 and the six
    // letters of the name make 11.
    char start[12] {};
    patch.read (start, 11);
    EXPECT_EQ (String (start), "QDF \6M1.qdf");

    media::SoundReader sound (made.folder.getChildFile ("Calm/S1.wav"));
    EXPECT_NEAR (sound.seconds(), 0.5, 0.001);

    const auto catalog = juce::parseXML (made.folder.getChildFile ("Korvane3/SMALL.xml"));
    ASSERT_NE (catalog, nullptr);
    const auto text = catalog->toString();
    EXPECT_TRUE (text.contains ("<keywords>one</keywords>"));
    // What only tells how to make the media must not get into the catalog, while the keywords
    // above stay.
    EXPECT_FALSE (text.contains ("<scene") || text.contains ("<score") || text.contains ("<media"));
}

TEST (MakeMedia, PacksThumbnailsByTheirPlaceInTheVolume)
{
    // The song comes first now, so the picture is the second content; nothing belongs to the song.
    const auto fromLoops = disc.fromFirstOccurrenceOf ("<category id=\"Loops\">", true, false);
    // The whole category with its end tag, so that it can be cut out and put in again behind the
    // other one.
    const auto picture = fromLoops.upToFirstOccurrenceOf ("</category>", true, false);
    const auto made = makeMedia (disc.replace (picture, {}).replace ("</parent>", picture + "</parent>"));
    ASSERT_EQ (made.exitCode, 0u) << made.messages;

    juce::FileInputStream pack (made.folder.getChildFile ("Korvane3/1.tpk"));
    ASSERT_TRUE (pack.openedOk());
    // Skips the leading int32. The first place belongs to the song and is 0; the next read, at 12,
    // gives the place of the picture.
    pack.setPosition (4);
    EXPECT_EQ (pack.readInt64(), 0);
    pack.setPosition (pack.readInt64());

    juce::MemoryBlock data;
    const auto size = pack.readInt();
    EXPECT_EQ (pack.readIntoMemoryBlock (data, size), (size_t) size);
    EXPECT_EQ (juce::ImageFileFormat::loadFrom (data.getData(), data.getSize()).getBounds(), juce::Rectangle<int> (16, 12));
}

// Both runs have folders of their own, so neither a path nor the time of the run may get into
// these files.
TEST (MakeMedia, GivesTheSameFilesEachTime)
{
    const auto first = makeMedia (disc), second = makeMedia (disc);

    for (auto* name : { "Korvane3/SMALL.xml", "Korvane3/1.tpk", "Source/M1.psd", "Calm/S1.wav", "Calm/S1.ogg" })
        EXPECT_TRUE (first.folder.getChildFile (name).hasIdenticalContentTo (second.folder.getChildFile (name))) << name;
}

// Whatever is wrong, the program has to fail with a message that names the cause, and leave
// neither the folder nor its unfinished one.
TEST (MakeMedia, LeavesNothingOfAFaultyDescription)
{
    // Text to replace, its replacement, and a part of the expected message. The first cases have
    // unknown names, a missing file name, broken XML or ids that don't match; the others try to
    // lead out of the folder with "..", each through another attribute. Where the first text is
    // the whole disc, the replacement is a complete description of another kind.
    const char* cases[][3] =
    {
        { "<harp",         "<kazoo",         "S1: unknown instrument kazoo" },
        { "<glow",         "<gleam",         "M1_LARGE: unknown layer gleam" },
        { "{stem}",        "{root}",         "no file name" },
        { "</product>",    "",               "description.xml" },
        { "discid=\"SMALL", "discid=\"OTHER", "preview_discid isn't the disc's name" },
        { "{category}/{id}.wav", "../{id}.wav", "a file can't be called \"../S1.wav\"" },
        { "{category}/{id}.wav\"", "{id}.wav\" archive=\"../a.zip\"", "called \"../a.zip\"" },
        { "file=\"Korvane3/1.tpk", "file=\"../1.tpk", "called \"../1.tpk\"" },
        { "id=\"M1_LARGE", "id=\"../M1_LARGE", "called \"Source/../M1_LARGE.mov\"" },
        { "dir=\"Korvane3", "dir=\"../Korvane3", "called \"../Korvane3/SMALL.xml\"" },
        { "<parent id=\"Source\">", "<parent id=\"Source\"><font name=\"../../Serif\"/>", "called \"../../Serif\"" },
        { disc.toRawUTF8(), "<browser package=\"../a.tzd\"/>", "called \"../a.tzd\"" },
        { disc.toRawUTF8(), "<presets><texture name=\"../../../Oak\" kind=\"wood\" colours=\"402010 806040\"/></presets>",
          "called \"../../../Oak\"" },
        { disc.toRawUTF8(), "<presets><effect preset=\"../Gold\" name=\"Gradient\"/></presets>", "called \"../Gold\"" }
    };

    for (auto& [from, to, message] : cases)
    {
        const auto made = makeMedia (disc.replace (from, to));
        EXPECT_NE (made.exitCode, 0u) << message;
        EXPECT_TRUE (made.messages.contains (message)) << made.messages;
        // The one file left is the description that makeMedia has written itself.
        EXPECT_EQ (made.folder.getParentDirectory().getNumberOfChildFiles (File::findFilesAndDirectories), 1);
    }
}
