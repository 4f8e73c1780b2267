// Songs of several tracks: what is heard and written is exactly the tracks that are on.
#include "LineRoad.h"
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/kit/SoundRenderer.h>
#include <korvane3/products/songs/SongSettings.h>
#include <korvane3/preview/LinePlayers.h>
#include <korvane3/products/songs/SongPlayer.h>
#include <korvane3/products/songs/SongPlayerPanel.h>
#include <korvane3/products/songs/SongChoice.h>
#include <korvane3/products/songs/SongFiles.h>
#include <kit/ProductNumbers.h>
#include <ctime>
#include <future>
#include <unistd.h>

using juce::File;

namespace
{
    // At 44100 samples a second the count-in lasts 2 seconds and the song behind it 16, so a track
    // holds 88200 + 705600 = 793800 samples. The player test below meets the same lengths as 18
    // and 16 seconds.
    constexpr int countIn = 88200, length = 16 * 44100;    // of the demo song, in samples

    using Sound = juce::AudioBuffer<float>;

    // Decodes a whole file into two channels. A file that can't be opened fails the test but still
    // gives a buffer, of one sample, so that furthest() can go on and report the wrong length as
    // well.
    Sound read (const File& file)
    {
        juce::AudioFormatManager formats;
        formats.registerBasicFormats();
        const std::unique_ptr<juce::AudioFormatReader> reader (formats.createReaderFor (file));
        EXPECT_NE (reader, nullptr) << file.getFullPathName();
        Sound sound (2, reader != nullptr ? (int) reader->lengthInSamples : 1);

        if (reader != nullptr)
            reader->read (&sound, 0, sound.getNumSamples(), 0, true, true);

        return sound;
    }

    // What the tracks of the file add up to, decoded without the program's mixer.
    Sound sumOf (const File& song, std::initializer_list<int> tracks, int from)
    {
        LHMFileParser parser;
        EXPECT_TRUE (parser.LoadFile (song));
        // With from = countIn the buffers hold the 705600 samples of a mix without the count-in,
        // with 0 the full 793800 of a single track.
        Sound sum (2, length + countIn - from), one (2, length + countIn - from);
        // A new AudioBuffer has undefined contents, and addFrom() below adds to what is there.
        sum.clear();

        for (const int track : tracks)
        {
            // The numbers are those of the tracks in the file, not of the rows in the window.
            // createReaderFor() takes over the released stream, and with true deletes it too if it
            // can't make a reader of it.
            const std::unique_ptr<juce::AudioFormatReader> reader (
                juce::FlacAudioFormat().createReaderFor (parser.openTrack (track, std::make_shared<juce::FileInputStream> (song)).release(), true));
            reader->read (&one, 0, one.getNumSamples(), from, true, true);

            for (int side = 0; side < 2; ++side)
                sum.addFrom (side, 0, one, side, 0, sum.getNumSamples());
        }

        return sum;
    }

    // Gives the largest difference of two samples at the same place, over both channels, so one
    // wrong sample in a whole song is enough to fail a test. EXPECT_EQ doesn't stop the function,
    // so the loop goes to the shorter length to stay inside both buffers.
    float furthest (const Sound& a, const Sound& b)
    {
        EXPECT_EQ (a.getNumSamples(), b.getNumSamples());
        float difference = 0;

        for (int side = 0; side < 2; ++side)
            for (int i = 0; i < std::min (a.getNumSamples(), b.getNumSamples()); ++i)
                difference = std::max (difference, std::abs (a.getSample (side, i) - b.getSample (side, i)));

        return difference;
    }

    // Each test gets the one song of the demo volume with settings of its own, changes them
    // through mix(), files() or a SongChoice, renders, and compares the written file with sumOf()
    // the tracks that should be in it.
    struct Songs : LineRoad
    {
        Songs() : facade (*KvFacadeFactory::getInstance()->getFacadeByType (kLayerhum)), items (list (facade, "Layerhum Demo", "2"))
        {
            EXPECT_EQ (items->size(), 1);
            addSettings (facade, item());
        }

        KvBatchItemDS& item()                { return *items->getFirst(); }
        // These casts give references into the one item, so what a test changes through them
        // counts at the next render. A cast to a reference throws std::bad_cast if the line has
        // another type, where one to a pointer would give null.
        KvLayerhumProductData& song()        { return dynamic_cast<KvLayerhumProductData&> (*item().productData); }
        KvLayerhumSettings& mix()            { return dynamic_cast<KvLayerhumSettings&> (*item().itemSettings); }
        KvLayerhumOutputSettings& files()    { return dynamic_cast<KvLayerhumOutputSettings&> (*item().outputSettings); }
        File source()                        { return discOf (item()).getChildFile ("LH4101_Main.lhm"); }

        bool renderSong()
        {
            // Returns what the renderer says of its success; the tests count on false when there
            // is nothing to write. The root is set anew for each render, so a test that wants
            // another folder has to call the renderer itself.
            auto& renderer = *facade.getItemRenderer();
            renderer.setRootPathOnly (discOf (item()).getFullPathName());
            return renderer.renderItem (item());
        }

        // The renderer knows its last output, so this changes with each render. After a render
        // into single tracks it is a file in their folder, and its parent is that folder.
        File result()                        { return File (facade.getItemRenderer()->GetOutputFilePath()); }

