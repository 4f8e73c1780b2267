// Music tracks, of which the first volumes are audio CDs, and sound effects.
#include "LineRoad.h"
#include "TestLines.h"
#include <korvane3/products/kit/SoundRenderer.h>
#include <korvane3/products/music/Noisewell.h>
#include <korvane3/products/music/Strumvault.h>
#include <kit/ProductNumbers.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Folders.h>
#include <dlfcn.h>

using juce::File;

// While it lives, it is JUCE's current logger and keeps the last line that was logged. Each new
// line takes the place of the one before, so a check has to follow the call whose message it
// wants. The destructor leaves no logger set, as JUCE holds a bare pointer that would otherwise
// outlive the object.
struct Log : juce::Logger
{
    Log()                                                 { setCurrentLogger (this); }
    ~Log() override                                       { setCurrentLogger (nullptr); }
    void logMessage (const juce::String& line) override   { last = line; }
    juce::String last;
};

TEST (MusicTracks, TellTheirLength)
{
    // A plain number is seconds, so "125" gives 2 * 60 + 5. Minutes are not folded into hours (75
    // stays 75), a part of a second is dropped, and no length at all counts as zero. Lengths of 30
    // and 60 seconds have pictures of their own, however they are written; the others here share
    // "main".
    struct { const char *length, *shown, *picture; } cases[] { { "3:25", "03:25:00", "main" }, { "125", "02:05:00", "main" },
                                                               { "", "00:00:00", "main" },
                                                               { "75:5", "75:05:00", "main" }, { "1:30.7", "01:30:00", "main" },
                                                               { "0:30", "00:30:00", "30" },
                                                               { "60", "01:00:00", "60" } };
    for (const auto& c : cases)
    {
        KvStrumvaultProductData track (kStrumvault);
        track.songLength = c.length;
        EXPECT_EQ (track.getSongLengthInDisplayFormat(), c.shown);
        EXPECT_EQ (KvStrumvaultBatchImages::getStrumvaultSongType (track), c.picture) << c.length;
    }
}

using AudioCds = TestLines;

// Read by the replacement below at each call. It is shared by the whole program, so a test that
// sets it has to set it back, or the discs of later tests would be unreadable too.
static bool isScratched = false;

// In place of the library's own
extern "C" int cdio_read_audio_sectors (const void* disc, void* sound, int32_t first, uint32_t number)
{
    // RTLD_NEXT looks behind this definition in the search order and so finds the library's
    // function. A plain call by name would come back here without end. Being static, the lookup
    // happens once, at the first read.
    static const auto ofLibrary = reinterpret_cast<decltype (&cdio_read_audio_sectors)> (dlsym (RTLD_NEXT, "cdio_read_audio_sectors"));
    return isScratched ? -1 : ofLibrary (disc, sound, first, number);
}

// Volumes bring them, and a batch list has one for each of its songs.
TEST_F (AudioCds, KeepSmallPictures)
{
    const auto file = File (Utilities::getProductSpecificFolder()).getChildFile ("Strumvault/svt_10_sml_select.jpg");
    const auto ownOfDemo = file.getSiblingFile ("own.jpg");
    file.getParentDirectory().createDirectory();
    // Without such a file the move does nothing, and there is nothing to put back at the end.
    file.moveFileTo (ownOfDemo);    // which another test may have installed

    {
        // The block closes the stream, so that the whole picture is on the drive before it is
        // loaded.
        juce::FileOutputStream out (file);
        ASSERT_TRUE (juce::JPEGImageFormat().writeImageToStream (juce::Image (juce::Image::RGB, 2048, 1024, true), out));
    }

    KvBatchItemDS item;
    item.productData = facadeOf (kStrumvault).newRecord();
    item.productData->productType = kStrumvault;
    // The length has to agree with the 10 in the file's name, since the length decides which
    // picture is loaded.
    item.productData->songLength = "0:10";
    item.getBatchImages()->loadImages (item);
    // From 2048 x 1024 both sides are divided by four, so the proportions stay.
    EXPECT_EQ (item.getBatchImages()->image.getBounds().toString(), "0 0 512 256");
    // If nothing was set aside, the move back does nothing, and without this line the test's
    // picture would stay in the folder.
    file.deleteFile();
    ownOfDemo.moveFileTo (file);
}

