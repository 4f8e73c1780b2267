#include <platform/media/DecoderMemory.h>
#include <platform/media/FFmpeg.h>
#include <platform/media/HarmlessPicture.h>
#include <platform/media/InTime.h>
#include <platform/media/Orientation.h>
#include <platform/media/ReadingProcess.h>
#include <platform/media/StillFormats.h>
#include <toolkit/FreeMemory.h>
#include <toolkit/OutOfReach.h>

namespace media
{
    using namespace ffmpeg;

    // In JPEG 2000 a few kilobytes can take a minute, and a render's pictures are opened while the window waits. Scans of archives are large,
    // too, but then so are their files.
    static juce::int64 mostPixelsIn (size_t bytes, AVCodecID codec)
    {
        constexpr juce::int64 always = 1 << 24, ofByte = 256;
        return codec == AV_CODEC_ID_JPEG2000 ? std::clamp (juce::int64 (bytes) * ofByte, always, mostPixels) : mostPixels;
    }

    bool isTarga (std::string_view file)
    {
        const auto at = [&] (size_t i) { return (juce::uint8) file[i]; };
        return file.size() > 18 && at (1) <= 1 && (at (2) & ~8) >= 1 && (at (2) & ~8) <= 3
            && (at (16) == 8 || at (16) == 15 || at (16) == 16 || at (16) == 24 || at (16) == 32) && (at (17) & 0xc0) == 0;
    }

    namespace
    {
        struct Kind
        {
            AVCodecID codec;
            std::string_view beginning;
        };

        // By their first bytes: names are often wrong.
        const Kind kinds[] =
        {
            { AV_CODEC_ID_PNG,      "\x89PNG\r\n\x1a\n" },
            { AV_CODEC_ID_MJPEG,    "\xff\xd8\xff" },
            { AV_CODEC_ID_TIFF,     { "II*\0", 4 } },
            { AV_CODEC_ID_TIFF,     { "MM\0*", 4 } },
            { AV_CODEC_ID_PSD,      "8BPS" },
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

            return isTarga (data) ? AV_CODEC_ID_TARGA : AV_CODEC_ID_NONE;
        }

        // Of greys with less than 8 bits the decoder compares the clear one as it is stored with those that it has widened.
        void clearTransparentGrey (const juce::MemoryBlock& file, Still& still)
        {
            constexpr int depthAt = 24, coloursAt = 25;

            if (file.getSize() <= coloursAt || file[coloursAt] != 0 || file[depthAt] >= 8)
                return;

            const auto highest = (1 << file[depthAt]) - 1;
            juce::MemoryInputStream in (file, false);

            for (in.setPosition (8); in.getNumBytesRemaining() >= 12;)
            {
                const auto size = (juce::uint32) in.readIntBigEndian();
                const auto type = (FourCC) in.readIntBigEndian();

                if (type == 'IDAT')
                    return;

                if (type == 'tRNS' && size == 2)
                {
                    const auto clear = 0x010101u * (juce::uint32) ((in.readShortBigEndian() & highest) * 255 / highest);
                    still.depth = 32;

                    for (auto& pixel : still.pixels)
                        if ((pixel & 0xffffff) == clear)
                            pixel = clear;

                    return;
                }

                in.skipNextBytes ((juce::int64) size + 4);
            }
        }

        Frame decode (const juce::MemoryBlock& file, AVCodecID codec)
        {
            const Owned<AVCodecContext> decoder (notNull (avcodec_alloc_context3 (avcodec_find_decoder (codec))));
            decoder->thread_count = 1;
            useFrameMemory (*decoder, *decoder->codec);
            decoder->max_pixels = mostPixelsIn (file.getSize(), codec);    // a damaged size must not take all memory

            if (codec == AV_CODEC_ID_MJPEG)
                decoder->err_recognition = AV_EF_EXPLODE;              // a cut file is no picture with a grey end

            check (avcodec_open2 (decoder.get(), decoder->codec, nullptr), "The picture cannot be read");

            needMemoryFor (file.getSize());    // for the copy
            const auto packet = newPacket();
            check (av_new_packet (packet.get(), (int) file.getSize()), "The picture cannot be read");
            std::memcpy (packet->data, file.getData(), file.getSize());

            auto frame = newFrame();
            int result = sendPacket (*decoder, packet.get());

            if (result >= 0)
            {
                sendPacket (*decoder, nullptr);
                result = receiveFrame (*decoder, *frame);
            }

            if (result < 0 || frame->decode_error_flags != 0)
            {
                const auto error = errorFor (result < 0 ? result : AVERROR_INVALIDDATA, "The picture cannot be read");
                throw Error (error.kind == Error::noMemory ? error.kind : Error::cannotOpen, error.text());
            }

            // The decoder takes Targa's grey with alpha for colours of five bits.
            if (codec == AV_CODEC_ID_TARGA && (file[2] & ~8) == 3 && frame->format == AV_PIX_FMT_RGB555LE)
            {
                frame->format = AV_PIX_FMT_YA8;
                frame->color_range = AVCOL_RANGE_JPEG;
            }

            return frame;
        }
    }

