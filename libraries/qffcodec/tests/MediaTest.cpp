/*
 * Encodes stills and movies, reads them back and decodes the pictures inside to compare pixels.
 * Colours and alpha are stored as separate pictures: colours are compared with a tolerance, while
 * the alpha of stills must match exactly. The movie test first writes its own small movie, which
 * must be closed before it is encoded. Pixels are 0xAARRGGBB words throughout.
 */
#include <platform/media/Movie.h>
#include <platform/media/Still.h>
#include <qffcodec/CgImageEncoder.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/EncodedStill.h>
#include <qffcodec/FrameStream.h>
#include <testkit/TestKit.h>

using juce::uint32;

namespace
{
    media::Still decode (const juce::MemoryBlock& data)
    {
        juce::MemoryInputStream in (data, false);
        return media::readStill (in);
    }

    int red (uint32 pixel)    { return pixel >> 16 & 255; }
}

TEST (EncodedStills, HeaderAndPictures)
{
    // Two rows of three pixels with an alpha of 0, 128 and 255 and back, all pure red. Red is
    // still expected where alpha is 0, so colours must not be multiplied by it.
    uint32 pixels[] { 0x00ff0000, 0x80ff0000, 0xffff0000, 0xffff0000, 0x80ff0000, 0x00ff0000 };

    for (const short bits : { 0, 24, 32 })
    {
        juce::MemoryOutputStream out;
        // These four bytes push the still away from the start of the stream. The reader gets what
        // follows them, so its offsets must count from the still's own start.
        out.writeInt (0);                       // wherever the stream stands
        ASSERT_TRUE (CgImageEncoder (pixels, 3, 2, bits).EncodeCgImage (&out, 1000));

        juce::MemoryInputStream in (static_cast<const char*> (out.getData()) + 4, out.getDataSize() - 4, false);
        const auto still = EncodedStill::read (in);
        ASSERT_TRUE (still);
        EXPECT_EQ (std::pair (still->width, still->height), std::pair (3, 2));
        EXPECT_EQ (still->hasAlpha, bits != 24);
        // 82 bytes of header, then the pictures without gaps.
        EXPECT_EQ (82 + still->alpha.getSize() + still->colours.getSize(), out.getDataSize() - 4);
        EXPECT_NEAR (red (decode (still->colours).pixels[0]), 255, 6);

        if (still->hasAlpha)
        {
            const auto alpha = decode (still->alpha);

            for (int i = 0; i < 6; ++i)
                EXPECT_EQ (alpha.pixels[(size_t) i], 0xff000000 | (pixels[i] >> 24) * 0x010101) << i;
        }
    }
}

TEST (FrameStreams, MoviesComeBackPictureByPicture)
{
    const auto folder = test::temporaryFolder();

    for (const int depth : { 24, 32 })
    {
        const auto file = folder.getChildFile (juce::String (depth) + ".mov");
        media::MovieWriter::Format format;
        format.codec.codec = 'png ';
        format.codec.depth = depth;
        format.width = format.height = 16;

        media::MovieWriter writer (file, format);

        for (uint32 i = 0; i < 4; ++i)
        {
            // Alpha rises by 0x40 and red by 0x30 with each frame, so the last is 0xc0900000. A
            // decoded picture thus tells which frame it came from.
            std::vector<uint32> frame (16 * 16, 0x40000000 * i | i * 0x300000);
            writer.addFrame ({ frame.data(), 16, 16 });
        }

        writer.close();

        juce::MemoryOutputStream out;
        ASSERT_TRUE (EncodeCGMMovie (file.getFullPathName(), &out, 1024, true));

        // Offers only the first `size` bytes, to imitate a stream that was cut off.
        const auto open = [&] (size_t size)
        {
            return FrameStream::open (std::make_unique<juce::MemoryInputStream> (out.getData(), size, false), true);
        };

        const auto stream = open (out.getDataSize());
        ASSERT_NE (stream, nullptr);
        EXPECT_EQ (stream->getNumFrames(), 4);
        EXPECT_EQ (stream->hasAlpha(), depth == 32);

        // The first picture lies right behind the table: 16 bytes for each of 4 or 8.
        EXPECT_EQ (juce::ByteOrder::littleEndianInt64 (static_cast<const char*> (out.getData()) + 176), depth == 32 ? 304u : 240u);

        // Out of order, as any frame must be readable without those before it.
        for (const int i : { 3, 0, 2 })
        {
            EXPECT_NEAR (red (decode (stream->readColours (i)).pixels[0]), i * 0x30, 3);

            if (depth == 32)
                EXPECT_NEAR (red (decode (stream->readAlpha (i)).pixels[0]), i * 0x40, 3);
        }

        // One byte missing at the end is enough to refuse the stream. 200 bytes end within the
        // table, which starts at 176.
        EXPECT_EQ (open (out.getDataSize() - 1), nullptr);
        EXPECT_EQ (open (200), nullptr);
    }

    juce::MemoryOutputStream out;
    EXPECT_FALSE (EncodeCGMMovie (folder.getChildFile ("missing.mov").getFullPathName(), &out, 1000, false));
}

TEST (EncodedStills, FromFiles)
{
    const auto write = [folder = test::temporaryFolder()] (const char* name, std::vector<uint32> pixels)
    {
        media::writeStill (folder.getChildFile (name), 'PNGf', { pixels.data(), (int) pixels.size(), 1 }, {});
        return folder.getChildFile (name).getFullPathName();
    };

    const auto encode = [] (const CgImageEncoder& encoder)
    {
        juce::MemoryOutputStream out;
        const bool isWritten = encoder.EncodeCgImage (&out, 1000);
        juce::MemoryInputStream in (out.getMemoryBlock(), true);
        return isWritten ? EncodedStill::read (in) : std::nullopt;
    };

    const auto grey = write ("grey.png", { 0xff404040, 0xffffffff });
    // Colours come from a file or from one plain colour; the alpha comes from a file both times.
    // The plain one therefore takes its width of 2 from the grey picture.
    const auto picture = encode ({ write ("red.png", { 0xffc00000, 0xffc00000 }), grey }), plain = encode ({ 0xff123456, grey });
    ASSERT_TRUE (picture && plain);
    EXPECT_EQ ((int) picture->type, 2);
    EXPECT_NEAR (red (decode (picture->colours).pixels[1]), 0xc0, 6);
    EXPECT_EQ (decode (picture->alpha).pixels[0], 0xff404040);
    EXPECT_EQ (std::tuple ((int) plain->type, plain->colour, plain->width), std::tuple (4, 0xff123456, 2));
    EXPECT_EQ (plain->alpha, picture->alpha);

    // One pixel of colour doesn't fit two of alpha, so nothing is encoded.
    EXPECT_FALSE (encode ({ write ("small.png", { 0xffc00000 }), grey }));
    EXPECT_FALSE (encode ({ 0xff123456, grey + ".missing" }));
}