TEST_F (AudioCds, GiveTheirTracks)
{
    // A block of CD audio is 588 samples of two channels with 16 bits each: 588 * 4 = 2352 bytes.
    // At 75 blocks a second, track two starts after 300 / 75 = 4 seconds and the disc ends after
    // 900 / 75 = 12.
    constexpr int blockSize = 2352, samplesPerBlock = 588, secondTrack = 300, blocks = 900;
    const auto folder = desktop::Folders::volumeRoots()[0];
    const auto cue = folder.getChildFile ("cd.cue"), bin = folder.getChildFile ("cd.bin");

    {
        juce::FileOutputStream out (bin);    // silence but for one sample
        // Sample 1000 of the second track, left channel. With 588 samples to a block it lies in
        // the track's second block, so one read of a single block would not reach it. The gap that
        // is skipped over reads as zeros.
        out.setPosition (secondTrack * blockSize + 4 * 1000);
        out.writeShort (-1234);
        // One byte at the very end gives the file its full 900 blocks.
        out.setPosition (blocks * blockSize - 1);
        out.writeByte (0);
    }

    // 00:04:00 is minutes, seconds and blocks, and has to agree with secondTrack: 4 * 75 = 300.
    cue.replaceWithText ("FILE \"cd.bin\" BINARY\n  TRACK 01 AUDIO\n    INDEX 01 00:00:00\n  TRACK 02 AUDIO\n    INDEX 01 00:04:00\n",
                         false, false, "\n");

    KorvaneDB::SetProductKeys (kStrumvault, { "id", "name", "description", "contentType", "song_length" });
    const auto volume = addVolume (kStrumvault, "Strumvault 1");
    // The disc's number is made of the starts of its tracks and their length in seconds.
    const auto number = juce::String::toHexString ((int) ((2 + 6) << 24 | 12 << 8 | 2));
    // The tracks start at 2 and 6 seconds with the lead-in, the disc has 12 seconds and two
    // tracks, which makes 8000c02. The item's values follow the order of the product keys set
    // above, so "0:08" is its song_length.
    addItem (addCategory (volume, "Rock", { { "discId", number }, { "preview_path_on_disc", "Korvane/Rock" },
                                            { "preview_prefix", "SVR " } }), { "SV_0102", "Second", "", "", "0:08" });

    auto& facade = facadeOf (kStrumvault);
    chooseVolume ("Strumvault 1");
    // A volume alone is not enough: until a category is chosen there is no list at all, not an
    // empty one.
    EXPECT_EQ (facade.getPlayItemList(), nullptr);
    model().choose (model().getChoice().withCategory ("Rock"));
    const auto items = facade.getPlayItemList();
    ASSERT_EQ (items->size(), 1);

    auto& item = *items->getFirst();
    EXPECT_EQ (item.productData->getPreviewFileName(), "Rock/SVR 0102.mp3");
    item.itemSettings = facade.getDefaultItemSettingsForUserPrefs();
    item.outputSettings = facade.getOutputSettingsForBatch (*item.productData);
    item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    auto& renderer = *facade.getItemRenderer();
    ASSERT_TRUE (renderer.renderItem (item));

    // The reader takes over the stream, hence the release() and the true.
    const std::unique_ptr<juce::AudioFormatReader> written (
        juce::WavAudioFormat().createReaderFor (File (renderer.GetOutputFilePath()).createInputStream().release(), true));
    ASSERT_NE (written, nullptr);
    // 600 blocks * 588 = 352800 samples, which are 8 seconds at 44100 Hz.
    EXPECT_EQ (written->lengthInSamples, (blocks - secondTrack) * samplesPerBlock);
    juce::AudioBuffer<float> sound (2, 2000);
    written->read (&sound, 0, 2000, 0, true, true);
    // The rest is silence, so a start that is wrong by even one sample would give 0 here.
    EXPECT_FLOAT_EQ (sound.getSample (0, 1000), -1234 / 32768.0f);

    const Log log;
    isScratched = true;
    EXPECT_FALSE (renderer.renderItem (item));
    EXPECT_TRUE (log.last.contains ("Please clean the CD")) << log.last;
    isScratched = false;

    // The same item has just been rendered by the same renderer, so a disc that is gone must be
    // noticed at each rendering.
    cue.deleteFile();
    bin.deleteFile();
    EXPECT_FALSE (renderer.renderItem (item));    // another disc, or none
}

//---- Sound effects

struct SoundEffects : LineRoad
{
    // Makes the choice in the shared data model, where it stays after the call, and lists what it
    // holds. The result can be null. Items belong to the list, so a caller that keeps a reference
    // to one has to keep the list too.
    static std::unique_ptr<KvBatchItems> listCategory (KvFacade& facade, const char* category, const char* second, const char* third = "")
    {
        KvDataModel::getInstance()->choose ({ .category = category, .subCategory = second, .subSubCategory = third });
        return list (facade, "Noisewell Demo", "1");
    }
};