        // Has to stay before items: members are initialized in the order of their declaration, and
        // the list is made with the facade.
        KvFacade& facade;
        const std::unique_ptr<KvBatchItems> items;
    };

    juce::Button* buttonNamed (juce::Component& parent, const char* name)
    {
        // Type and name are asked for together, as a component of another kind could have the same
        // name. The callers use the result without a check, so the button must be there.
        const auto isButton = [&] (juce::Component& c) { return dynamic_cast<juce::Button*> (&c) != nullptr && c.getName() == name; };
        return dynamic_cast<juce::Button*> (test::findComponent (parent, isButton));
    }

    // One step of 16 bits is 1/32768, about 0.00003. The tenth on top leaves room for the error of
    // adding floats.
    constexpr float rounding = 1.1f / 32768;    // to 16 bits
}

TEST_F (Songs, AreWrittenAsTheyAreMixed)
{
    EXPECT_EQ (song().tracks.size(), 4u);
    EXPECT_EQ (song().getSongLengthInDisplayFormat(), "00:16:00");
    ASSERT_TRUE (renderSong());
    // Four rows stand for five tracks of the file: row 1 has two takes, tracks 2 and 3, and plays
    // the first. A mix without the click track starts behind the count-in, so the sum does as
    // well.
    EXPECT_LE (furthest (read (result()), sumOf (source(), { 1, 2, 4, 5 }, countIn)), rounding);

    SongChoice choice (item());
    // The choice works on the settings of the item itself, so the next render follows it. Without
    // row 0 (track 1) and with take 3 in place of 2 in row 1, 1 + 2 + 4 + 5 becomes 3 + 4 + 5.
    choice.setOn (0, false);
    choice.setTake (1, 3);    // the other harp
    ASSERT_TRUE (renderSong());
    // The first render has taken the plain name. A render doesn't write over an earlier one but
    // counts on.
    EXPECT_EQ (result().getFileName(), "LH4101_Main_1.wav");
    EXPECT_LE (furthest (read (result()), sumOf (source(), { 3, 4, 5 }, countIn)), rounding);

    files().shouldBeNormalized = true;
    ASSERT_TRUE (renderSong());
    // Normalizing brings the highest peak to 0.8, whichever tracks are on.
    EXPECT_NEAR (read (result()).getMagnitude (0, length), 0.8f, 0.001f);

    mix().sampleRate = 48000;
    mix().bitDepth = 24;
    ASSERT_TRUE (renderSong());
    // Still 16 seconds, now 768000 samples: the sound is converted to the new rate and not just
    // labelled with it.
    EXPECT_EQ (read (result()).getNumSamples(), 16 * 48000);

    for (int row = 0; row < 4; ++row)
        choice.setOn (row, false);

    // With no row on there is nothing to write, and that counts as a failed render rather than as
    // a silent file.
    EXPECT_FALSE (renderSong());
}

TEST_F (Songs, AreFoundWhereADiscHasSmallLettersOnly)
{
    const auto folder = test::temporaryFolder();
    ASSERT_TRUE (source().copyFileTo (folder.getChildFile (source().getFileName().toLowerCase())));
    EXPECT_TRUE (song().isValidPath (folder.getFullPathName()));
    // The renderer is called directly here, since renderSong() would set the root back to the demo
    // disc, where the name has its capitals.
    facade.getItemRenderer()->setRootPathOnly (folder.getFullPathName());
    EXPECT_TRUE (facade.getItemRenderer()->renderItem (item()));
}

TEST_F (Songs, AreWrittenAsAFileForEachTrack)
{
    // The three flags do different things: one file for each track instead of a mix, the takes
    // that aren't chosen as well ("Harp High" beside "Harp"), and the click track as number 00.
    files().splitIntoTracks = mix().exportAllOptionalTracks = mix().exportClickTrack = true;
    files().saveName = "Song";
    SongChoice (item()).setOn (3, false);
    ASSERT_TRUE (renderSong());

    const auto folder = result().getParentDirectory();
    EXPECT_EQ (folder.getFileName(), "Song");
    EXPECT_EQ (files().saveLocation, folder.getParentDirectory().getFullPathName());    // where the next render begins
    auto names = juce::StringArray();

    for (const auto& file : folder.findChildFiles (File::findFiles, false))
        names.add (file.getFileName());

    // The order in which a folder lists its files isn't fixed. Sorted by character codes, a space
    // comes before a point, which puts "Harp High.wav" before "Harp.wav". Both takes have the
    // number 02 of their row, and 04 is missing because row 3 is off.
    names.sort (false);
    EXPECT_EQ (names.joinIntoString (" "),
               "Song_00_Click.wav Song_01_Bells.wav Song_02_Harp High.wav Song_02_Harp.wav Song_03_Strings.wav");
    // Each file begins with the count-in.
    EXPECT_LE (furthest (read (folder.getChildFile ("Song_02_Harp High.wav")), sumOf (source(), { 3 }, 0)), rounding);
    // Track 6 of the file is the click track. It belongs to no row, and thus isn't in the sums of
    // the mixes above.
    EXPECT_LE (furthest (read (folder.getChildFile ("Song_00_Click.wav")), sumOf (source(), { 6 }, 0)), rounding);

    ASSERT_TRUE (renderSong());
    // The folder is counted on as a whole, so the files in it keep their plain names and the first
    // render stays as it was.
    EXPECT_EQ (result().getParentDirectory().getFileName(), "Song_1");

    // Hundreds of tracks of hours each would fill the drive.
    const auto length = media::SoundReader (result()).seconds();
    // In this test length hides the constant above and means the seconds of one written file. The
    // limit is a tenth more than that; the setter puts the old one back at the end, as the other
    // renders share it.
    const juce::ScopedValueSetter<double> lessThanUsual (SoundRenderer::longestSound, 1.1 * length);
    EXPECT_FALSE (renderSong());
    // The same limit is enough as soon as the click track is left out.
    mix().exportClickTrack = false;
    EXPECT_TRUE (renderSong());
}

