/*
 * Drives OutputChannel the way a renderer does: settings are filled in, initialize takes them,
 * pictures and sound go in one by one, and what lies on the disk is read back. Most tests give the
 * channel a block of its own, so that its destructor has ended the file before the reading starts.
 * Pictures carry a number that can be read from the pixels, which makes a lost, repeated or
 * swapped frame show as a wrong number. The settings outlive the channel, because it reports its
 * error code and message through them.
 */
#include <mediagate/ImageExporter.h>
#include <mediagate/OutputChannel.h>
#include <platform/MadeFiles.h>
#include <platform/tests/Pictures.h>
#include <testkit/TestKit.h>
#include <sys/mount.h>
#include <sys/resource.h>

// The default size is the one settingsFor announces; a test that changes one has to change the
// other.
static Canvas numberedCanvas (int number, int width = 64, int height = 48)
{
    return { test::numbered (number, width, height).words.data(), width, height };
}

// Sets just the fields that movie and sequence settings have in common. What a sequence adds
// (type, pattern, first number, own folder) keeps its defaults, and several tests count on them in
// the file names they expect.
template <typename Settings>
static Settings settingsFor (const juce::File& file, int frames)
{
    Settings s;
    s._outputFileName = file.getFullPathName();
    s._outputWidth = 64;
    s._outputHeight = 48;
    s._totalFrames = frames;
    s._fieldOption = NoField;
    return s;
}

// The numbers of all frames of a movie; rows 0, 2 ... and rows 1, 3 ... can differ.
static std::vector<std::pair<int, int>> numbersIn (const juce::File& file)
{
    std::vector<std::pair<int, int>> numbers;
    media::MovieReader movie (file);

    for (int i = 0; i < movie.info().frames; ++i)
    {
        // `rows` is filled from one field only, each of its rows standing twice, so that numberOf
        // sees a full picture. For field 1, rows 4 and 5 both come from row 5, as (4 & ~1) + 1 =
        // (5 & ~1) + 1 = 5. The height must be even, or the last row would be taken from below the
        // picture.
        test::Picture whole (movie.info().width, movie.info().height), rows (whole.width, whole.height);
        EXPECT_TRUE (movie.frame (i, whole.view()));
        int number[2];

        for (int field : { 0, 1 })
        {
            for (int y = 0; y < whole.height; ++y)
                std::copy_n (&whole.at (0, (y & ~1) + field), whole.width, &rows.at (0, y));

            number[field] = test::numberOf (rows);
        }

        numbers.emplace_back (number[0], number[1]);
    }

    return numbers;
}

TEST (OutputChannel, writesEveryFrameOnceAndInOrder)
{
    constexpr int number = 200;
    const auto file = test::temporaryFolder().getChildFile ("Movie.mov");
    auto settings = settingsFor<QuickTimeOutputSettings> (file, number);
    settings._hasAudio = true;
    settings._fps = 25;
    // A fixed seed, so that each run pauses at the same frames.
    juce::Random random (5);

    {
        OutputChannel channel;
        ASSERT_TRUE (channel.initialize (settings));

        // The three frames beyond 200 must leave no trace: the counts and the length below are
        // exact.
        for (int i = 0; i < number + 3; ++i)         // a renderer may bring more than it said
        {
            // 1920 samples at 25 frames a second make 48000 a second, so 200 frames last 8
            // seconds. All bytes of a block are equal and differ from those of the other 199
            // blocks kept, so a block in the wrong place is noticed.
            AudioFrame sound (16, 2, 1920);
            std::fill (sound._buffer.begin(), sound._buffer.end(), (char) i);

            if (random.nextInt (4) == 0)
                juce::Thread::sleep (random.nextInt (3));

            // Sound comes before its picture for two frames of three and after it for the third;
            // the channel has to cope with both orders.
            if (i % 3 != 0)
                channel.writeSoundFrame (sound);

            channel.writeFrame (numberedCanvas (i));

            if (i % 3 == 0)
                channel.writeSoundFrame (sound);
        }
    }

    EXPECT_EQ (settings._error, EX_NO_ERROR);
    const auto numbers = numbersIn (file);
    ASSERT_EQ (numbers.size(), number);

    for (int i = 0; i < number; ++i)
        EXPECT_EQ (numbers[(size_t) i], std::pair (i, i));

    media::SoundReader sound (file);
    EXPECT_DOUBLE_EQ (sound.seconds(), number / 25.0);
    // Two channels of two bytes make 4 bytes a sample.
    std::vector<char> block (1920 * 4);

    for (int i = 0; i < number; ++i)
    {
        // An ASSERT, since after a short read the block would still hold the bytes of the frame
        // before.
        ASSERT_EQ (sound.read (block.data(), 1920), 1920);
        EXPECT_EQ (block.front(), (char) i);
        EXPECT_EQ (block.back(), (char) i);
    }
}

