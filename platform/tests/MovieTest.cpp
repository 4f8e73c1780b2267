#include <platform/Movie.h>
#include <testkit/TestKit.h>
#include <platform/tests/Pictures.h>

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
            const int samples = int ((float) format.sampleRate / format.frameRate);
            const std::vector<char> block ((size_t) (samples * format.channels * format.bitsPerSample / 8), char (i + 1));
            writer.addSound (block.data(), samples);
        }
    }

    writer.close();
    return file;
}

TEST (Movie, everyCodecComesBackFrameByFrame)
{
    enum Loss { none, alphaExact, lossy };
    struct Case { media::FourCC codec; int depth; Loss loss; int colour; int width = 64, height = 48; };     // colour: how far it may be off

    const Case cases[] =
    {
        { 'rle ', 32, none, 0 },  { 'rle ', 24, none, 0 },  { 'png ', 32, none, 0 },  { 'png ', 24, none, 0 },
        { 'raw ', 32, none, 0 },  { 'raw ', 24, none, 0 },  { 'tiff', 32, none, 0 },  { 'tga ', 32, none, 0 },
        { 'ap4h', 32, lossy, 3 }, { 'ap4h', 24, lossy, 3 }, { 'apcn', 32, lossy, 8 }, { 'jpeg', 24, lossy, 8 }, { 'avc1', 24, lossy, 14 },
        { '2vuy', 24, lossy, 8 }, { 'v210', 24, lossy, 8 }, { 'mp4v', 24, lossy, 14 },
        { 'dvc ', 24, lossy, 14, 720, 480 }, { 'dvcp', 24, lossy, 14, 720, 576 },
    };

    for (auto& c : cases)
        for (auto fields : { media::Fields::none, media::Fields::upper, media::Fields::lower })
        {
            SCOPED_TRACE (media::toString (c.codec).toStdString() + " depth " + std::to_string (c.depth) + " fields " + std::to_string ((int) fields));
            MovieWriter::Format format;
            format.codec.codec = c.codec;
            format.codec.depth = c.depth;
            format.width = c.width;
            format.height = c.height;
            format.hSpacing = 4;
            format.vSpacing = 3;
            format.frameRate = 29.97f;
            format.fields = fields;
            format.sampleRate = 48000;

            const auto file = writeMovie (format, 10);
            MovieReader movie (file);
            const auto& info = movie.info();
            const auto* choice = MovieWriter::choice (c.codec);
            const bool alpha = c.depth == 32 && (choice == nullptr || choice->alpha);

            EXPECT_EQ (info.width, c.width);
            EXPECT_EQ (info.height, c.height);
            EXPECT_EQ (info.frames, 10);
            EXPECT_EQ (info.depth, alpha ? 32 : 24);
            EXPECT_EQ (info.codec, c.codec);
            EXPECT_NEAR (info.frameRate, 29.97, 1e-6);
            EXPECT_NEAR (info.seconds, 10 / 29.97, 0.01);
            EXPECT_EQ (info.hSpacing * 3, info.vSpacing * 4);
            EXPECT_TRUE (info.hasSound);

            if (c.codec != 'avc1' && c.codec != 'mp4v')     // these carry no label
                EXPECT_EQ (info.fields, fields);

            for (int i = 0; i < 10; ++i)
            {
                const auto expected = test::numbered (i, c.width, c.height);
                test::Picture got (c.width, c.height);
                ASSERT_TRUE (movie.frame (i, got.view()));
                EXPECT_EQ (test::numberOf (got), i);
                EXPECT_LE (test::difference (got, expected, alpha), c.colour) << "frame " << i;
            }

            media::SoundReader sound (file);
            EXPECT_EQ (sound.sampleRate(), 48000);
            std::vector<juce::int16> samples (2 * 1601);
            EXPECT_EQ (sound.read (samples.data(), 1601), 1601);
            EXPECT_EQ (samples.front(), 0x0101);
            EXPECT_EQ (samples.back(), 0x0101);
        }
}