// The earlier mix begins without the count-in: with its name, the click track would be taken for that one's.
TEST_F (Songs, AClickTrackIsCalledAfterItsMix)
{
    // The point in the name is on purpose: code that cuts off an extension would take ".5" for one
    // and make "Song 1_1.wav" of it.
    files().saveName = "Song 1.5";
    ASSERT_TRUE (renderSong());
    mix().exportClickTrack = true;
    ASSERT_TRUE (renderSong());
    EXPECT_EQ (result().getFileName(), "Song 1.5_1.wav");
    // The click track takes the name of the mix with its number, "Song 1.5_1", and adds its own
    // "_00_Click".
    EXPECT_TRUE (result().getSiblingFile ("Song 1.5_1_00_Click.wav").existsAsFile());

    // The mix is gone but its click track still lies there. Number 1 counts as taken while either
    // of the two exists, so the next pair gets 2; otherwise a new mix would stand beside the old
    // click track.
    ASSERT_TRUE (result().deleteFile());    // into his project
    ASSERT_TRUE (renderSong());
    EXPECT_EQ (result().getFileName(), "Song 1.5_2.wav");
    EXPECT_TRUE (result().getSiblingFile ("Song 1.5_2_00_Click.wav").existsAsFile());
}

TEST_F (Songs, KeepTheirMixInBatchLists)
{
    SongChoice choice (item());
    choice.setOn (2, false);
    choice.setTake (1, 3);
    mix().exportClickTrack = true;
    files().splitIntoTracks = true;

    juce::MemoryOutputStream stored;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (*items, stored));
    // With false the stream reads straight from the memory of stored, which has to outlive it.
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    KvBatchItems read;
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (read, in));
    ASSERT_EQ (read.size(), 1);

    const SongChoice again (*read.getFirst());
    // The takes of a row and the length of the count-in are in the list itself, so a loaded song
    // has both.
    EXPECT_EQ (again.song.tracks[1].trackNames.joinIntoString (","), "Harp,Harp High");
    EXPECT_EQ (again.song.prevSilenceOffset, countIn);
    EXPECT_FALSE (again.isOn (2));
    // A take is stored as its number among the takes of all rows, counted from 1, and not as its
    // place in the row: row 1 has 2 and 3.
    EXPECT_EQ (again.getTake (1), 3);
    EXPECT_TRUE (dynamic_cast<const KvLayerhumSettings&> (*read.getFirst()->itemSettings).exportClickTrack);
    EXPECT_TRUE (dynamic_cast<const KvLayerhumOutputSettings&> (*read.getFirst()->outputSettings).splitIntoTracks);
}

// Stored settings have seven tracks at least, and the oldest have no takes.
TEST_F (Songs, FitStoredTracksToTheirRows)
{
    // Seven entries for four rows. The first four belong to the rows and keep their state, the
    // others are dropped when the list is loaded.
    mix().tracks.assign (7, {});
    mix().tracks[2].isOn = false;
    const auto loaded = saveAndLoad (item());
    EXPECT_EQ (dynamic_cast<const KvLayerhumSettings&> (*loaded->itemSettings).tracks.size(), 4u);
    EXPECT_FALSE (SongChoice (*loaded).isOn (2));

    // This renders the item in memory, which still has its seven entries without takes. Each row
    // then plays its first take: tracks 1, 2, 4 and 5, less 4, as row 2 is off.
    ASSERT_TRUE (renderSong());
    EXPECT_LE (furthest (read (result()), sumOf (source(), { 1, 2, 5 }, countIn)), rounding);
}

TEST_F (Songs, StayNormalizedWhenOutputIsPasted)
{
    // The copy is taken before normalizing is switched on, so the two differ in both flags.
    // Pasting has to bring the split and leave the normalizing alone.
    const auto other = item().createCopy();
    dynamic_cast<KvLayerhumOutputSettings&> (*other->outputSettings).splitIntoTracks = true;
    files().shouldBeNormalized = true;
    item().setOutputValuesFromObjectNotName (*other);
    EXPECT_TRUE (files().splitIntoTracks && files().shouldBeNormalized);
}

TEST_F (Songs, WithoutAClickTrackLeaveTheDefaultForTheOthers)
{
    auto& preferences = *KvUserPreferences::getInstance();
    mix().exportClickTrack = true;
    preferences.setDefaultSettingsForProduct (item());

    const auto other = item().createCopy();
    auto& without = dynamic_cast<KvLayerhumSettings&> (*other->itemSettings);
    // A song without a click track can't have it on. Saving its settings as the default mustn't
    // switch the click track off for songs that do have one.
    without.hasClickTrack = without.exportClickTrack = false;
    preferences.setDefaultSettingsForProduct (*other);

    // Switched off first, so that the true expected below can come from nowhere but the stored
    // default.
    mix().exportClickTrack = false;
    mix().applyDefaultSettingsFromPreference (*preferences.getDefaultSettingsForProduct (kLayerhum, item()));
    // Reads the flag and clears it in one go, for the next line to store a default without the
    // click track: the preferences are one shared instance, and later tests would start with it.
    EXPECT_TRUE (std::exchange (mix().exportClickTrack, false));
    preferences.setDefaultSettingsForProduct (item());
}