TEST (OutputChannel, weavesFieldsAndTheCadence)
{
    // Without a pulldown, two rendered frames share one written frame, a field each; the field
    // option says whose rows come on top. WSSWW makes five frames of four: whole, split, split,
    // whole, whole. Frames 0 to 3 thus become 0/0, 0/1, 1/2, 2/2, 3/3, and the next four repeat
    // this from 4 on. With LowerField the split ones are turned round, 1/0 and 2/1, while the
    // whole ones stay.
    struct Case { FieldOptions fields; PullDownOption pullDown; int total, rendered; std::vector<std::pair<int, int>> written; };

    // Pairs: the frame of rows 0, 2 ... and the frame of rows 1, 3 ...
    const Case cases[] =
    {
        { UpperField, NoPullDown, 16, 8, { { 0, 1 }, { 2, 3 }, { 4, 5 }, { 6, 7 } } },
        { LowerField, NoPullDown, 16, 8, { { 1, 0 }, { 3, 2 }, { 5, 4 }, { 7, 6 } } },
        { UpperField, NoPullDown, 2,  2, { { 0, 1 } } },
        { UpperField, WSSWW,      8,  8,
          { { 0, 0 }, { 0, 1 }, { 1, 2 }, { 2, 2 }, { 3, 3 }, { 4, 4 }, { 4, 5 }, { 5, 6 }, { 6, 6 }, { 7, 7 } } },
        { LowerField, WSSWW,      4,  4, { { 0, 0 }, { 1, 0 }, { 2, 1 }, { 2, 2 }, { 3, 3 } } },
    };

    for (auto& c : cases)
    {
        const auto file = test::temporaryFolder().getChildFile ("Fields.mov");
        auto settings = settingsFor<QuickTimeOutputSettings> (file, c.total);
        settings._fieldOption = c.fields;
        settings._ePullDownOption = c.pullDown;

        {
            OutputChannel channel;
            ASSERT_TRUE (channel.initialize (settings));

            for (int i = 0; i < c.rendered; ++i)
                channel.writeFrame (numberedCanvas (i));

            // The movie has to close by itself, while the channel still exists.
            EXPECT_TRUE (test::pumpUntil ([&] { return channel.isMovieClosed(); }));
        }

        EXPECT_EQ (numbersIn (file), c.written);
        // The file must also name its field order, and by the same numbers as FieldOptions.
        EXPECT_EQ ((int) media::MovieReader (file).info().fields, c.fields);
    }
}

