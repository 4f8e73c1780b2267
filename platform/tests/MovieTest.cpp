/*
 * Writes movies with MovieWriter and reads them back with MovieReader and SoundReader, mostly by
 * the number that each frame carries. For kinds of files that the writer doesn't make, converted
 * runs the ffmpeg program, which has to be installed. The later tests change bytes in finished
 * files, or build single atoms in memory for countClaimedSamples, to see that damaged or
 * overstated movies end in a media::Error instead of taking time and memory. A written file can be
 * read only after close().
 */
#include <platform/media/ClaimedSamples.h>
#include <platform/media/FormatCheck.h>
#include <platform/media/OpenedMovie.h>
#include <platform/tests/MostMemory.h>
#include <platform/tests/Pictures.h>
#include <testkit/TestKit.h>

using media::MovieReader;
using media::MovieWriter;

// Writes frames that carry their number, with a block of sound after each.
static juce::File writeMovie (const MovieWriter::Format& format, int frames)
{
    const auto file = test::temporaryFolder().getChildFile ("Movie.mov");
    MovieWriter writer (file, format);

    for (int i = 0; i < frames; ++i)
    {
        writer.addFrame (test::numbered (i, format.width, format.height).view());

        if (format.sampleRate > 0)
        {
            // Rounded down: 48000 / 29.97 is 1601.6, so each frame gets 1601 samples and the sound
            // ends slightly before the pictures.
            const int samples = int ((float) format.sampleRate / format.frameRate);
            // Every byte has the same value, so this works for any sample size. In 16 bits the
            // first frame sounds as 0x0101 and the second as 0x0202.
            const std::vector<char> block ((size_t) (samples * format.channels * format.bitsPerSample / 8), char (i + 1));
            writer.addSound (block.data(), samples);
        }
    }

    writer.close();
    return file;
}

// Every case is written with each order of fields, and what the reader reports is compared with
// what was asked for, before the pictures themselves are.
TEST (Movie, everyCodecComesBackFrameByFrame)
{
    enum Loss { none, alphaExact, lossy };
    // `colour` is how far a colour may be off.
    struct Case { media::FourCC codec; int depth; Loss loss; int colour; int width = 64, height = 48; };

    // DV exists only in fixed sizes, so its cases set their own. H.264 stores whole blocks of 16
    // rows: 486 rows take up at least 496, and the surplus must not come back.
    const Case cases[] =
    {
        { 'rle ', 32, none, 0 },  { 'rle ', 24, none, 0 },  { 'png ', 32, none, 0 },  { 'png ', 24, none, 0 },
        { 'raw ', 32, none, 0 },  { 'raw ', 24, none, 0 },  { 'tiff', 32, none, 0 },  { 'tga ', 32, none, 0 },
        { 'ap4h', 32, lossy, 3 }, { 'ap4h', 24, lossy, 3 }, { 'apcn', 32, lossy, 8 }, { 'jpeg', 24, lossy, 8 }, { 'avc1', 24, lossy, 14 },
        { 'avc1', 24, lossy, 14, 720, 486 },
        { '2vuy', 24, lossy, 8 }, { 'v210', 24, lossy, 8 }, { 'mp4v', 24, lossy, 14 },
        { 'dvc ', 24, lossy, 14, 720, 480 }, { 'dvcp', 24, lossy, 14, 720, 576 },
    };

    for (auto& c : cases)
        for (auto fields : { media::Fields::none, media::Fields::upper, media::Fields::lower })
        {
            SCOPED_TRACE (media::toString (c.codec).toStdString() + " depth " + std::to_string (c.depth) + " fields "
                          + std::to_string ((int) fields));
            MovieWriter::Format format;
            format.codec.codec = c.codec;
            format.codec.depth = c.depth;
            format.width = c.width;
            format.height = c.height;
            // 4 to 3 is a shape of pixel that no reader could arrive at by default.
            format.hSpacing = 4;
            format.vSpacing = 3;
            format.frameRate = 29.97f;
            format.fields = fields;
            format.sampleRate = 48000;

            const auto file = writeMovie (format, 10);
            MovieReader movie (file);
            const auto& info = movie.info();
            const auto* choice = MovieWriter::choice (c.codec);
            // A codec that has no entry among the writer's choices is expected to keep alpha at
            // depth 32. Where alpha isn't kept, the reader has to report depth 24 though 32 was
            // asked for.
            const bool alpha = c.depth == 32 && (choice == nullptr || choice->alpha);

            EXPECT_EQ (info.width, c.width);
            EXPECT_EQ (info.height, c.height);
            EXPECT_EQ (info.frames, 10);
            EXPECT_EQ (info.depth, alpha ? 32 : 24);
            EXPECT_EQ (info.codec, c.codec);
            // Close enough to tell 29.97 from 30000 / 1001, which is 29.97003.
            EXPECT_NEAR (info.frameRate, 29.97, 1e-6);
            EXPECT_NEAR (info.seconds, 10 / 29.97, 0.01);
            // Only the ratio has to survive. Multiplied crosswise, 8 to 6 would pass as well as 4
            // to 3.
            EXPECT_EQ (info.hSpacing * 3, info.vSpacing * 4);
            EXPECT_TRUE (info.hasSound);

            EXPECT_EQ (info.fields, fields);

            for (int i = 0; i < 10; ++i)
            {
                const auto expected = test::numbered (i, c.width, c.height);
                test::Picture got (c.width, c.height);
                ASSERT_TRUE (movie.frame (i, got.view()));
                // The number shows that it is the right frame, the difference that its colours are
                // near enough. Without this check a neighbouring frame might pass as a loss of
                // quality.
                EXPECT_EQ (test::numberOf (got), i);
                EXPECT_LE (test::difference (got, expected, alpha), c.colour) << "frame " << i;
            }

            media::SoundReader sound (file);
            EXPECT_EQ (sound.sampleRate(), 48000);
            // Exactly the sound of the first frame in two channels. If the reader started late or
            // lost a sample, the last value would already be 0x0202.
            std::vector<juce::int16> samples (2 * 1601);
            EXPECT_EQ (sound.read (samples.data(), 1601), 1601);
            EXPECT_EQ (samples.front(), 0x0101);
            EXPECT_EQ (samples.back(), 0x0101);
        }
}