// With more tracks than the list has, and none of them silent, each row still is its own track.
TEST_F (Songs, LeaveOutOnlyASilentTrack)
{
    const auto file = SongMix::open (getDemoDiscs().getChildFile ("DEMO_TCR_D01/Source/TC0101_Sting.lhm"));
    ASSERT_NE (file, nullptr);
    song().tracks = { { .trackNames = { "Guitar" } }, { .trackNames = { "Chimes" } } };
    // trackOf() turns the number of a take, from 1, into a track of the file, from 0. The same two
    // rows begin at track 0 in this file and at track 1 in the demo song, whose first track is
    // left out.
    EXPECT_EQ (SongTakes (*file, song(), true).trackOf (1), 0);
    EXPECT_EQ (SongTakes (*SongMix::open (source()), song(), true).trackOf (1), 1);
}

// A saved song keeps the rows that it had, and its volume can be a later edition by now.
TEST_F (Songs, FindTheirTakesInTheFileOfAnotherEdition)
{
    const auto file = SongMix::open (source());
    ASSERT_TRUE (file != nullptr && file->song.tracks.size() > 3);
    const auto nameOf = [&] (size_t track) { return file->song.tracks[track].name; };
    // Were the names empty or the same, the rows below would fit in any order and the test would
    // prove nothing.
    ASSERT_TRUE (nameOf (1).isNotEmpty() && nameOf (1) != nameOf (3));
    // The rows stand in another order than the tracks: 3, 1, 2. By position take 1 would get track
    // 1; by its name it gets 3.
    song().tracks = { { .trackNames = { nameOf (3) } }, { .trackNames = { nameOf (1) } }, { .trackNames = { nameOf (2) } } };
    const SongTakes takes (*file, song(), true);
    EXPECT_EQ (takes.trackOf (1), 3);
    EXPECT_EQ (takes.trackOf (2), 1);

    song().tracks = { { .trackNames = { nameOf (3) } }, { .trackNames = { nameOf (3) } } };
    const SongTakes alike (*file, song(), true);
    // Two rows of one name can't be told apart by it, so they get tracks that follow each other
    // instead of the same one twice.
    EXPECT_EQ (alike.trackOf (1) + 1, alike.trackOf (2)) << "as they stand in the file";
}

TEST_F (Songs, SoundTheSameFromOgg)
{
    const auto disc = getDemoDiscs().getChildFile ("DEMO_PHM_D01");
    Sound heard[] { { 2, 44100 }, { 2, 44100 } };

    for (int i = 0; const auto* path : { "PH0101_Main.lhm", "Korvane3/Layered Previews/PH0101_Main.lhm" })
    {
        const auto file = SongMix::open (disc.getChildFile (path));
        // The first path is the source in FLAC, the second the installed preview in Ogg. Without
        // this check, two files of the same format would pass too.
        ASSERT_TRUE (file != nullptr && file->song.isOgg == (i == 1));
        file->setVolume (3, 1);
        file->read (60000, heard[i++]);
    }

    // Ogg Vorbis loses some of the sound, so the samples come close but aren't equal. Both reads
    // start at sample 60000, so a decoder that lands somewhere else in the song shows here as
    // well.
    EXPECT_LT (furthest (heard[0], heard[1]), heard[0].getMagnitude (0, 44100) / 10);
}

// The player reads in blocks, and the user switches in between.
TEST_F (Songs, AreSwitchedWithoutACrackle)
{
    const auto whole = sumOf (source(), { 1, 2, 3, 4, 5 }, 0);
    auto mix = SongMix::open (source());
    ASSERT_NE (mix, nullptr);
    mix->setVolumeOfAll (1);
    // The click track is no part of the sum it is compared with.
    mix->setVolume (6, 0);

    Sound heard (2, whole.getNumSamples()), block (2, 4096);

    for (int at = 0; at < heard.getNumSamples(); at += block.getNumSamples())
    {
        // Each block switches one track, in turn 1, 2, 3, and the direction changes after two
        // blocks: 1 on, 2 on, 3 off, 1 off, 2 on, 3 on, 1 off and so on. That way each of them
        // goes both on and off along the song.
        mix->setVolume (1 + at / 4096 % 3, at / 8192 % 2 == 0 ? 1.0f : 0.0f);
        mix->read (at, block);

        // The last block reaches beyond the end: of 793800 samples 193 blocks cover 790528, and
        // the remaining 3272 are copied.
        for (int side = 0; side < 2; ++side)
            heard.copyFrom (side, at, block, side, 0, std::min (4096, heard.getNumSamples() - at));
    }

    // A switch without a fade shows as a jump between two neighbouring samples. The largest step
    // of the untouched sum is the measure, with 30 percent on top for the fades themselves.
    const auto steepest = [] (const Sound& sound)
    {
        float step = 0;

        for (int i = 1; i < sound.getNumSamples(); ++i)
            step = std::max (step, std::abs (sound.getSample (0, i) - sound.getSample (0, i - 1)));

        return step;
    };
    EXPECT_LT (steepest (heard), steepest (whole) * 1.3f);
}