TEST (OutputChannel, namesPicturesOfASequence)
{
    const auto folder = test::temporaryFolder();
    // The number of # signs is the least number of digits, and `start` numbers the first picture:
    // "###" and 98 give Clip_098. With `ownFolder` a folder named like the sequence comes in
    // between.
    struct Case { ImageSequenceType type; const char* pattern; int start; bool ownFolder; const char* first; };

    for (auto& c : { Case { PNGSequence, "#####", 0, true, "Clip/Clip_00000.png" },
                     Case { JPEGSequence, "###", 98, true, "Clip/Clip_098.jpg" },
                     Case { TiffSequence, "##", 7, false, "Clip_07.tif" }, Case { TargaSequence, "#", 1, false, "Clip_1.tga" },
                     Case { PhotoShopSequence, "#####", 1, false, "Clip_00001.psd" },
                     Case { BMPSequence, "#####", 1, false, "Clip_00001.bmp" } })
    {
        // Nothing here creates these folders, so the channel has to. One for each type keeps the
        // count of files below exact.
        const auto target = folder.getChildFile ("new").getChildFile (media::toString (c.type)).getChildFile ("Clip");
        auto settings = settingsFor<ImageSequenceOutputSettings> (target, 3);
        settings.SetImageSequenceType (c.type);
        settings.pattern = c.pattern;
        settings.startIndex = c.start;
        settings._bShouldCreateDirectoryAndExport = c.ownFolder;

        {
            OutputChannel channel;
            ASSERT_TRUE (channel.initialize (settings));
            channel.writeFrame (numberedCanvas (1));
            channel.writeSoundFrame ({ 16, 2, 100 });         // renderers send it to sequences, too
            channel.writeFrame (numberedCanvas (2));          // one less than announced: the sequence just ends
        }

        const auto first = juce::File (settings._outputFileName).getSiblingFile (c.first);
        ASSERT_TRUE (first.existsAsFile()) << first.getFullPathName();
        // Exactly the two pictures: none for the third one announced, and nothing left over from
        // the work.
        EXPECT_EQ (first.getParentDirectory().getNumberOfChildFiles (juce::File::findFilesAndDirectories), 2);
        auto still = media::readStill (first);
        // JPEG and BMP pictures come back without alpha, the others with it.
        EXPECT_EQ (still.depth, c.type == JPEGSequence || c.type == BMPSequence ? 24 : 32);
    }
}

// They are the work of days, and the computer may not outlive it. Meanwhile the user takes the first ones away, and lays one of his there.
TEST (OutputChannel, bringsPicturesOfALongSequenceInSight)
{
    // With 0 ms the sequence counts as a long one from the start. The value is shared by all
    // exporters, so it has to be put back when the test ends.
    const juce::ScopedValueSetter<juce::uint32> isLong (ImageExporter::hiddenForMs, 0);
    const auto place = test::temporaryFolder(), clip = place.getChildFile ("Clip"), own = clip.getChildFile ("Clip_00003.png");
    const auto isThere = [&] (int number) { return clip.getChildFile ("Clip_0000" + juce::String (number) + ".png").existsAsFile(); };
    {
        // Pictures are written to the work folder but looked for in `clip`. Declared before the
        // channel, it is destroyed after it.
        const desktop::WorkFolder work (clip);
        auto settings = settingsFor<ImageSequenceOutputSettings> (work.get().getChildFile ("Clip"), 4);
        OutputChannel channel;
        ASSERT_TRUE (channel.initialize (settings));
        channel.writeFrame (numberedCanvas (0));
        channel.writeFrame (numberedCanvas (1));
        // Once picture 1 is there, picture 0 must be, too: they come into sight in order.
        ASSERT_TRUE (test::pumpUntil ([&] { return isThere (1); }));
        EXPECT_TRUE (isThere (0));
        // The whole folder goes, so the next picture can only appear if `clip` is made again.
        ASSERT_TRUE (clip.moveFileTo (place.getChildFile ("First ones")));
        channel.writeFrame (numberedCanvas (2));
        // The user's file must be in place before frame 3 is sent, or there would be no clash of
        // names.
        ASSERT_TRUE (test::pumpUntil ([&] { return isThere (2); }) && own.replaceWithText ("his"));
        channel.writeFrame (numberedCanvas (3));
        EXPECT_TRUE (test::pumpUntil ([&] { return channel.isMovieClosed(); }));
        EXPECT_TRUE (settings._errorMsg.contains ("Clip_00000.png was moved, renamed or deleted")) << settings._errorMsg;
    }
    // The exporter's picture gives way and takes another name; the user's file keeps its content.
    EXPECT_TRUE (clip.getChildFile ("Clip_00003(2).png").exists());
    EXPECT_EQ (own.loadFileAsString(), "his");
    // The folder moved away and the new `clip`, nothing else.
    EXPECT_EQ (place.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 2);
}