// Containers count time in whole units, so rates such as 23.976 are where rounding would show.
TEST (Movie, keepsItsRate)
{
    for (media::FourCC codec : { 'rle ', 'png ', 'raw ', 'apcn', 'jpeg', 'avc1', '2vuy', 'mp4v' })
        for (float rate : { 12.0f, 15.0f, 23.976f, 24.0f, 25.0f, 29.97f, 30.0f, 50.0f, 59.94f, 60.0f })
        {
            SCOPED_TRACE (media::toString (codec).toStdString() + " at " + std::to_string (rate));
            MovieWriter::Format format { .width = 64, .height = 48, .frameRate = rate };
            format.codec.codec = codec;
            MovieReader movie (writeMovie (format, 5));
            // Accepts 30000 / 1001 for 29.97, which is 0.00003 away, but not 30.
            EXPECT_NEAR (movie.info().frameRate, rate, 1e-4);
            EXPECT_EQ (movie.info().frames, 5);
        }
}

// No small piece is read between such frames.
TEST (Movie, largeFramesWithoutSoundCanBeReadToTheEnd)
{
    // 200 * 200 * 4 bytes are 160,000 for each frame.
    constexpr int frames = 450;    // 72 MB
    MovieWriter::Format format { .width = 200, .height = 200 };
    format.codec.codec = 'raw ';
    format.codec.depth = 32;
    MovieReader movie (writeMovie (format, frames));
    test::Picture got (format.width, format.height);

    for (int i = 0; i < frames; ++i)
    {
        ASSERT_TRUE (movie.frame (i, got.view())) << i;
        // The number in a picture goes up to 255 and then starts again, so frame 256 reads as 0.
        ASSERT_EQ (test::numberOf (got), i % 256);
    }
}

// Thumbnails share it with the window, which goes on.
TEST (Movie, canBeReadOnAfterAThreadThatWasToldToEnd)
{
    // Noise can hardly be compressed, so the frames are large and take many reads, which gives the
    // reader time to be interrupted.
    const auto file = test::temporaryFolder().getChildFile ("Noise.mov");
    MovieWriter::Format format { .width = 400, .height = 400 };
    format.codec.codec = 'avc1';
    test::Picture picture (format.width, format.height);
    juce::Random random (1);
    MovieWriter writer (file, format);

    for (int i = 0; i < 20; ++i)
    {
        // The top byte is set to opaque, and only the colours are random.
        for (int p = 0; p < format.width * format.height; ++p)
            picture.view().data[p] = 0xff000000 | (juce::uint32) random.nextInt();

        writer.addFrame (picture.view());
    }

    writer.close();

    for (const bool isReadElsewhere : { false, true })
    {
        // Once read in this process, once in the separate one. The last round leaves it at true,
        // the value that expectFewMegabytes also goes back to.
        media::ReadingProcess::isWanted = isReadElsewhere;
        MovieReader movie (file);
        ASSERT_TRUE (movie.frame (0, picture.view()));

        try
        {
            // Says no the first time it is asked and yes from then on, so the read is broken off
            // after it has begun. The count lives inside the lambda and is copied with it into the
            // std::function.
            const auto whileItReads = [asked = 0]() mutable { return ++asked > 1; };
            // Puts the old condition back when the block is left, also by an exception, so the
            // read after it isn't interrupted.
            const juce::ScopedValueSetter<std::function<bool()>> isUnwanted (media::readersEndWhen, whileItReads);
            // Frame 15 can't be had straight after frame 0 without going through data in between,
            // so the condition is asked more than once.
            movie.frame (15, picture.view());
            EXPECT_TRUE (isReadElsewhere) << "there it may be done before it ends";
        }
        catch (const media::Error&)
        {
        }

        // The same reader has to go on, though its decoder was stopped in the middle of something.
        EXPECT_TRUE (movie.frame (16, picture.view()));
    }
}

// The ffmpeg program makes what our writer doesn't: other containers, open groups of frames, cut beginnings, uneven rates.
static juce::File converted (const juce::File& from, const juce::String& name, const juce::String& arguments,
                             const juce::String& start = "0")
{
    // The ending of the name decides which container ffmpeg writes. The result lies beside the
    // source, and a file of the same name is overwritten.
    const auto to = from.getSiblingFile (name);
    // Standing before -i, the start applies to the input: ffmpeg jumps there instead of reading
    // and dropping what comes before.
    juce::StringArray command { "ffmpeg", "-y", "-v", "error", "-ss", start, "-i", from.getFullPathName() };
    // Split at spaces, while quoted parts stay together.
    command.addTokens (arguments, true);
    command.add (to.getFullPathName());
    juce::ChildProcess program;
    EXPECT_TRUE (program.start (command));
    // Reading the output waits until ffmpeg has closed it. As only errors are printed, any text at
    // all means that the conversion had trouble.
    EXPECT_EQ (program.readAllProcessOutput(), "");
    return to;
}