TEST_F (Songs, PlayWhatIsOn)
{
    // For a song this field holds the path of its preview file, not of a folder.
    const File preview (song().catalogFolder);
    EXPECT_EQ (preview.getFileName(), "LH4101_Main.lhm");
    const auto player = LFLACPlayer::LoadFile (preview, item());
    ASSERT_NE (player, nullptr);
    EXPECT_NEAR (player->getDuration(), 16.0, 0.001);
    // The 1000 points cover all 18 seconds. The 16 behind the count-in are 1000 * 16 / 18, rounded
    // 889.
    EXPECT_EQ (player->getWaveform (1).size(), 889u);    // of 1000, without the count-in

    player->setPosition (5);
    player->play();
    EXPECT_TRUE (test::pumpUntil ([&] { return player->getPosition() > 5.05; }));
    player->PlayClickTrack (true);
    // The click track brings the count-in back, so the song gets 2 seconds longer and the position
    // moves along by as much: from beyond 5.05 to beyond 7. Otherwise the music would jump back.
    EXPECT_NEAR (player->getDuration(), 18.0, 0.001);
    EXPECT_GT (player->getPosition(), 7.0);
    EXPECT_TRUE (player->isOpen());
}

// A thread that still reads when the player is opened anew, as with the click track, is left behind.
TEST_F (Songs, AreReadByTwoThreads)
{
    const auto mix = SongMix::open (source());
    ASSERT_NE (mix, nullptr);
    mix->setVolumeOfAll (1);
    const auto readAll = [&]
    {
        juce::MemoryBlock sound;
        // Each call makes a stream of its own over the one shared mix, and reads 2 MB at most.
        SongMix::asWave (mix)->readIntoMemoryBlock (sound, 2 << 20);
        return sound;
    };
    const auto alone = readAll();
    // launch::async makes sure of a second thread. Without it the call could wait until get() and
    // run after the other one.
    auto other = std::async (std::launch::async, readAll);
    EXPECT_EQ (readAll(), alone);
    EXPECT_EQ (other.get(), alone);
}

// Who installed the merged songs sees the tracks as soon as the disc is there.
TEST_F (Songs, ShowTheirTracksWhereverTheyAre)
{
    // The drive is a folder of the disc's name in the first volume root, where a mounted disc
    // would appear.
    const File installed (song().catalogFolder), disc = discOf (item()),
        drive = desktop::Folders::volumeRoots()[0].getChildFile (disc.getFileName());
    ASSERT_TRUE (installed.deleteFile());
    ASSERT_TRUE (disc.getChildFile ("Korvane3/Merged Previews/LH4101_Main.ogg").copyFileTo (installed.withFileExtension ("ogg")));
    ASSERT_TRUE (drive.deleteRecursively());
    // The hook is shared by the whole program, so it is set before the player opens anything and
    // cleared at the end.
    LinePlayers::get().openSong = [] (const File& file, KvBatchItemDS& chosen)    { return LFLACPlayer::LoadFile (file, chosen); };

    LhmComponent player;
    player.setSize (600, 400);
    ASSERT_TRUE (player.playItem (&item()));
    EXPECT_EQ (player.getNeededHeight(), KvPlayerComponent::height);
    auto& layeredView = *buttonNamed (player, "LayeredView");
    EXPECT_FALSE (layeredView.getToggleState());
    {
        // Without the disc the click brings up a message, which the answer closes. The scope ends
        // the answers here, before the click that must work without one.
        test::ModalAnswers answers { { test::ModalAnswers::click ("OK") } };
        layeredView.triggerClick();
        // triggerClick() only posts the click, so nothing has happened until the messages are run.
        test::pumpPosted();
    }
    EXPECT_FALSE (layeredView.getToggleState());

    ASSERT_TRUE (disc.copyDirectoryTo (drive));
    layeredView.triggerClick();
    test::pumpPosted();
    EXPECT_TRUE (layeredView.getToggleState());
    EXPECT_GT (player.getNeededHeight(), KvPlayerComponent::height + 4 * LhmTrackComponent::height);

    // What is switched here comes into the batch list.
    buttonNamed (player, "ON")->triggerClick();
    // The first "ON" button found belongs to row 0, as the next line shows.
    test::pumpPosted();
    EXPECT_FALSE (SongChoice (item()).isOn (0));
    player.unloadMovie();
    drive.deleteRecursively();
    LinePlayers::get() = {};
}

TEST_F (Songs, LastAsLongAsTheirHeadSaysIfTheTracksDont)
{
    const auto song = SongMix::open (source());
    const auto file = test::temporaryFolder().getChildFile ("Untold.lhm");
    ASSERT_TRUE (song != nullptr && source().copyFileTo (file));
    // A FLAC stream keeps the lower 32 bits of its number of samples here, counted from its
    // "fLaC". Zero means that the length isn't known.
    constexpr int lengthInTrack = 22;

    {
        // An existing file is opened without being emptied, so just these four bytes of each track
        // change. The scope closes the stream before the file is opened as a song.
        juce::FileOutputStream out (file);

        for (const auto& track : song->song.tracks)
            EXPECT_TRUE (out.setPosition (track.chunks[0].getStart() + lengthInTrack) && out.writeInt (0));
    }

    const auto untold = SongMix::open (file);
    ASSERT_NE (untold, nullptr);
    EXPECT_EQ (untold->getLength(), song->getLength());
    untold->setVolumeOfAll (1);
    Sound end (2, 1000);
    // The same length isn't enough: shortly before the end there must still be sound.
    untold->read (untold->getLength() - 2000, end);
    EXPECT_GT (end.getMagnitude (0, 1000), 0);
}