TEST (OutputChannel, preparesTheAlphaAsAsked)
{
    // Colours are 0xAARRGGBB. Premultiplying takes 0x80ff8000 to 0x80804000, as ff * 80 / ff = 80
    // and 80 * 80 / ff = 40 in hex. `onlyAlpha` turns the alpha into an opaque grey, and
    // `separately` keeps the colour as it is but opaque. The second pixel is fully transparent,
    // and its colour becomes black in each case.
    struct Case { bool premultiply, onlyAlpha, separately; std::vector<juce::uint32> expected; };
    const std::vector<juce::uint32> given { 0x80ff8000, 0x00123456, 0xff102030, 0x40404040 };
    const Case cases[] =
    {
        { false, false, false, { 0x80ff8000, 0x00000000, 0xff102030, 0x40404040 } },
        { true,  false, false, { 0x80804000, 0x00000000, 0xff102030, 0x40101010 } },
        { false, true,  false, { 0xff808080, 0xff000000, 0xffffffff, 0xff404040 } },
        { false, false, true,  { 0xffff8000, 0xff000000, 0xff102030, 0xff404040 } },
    };

    for (auto& c : cases)
    {
        const auto file = test::temporaryFolder().getChildFile ("Alpha");
        auto settings = settingsFor<ImageSequenceOutputSettings> (file, 1);
        settings._outputWidth = settings._outputHeight = 2;
        settings._shouldPremultiply = c.premultiply;
        settings._renderOnlyAlpha = c.onlyAlpha;
        settings._renderAlphaSeparately = c.separately;

        {
            OutputChannel channel;
            ASSERT_TRUE (channel.initialize (settings));
            channel.writeFrame ({ given.data(), 2, 2 });
        }

        // The path follows from the defaults: a folder of its own, five digits, counted from 0,
        // PNG.
        const auto got = media::readStill (file.getChildFile ("Alpha_00000.png")).pixels;

        // Compared channel by channel, with one step allowed for rounding: 64 * 64 / 255 is 16.06,
        // not a whole number.
        for (size_t i = 0; i < given.size(); ++i)
            for (int shift = 0; shift < 32; shift += 8)
                EXPECT_NEAR (int (got[i] >> shift & 255), int (c.expected[i] >> shift & 255), 1) << i;
    }
}

//==================================================================================================================
TEST (OutputChannel, reportsWhatCannotBeWritten)
{
    const auto folder = test::temporaryFolder();
    // Expects a refusal that leaves nothing in the folder, not even while the channel still
    // exists. So one folder can serve all cases.
    const auto refused = [&] (OutputSettings& settings, ExporterError expected)
    {
        OutputChannel channel;
        EXPECT_FALSE (channel.initialize (settings));
        EXPECT_EQ (settings._error, expected);
        EXPECT_NE (settings._errorMsg, "No Error");
        channel.writeFrame (numberedCanvas (0));      // renderers go on without looking
        channel.writeSoundFrame ({ 16, 2, 100 });
        channel.cancelRendering();
        EXPECT_EQ (folder.getNumberOfChildFiles (juce::File::findFilesAndDirectories), 0);
    };

    // Unlike a sequence, a movie doesn't get its missing folder made.
    auto movie = settingsFor<QuickTimeOutputSettings> (folder.getChildFile ("gone/Movie.mov"), 5);
    refused (movie, EX_ERR_UNEXPECTED);

    auto oldCodec = settingsFor<QuickTimeOutputSettings> (folder.getChildFile ("Movie.mov"), 5);
    oldCodec._mec.codec = 'SVQ3';
    refused (oldCodec, EX_ERR_VIDEO_CODEC_NOT_INSTALLED);
    // The message has to tell the user which codec it was.
    EXPECT_TRUE (oldCodec._errorMsg.contains ("SVQ3"));

    auto oddSize = settingsFor<QuickTimeOutputSettings> (folder.getChildFile ("Movie.mov"), 5);
    oddSize._mec.codec = 'avc1';
    // H.264 as commonly used shares colour samples between two columns, so an odd width doesn't
    // fit. It is reported as a matter of the codec, not of the size.
    oddSize._outputWidth = 63;
    refused (oddSize, EX_ERR_VIDEO_CODEC_NOT_INSTALLED);

    auto noSize = settingsFor<QuickTimeOutputSettings> (folder.getChildFile ("Movie.mov"), 5);
    noSize._outputWidth = -1;
    refused (noSize, EX_ERR_UNEXPECTED);

    auto noExporter = settingsFor<QuickTimeOutputSettings> (folder.getChildFile ("Movie.avi"), 5);
    noExporter._outputFormat = OutputFormatAVI;
    refused (noExporter, EX_ERR_UNEXPECTED);
}