// Runs of one colour, noise, and parts that stay as they were. The first and the last row always change.
static void change (std::vector<juce::uint32>& pixels, int width, juce::Random& random)
{
    for (size_t i = 0; i < pixels.size();)
    {
        // Kind 0 is one colour, 1 is noise, 2 varies a colour by at most one, and 3 and 4 leave
        // the pixels alone. A length is at least 1, so the outer loop gets on, and may reach three
        // rows, so runs also cross the ends of rows.
        const int kind = random.nextInt (5), length = 1 + random.nextInt (random.nextBool() ? 8 : 3 * width);
        const auto colour = (juce::uint32) random.nextInt();

        // Moves i forward for the outer loop too, also when nothing is written.
        for (const auto end = std::min (pixels.size(), i + (size_t) length); i < end; ++i)
            if (kind < 3)
                pixels[i] = kind == 0 ? colour : kind == 1 ? (juce::uint32) random.nextInt() : colour + (juce::uint32) random.nextInt (2);
    }

    // Flips the lowest bit of each of the three colours and leaves the top byte alone. There must
    // be at least one pixel.
    pixels.front() ^= 0x010101;
    pixels.back() ^= 0x010101;
}

// The measure is ffmpeg's own encoder: for the same pictures and the same distance of key frames,
// each packet has to be the same byte for byte.
TEST (Movie, animationTakesNoMoreRoomThanItMust)
{
    // With a key frame every 4, frames 0, 4 and 8 are complete and the others hold only changes.
    constexpr int frames = 9;
    juce::Random random (7);

    for (const int depth : { 32, 24 })
        for (const int width : { 2, 701 })
        {
            MovieWriter::Format format { .width = width, .height = 20, .frameRate = 25 };
            format.codec.codec = 'rle ';
            format.codec.depth = depth;
            format.codec.keyFrameEvery = 4;

            const auto file = test::temporaryFolder().getChildFile ("Rows.mov");
            MovieWriter writer (file, format);
            // Kept from frame to frame, so that each picture shares with the last one whatever
            // change() left alone.
            std::vector<juce::uint32> pixels ((size_t) (width * format.height));

            for (int i = 0; i < frames; ++i)
            {
                change (pixels, width, random);
                writer.addFrame ({ pixels.data(), width, format.height });
            }

            writer.close();

            const auto packetsOf = [] (const juce::File& movie)
            {
                // With -c copy the packets aren't decoded, so framemd5 makes its hashes from the
                // compressed bytes.
                const auto text = converted (movie, "Packets.md5", "-c copy -f framemd5").loadFileAsString();
                juce::StringArray hashes;

                // Lines with # are the head. In the others the hash is the last column; the times
                // and sizes before it are left out of the comparison.
                for (const auto& line : juce::StringArray::fromLines (text))
                    if (! line.startsWith ("#"))
                        hashes.add (line.fromLastOccurrenceOf (",", false, false));

                return hashes.joinIntoString ("\n");
            };
            // The codec has no loss, so ffmpeg compresses exactly the pixels that were written, in
            // the same depth.
            const auto plain = converted (file, "Plain.mov", "-c:v qtrle -g 4 -pix_fmt " + juce::String (depth == 32 ? "argb" : "rgb24"));
            EXPECT_EQ (packetsOf (file), packetsOf (plain)) << width << " wide, depth " << depth;
        }
}