TEST_F (SoundEffects, AreFoundInAllLevelsAndConverted)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kNoisewell);
    // "Musical" has no sounds directly, only in the level below, and a choice without items gives
    // null.
    EXPECT_EQ (listCategory (facade, "Musical", ""), nullptr);
    ASSERT_EQ (listCategory (facade, "Musical", "Chimes")->size(), 2);

    const auto items = listCategory (facade, "General", "Impacts", "Deep");
    ASSERT_EQ (items->size(), 1);
    auto& item = *items->getFirst();
    EXPECT_TRUE (File (item.productData->catalogFolder).existsAsFile()) << item.productData->catalogFolder;
    // The sound lasts 3.6 seconds and the rest is dropped. Unlike with the music tracks, the
    // seconds stand in the last place.
    EXPECT_EQ (item.productData->getSongLengthInDisplayFormat(), "00:00:03");

    addSettings (facade, item);
    EXPECT_EQ (item.outputSettings->saveName, "Far Thunder");
    auto& renderer = *facade.getItemRenderer();
    renderer.setRootPathOnly (discOf (item).getFullPathName());
    ASSERT_TRUE (renderer.renderItem (item));

    // Opens the file anew at each call, so it judges the latest rendering. 3.6 seconds are 345600
    // samples at 96000 Hz and 172800 at 48000; two more or fewer are allowed.
    const auto expectWritten = [&] (int rate, unsigned bits)
    {
        const std::unique_ptr<juce::AudioFormatReader> written (
            juce::WavAudioFormat().createReaderFor (File (renderer.GetOutputFilePath()).createInputStream().release(), true));
        ASSERT_NE (written, nullptr);
        EXPECT_EQ (written->sampleRate, rate);
        EXPECT_EQ (written->bitsPerSample, bits);
        EXPECT_EQ (written->numChannels, 2u);
        EXPECT_NEAR ((double) written->lengthInSamples, 3.6 * rate, 2);
    };
    expectWritten (96000, 24);    // by default in the best quality

    // A stranger's list can name any numbers, and each would fill the drive or the memory.
    auto& form = dynamic_cast<KvAudioItemSettings&> (*item.itemSettings);
    // Taken at their word, these would be 2e9 * 4 bytes * 65535, over 500 terabytes for each
    // second. The rendering still succeeds, but with 48000 Hz, 16 bits and two channels.
    form.sampleRate = 2'000'000'000;
    form.bitDepth = 32;
    form.numOfChannels = 65535;
    EXPECT_TRUE (renderer.renderItem (item));
    expectWritten (48000, 16);

    // Many discs are mounted with small letters only.
    const auto inSmall = test::temporaryFolder().getChildFile ("small");
    // create() also makes the folders on the way, which the copy needs.
    const auto copy = inSmall.getChildFile (item.productData->getSourceOnDisc().toLowerCase());
    ASSERT_TRUE (copy.create() && discOf (item).getChildFile (item.productData->getSourceOnDisc()).copyFileTo (copy));
    EXPECT_TRUE (item.productData->isValidPath (inSmall.getFullPathName()));
    renderer.setRootPathOnly (inSmall.getFullPathName());
    EXPECT_TRUE (renderer.renderItem (item));

    // Their makers name sounds as they like.
    ASSERT_TRUE (copy.moveFileTo (copy.withFileExtension ("MP3")));
    // The renamed file is the only one in this folder, so both calls have to accept an ending in
    // capitals.
    EXPECT_TRUE (item.productData->isValidPath (inSmall.getFullPathName()) && renderer.renderItem (item));

    // A list can hold many: the one that is damaged is named.
    const Log log;
    const auto folder = test::temporaryFolder();
    const auto damaged = folder.getChildFile (item.productData->getSourceOnDisc());
    ASSERT_TRUE (damaged.create() && damaged.replaceWithText ("no sound"));
    renderer.setRootPathOnly (folder.getFullPathName());
    EXPECT_FALSE (renderer.renderItem (item));
    EXPECT_TRUE (log.last.contains ("Rendering failed. " + damaged.getFileName() + ": The file is no movie or sound")) << log.last;
}