    Error damagedPicture (const juce::String& why)    { return { Error::cannotOpen, "The picture cannot be read: " + why }; }

    void needMemoryFor (size_t bytes)
    {
        if (! hasMemoryFor (bytes))
            throw Error (Error::noMemory, "There is not enough memory.");
    }

    void needCredibleSize (juce::int64 width, juce::int64 height)
    {
        if (! isCredibleSize (width, height))
            throw damagedPicture ("its size is " + juce::String (width) + " x " + juce::String (height) + ".");
    }

    Still emptyStill (juce::int64 width, juce::int64 height)
    {
        needCredibleSize (width, height);
        needMemoryFor ((size_t) (width * height) * sizeof (juce::uint32));
        Still still;
        still.width = (int) width;
        still.height = (int) height;
        still.pixels.resize ((size_t) (width * height));
        return still;
    }

    static Still decodeStill (juce::MemoryBlock& file, AVCodecID codec)
    {
        if (codec == AV_CODEC_ID_TIFF)
            return readTiff (file);

        if (codec == AV_CODEC_ID_PSD)
            return readPsd (file);

        if (! makeHarmless (codec, (uint8_t*) file.getData(), file.getSize()))
            throw damagedPicture ("it has too many passes or parts.");

        const auto frame = decode (file, codec);
        auto still = emptyStill (frame->width, frame->height);

        const auto target = newFrame();
        wrap (*target, still.view());
        Converter (SWS_BILINEAR | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT).convert (*frame, *target);

        if (const auto* profile = av_frame_get_side_data (frame.get(), AV_FRAME_DATA_ICC_PROFILE))
            still.iccProfile.append (profile->data, profile->size);

        // Four inks, or colours by number, come with an alpha that is full everywhere.
        const bool mayBeOpaque = codec == AV_CODEC_ID_MJPEG || frame->format == AV_PIX_FMT_PAL8;
        const bool opaque = mayBeOpaque && std::all_of (still.pixels.begin(), still.pixels.end(), [] (auto p) { return p >> 24 == 255; });
        still.depth = hasAlpha (frame->format) && ! opaque ? 32 : 24;

        if (codec == AV_CODEC_ID_PNG)
            clearTransparentGrey (file, still);

        Orientation::ofPhotograph (file).apply (still);
        return still;
    }

    //---- Asked of another process

    struct WantedStill
    {
        enum { description, pixels, profile } what = description;
        AVCodecID codec = AV_CODEC_ID_NONE;
        size_t from = 0;
    };

    struct DescribedStill
    {
        int width = 0, height = 0, depth = 0;
        size_t profileBytes = 0;
    };

    constexpr size_t pieceOfStill = 8 << 20;

    static void readStillFor (const ReadingProcess::Program& program)
    {
        constexpr double usual = ReadingProcess::longestStep, bytesInASecond = 500'000;    // of a scan that is packed as small as can be
        auto file = program.readFile();
        Still still;

        program.serve<WantedStill> ([&] (const WantedStill& wanted)
        {
            if (wanted.what == WantedStill::description)
            {
                ReadingProcess::beginStep (usual + (double) file.getSize() / bytesInASecond);
                still = decodeStill (file, wanted.codec);
                file.reset();
            }

            const bool isProfile = wanted.what == WantedStill::profile;
            const auto* const all = isProfile ? (const char*) still.iccProfile.getData() : (const char*) still.pixels.data();
            const auto size = isProfile ? still.iccProfile.getSize() : still.pixels.size() * sizeof (juce::uint32);
            const auto number = std::min (pieceOfStill, size - std::min (size, wanted.from));
            copyBytes (program.getRoom (number), all + wanted.from, number);
            return DescribedStill { still.width, still.height, still.depth, still.iccProfile.getSize() };
        });
    }