// A reader that jumps has to begin at a key frame and decode up to the one it wants. Whatever way
// it takes there, the picture has to be the same, bit for bit, as when all are read in order.
TEST (Movie, anyFrameInAnyOrderIsTheSame)
{
    constexpr int number = 60;
    MovieWriter::Format format;
    format.codec.codec = 'png ';
    format.codec.depth = 24;
    format.width = 128;
    format.height = 96;
    format.frameRate = 25;
    const auto source = writeMovie (format, number);

    struct Case { const char* name; const char* arguments; int frames = number; };
    // They differ in how frames depend on each other and in what the container tells of their
    // order. The last one drops every frame whose number leaves 1 when divided by 5, which makes
    // 48 of 60.
    const Case cases[] =
    {
        { "closed.mp4",    "-c:v libx264 -g 12 -bf 3 -pix_fmt yuv420p" },
        { "open.mov",      "-c:v libx264 -x264-params open-gop=1:keyint=12:bframes=3:b-pyramid=normal -pix_fmt yuv420p" },
        { "animation.mov", "-c:v qtrle -g 10" },
        { "jpeg.avi",      "-c:v mjpeg -q:v 2" },
        { "plain.avi",     "-c:v mpeg4 -bf 0 -g 10 -q:v 2" },
        { "bframes.avi",   "-c:v mpeg4 -bf 2 -g 10 -q:v 2" },
        { "mpeg2.mov",     "-c:v mpeg2video -bf 2 -g 12 -q:v 2" },
        { "fragments.mp4", "-c:v libx264 -g 12 -bf 3 -pix_fmt yuv420p -movflags frag_keyframe+empty_moov" },
        { "uneven.mov",    "-c:v libx264 -bf 3 -g 12 -pix_fmt yuv420p -vf select='not(eq(mod(n,5),1))' -vsync vfr", 48 },
    };

    const auto check = [&] (const juce::File& file, const std::function<int (int)>& numberAt, int frames)
    {
        MovieReader movie (file);
        ASSERT_EQ (movie.info().frames, frames);
        std::vector<test::Picture> inOrder;

        for (int i = 0; i < frames; ++i)
        {
            // emplace_back gives the new picture, which is filled before the list grows again.
            ASSERT_TRUE (movie.frame (i, inOrder.emplace_back (128, 96).view()));
            EXPECT_EQ (test::numberOf (inOrder.back()), numberAt (i)) << "frame " << i;
        }

        juce::Random random (7);
        // A new reader, so that nothing decoded during the first pass can help.
        MovieReader other (file);
        test::Picture got (128, 96);

        // Every third step goes anywhere. The others stay within four frames of i / 2, which
        // creeps from 0 to 44.
        for (int i = 0; i < 90; ++i)
        {
            // Jumps, and the short steps back and forth of frame blending.
            const int frame = i % 3 == 0 ? random.nextInt (frames) : std::clamp (random.nextInt (9) - 4 + i / 2, 0, frames - 1);
            ASSERT_TRUE (other.frame (frame, got.view()));
            EXPECT_TRUE (got.words == inOrder[(size_t) frame].words) << "frame " << frame;
        }

        // Frames before the first and after the last give false, not an error, and the picture
        // keeps what it had.
        const auto before = got.words;
        EXPECT_FALSE (other.frame (frames, got.view()));
        EXPECT_FALSE (other.frame (-1, got.view()));
        EXPECT_EQ (got.words, before);
    };

    for (auto& c : cases)
    {
        SCOPED_TRACE (c.name);
        // Of every five frames, numbers 0, 2, 3 and 4 are left. Frame 5 of the uneven movie is 5 /
        // 4 * 5 + 2, which is number 7.
        const auto numberAt = [&] (int i) { return c.frames == number ? i : i / 4 * 5 + (i % 4 == 0 ? 0 : i % 4 + 1); };
        check (converted (source, c.name, c.arguments), numberAt, c.frames);
    }

    // Cut without new compression: the frames before the cut are still there for the decoder, but not for us.
    SCOPED_TRACE ("cut.mp4");
    // 0.8 seconds at 25 a second is frame 20. Copied packets have to begin with a key frame, which
    // can lie before it, and the file then says that the earlier ones aren't to be shown.
    const auto cut = converted (source.getSiblingFile ("closed.mp4"), "cut.mp4", "-c copy", "0.8");
    test::Picture first (128, 96);
    MovieReader movie (cut);
    ASSERT_TRUE (movie.frame (0, first.view()));
    EXPECT_EQ (test::numberOf (first), 20);
    // The count comes from the reader itself here; what is checked is that the numbers go on from
    // 20 without a gap, in any order of reading.
    check (cut, [] (int i) { return i + 20; }, movie.info().frames);
}

// All ones as the length of movie and tracks, as recorders write it that send while they record.
static juce::File withoutLength (const juce::File& file)
{
    juce::MemoryBlock bytes;
    EXPECT_TRUE (file.loadFileAsData (bytes));
    // A view of the same memory, so the search goes on in the bytes while they are being changed.
    const std::string_view text (bytes.begin(), bytes.getSize());

    // The distances run from the first letter of the name to the length, in the layout with 32-bit
    // times: the length is the fifth number in mdhd and the sixth in tkhd.
    for (auto [atom, length] : { std::pair ("mdhd", 20u), { "tkhd", 24u } })
        for (auto at = text.find (atom); at != text.npos; at = text.find (atom, at + 1))
            std::fill_n (bytes.begin() + at + length, 4, (char) 0xff);

    // The name is fixed, and the test below opens the file by it a second time.
    const auto changed = file.getSiblingFile ("Live.mp4");
    EXPECT_TRUE (changed.replaceWithData (bytes.getData(), bytes.getSize()));
    return changed;
}

// The first ten frames, then one in every five; and the sound begins late.
TEST (Movie, aRecordingWithoutLengthIsMeasured)
{
    MovieWriter::Format format { .width = 128, .height = 96, .frameRate = 25, .sampleRate = 48000, .channels = 1 };
    // 60 frames at 25 a second are 2.4 seconds, which the reader has to find out from the frames
    // themselves.
    const auto source = writeMovie (format, 60);
    const auto known = converted (source, "Known.mp4",
                                  "-vf select=lt(n\\,10)+not(mod(n\\,5)) -vsync vfr -c:v libx264 -pix_fmt yuv420p -c:a aac -movflags "
                                  "frag_keyframe+empty_moov");
    MovieReader movie (withoutLength (known));
    // Frames 0 to 9, then 10, 15 and so on up to 55.
    EXPECT_EQ (movie.info().frames, 20);
    EXPECT_NEAR (movie.info().seconds, 2.4, 0.2);
    // With uneven distances the rate is the average, about 8.3 a second, not the 25 of the
    // beginning.
    EXPECT_NEAR (movie.info().frameRate, 20 / 2.4, 1);
    EXPECT_NEAR (media::SoundReader (known.getSiblingFile ("Live.mp4")).seconds(), 2.4, 0.1);
    test::Picture picture (128, 96);

    // Time 0.5 would be frame 12, which was dropped, so frame 10 is still showing; at 1.3 it is 30
    // instead of 32. A time past the end gives the last frame.
    for (auto [seconds, shown] : { std::pair (0.0, 0), { 0.21, 5 }, { 0.5, 10 }, { 1.3, 30 }, { 2.3, 55 }, { 100.0, 55 } })
    {
        ASSERT_TRUE (movie.frame (movie.frameAt (seconds), picture.view()));
        EXPECT_EQ (test::numberOf (picture), shown) << seconds;
    }
}

