/*
 * Turns an encoded picture from a stream or file into the pixels of a Still, with its colour
 * profile if one is found. The whole input is read into memory, its first bytes choose the codec,
 * and FFmpeg decodes it as a single packet. The frame is then converted into the Still's own
 * buffer. Input that is empty, unknown, too large or damaged ends in an Error, so a caller never
 * gets half a picture.
 */
#include <platform/FFmpeg.h>
#include <platform/Still.h>

namespace media
{
    using namespace ffmpeg;

    namespace
    {
        struct Kind
        {
            AVCodecID codec;
            // Marks with a zero byte are given with their length, as a plain literal ends at its
            // first zero: "II*\0" would count three bytes, and the JPEG 2000 mark that starts with
            // zeros would be empty and match every file.
            std::string_view beginning;
        };

        // By their first bytes: names are often wrong.
        const Kind kinds[] =
        {
            { AV_CODEC_ID_PNG,      "\x89PNG\r\n\x1a\n" },
            { AV_CODEC_ID_MJPEG,    "\xff\xd8\xff" },
            { AV_CODEC_ID_TIFF,     { "II*\0", 4 } },
            { AV_CODEC_ID_TIFF,     { "MM\0*", 4 } },
            { AV_CODEC_ID_PSD,      { "8BPS\0\1", 6 } },
            { AV_CODEC_ID_BMP,      "BM" },
            { AV_CODEC_ID_GIF,      "GIF8" },
            { AV_CODEC_ID_JPEG2000, { "\0\0\0\x0cjP  ", 8 } },
            { AV_CODEC_ID_JPEG2000, "\xff\x4f\xff\x51" },
            { AV_CODEC_ID_WEBP,     "RIFF" },
        };

        AVCodecID codecOf (const juce::MemoryBlock& file)
        {
            const std::string_view data ((const char*) file.getData(), file.getSize());

            for (auto& k : kinds)
                if (data.starts_with (k.beginning))
                    return k.codec;

            // A Targa file has no mark, only a header whose bytes all have to make sense.
            const auto at = [&] (size_t i) { return (juce::uint8) data[i]; };
            // The size is tested first, so that `at` stays within the data. Bit 8 of the image
            // type only says that it is run-length coded: 10 & ~8 is 2, so 1 to 3 and 9 to 11
            // pass.
            const bool isTarga = data.size() > 18 && at (1) <= 1 && (at (2) & ~8) >= 1 && (at (2) & ~8) <= 3
                                  && (at (16) == 8 || at (16) == 15 || at (16) == 16 || at (16) == 24 || at (16) == 32) && (at (17) & 0xc0) == 0;
            return isTarga ? AV_CODEC_ID_TARGA : AV_CODEC_ID_NONE;
        }

        Error cannotRead (const juce::String& why)    { return { Error::cannotOpen, "The picture cannot be read: " + why }; }

        // The resources of a layered document stand behind its header and its table of colours; the profile is number 1039.
        juce::MemoryBlock profileOfPsd (const juce::MemoryBlock& file)
        {
            juce::MemoryInputStream in (file, false);
            // The header has a fixed 26 bytes; the colour table follows with its length in front.
            in.setPosition (26);
            in.skipNextBytes (in.readIntBigEndian());
            const auto end = in.readIntBigEndian() + in.getPosition();

            while (in.getPosition() < end && in.readInt() == juce::ByteOrder::makeInt ('8', 'B', 'I', 'M'))
            {
                const int number = in.readShortBigEndian();
                const int nameLength = (juce::uint8) in.readByte();
                // The length byte counts towards the padding: a name of 4 takes 1 + 4 + 1 bytes,
                // so 4 | 1 = 5 are skipped, and an empty one still skips 1.
                in.skipNextBytes (nameLength | 1);                     // padded to an even number with its length
                const auto size = in.readIntBigEndian();

                // Keeps the copy below within the file when the size is damaged.
                if (size < 0 || size > in.getNumBytesRemaining())
                    break;

                if (number == 1039)
                    return { (const char*) file.getData() + in.getPosition(), (size_t) size };

                in.skipNextBytes (size + (size & 1));
            }

            return {};
        }

        Frame decode (const juce::MemoryBlock& file, AVCodecID codec)
        {
            const Owned<AVCodecContext> decoder (notNull (avcodec_alloc_context3 (avcodec_find_decoder (codec))));
            decoder->thread_count = 1;
            // At most 16384 by 16384 pixels, for instance.
            decoder->max_pixels = 1 << 28;                             // a damaged size must not take all memory

            if (codec == AV_CODEC_ID_MJPEG)
                decoder->err_recognition = AV_EF_EXPLODE;              // a cut file is no picture with a grey end

            check (avcodec_open2 (decoder.get(), decoder->codec, nullptr), "The picture cannot be read");

            const auto packet = newPacket();
            // Decoders may read a little past the end of their input. The packet brings zeroed
            // padding for that, which the block from the file doesn't have.
            check (av_new_packet (packet.get(), (int) file.getSize()), "The picture cannot be read");
            std::memcpy (packet->data, file.getData(), file.getSize());

            auto frame = newFrame();
            int result = avcodec_send_packet (decoder.get(), packet.get());

            if (result >= 0)
            {
                // The empty packet says that nothing more comes, so a decoder that holds its
                // picture back hands it out.
                avcodec_send_packet (decoder.get(), nullptr);
                result = avcodec_receive_frame (decoder.get(), frame.get());
            }

            if (result < 0 || frame->decode_error_flags != 0)
            {
                // A frame can arrive although parts of it were damaged; it is turned down like a
                // failed call. Except for lack of memory, every failure becomes `cannotOpen`.
                const auto error = errorFor (result < 0 ? result : AVERROR_INVALIDDATA, "The picture cannot be read");
                throw Error (error.kind == Error::noMemory ? error.kind : Error::cannotOpen, error.text());
            }

            return frame;
        }
    }

    Still readStill (juce::InputStream& input)
    {
        juce::MemoryBlock file;
        input.readIntoMemoryBlock (file);
        const auto codec = codecOf (file);

        if (codec == AV_CODEC_ID_NONE)
            throw cannotRead (file.isEmpty() ? "the file is empty." : "its format is not known.");

        // FFmpeg counts a packet's bytes in an int, padding included; `decode` relies on this for
        // its cast.
        if (file.getSize() > (size_t) std::numeric_limits<int>::max() - AV_INPUT_BUFFER_PADDING_SIZE)
            throw cannotRead ("the file is too large.");

        const auto frame = decode (file, codec);
        Still still;
        still.width = frame->width;
        still.height = frame->height;
        // Only notes whether the source had transparency; the buffer's size doesn't depend on it.
        still.depth = hasAlpha (frame->format) ? 32 : 24;
        still.pixels.resize ((size_t) still.width * (size_t) still.height);

        const auto target = newFrame();
        wrap (*target, still.view());
        Converter (SWS_BILINEAR | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT).convert (*frame, *target);

        if (const auto* profile = av_frame_get_side_data (frame.get(), AV_FRAME_DATA_ICC_PROFILE))
            still.iccProfile.append (profile->data, profile->size);
        else if (codec == AV_CODEC_ID_PSD)
            still.iccProfile = profileOfPsd (file);

        return still;
    }

    Still readStill (const juce::File& file)
    {
        if (const auto input = file.createInputStream())
            return readStill (*input);

        throw Error (Error::cannotOpen, "The file cannot be read.");
    }
}