TEST_F (SoundEffects, ThatHadNoMemoryLeaveNothingToTheNextOne)
{
    // Fails only after its file has been written, as a renderer does that runs out of memory
    // midway. The exception must not leave renderItem, which has to answer false.
    struct Renderer : SoundRenderer
    {
        bool renderSound (KvBatchItemDS& item, const KvAudioItemSettings&) override
        {
            outputPath = File (item.outputSettings->saveLocation).getChildFile ("Song.wav").getFullPathName();
            const bool isWritten = growing.startOf (File (outputPath)).replaceWithText ("a sound");
            return isShort ? throw std::bad_alloc() : isWritten;
        }

        bool isShort = true;
    } renderer;

    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kNoisewell);
    const auto items = listCategory (facade, "General", "Impacts", "Deep");
    auto& item = *items->getFirst();
    addSettings (facade, item);
    EXPECT_FALSE (renderer.renderItem (item));
    item.outputSettings->saveLocation = test::temporaryFolder().getFullPathName();
    // The same renderer goes on, so anything kept from the failure could harm this second file,
    // which must still be there at the end.
    renderer.isShort = false;
    EXPECT_TRUE (renderer.renderItem (item));
    EXPECT_TRUE (File (item.outputSettings->saveLocation).getChildFile ("Song.wav").existsAsFile());
}

// Silence takes hardly any room, and the head of a file can tell any length.
static void writeEndlessSilence (const File& file, int seconds, int toldSeconds)
{
    // The low 32 bits of the sample count in a FLAC file: 4 bytes of mark, 4 of block header, then
    // 14 into the stream's description.
    constexpr int rate = 1000, placeOfLength = 22;
    juce::MemoryBlock flac;
    std::unique_ptr<juce::AudioFormatWriter> writer (
        juce::FlacAudioFormat().createWriterFor (new juce::MemoryOutputStream (flac, false), rate, 1, 16, {}, 0));
    juce::AudioBuffer<float> silence (1, rate);
    silence.clear();

    for (int i = 0; i < seconds; ++i)
        writer->writeFromAudioSampleBuffer (silence, 0, rate);

    // The writer completes the head when it is deleted, so a length patched in earlier would be
    // overwritten.
    writer.reset();
    // The head is big-endian: 1000 seconds are 1000000 samples, or 00 0f 42 40.
    const auto told = juce::ByteOrder::swapIfLittleEndian (juce::uint32 (toldSeconds * rate));
    flac.copyFrom (&told, placeOfLength, sizeof (told));
    ASSERT_TRUE (file.replaceWithData (flac.getData(), flac.getSize()));
}

TEST_F (SoundEffects, ThatLastForDaysDoNotFillTheDrive)
{
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kNoisewell);
    const auto items = listCategory (facade, "General", "Impacts", "Deep");
    auto& item = *items->getFirst();
    addSettings (facade, item);
    auto& renderer = *facade.getItemRenderer();
    const auto folder = test::temporaryFolder();
    const auto sound = folder.getChildFile (item.productData->getSourceOnDisc());
    ASSERT_TRUE (sound.create());
    renderer.setRootPathOnly (folder.getFullPathName());
    // The limit is shared by all renderers, so it has to go back to its old value when the test
    // ends. 60 lies between the two lengths tried below.
    const juce::ScopedValueSetter<double> lessThanUsual (SoundRenderer::longestSound, 60);

    // Told the truth, too little and too much, the result must depend on the real length alone: 50
    // seconds told as 1000 are rendered, 100 told as 3 are refused.
    for (const int seconds : { 50, 100 })
        for (const int told : { seconds, 3, 1000 })
        {
            writeEndlessSilence (sound, seconds, told);
            EXPECT_EQ (renderer.renderItem (item), seconds == 50) << told;
        }
}

// The oldest files have no tag, so only their values tell them from other files.
TEST (SoundEffectSettings, AreReadFromTheOldestFiles)
{
    // Writes the values as four-byte big-endian numbers and is true only if they are accepted and
    // the first two arrive as rate and depth.
    const auto reads = [] (std::initializer_list<int> values, bool isBatchList)
    {
        juce::MemoryOutputStream out;

        for (const int value : values)
            out.writeIntBigEndian (value);

        juce::MemoryInputStream in (out.getData(), out.getDataSize(), false);
        KvNoisewellSettings settings;
        juce::String message;
        return settings.readSettingsFromFile (in, message, isBatchList, kNoisewell) && settings.sampleRate == 44100
            && settings.bitDepth == 16;
    };

    EXPECT_TRUE (reads ({ 44100, 16, 2, 1 }, false));
    // The same values that pass as a settings file are refused in a batch list, where the missing
    // tag is not forgiven.
    EXPECT_FALSE (reads ({ 44100, 16, 2, 1 }, true));
    EXPECT_FALSE (reads ({ 44100, 16, 7, 1 }, false));
    // One number short: 12 bytes instead of 16.
    EXPECT_FALSE (reads ({ 44100, 16, 2 }, false));
}