// An AVI holds a picture by leaving frames out. Each stands where it did, at the same rate, also when they are stored in another order.
TEST (Movie, heldFramesKeepPlaceAndRate)
{
    // Frames 10 to 13 and 30 to 33 are dropped, so 42 of the 50 are stored.
    const auto source = writeMovie ({ .width = 128, .height = 96, .frameRate = 25 }, 50);
    test::Picture picture (128, 96);

    for (const juce::String codec : { "mjpeg", "mpeg4 -bf 2", "mpeg4 -bf 2 -g 7" })
    {
        const auto arguments = "-vf select=not(between(mod(n\\,20)\\,10\\,13)) -vsync vfr -q:v 2 -c:v " + codec;
        MovieReader movie (converted (source, "Held.avi", arguments));
        // Rate and length have to be those of all 50 places, not of the 42 frames that are there.
        EXPECT_NEAR (movie.info().frameRate, 25, 0.001) << codec;
        EXPECT_NEAR (movie.info().seconds, 2, 0.001) << codec;

        for (int i = 0; i < 150; ++i)
        {
            // 37 and 50 have no common divisor, so the hundred jumps visit each place exactly
            // twice.
            const int place = i < 50 ? i : i * 37 % 50;       // in order, then in jumps
            // Half a frame is added to ask for the middle of the place, away from the borders
            // where rounding decides.
            ASSERT_TRUE (movie.frame (movie.frameAt ((place + 0.5) / 25), picture.view()));
            // Place 32 is a gap, so 32 / 20 * 20 + 9 gives 29, the last frame before it.
            EXPECT_EQ (test::numberOf (picture), place % 20 >= 10 && place % 20 <= 13 ? place / 20 * 20 + 9 : place) << codec;
        }
    }
}

TEST (Movie, damagedFilesEndInAnError)
{
    MovieWriter::Format format;
    format.width = 64;
    format.height = 48;
    format.sampleRate = 44100;
    const auto file = writeMovie (format, 20);
    juce::MemoryBlock whole;
    file.loadFileAsData (whole);

    for (int percent : { 0, 1, 50, 95 })              // the index stands at the end
    {
        // The streams don't copy the bytes, so the block has to outlive the readers. At 0 percent
        // there is nothing at all to read.
        const auto cut = std::make_shared<juce::MemoryBlock> (whole.getData(), whole.getSize() * (size_t) percent / 100);
        EXPECT_THROW (MovieReader (std::make_unique<juce::MemoryInputStream> (*cut, false)), media::Error) << percent;
        EXPECT_THROW (media::SoundReader (std::make_unique<juce::MemoryInputStream> (*cut, false)), media::Error) << percent;
    }

    // Each byte of rubbish may spoil frames, but never more.
    juce::Random random (3);

    // Five random bytes each time, from a fixed seed, so that a failure can be repeated. Frames
    // may fail or a media::Error may come; any other exception or a crash ends the test. What the
    // pictures look like doesn't matter.
    for (int i = 0; i < 40; ++i)
    {
        auto spoilt = whole;

        for (int k = 0; k < 5; ++k)
            spoilt[random.nextInt ((int) spoilt.getSize())] = (char) random.nextInt (256);

        try
        {
            MovieReader movie (std::make_unique<juce::MemoryInputStream> (spoilt, false));
            test::Picture picture (64, 48);

            for (int frame = 0; frame < 20; ++frame)
                movie.frame (frame, picture.view());
        }
        catch (const media::Error&)
        {
        }
    }

    const auto text = file.getSiblingFile ("Text.mov");
    text.replaceWithText ("This is no movie, whatever its name says.");
    // Braces, because with parentheses this would declare a variable named text instead of opening
    // the file.
    EXPECT_THROW (MovieReader { text }, media::Error);
    EXPECT_THROW (MovieReader { file.getSiblingFile ("missing.mov") }, media::Error);
    EXPECT_THROW (MovieReader { file.getParentDirectory() }, media::Error);

    // Nothing is left of a movie that was never closed.
    const auto unfinished = file.getSiblingFile ("Unfinished.mov");
    {
        // The inner block destroys the writer without close().
        MovieWriter writer (unfinished, format);
        writer.addFrame (test::numbered (1, 64, 48).view());
    }
    EXPECT_FALSE (unfinished.exists());
    // The movie and the text are all that may be there, so no temporary file of the writer is left
    // either.
    EXPECT_EQ (file.getParentDirectory().getNumberOfChildFiles (juce::File::findFiles), 2);
}

// findTrouble and the constructor have to agree: an empty text means that the writer can be made,
// any other that it throws.
TEST (Movie, whatCannotBeWrittenIsKnownBefore)
{
    struct Case { media::FourCC codec; int width, height; const char* trouble; };

    for (auto& c : { Case { 'avc1', 333, 480, "H.264 needs an even width and height." }, Case { 'avc1', 334, 480, "" },
                     Case { 'rle ', 333, 481, "" },
                     Case { 'dvc ', 640, 480, "This kind of DV takes only pictures of 720 x 480." }, Case { 'ap4h', 333, 481, "" },
                     Case { 'SVQ3', 640, 480, "This movie's codec 'SVQ3' cannot be written here. Choose another under Format Options." } })
    {
        MovieWriter::Format format { .width = c.width, .height = c.height };
        format.codec.codec = c.codec;
        EXPECT_EQ (media::findTrouble (format), c.trouble);
        // The writer is only constructed, so the trouble has to show before the first frame.
        const auto file = test::temporaryFolder().getChildFile ("Movie.mov");

        if (juce::String (c.trouble).isEmpty())
            EXPECT_NO_THROW (MovieWriter (file, format));
        else
            EXPECT_THROW (MovieWriter (file, format), media::Error);
    }
}