TEST (OutputChannel, aFolderThatVanishesEndsTheSequence)
{
    const auto file = test::temporaryFolder().getChildFile ("Clip");
    auto settings = settingsFor<ImageSequenceOutputSettings> (file, 100);
    OutputChannel channel;
    ASSERT_TRUE (channel.initialize (settings));
    channel.writeFrame (numberedCanvas (0));
    // Without the wait, the folder could be deleted before anything was written into it.
    EXPECT_TRUE (test::pumpUntil ([&] { return file.getChildFile ("Clip_00000.png").existsAsFile(); }));
    file.deleteRecursively();

    for (int i = 1; i < 100; ++i)                     // never waits for somebody who has given up
        channel.writeFrame (numberedCanvas (i));

    // The channel is still alive here, so the error must have been set during the writing, not on
    // closing.
    EXPECT_EQ (settings._error, EX_ERR_UNEXPECTED);
    // Here the folder must not be made again, in contrast to the long sequence above.
    EXPECT_FALSE (file.exists());
}

// As when somebody takes the folder to another drive, and the next one comes before it goes.
TEST (OutputChannel, aPictureThatVanishesIsMissed)
{
    const auto file = test::temporaryFolder().getChildFile ("Clip"), first = file.getChildFile ("Clip_00000.png");
    auto settings = settingsFor<ImageSequenceOutputSettings> (file, 3);

    {
        OutputChannel channel;
        ASSERT_TRUE (channel.initialize (settings));
        channel.writeFrame (numberedCanvas (0));
        // The picture has to be there first, or there would be nothing to take away.
        EXPECT_TRUE (test::pumpUntil ([&] { return first.existsAsFile(); }));
        EXPECT_TRUE (first.deleteFile());
        channel.writeFrame (numberedCanvas (1));
        channel.writeFrame (numberedCanvas (2));
    }

    EXPECT_EQ (settings._error, EX_ERR_UNEXPECTED);
    EXPECT_TRUE (settings._errorMsg.contains (first.getFileName())) << settings._errorMsg;
    // The loss is reported, but pictures 1 and 2 are still written.
    EXPECT_EQ (file.getNumberOfChildFiles (juce::File::findFiles), 2);
}

// A disc of 2 MB, or a process that may write no larger file where none can be mounted.
struct SmallDisc
{
    SmallDisc() : folder (test::temporaryFolder())
    {
        // Mounting needs special rights; without them mount fails and the limit on file sizes
        // takes over.
        isMounted = mount ("none", folder.getFullPathName().toRawUTF8(), "tmpfs", 0, "size=2m") == 0;

        if (! isMounted)
        {
            getrlimit (RLIMIT_FSIZE, &before);
            // 2 << 20 is 2097152 bytes. Only the soft limit goes down: a process without special
            // rights could not raise a lowered hard limit again in the destructor.
            const rlimit small { 2 << 20, before.rlim_max };
            // By default this signal ends the process. Ignored, it lets the write fail with an
            // error that the exporter can report.
            handler = signal (SIGXFSZ, SIG_IGN);
            setrlimit (RLIMIT_FSIZE, &small);
        }
    }

    ~SmallDisc()
    {
        if (isMounted)
        {
            // Detaching works even while a file in there is still open.
            umount2 (folder.getFullPathName().toRawUTF8(), MNT_DETACH);
            return;
        }

        // The limit is lifted before the signal gets its old handler back, so that no write in
        // between can end the process.
        setrlimit (RLIMIT_FSIZE, &before);
        signal (SIGXFSZ, handler);
    }

    juce::File folder;
    // Tells which of the two limits holds: on all files together, or on each file alone.
    bool isMounted;
    rlimit before {};
    sighandler_t handler = SIG_DFL;
};

