/*
 * Encodes pictures as packets of the QuickTime Animation codec, in bands of rows that are worked
 * on in parallel. Each band finds the rows that differ from the last picture, codes them into a
 * buffer of its own and brings the last picture up to date. Only when all sizes are known can the
 * packet be allocated, and then the bands copy themselves to their places in it. The last picture
 * is shared without a lock, because a band touches its own rows alone.
 */
#include <platform/media/AnimationEncoder.h>
#include <platform/media/AnimationRow.h>
#include <toolkit/WorkPool.h>

namespace media
{
    using namespace ffmpeg;

    // Covers the rows from `first` up to but not including `end`. size(), hasChanged() and write()
    // speak of the latest encode().
    struct AnimationEncoder::Band
    {
        Band (int f, int e, int w, bool alpha) : first (f), end (e), width (w), row (w, alpha) {}

        void encode (const uint32_t* pixels, uint32_t* last, bool isKeyFrame)
        {
            const auto at = [this] (auto* picture, int y) { return picture + (size_t) y * (size_t) width; };
            // In a key frame no row counts as the same, and the last picture isn't read at all.
            const auto isSame = [&] (int y) { return ! isKeyFrame && row.isSame (at (pixels, y), at (last, y)); };

            firstChanged = first;
            endChanged = end;

            // Narrows the band to one range. If of rows 0 to 9 only 3 and 6 changed, firstChanged
            // is 3 and endChanged 7; rows 4 and 5 are coded along with them. With no change both
            // end up at `end`.
            while (firstChanged < end && isSame (firstChanged))
                ++firstChanged;

            while (endChanged > firstChanged && isSame (endChanged - 1))
                --endChanged;

            // Room for the worst case. The buffer is kept between frames and replaced only by a
            // larger one; the + 1 makes up for the division rounding down.
            const auto most = (size_t) (endChanged - firstChanged) * AnimationRow::mostBytes (width);

            if (coded.size() * sizeof (uint32_t) < most)
                coded = FrameMemory::scratch (most / sizeof (uint32_t) + 1);

            if (most > 0 && coded.data() == nullptr)
                throw Error (Error::noMemory, "There is not enough memory.");

            auto* const start = (uint8_t*) coded.data();
            auto* to = start;

            for (int y = firstChanged; y < endChanged; ++y)
            {
                to = row.write (at (pixels, y), isKeyFrame ? nullptr : at (last, y), to);
                // After the row is coded, not before, as the coding compares with the old one.
                std::copy_n (at (pixels, y), width, at (last, y));
            }

            numCoded = (size_t) (to - start);
        }

        bool hasChanged() const    { return endChanged > firstChanged; }
        // Must be exactly what write() fills, since the next band's place follows from it. With 10
        // rows of which 4 are in the coded range, it is numCoded + 6 empty rows of 2 bytes,
        // numCoded + 12.
        size_t size() const        { return numCoded + sizeof (emptyRow) * (size_t) (end - first - (endChanged - firstChanged)); }

        // Rows that stay as they were before the first change and after the last one are written as empty ones.
        void write (uint8_t* to) const
        {
            to = writeEmpty (to, firstChanged - first);
            std::memcpy (to, coded.data(), numCoded);
            writeEmpty (to + numCoded, end - endChanged);
        }

        static uint8_t* writeEmpty (uint8_t* to, int number)
        {
            for (int i = 0; i < number; ++i, to += sizeof (emptyRow))
                std::memcpy (to, emptyRow, sizeof (emptyRow));

            return to;
        }

        static constexpr uint8_t emptyRow[] { 0x01, 0xff };
        const int first, end, width;
        int firstChanged = 0, endChanged = 0;
        AnimationRow row;
        FrameMemory coded;
        size_t numCoded = 0;
    };

    // An interval of at least 1 keeps the remainder in encode() from dividing by zero.
    AnimationEncoder::AnimationEncoder (int w, int h, bool alpha, int keyFrame)
        : width (w), height (h), keyFrameEvery (std::max (1, keyFrame)), hasAlpha (alpha), lastPicture ((size_t) w * (size_t) h)
    {
        // About 16 rows or more for each band: a height of 100 with 8 threads gives 6 bands, one
        // below 16 a single band. The bounds are 0, 16, 33, 50, 66, 83 and 100, without gap or
        // overlap.
        const int number = juce::jlimit (1, WorkPool::numThreads(), height / 16);

        for (int i = 0; i < number; ++i)
            bands.push_back (std::make_unique<Band> (height * i / number, height * (i + 1) / number, width, alpha));

        if (lastPicture.data() == nullptr)
            throw Error (Error::noMemory, "There is not enough memory.");
    }

    AnimationEncoder::~AnimationEncoder() = default;

    void AnimationEncoder::describe (AVCodecParameters& parameters) const
    {
        parameters.codec_type = AVMEDIA_TYPE_VIDEO;
        parameters.codec_id = AV_CODEC_ID_QTRLE;
        parameters.format = hasAlpha ? AV_PIX_FMT_ARGB : AV_PIX_FMT_RGB24;
        parameters.bits_per_coded_sample = hasAlpha ? 32 : 24;
        parameters.width = width;
        parameters.height = height;
    }

    // A packet is its size, a header that says that all rows follow, and the rows, closed by a zero. Without rows nothing has changed.
    void AnimationEncoder::encode (const Pixels& pixels, AVPacket& packet)
    {
        constexpr size_t headSize = 6;
        const bool isKeyFrame = frames++ % keyFrameEvery == 0;
        const auto numBands = (int) bands.size();
        WorkPool::run (numBands, [&] (int i) { bands[(size_t) i]->encode (pixels.data, lastPicture.data(), isKeyFrame); });

        // Where each band starts, and last where the rows end. Two bands of 100 and 40 bytes give
        // 6, 106 and 146, and a packet of 147 bytes. If any band has changed, the others are
        // written too, since the header promises all rows. Without a change the packet has 7
        // bytes.
        std::vector<size_t> places { headSize };

        if (std::any_of (bands.begin(), bands.end(), [] (auto& b) { return b->hasChanged(); }))
            for (auto& b : bands)
                places.push_back (places.back() + b->size());

        const auto size = places.back() + 1;
        check (av_new_packet (&packet, (int) size), "The frame cannot be encoded");
        // The size is stored with the high byte first and counts the whole packet, itself
        // included.
        const auto head = juce::ByteOrder::swapIfLittleEndian ((juce::uint32) size);
        std::memset (packet.data, 0, headSize);
        std::memcpy (packet.data, &head, sizeof (head));
        packet.data[size - 1] = 0;
        packet.flags = isKeyFrame ? AV_PKT_FLAG_KEY : 0;

        // The places don't overlap, so the bands can write at the same time.
        if (places.size() > 1)
            WorkPool::run (numBands, [&] (int i) { bands[(size_t) i]->write (packet.data + places[(size_t) i]); });
    }
}