TEST (Movie, labelsOfOtherProgramsAreFollowed)
{
    const auto file = test::temporaryFolder().getChildFile ("Plain.mov");
    media::MovieWriter writer (file, { .width = 64, .height = 48, .frameRate = 25, .sampleRate = 8000, .channels = 1 });
    // 8000 / 25 is 320 samples for each frame. The constant 1000 makes it easy to find where the
    // sound begins, as silence is 0.
    const std::vector<juce::int16> sound (320, 1000);

    for (int i = 0; i < 25; ++i)
    {
        writer.addFrame (test::numbered (3, 64, 48).view());
        writer.addSound (sound.data(), (int) sound.size());
    }

    writer.close();

    // As the other program itself turns them
    for (const juce::String angle : { "90", "180", "270" })
    {
        // Only the label is added; the pictures in the file stay as they lie.
        const auto labelled = converted (file, "Turned" + angle + ".mov", "-c copy -metadata:s:v rotate=" + angle);
        // When ffmpeg decodes the labelled file, it turns the pictures itself, and the codec
        // without loss keeps them. So the second reader shows what the first has to make out of
        // the label.
        media::MovieReader movie (labelled), turned (converted (labelled, "Upright" + angle + ".mov", "-c:v qtrle"));
        test::Picture got (movie.info().width, movie.info().height), expected = got;
        // A quarter turn swaps the sides: 64 x 48 becomes 48 wide.
        ASSERT_EQ (got.width, angle == "180" ? 64 : 48);
        ASSERT_TRUE (movie.frame (0, got.view()) && turned.frame (0, expected.view()));
        EXPECT_EQ (got.words, expected.words) << angle;
    }

    const auto proRes = "-frames:v 1 -c:v prores_ks -flags +ildct -vf setfield=";
    const auto upperFirst = converted (file, "Top.mov", proRes + juce::String ("tff"));
    EXPECT_EQ (media::MovieReader (upperFirst).info().fields, media::Fields::upper);
    // Turned by 180 degrees, row 0 of 48 becomes row 47, so the rows of the upper field end up in
    // the lower one.
    EXPECT_EQ (media::MovieReader (converted (upperFirst, "Overhead.mov", "-c copy -metadata:s:v rotate=180")).info().fields,
               media::Fields::lower);
    EXPECT_EQ (media::MovieReader (converted (file, "Bottom.mov", proRes + juce::String ("bff"))).info().fields, media::Fields::lower);

    // The pictures come from the first input and the sound from the second, which is the same file
    // half a second later.
    media::SoundReader late (converted (file, "Late.mov", "-itsoffset 0.5 -i " + file.getFullPathName() + " -map 0:v -map 1:a -c copy"));
    std::vector<juce::int16> heard (8000);
    ASSERT_EQ (late.read (heard.data(), 8000), 8000);
    // Half a second at 8000 is 4000 samples. The reader has to fill them with silence instead of
    // beginning with the first sound it finds.
    EXPECT_EQ (std::find (heard.begin(), heard.end(), 1000) - heard.begin(), 4000);
    late.seek (0.25);
    ASSERT_EQ (late.read (heard.data(), 8000), 8000);
    // From 0.25 seconds on, half of the silence is still to come.
    EXPECT_EQ (std::find (heard.begin(), heard.end(), 1000) - heard.begin(), 2000);
}

TEST (Movie, oldOnesKeepTheirTableOfColours)
{
    const auto file = test::temporaryFolder().getChildFile ("Colours.mov");
    media::MovieWriter writer (file, { .width = 64, .height = 48, .frameRate = 25 });

    test::Picture picture (64, 48);

    // Two greys far apart, so that a wrong or absent table can't pass for the right one.
    for (const juce::uint32 word : { 0xff282828, 0xffc8c8c8 })
    {
        std::fill (picture.words.begin(), picture.words.end(), word);
        writer.addFrame (picture.view());
    }

    writer.close();

    for (const juce::String ending : { "mov", "avi" })
    {
        // palettegen makes one table of colours for the whole movie, and the pictures then hold
        // only numbers of its entries.
        media::MovieReader movie (converted (file, "Old." + ending, "-c:v rawvideo -pix_fmt pal8 "
                                                                    "-vf split[a][b];[a]palettegen[p];[b][p]paletteuse"));

        // The later frame comes first, so the table has to be there after a jump as well.
        for (const int frame : { 1, 0 })
        {
            ASSERT_TRUE (movie.frame (frame, picture.view()));
            EXPECT_NEAR (int (picture.words[0] & 255), frame == 0 ? 0x28 : 0xc8, 8) << ending;
        }
    }
}

// Of which movies consist.
static juce::MemoryBlock atom (const char* type, std::initializer_list<int> numbers, const juce::MemoryBlock& inside = {})
{
    // The size comes first and counts itself and the name: 8 bytes, 4 for each number and then the
    // contents. An empty atom has 8, one with three numbers 20. The type must have four letters,
    // and numbers are written with the highest byte first.
    juce::MemoryOutputStream out;
    out.writeIntBigEndian (8 + 4 * (int) numbers.size() + (int) inside.getSize());
    out.write (type, 4);

    for (const int number : numbers)
        out.writeIntBigEndian (number);

    out << inside;
    return out.getMemoryBlock();
}