// Or a render would be silent from there on, and count as complete.
TEST_F (Songs, TellWhenTheirFileCantBeReadToItsEnd)
{
    const auto file = test::temporaryFolder().getChildFile ("Lost.lhm");
    ASSERT_TRUE (source().copyFileTo (file));
    const auto mix = SongMix::open (file);
    ASSERT_NE (mix, nullptr);
    mix->setVolumeOfAll (1);
    Sound block (2, 1000);
    mix->read (0, block);
    EXPECT_FALSE (mix->hasGap());
    // The file is cut while the song has it open, as when a drive fails in the middle of a render.
    // Opening has succeeded by then, so only a read can notice it.
    ASSERT_EQ (truncate (file.getFullPathName().toRawUTF8(), file.getSize() / 2), 0);
    mix->read (mix->getLength() - 2000, block);
    EXPECT_TRUE (mix->hasGap());
}

TEST_F (Songs, AreNoLongerMeasuredOnceTheRenderIsCancelled)
{
    const auto song = SongMix::open (source());
    int asked = 0;
    // The third answer is false. Exactly three questions mean that the measuring goes on while the
    // answer is true and doesn't ask again after a false.
    song->getPeak ([&] { return ++asked < 3; });
    EXPECT_EQ (asked, 3);
}

TEST_F (Songs, DamagedFilesAreRefused)
{
    juce::MemoryBlock data;
    ASSERT_TRUE (source().loadFileAsData (data));
    const auto file = test::temporaryFolder().getChildFile ("Damaged.lhm");

    // Leaves the bytes in the file after it returns. The steps further down count on that and open
    // or change the same file again.
    const auto opens = [&] (const juce::MemoryBlock& bytes)
    {
        EXPECT_TRUE (file.replaceWithData (bytes.getData(), bytes.getSize()));
        return SongMix::open (file) != nullptr;
    };
    // The whole file has to open, or the refusals below could have any other cause.
    EXPECT_TRUE (opens (data));

    const auto with = [&] (int at, juce::uint32 value)
    {
        auto changed = data;
        changed.copyFrom (&value, at, 4);
        return changed;
    };
    // A head of 176 bytes is followed, for each of 7 tracks, by a record of 316, a number of
    // points and 1000 points of 4 bytes. So the first number of points is at 492, and the table of
    // chunks begins at 176 + 7 * 4320 = 30416 with its length in bytes.
    constexpr int firstWaveform = 176 + 316, chunkTable = 176 + 7 * (316 + 4 + 4000);
    EXPECT_FALSE (opens (with (4, 0x41414141)));                  // another kind of file
    EXPECT_FALSE (opens (with (140, 0)));                         // no tracks
    EXPECT_FALSE (opens (with (140, 0xffffffff)));
    EXPECT_FALSE (opens (with (firstWaveform, 0x7fffffff)));      // more points than bytes
    EXPECT_FALSE (opens (with (chunkTable, 0xfffffffc)));
    EXPECT_FALSE (opens (with (chunkTable + 8, 0xfffffff0)));     // a chunk outside the file

    // The cuts fall into different parts: 100 into the head, 400 into the first record, 20000 into
    // the waveforms and 31000 behind the start of the chunk table.
    for (const size_t size : { 0, 100, 400, 20000, 31000 })
        EXPECT_FALSE (opens (juce::MemoryBlock (data.getData(), size))) << size;

    // The window waits while the tables are read.
    constexpr int lengthOfTable = 8 << 20;
    juce::MemoryBlock head (data.getData(), chunkTable);
    head.append (&lengthOfTable, sizeof (lengthOfTable));
    // Called for its writing alone. The next line makes the file 16 MB long, so the table of 8 MB
    // lies inside it, and a comparison with the size of the file wouldn't refuse it.
    opens (head);
    ASSERT_EQ (truncate (file.getFullPathName().toRawUTF8(), 2 * lengthOfTable), 0);
    EXPECT_FALSE (LHMFileParser().LoadFile (file));

    // A track may claim any length.
    auto endless = data;
    constexpr size_t lengthInHead = 22;
    // Sets the length in the first FLAC stream to more than four billion samples. The song still
    // opens, but at most 1 << 29 samples are believed, some three hours at 44100.
    std::fill_n (endless.begin() + std::string_view (data.begin(), data.getSize()).find ("fLaC") + lengthInHead, 4, (char) 0xff);
    ASSERT_TRUE (opens (endless));
    EXPECT_LE (SongMix::open (file)->getLength(), 1 << 29);

    // Where only the sound is cut off, the rest plays.
    const auto mix = (opens (juce::MemoryBlock (data.getData(), data.getSize() / 2)), SongMix::open (file));
    Sound block (2, 4096);

    for (int at = 0; mix != nullptr && at < length; at += 100000)
        mix->read (at, block);
}

