#include <platform/media/AnimationEncoder.h>
#include <toolkit/WorkPool.h>

namespace media
{
    using namespace ffmpeg;

    struct AnimationEncoder::Band
    {
        Band (int f, int width, int numRows, bool alpha, int keyFrameEvery) : first (f), rows (numRows)
        {
            const auto* codec = notNull (avcodec_find_encoder (AV_CODEC_ID_QTRLE));
            context.reset (notNull (avcodec_alloc_context3 (codec)));
            context->width = width;
            context->height = rows;
            context->pix_fmt = alpha ? AV_PIX_FMT_ARGB : AV_PIX_FMT_RGB24;
            context->gop_size = std::max (1, keyFrameEvery);
            context->time_base = { 1, 30 };
            check (avcodec_open2 (context.get(), codec, nullptr), "The Animation codec cannot be opened");

            // The encoder compares each picture with the one before, so two take turns.
            for (auto& picture : pictures)
            {
                picture = newFrame();
                picture->format = context->pix_fmt;
                picture->width = width;
                picture->height = rows;
                check (av_frame_get_buffer (picture.get(), 0), "The Animation codec cannot be opened");
            }
        }

        void encode (const Pixels& from)
        {
            std::swap (pictures[0], pictures[1]);
            auto& picture = *pictures[0];

            for (int y = 0; y < rows; ++y)
            {
                const auto* source = from.data + (size_t) (first + y) * (size_t) from.width;
                auto* dest = picture.data[0] + y * picture.linesize[0];

                if (picture.format == AV_PIX_FMT_ARGB)
                {
                    for (int x = 0; x < from.width; ++x)
                        ((juce::uint32*) dest)[x] = __builtin_bswap32 (source[x]);
                }
                else
                {
                    for (int x = 0; x < from.width; ++x, dest += 3)
                    {
                        dest[0] = (uint8_t) (source[x] >> 16);
                        dest[1] = (uint8_t) (source[x] >> 8);
                        dest[2] = (uint8_t) source[x];
                    }
                }
            }

            av_packet_unref (packet.get());
            check (avcodec_send_frame (context.get(), &picture), "The frame cannot be encoded");
            check (avcodec_receive_packet (context.get(), packet.get()), "The frame cannot be encoded");
        }

        // A packet is its size, a header and the changed rows, closed by a zero. Header 0: all rows, or none at all; header 8 names
        // the first row and their number. Rows that this band leaves out are written as empty ones.
        void appendRows (std::vector<uint8_t>& joined) const
        {
            const auto* data = packet->data;
            const bool part = juce::ByteOrder::bigEndianShort (data + 4) == 8;
            const int before = part ? juce::ByteOrder::bigEndianShort (data + 6) : 0;
            const int changed = part ? juce::ByteOrder::bigEndianShort (data + 10) : hasChanged() ? rows : 0;

            appendEmpty (joined, before);
            joined.insert (joined.end(), data + (part ? 14 : 6), data + packet->size - 1);
            appendEmpty (joined, rows - before - changed);
        }

        static void appendEmpty (std::vector<uint8_t>& joined, int number)
        {
            for (int i = 0; i < number; ++i)
                joined.insert (joined.end(), { 0x01, 0xff });
        }

        bool hasChanged() const    { return packet->size > 7; }

        const int first, rows;
        Owned<AVCodecContext> context;
        Frame pictures[2];
        Packet packet = newPacket();
    };

    AnimationEncoder::AnimationEncoder (int w, int h, bool alpha, int keyFrameEvery) : width (w), height (h)
    {
        const int number = juce::jlimit (1, WorkPool::numThreads(), height / 16);

        for (int i = 0; i < number; ++i)
        {
            const int first = height * i / number;
            bands.push_back (std::make_unique<Band> (first, width, height * (i + 1) / number - first, alpha, keyFrameEvery));
        }
    }

    AnimationEncoder::~AnimationEncoder() = default;

    void AnimationEncoder::describe (AVCodecParameters& parameters) const
    {
        check (avcodec_parameters_from_context (&parameters, bands.front()->context.get()), "The movie cannot be written");
        parameters.height = height;
    }

    void AnimationEncoder::encode (const Pixels& pixels, AVPacket& packet)
    {
        WorkPool::run ((int) bands.size(), [&] (int i) { bands[(size_t) i]->encode (pixels); });

        std::vector<uint8_t> joined (6);

        if (std::any_of (bands.begin(), bands.end(), [] (auto& b) { return b->hasChanged(); }))
            for (auto& b : bands)
                b->appendRows (joined);

        joined.push_back (0);
        const auto size = juce::ByteOrder::swapIfLittleEndian ((juce::uint32) joined.size());
        std::memcpy (joined.data(), &size, 4);

        check (av_new_packet (&packet, (int) joined.size()), "The frame cannot be encoded");
        std::memcpy (packet.data, joined.data(), joined.size());
        packet.flags = bands.front()->packet->flags;
    }
}