// One has an entry for each sample of plain sound, and most films have an edit.
TEST (Movie, hasManyEditsOnlyWhereTheyTakeLong)
{
    const auto hasMany = [&] (int kind, int edits)
    {
        // 345,600,000 samples, as plain sound has one for each moment.
        constexpr int twoHours = 2 * 3600 * 48000;
        juce::MemoryOutputStream track;
        // The edits stand before the kind of track and before the number of samples, so they can
        // be judged only when the whole track has been seen. Their entries are 12 bytes each, all
        // zero.
        track << atom ("elst", { 0, edits }, { (size_t) edits * 12, true }) << atom ("hdlr", { 0, 0, kind })
              << atom ("stts", { 0, 1, twoHours, 1 }) << atom ("stsz", { 0, 4, twoHours }) << atom ("stco", { 0, 1, 0 });
        // Copies the bytes, since the atom is gone at the end of this line.
        juce::MemoryInputStream in (atom ("trak", {}, track.getMemoryBlock()), true);
        return media::countClaimedSamples (in).haveManyEdits;
    };
    // For sound it takes many edits to count; for pictures with that many samples a single one is
    // enough.
    EXPECT_FALSE (hasMany ('soun', 10));
    EXPECT_TRUE (hasMany ('soun', 1000));
    EXPECT_TRUE (hasMany ('vide', 1));
}

//---- Files that were made to do harm

static std::string bytesOf (const juce::File& file)
{
    juce::MemoryBlock data;
    file.loadFileAsData (data);
    return { data.begin(), data.end() };
}

TEST (Movie, mayNotClaimMoreFramesThanItsBytesCanHold)
{
    // The writer makes a real file first, so that apart from the changed table all is in order.
    const auto file = writeMovie ({ .codec = { .codec = 'png ' }, .width = 16, .height = 16, .frameRate = 25 }, 3);
    auto bytes = bytesOf (file);
    // Past the name and the four bytes after it stand the size of a sample and then their number.
    // If that size isn't 0, it holds for all and no list follows, so eight bytes are enough to
    // claim any number.
    const auto table = bytes.find ("stsz") + 8;

    // With the true number the changed file still opens, which shows that it is refused for the
    // number and not for the size of 1.
    for (const int frames : { 3, 50'000'000 })
    {
        // swap turns the bytes round into the order of the file.
        const int sizeAndNumber[] { (int) juce::ByteOrder::swap (1u), (int) juce::ByteOrder::swap ((juce::uint32) frames) };
        std::memcpy (bytes.data() + table, sizeAndNumber, sizeof (sizeAndNumber));
        file.replaceWithData (bytes.data(), bytes.size());

        if (frames == 3)
            EXPECT_NO_THROW (MovieReader { file });
        else
            EXPECT_THROW (MovieReader { file }, media::Error);
    }
}

// The same claim can stand in another container atom, or come from multiplying two tables. It has
// to be found there too, while a small number in the same place is let through.
TEST (Movie, mayNotClaimThemInOtherTablesOrPlacesEither)
{
    const auto claimedBy = [&] (std::initializer_list<juce::MemoryBlock> atoms)
    {
        juce::MemoryOutputStream track;

        for (const auto& part : atoms)
            track << part;

        juce::MemoryInputStream in (atom ("trak", {}, track.getMemoryBlock()), true);
        return media::countClaimedSamples (in);
    };
    constexpr int few = 1000, many = 50'000'000;

    for (const int number : { few, many })
    {
        const auto sizes = atom ("stsz", { 0, 1, number });
        // In meta four bytes come before the first atom inside. The 12, the letters and the 0
        // after them are a small hdlr atom: written highest byte first, the letters come out in
        // reading order.
        const auto others = atom ("meta", { 0, 12, 'hdlr', 0 }, sizes);
        // One entry says that from chunk 1 on each chunk holds this many samples. With the three
        // chunks of the stco atom that makes 3000 or 150 million.
        const auto chunks = atom ("stsc", { 0, 1, 1, number, 1 });
        EXPECT_EQ (claimedBy ({ atom ("dinf", {}, sizes) }).areCredible, number == few);
        EXPECT_EQ (claimedBy ({ others }).areCredible, number == few);
        EXPECT_EQ (claimedBy ({ chunks, atom ("stco", { 0, 3, 0, 0, 0 }) }).areCredible, number == few);
    }

    // An entry in stsd may be empty, but not hide a table of samples, however few these are.
    EXPECT_TRUE (claimedBy ({ atom ("stsd", { 0, 1 }, atom ("jpeg", {})) }).areCredible);
    EXPECT_TRUE (claimedBy ({ atom ("meta", { 0, 1 }) }).areCredible);    // the sanitizers tell more
    EXPECT_FALSE (claimedBy ({ atom ("stsd", { 0, 1 }, atom ("jpeg", {}, atom ("stsz", { 0, 1, few }))) }).areCredible);

    // The track is number 2 and has 500 samples. Named once among its chapters it isn't many;
    // named four times it counts four times, which is 2000. The track 1 named beside it isn't
    // there and adds nothing.
    const auto hasManyChapters = [&] (std::initializer_list<int> chapterTracks)
    {
        return claimedBy ({ atom ("tkhd", { 0, 0, 0, 2 }), atom ("chap", chapterTracks), atom ("stsz", { 0, 1, few / 2 }) })
            .haveManyChapters;
    };
    EXPECT_FALSE (hasManyChapters ({ 1, 1, 1, 2 }));
    EXPECT_TRUE (hasManyChapters ({ 2, 2, 2, 2 }));
}