// Decoders read on and on where a track consists of thousands of sounds, or of junk behind the first one.
TEST (SongFiles, EndWhereADecoderWouldReadForever)
{
    juce::OggVorbisAudioFormat ogg;
    juce::FlacAudioFormat flac;

    const auto songOf = [] (juce::AudioFormat& format, int numSounds, int junk)
    {
        constexpr int headSize = 176, recordSize = 316, tracksAt = 140;
        juce::MemoryBlock head (headSize + recordSize, true);
        // Five bytes in both cases: "LFLAC", or "LOGG" with its closing zero.
        head.copyFrom (format.getFormatName().startsWith ("FLAC") ? "LFLAC" : "LOGG", 4, 5);
        head[tracksAt] = 1;

        const auto file = test::temporaryFolder().getChildFile ("Sounds.lhm");
        juce::FileOutputStream out (file);
        out << head;
        out.writeInt (0);    // no waveform
        out.writeInt (4);    // one chunk, from the start
        out.writeInt (0);
        Sound silence (1, 10000);
        silence.clear();

        for (int i = 0; i < numSounds; ++i)
        {
            juce::MemoryBlock sound;
            // The writer owns the stream, and the stream fills sound. The bytes are complete only
            // once the writer is gone.
            std::unique_ptr<juce::AudioFormatWriter> writer (
                format.createWriterFor (new juce::MemoryOutputStream (sound, false), 44100, 1, 16, {}, 0));
            writer->writeFromAudioSampleBuffer (silence, 0, silence.getNumSamples());
            writer.reset();    // writes the rest

            // FLAC stores the number big-endian, so this claims 16777216 samples, more than six
            // minutes, where there are 10000. The rest is looked for in the junk.
            if (constexpr int lengthInHead = 22; junk > 0)
                sound.copyFrom ("\1\0\0\0", lengthInHead, 4);    // some minutes

            out << sound;
        }

        out.writeRepeatedByte ('x', (size_t) junk);
        // The stream is still open when the song is read from the same file, so what it holds back
        // has to be written first.
        out.flush();
        return SongMix::open (file);
    };

    EXPECT_NE (songOf (ogg, 1, 0), nullptr);
    // One sound opens, but a hundred of them in a row, which Ogg allows in one file, are refused.
    EXPECT_EQ (songOf (ogg, 100, 0), nullptr);

    constexpr int junk = 60 << 20;
    const auto song = songOf (flac, 1, junk);
    ASSERT_NE (song, nullptr);
    song->setVolumeOfAll (1);
    const auto start = std::clock();    // a busy machine takes longer for the same work

    // The places go back and forth within the claimed length, so the decoder has to search anew
    // instead of just reading on.
    for (Sound block (2, 1000); const int second : { 0, 60, 10, 100, 200, 50, 20, 150 })
        song->read (second * 44100, block);

    // The division is of whole numbers: 1.9 seconds count as 1 and pass, 2 don't.
    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 2);
}

// The window waits while a song that is clicked is searched for silent tracks.
TEST (SongFiles, AreSearchedForSilenceForSecondsAtMost)
{
    // A silent block of eight channels, each of which is reckoned from as many samples before it as can be.
    juce::MemoryBlock block;
    block.loadFromHexString ("fff8707000fffebb");

    for (int channel = 0; channel < 8; ++channel)
    {
        constexpr size_t size = 160, behindFirstSamples = 97;
        juce::MemoryBlock reckoned (size, true);
        reckoned[0] = 0x7e;
        reckoned[behindFirstSamples] = (char) 0xe0;
        reckoned[size - 2] = 1;
        reckoned[size - 1] = (char) 0xe0;
        block.append (reckoned.getData(), size);
    }

    block.append ("\x31\x70", 2);

    // A block has 8 + 8 * 160 + 2 = 1290 bytes, so 4000 of them make a file of about 5 MB, which
    // unpacks to 262140000 samples in each of eight channels, 99 minutes at 44100.
    constexpr int numBlocks = 4000, samplesInBlock = 65535;
    const auto file = test::temporaryFolder().getChildFile ("Silent.lhm");
    {
        juce::MemoryBlock head (176 + 316, true), about;
        head.copyFrom ("LFLAC", 4, 5);
        head[140] = 1;             // track
        about.loadFromHexString ("664c614380000022ffffffff0000000000000ac44f70");
        juce::FileOutputStream out (file);
        out << head;
        out.writeInt (0);          // no waveform
        out.writeInt (4);          // one chunk, from the start
        out.writeInt (0);
        out << about;
        // Follows the 22 bytes of the stream's beginning, at the place that the tests above call
        // lengthInHead. The product still fits into an int.
        out.writeIntBigEndian (numBlocks * samplesInBlock);
        out.writeRepeatedByte (0, 16);

        for (int i = 0; i < numBlocks; ++i)
            out << block;
    }

    const auto song = SongMix::open (file);
    ASSERT_NE (song, nullptr);
    EXPECT_EQ (song->getLength(), numBlocks * samplesInBlock);
    const auto start = std::clock();

    // The limit below is for the five questions together, so a long search can't be made anew for
    // each.
    for (int i = 0; i < 5; ++i)
        EXPECT_TRUE (song->isSilent (0));

    EXPECT_LT ((std::clock() - start) / CLOCKS_PER_SEC, 5);
}