    static Still askForStill (ReadingProcess& process, AVCodecID codec)
    {
        constexpr size_t largestProfile = 64 << 20;
        const auto about = process.ask<DescribedStill> (WantedStill { .codec = codec });

        if (about.profileBytes > largestProfile || (about.depth != 24 && about.depth != 32))    // whatever the file has made of its reader
            throw damagedPicture ("its description is absurd.");

        auto still = emptyStill (about.width, about.height);
        still.depth = about.depth;
        still.iccProfile.setSize (about.profileBytes);

        const auto take = [&] (auto what, void* to, size_t size, size_t had)
        {
            for (size_t from = 0; from < size; from += pieceOfStill)
            {
                if (from >= had)
                    process.ask<DescribedStill> (WantedStill { .what = what, .from = from });

                const auto number = std::min (pieceOfStill, size - from);
                copyBytes ((char*) to + from, process.getRoom (number), number);
            }
        };
        take (WantedStill::pixels, still.pixels.data(), still.pixels.size() * sizeof (juce::uint32), pieceOfStill);    // the first came along
        take (WantedStill::profile, still.iccProfile.getData(), about.profileBytes, 0);
        return still;
    }

    static Still decodeElsewhere (juce::MemoryBlock& file, AVCodecID codec)
    {
        juce::MemoryInputStream input (file, false);
        const auto process = ReadingProcess::begin (readStillFor, input);
        return process != nullptr ? askForStill (*process, codec) : decodeStill (file, codec);
    }

    static juce::String nameOf (const juce::MemoryBlock& file)
    {
        const std::string_view bytes ((const char*) file.getData(), file.getSize());
        return "Still " + juce::String (file.getSize()) + " " + juce::String (std::hash<std::string_view>() (bytes));
    }

    static Still readAside (const juce::String& name, std::function<Still()> read)
    {
        const auto still = inTime<Still> (name, [=] { return std::make_shared<Still> (read()); });

        if (still == nullptr)
            throw Error (Error::cannotOpen, "The picture takes longer than the window can wait.");

        return std::move (*still);
    }

    Still readStill (juce::InputStream& input)
    {
        constexpr juce::int64 largestFile = std::numeric_limits<int>::max() - AV_INPUT_BUFFER_PADDING_SIZE;
        const auto length = input.getNumBytesRemaining();    // a file of the system may give bytes without end, and says that it has none

        if (length > largestFile)
            throw damagedPicture ("the file is too large.");

        const auto size = length >= 0 ? length : largestFile;
        constexpr juce::int64 enoughToTell = 64;
        const auto file = std::make_shared<juce::MemoryBlock>();
        input.readIntoMemoryBlock (*file, (ssize_t) std::min (size, enoughToTell));    // all that can't be played is tried as a picture
        const auto codec = codecOf (*file);

        if (codec == AV_CODEC_ID_NONE)
            throw damagedPicture (file->isEmpty() ? "the file is empty." : "its format is not known.");

        static auto& turn = *new std::timed_mutex;    // of large ones: the system would promise several the same memory
        constexpr juce::int64 large = 512 << 20;
        std::unique_lock alone (turn, std::defer_lock);

        if (length > large)
            std::ignore = alone.try_lock_for (std::chrono::minutes (1));    // its drive may be silent

        needMemoryFor ((size_t) juce::jmax<juce::int64> (0, length));
        input.readIntoMemoryBlock (*file, (ssize_t) (size - (juce::int64) file->getSize()));    // appends

        return Patience::mayEnd() ? readAside (nameOf (*file), [=] { return decodeElsewhere (*file, codec); }) : decodeElsewhere (*file, codec);
    }

    static Still readWhole (const juce::File& file)
    {
        if (const auto input = file.createInputStream())
            return readStill (*input);

        throw Error (Error::cannotOpen, "The file cannot be read.");
    }

    Still readStill (const juce::File& file)
    {
        if (Patience::isEndless())
            return readWhole (file);

        if (isOutOfReach (file.getFullPathName().toRawUTF8()))
            throw Error (Error::cannotOpen, "Its drive doesn't answer.");

        const auto name = "Still " + file.getFullPathName() + juce::String (file.getLastModificationTime().toMilliseconds());
        return readAside (name, [file] { return readWhole (file); });
    }
}