// Else they could go on for ever.
TEST (Movie, mayNotHavePackedTablesInPackedTables)
{
    const auto packed = [&] (const juce::MemoryBlock& contents)
    {
        juce::MemoryOutputStream out;
        out.writeIntBigEndian ((int) contents.getSize());
        // The packer is a temporary that writes the rest of its data when it is destroyed at the
        // end of this line, so the block is complete when it is taken below.
        juce::GZIPCompressorOutputStream (out).write (contents.getData(), contents.getSize());
        return atom ("cmvd", {}, out.getMemoryBlock());
    };
    const auto isCredible = [&] (const juce::MemoryBlock& contents)
    {
        juce::MemoryInputStream in (atom ("moov", {}, contents), true);
        return media::countClaimedSamples (in).areCredible;
    };

    // The same contents packed once are accepted, so the second answer can only come from the
    // packing inside the packing.
    const auto once = packed (atom ("free", {}));
    EXPECT_TRUE (isCredible (once));
    EXPECT_FALSE (isCredible (packed (once)));
}

TEST (Movie, isGivenUpWhereAllThatComesIsDamaged)
{
    struct Lines : juce::Logger
    {
        Lines()                                            { setCurrentLogger (this); }
        ~Lines() override                                  { setCurrentLogger (before); }
        void logMessage (const juce::String&) override     { ++number; }
        juce::Logger* const before = getCurrentLogger();
        // Atomic, since messages may come from other threads than the one that reads.
        std::atomic<int> number { 0 };
    } lines;

    const auto file = writeMovie ({ .codec = { .codec = 'png ' }, .width = 16, .height = 16, .frameRate = 25 }, 1000);
    auto bytes = bytesOf (file);

    // Spoils the mark at the start of each picture. Searching from the beginning again comes to an
    // end, because a mark that was changed is no longer found.
    for (auto at = bytes.find ("\x89PNG"); at != bytes.npos; at = bytes.find ("\x89PNG"))
        bytes[at] = 'x';

    file.replaceWithData (bytes.data(), bytes.size());
    test::Picture picture (16, 16);
    MovieReader movie (file);
    // What was logged while opening doesn't count.
    lines.number = 0;
    EXPECT_THROW (movie.frame (0, picture.view()), media::Error);
    // Shows that the decoder's messages do arrive here; otherwise the upper limit would prove
    // nothing. With 1000 damaged frames, fewer than 300 messages mean that the reader gave up long
    // before the end.
    EXPECT_GT (lines.number, 0);
    EXPECT_LT (lines.number, 300);
}

TEST (Movie, isReadByDecodersForEditingButNotByThoseThatNobodyLooksAfter)
{
    const auto file = test::temporaryFolder().getChildFile ("Movie.avi");

    for (const auto& [codec, isRead] : { std::pair ("speedhq", true), { "avrp", true }, { "snow", false } })
    {
        juce::ChildProcess program;
        // -strict -2 lets ffmpeg use encoders that it regards as experimental.
        ASSERT_TRUE (program.start (juce::StringArray { "ffmpeg", "-v", "error", "-y", "-f", "lavfi", "-i", "testsrc=s=64x64:d=0.2", "-c",
                                                        codec, "-strict", "-2", file.getFullPathName() })
                     && program.waitForProcessToFinish (600000));
        // Waiting succeeds also when ffmpeg ends with an error, so the size has to show that it
        // wrote something.
        ASSERT_GT (file.getSize(), 0) << codec;

        if (isRead)
            EXPECT_NO_THROW (MovieReader { file }) << codec;
        else
            EXPECT_THROW (MovieReader { file }, media::Error) << codec;
    }
}

// The head of the file names the size of the first picture only. So the second can't be refused on
// opening, but only when it is read.
TEST (Movie, hasNoLargerPicturesThanAnyCameraMakesWhenItBeganSmall)
{
    const auto folder = test::temporaryFolder();
    // The command is split at spaces.
    const auto run = [&] (const juce::String& from, const juce::String& to)
    {
        juce::ChildProcess program;
        return program.start ("ffmpeg -v error " + from + " " + folder.getChildFile (to).getFullPathName())
            && program.waitForProcessToFinish (600000);
    };
    // The pictures 1.png and 2.png become the two frames. As they are copied and not compressed
    // anew, the second keeps its 60 million pixels.
    ASSERT_TRUE (run ("-f lavfi -i color=s=64x64 -frames:v 1", "1.png") && run ("-f lavfi -i color=s=10000x6000 -frames:v 1", "2.png")
                 && run ("-i " + folder.getChildFile ("%d.png").getFullPathName() + " -c copy", "Movie.mov"));

    MovieReader movie (folder.getChildFile ("Movie.mov"));
    test::Picture picture (64, 64);
    ASSERT_EQ (movie.info().frames, 2);
    EXPECT_TRUE (movie.frame (0, picture.view()));
    EXPECT_THROW (movie.frame (1, picture.view()), media::Error);
}

TEST (Movie, takesNoMemoryForTracksThatNobodyWatches)
{
    const auto file = test::temporaryFolder().getChildFile ("Movie.mov");
    juce::ChildProcess program;
    // The small track comes first, and it is the one the reader takes. Decoded at 4 bytes a pixel,
    // a picture of the other would need 400 MB, four times what is allowed here.
    ASSERT_TRUE (program.start (juce::StringArray { "ffmpeg", "-v", "error", "-f", "lavfi", "-i", "color=s=64x64:d=0.04", "-f", "lavfi",
                                                    "-i", "color=s=10000x10000:d=0.04", "-map", "0", "-map", "1", "-c", "png",
                                                    file.getFullPathName() }) && program.waitForProcessToFinish (600000));
    test::expectFewMegabytes ([&]
    {
        test::Picture picture (64, 64);
        MovieReader movie (file);
        EXPECT_EQ (movie.info().width, 64);
        EXPECT_TRUE (movie.frame (0, picture.view()));
    });
}