// One file has the waveforms of all songs on a disc of the first volumes.
TEST (OldSongs, HaveTheirWaveformsBeside)
{
    juce::MemoryOutputStream file;

    // An entry is the length of its values in bytes, a name filled up with zeros to 520, and then
    // the values, two bytes each: 524 bytes and the values.
    const auto add = [&] (const char* name, std::initializer_list<short> values)
    {
        file.writeInt ((int) values.size() * 2);
        file.write (name, std::strlen (name));
        file.writeRepeatedByte (0, 520 - std::strlen (name));

        for (const short value : values)
            file.writeShort (value);
    };
    add ("0104_Drums", { 1, 1 });
    add ("0105_drums", { 8000, -8383, 0, 0 });
    add ("anything", { 0, -16383 });
    add ("0106_Drums", { 1, 1 });

    KvLayerhumProductData song (kLayerhum);
    song.itemId = "0105";
    song.tracks = { { .trackNames = { "Drums" }, .defaultTrack = "Drums" }, { .trackNames = { "Bass" }, .defaultTrack = "Bass" } };

    juce::MemoryInputStream in (file.getData(), file.getDataSize(), false);
    // The first row is found by id and name, whether in capitals or not; the next row takes the
    // entry that follows, whatever it is called.
    const auto waveforms = readOldWaveforms (in, song);
    ASSERT_EQ (waveforms.size(), 2u);
    // Two values make one swing, and a negative one goes up: 8000 and -8383 become about 20.5 down
    // and 21.5 up, on a scale where 16383 is 42.
    EXPECT_FLOAT_EQ (waveforms[0][0].up, 8383 / 16383.0f * 42);
    EXPECT_FLOAT_EQ (waveforms[0][0].down, 8000 / 16383.0f * 42);
    EXPECT_EQ (waveforms[0][1], SoundSwing());
    EXPECT_EQ (waveforms[1], (std::vector<SoundSwing> { { 42, 0 } }));
    juce::MemoryInputStream cutOff (file.getData(), file.getDataSize() - 1000, false);
    // Of 2116 bytes 1116 are left. The entry of the drums ends at 1060, so it is whole, and the
    // next one breaks off in its name.
    EXPECT_EQ (readOldWaveforms (cutOff, song).size(), 1u);

    // The window waits while they are read, and no disc has that many or that long ones.
    const auto behind = [&] (int numOthers, int length)
    {
        juce::MemoryOutputStream endless;

        for (int i = 0; i < numOthers; ++i)
            endless.writeRepeatedByte (0, 524);

        endless.writeInt (length);
        // The first entry takes 528 bytes and the length of the second another 4, so its name
        // begins at 532.
        endless.write (static_cast<const char*> (file.getData()) + 532, 520);    // 0105_drums
        endless.writeRepeatedByte (0, (size_t) length);
        juce::MemoryInputStream other (endless.getData(), endless.getDataSize(), false);
        return readOldWaveforms (other, song).size();
    };
    // A thousand entries before it and 1 MB of values are still read; a hundred thousand entries,
    // or 64 MB of values, give up without a waveform.
    EXPECT_EQ (behind (1000, 1 << 20), 1u);
    EXPECT_EQ (behind (100000, 4), 0u);
    EXPECT_EQ (behind (0, 1 << 26), 0u);
}

// Each is a row in the window, and all are gone through for each.
TEST_F (Songs, OfAListHaveNoMoreTracksThanASongCanHave)
{
    song().tracks.assign (50000, TrackInfo());

    for (int i = 0; i < 1000; ++i)
        song().tracks.front().trackNames.add ("Take");

    KvBatchItems stored, loaded;
    stored.add (item().createCopy().release());
    juce::MemoryOutputStream file;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (stored, file));
    // getMemoryBlock() returns a temporary, so the stream has to keep a copy: true.
    juce::MemoryInputStream in (file.getMemoryBlock(), true);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in) && loaded.size() == 1);
    const auto& tracks = dynamic_cast<KvLayerhumProductData&> (*loaded[0]->productData).tracks;
    // 50000 rows and more than 1000 takes in the first are both cut to 256 on loading. The list
    // still loads, and the song isn't lost.
    ASSERT_EQ (tracks.size(), 256u);
    EXPECT_EQ (tracks.front().trackNames.size(), 256);
}

TEST_F (Songs, AreListedAtOnceHoweverManyHaveMadeThem)
{
    const auto listAgain = [&] { facade.UpdatePreviewInstallPathOnVolume (song().volumeName, song().volumeVersion, *items); };
    // Without a WHERE the same words go to all entries of the table, the demo song among them.
    const auto keep = [&] (const juce::String& keywords)
    {
        KorvaneDB::execute (SqlStatement ("UPDATE Keywords_Info_Table SET keywords = ?", keywords));
    };
    keep ("slow,Ann,Joe,rock");
    song().artist = "Ann, Joe";
    listAgain();
    EXPECT_EQ (song().keywords, "slow,rock") << "they have a column of their own";

    const auto many = juce::String::repeatedString ("a,", 10000);
    keep (many);
    // The second half of the words, 5000 names "a" and a last "b", goes into four fields.
    // Comparing each of 10000 keywords with each name would take far too long for a list.
    song().artist = song().composer = song().lyricist = song().Tempo = many.substring (many.length() / 2) + "b";
    const auto begun = juce::Time::getMillisecondCounter();

    for (int i = 0; i < 50; ++i)
        listAgain();

    EXPECT_LT (juce::Time::getMillisecondCounter() - begun, 10000u);    // else a minute
}