TEST (OutputChannel, aFullDiscLeavesAWholeMovieOrNone)
{
    const SmallDisc disc;
    // Noise hardly compresses, so the lossless codecs fill the disc soon, too. At 4 bytes a pixel
    // a frame takes 1228800 bytes, and 2 MB have room for just one.
    Canvas noise (640, 480);
    juce::Random random (1);

    for (int i = 0; i < 640 * 480; ++i)
        noise.getFrameBuffer()[i] = (juce::uint32) random.nextInt() | 0xff000000;

    for (media::FourCC codec : { 'rle ', 'png ', 'avc1', 'raw ' })
    {
        SCOPED_TRACE (media::toString (codec).toStdString());
        const auto file = disc.folder.getChildFile ("Movie.mov");
        // Gives back the room that the movie of the codec before has taken.
        file.deleteFile();
        auto settings = settingsFor<QuickTimeOutputSettings> (file, 300);
        settings._outputWidth = 640;
        settings._outputHeight = 480;
        settings._hasAudio = true;
        settings._mec.codec = codec;

        {
            OutputChannel channel;
            // The start must succeed; the lack of room shows only while writing.
            ASSERT_TRUE (channel.initialize (settings));

            for (int i = 0; i < 300; ++i)
            {
                channel.writeFrame (noise);
                channel.writeSoundFrame ({ 16, 2, 1600 });
            }
        }

        EXPECT_EQ (settings._error, EX_ERR_NO_DISC_SPACE);
        EXPECT_EQ (settings._errorMsg, "No disk space");

        // Such a disc counts its room per processor, up to a megabyte too little: a raw frame may find none.
        if (disc.isMounted && codec != 'raw ')
            EXPECT_TRUE (file.existsAsFile());

        // Nothing may lie beside the movie, and nothing at all when there is none.
        EXPECT_EQ (disc.folder.getNumberOfChildFiles (juce::File::findFiles), file.existsAsFile() ? 1 : 0);

        if (file.existsAsFile())
        {
            media::MovieReader movie (file);
            test::Picture picture (640, 480);
            EXPECT_GE (movie.info().frames, 1);
            // The last frame is the one that a cut-off file would lack.
            EXPECT_TRUE (movie.frame (movie.info().frames - 1, picture.view()));
        }
    }

    auto pictures = settingsFor<ImageSequenceOutputSettings> (disc.folder.getChildFile ("Clip"), 300);
    pictures._outputWidth = 640;
    pictures._outputHeight = 480;

    // Only a real disc fills up with pictures. The other limit counts for each file alone, and a
    // picture of about 1.2 MB stays below it.
    if (disc.isMounted)
    {
        disc.folder.getChildFile ("Movie.mov").deleteFile();
        {
            OutputChannel channel;
            ASSERT_TRUE (channel.initialize (pictures));

            for (int i = 0; i < 300; ++i)
                channel.writeFrame (noise);
        }
        EXPECT_EQ (pictures._error, EX_ERR_NO_DISC_SPACE);

        // The search goes into subfolders, as the sequence has a folder of its own.
        for (auto& file : disc.folder.findChildFiles (juce::File::findFiles, true))
            EXPECT_EQ (media::readStill (file).width, 640) << file.getFileName();      // no half ones
    }
}

TEST (OutputChannel, cancellingEndsAtOnceAndKeepsTheFramesSoFar)
{
    const auto file = test::temporaryFolder().getChildFile ("Movie.mov");
    // Far more frames than can be written in the time, so that only cancelling ends the movie.
    auto settings = settingsFor<QuickTimeOutputSettings> (file, 1000000);
    settings._hasAudio = true;
    OutputChannel channel;
    channel.cancelRendering();                        // nothing to cancel yet
    ASSERT_TRUE (channel.initialize (settings));

    // Stays true until cancelling is over, so that writeFrame is also called during it and perhaps
    // after it.
    std::atomic<bool> rendering { true };
    std::thread renderer ([&]
    {
        for (int i = 0; rendering; ++i)
            channel.writeFrame (numberedCanvas (i & 255));
    });

    juce::Thread::sleep (100);
    const auto start = juce::Time::getMillisecondCounter();
    channel.cancelRendering();
    // An EXPECT, because leaving the test here would destroy a thread not yet joined, which ends
    // the program.
    EXPECT_LT (juce::Time::getMillisecondCounter() - start, 1000u);
    rendering = false;
    renderer.join();

    // Being cancelled is no error. The channel still exists, so cancelRendering itself must have
    // closed the movie that is read next.
    EXPECT_EQ (settings._error, EX_NO_ERROR);
    const auto numbers = numbersIn (file);
    ASSERT_FALSE (numbers.empty());

    // Numbers start again after 255, as in the renderer: frame 256 carries 0.
    for (size_t i = 0; i < numbers.size(); ++i)
        EXPECT_EQ (numbers[i].first, int (i & 255));
}
