#include <platform/media/Decoders.h>
#include <platform/media/FrameTable.h>
#include <platform/media/HarmlessPicture.h>
#include <platform/media/OpenedMovie.h>
#include <platform/media/Orientation.h>
#include <platform/media/ReadingProcess.h>

namespace media
{
    using namespace ffmpeg;

    // Frame blending asks for up to seven neighbours and steps back at every frame. Others don't, and for them none is kept: a
    // decoder that changes its last frame would have to copy it first.
    constexpr int framesKept = 8;

    // Some decoders share their work among threads only by taking several frames at once. That pays when frames are read in order;
    // a single one would only be late.
    constexpr int framesInOrder = 4, decoderThreads = 8;

    // Some samples give no picture, and decoders hold a few dozens back. Behind so many in a row there is none to come.
    constexpr int mostInVain = 100;

    // Old movies have a table of 256 colours. The library hands it over with the first packet only, and this reader begins anywhere.
    static std::vector<uint8_t> readColours (Source& source, const AVStream& track)
    {
        if (track.codecpar->format != AV_PIX_FMT_PAL8)
            return {};

        const auto packet = newPacket();

        while (source.nextPacket (*packet) >= 0 && packet->stream_index != track.index)
            av_packet_unref (packet.get());

        size_t size = 0;
        const auto* colours = av_packet_get_side_data (packet.get(), AV_PKT_DATA_PALETTE, &size);
        return { colours, colours + size };
    }

    struct MovieDecoder::Impl
    {
        explicit Impl (Input i)
            : source (std::move (i)), track (source.choose (AVMEDIA_TYPE_VIDEO)), colours (readColours (source, track)),
              table (source, track)
        {
            const auto* codec = avcodec_descriptor_get (track.codecpar->codec_id);
            reorders = codec != nullptr && (codec->props & AV_CODEC_PROP_REORDER) != 0;
            open (reorders);
            canOnlySeveral = (decoder->codec->capabilities & (AV_CODEC_CAP_FRAME_THREADS | AV_CODEC_CAP_SLICE_THREADS))
                             == AV_CODEC_CAP_FRAME_THREADS;
            describe();
        }

        bool frame (int index, const Pixels& dest)
        {
            if (index < 0 || index >= table.size())
                return false;

            const auto time = table.time (index);
            auto* picture = kept (time);

            if (picture == nullptr)
                picture = decode (time, index);

            auto stored = dest;

            if (! orientation.isUpright())
            {
                unturned.resize ((size_t) dest.width * (size_t) dest.height);
                stored = orientation.swapsSides() ? Pixels { unturned.data(), dest.height, dest.width }
                                                  : Pixels { unturned.data(), dest.width, dest.height };
            }

            const auto target = newFrame();
            wrap (*target, stored);
            converter.convert (*picture, *target);

            if (! orientation.isUpright())
                orientation.apply (stored, dest);

            return true;
        }

        void open (bool severalFrames)
        {
            decoder = openDecoder (track, decoderThreads, severalFrames ? FF_THREAD_FRAME | FF_THREAD_SLICE : FF_THREAD_SLICE);
            several = severalFrames;
            position.reset();
        }

        void describe()
        {
            const auto& p = *track.codecpar;
            info.width = p.width;
            info.height = p.height;
            info.frames = table.size();
            info.depth = p.format >= 0 && hasAlpha (p.format) ? 32 : 24;
            info.codec = juce::ByteOrder::swap (p.codec_tag);
            info.seconds = source->duration > 0 ? (double) source->duration / AV_TIME_BASE : 0;

            for (unsigned i = 0; i < source->nb_streams; ++i)
                info.hasSound |= source->streams[i]->codecpar->codec_type == AVMEDIA_TYPE_AUDIO;

            measure();

            if (const auto a = track.sample_aspect_ratio.num > 0 ? track.sample_aspect_ratio : p.sample_aspect_ratio; a.num > 0
                 && a.den > 0)
            {
                info.hSpacing = a.num;
                info.vSpacing = a.den;
            }

            if (p.field_order == AV_FIELD_TT || p.field_order == AV_FIELD_TB)
                info.fields = Fields::upper;
            else if (p.field_order == AV_FIELD_BB || p.field_order == AV_FIELD_BT)
                info.fields = Fields::lower;

            if (p.codec_id == AV_CODEC_ID_DVVIDEO && p.field_order == AV_FIELD_UNKNOWN && table.size() > 0)
                describeByFirstFrame();

            if (size_t size = 0; const auto* matrix = av_stream_get_side_data (&track, AV_PKT_DATA_DISPLAYMATRIX, &size))
                if (size >= 9 * sizeof (int32_t))
                    orientation = Orientation::ofDisplayMatrix (reinterpret_cast<const int32_t*> (matrix));

            if (orientation.swapsSides())
            {
                std::swap (info.width, info.height);
                std::swap (info.hSpacing, info.vSpacing);
                info.fields = Fields::none;         // they are columns now
            }
            else if (orientation.turnsRows() && info.fields != Fields::none && info.height % 2 == 0)
            {
                info.fields = info.fields == Fields::upper ? Fields::lower : Fields::upper;     // the last row is the first one
            }
        }

        // The header may not know the length, or count the time before the first frame. Only an AVI tells its rate by itself: it holds a
        // picture by leaving frames out.
        void measure()
        {
            const auto tick = av_q2d (track.time_base), span = (double) (table.time (info.frames - 1) - table.time (0)) * tick;
            const bool isAvi = juce::String (source->iformat->name) == "avi";
            auto length = track.duration > 0 ? std::max (span, (double) track.duration * tick)
                                             : span * info.frames / std::max (1, info.frames - 1);
            info.isSteady = table.isSteady();

            if (! isAvi && info.isSteady && span > 0)
                length = span * info.frames / (info.frames - 1);

            info.frameRate = length > 0 && ! isAvi ? info.frames / length : av_q2d (track.avg_frame_rate);

            if (! (info.frameRate > 0 && info.frameRate < 1000))    // a single picture, or a damaged head
                info.frameRate = 25;

            if (info.seconds <= 0)
                info.seconds = info.frames / info.frameRate;
        }

        // DV needs no labels: each frame tells its fields and the shape of its pixels.
        void describeByFirstFrame()
        {
            seek (table.startFor (table.time (0)));

            if (const auto* first = decodeNext())
            {
                info.fields = ! first->interlaced_frame ? Fields::none : first->top_field_first ? Fields::upper : Fields::lower;

                if (const auto a = decoder->sample_aspect_ratio; info.hSpacing == info.vSpacing && a.num > 0 && a.den > 0)
                    std::tie (info.hSpacing, info.vSpacing) = std::pair (a.num, a.den);
            }
        }

        AVFrame* kept (int64_t time) const
        {
            for (auto& f : recent)
                if (f.time == time)
                    return f.picture.get();

            return nullptr;
        }

        AVFrame* decode (int64_t time, int index)
        {
            const int ahead = index - lastIndex;
            keepsSeveral = keepsSeveral || (ahead < 0 && ahead > -framesKept);
            inOrder = ahead > 0 && ahead <= framesInOrder ? inOrder + 1 : 0;
            lastIndex = index;

            if (const bool wanted = reorders || (inOrder >= framesInOrder && canOnlySeveral); wanted != several)
                open (wanted);

            // On from here, unless a nearer start lies between.
            if (! position || time <= *position || table.startFor (time).shown > table.next (*position))
                seek (table.startFor (time));

            while (auto* picture = decodeNext())
            {
                if (*position == time)
                    return picture;

                if (*position > time)
                    break;
            }

            if (shouldReadersEnd())    // in the midst of a packet. Others begin anew
                position.reset();

            throw Error (Error::failed, "Frame " + juce::String (index + 1) + " of the movie is damaged.");
        }

        void seek (const FrameTable::Start& start)
        {
            avcodec_flush_buffers (decoder.get());
            position.reset();
            count = 0;
            ended = false;
            check (av_seek_frame (source.get(), track.index, start.decoded, AVSEEK_FLAG_BACKWARD), "The movie cannot be read");
        }

        // Null after the last one, where all that comes is damaged, and when nobody waits any more.
        AVFrame* decodeNext()
        {
            auto picture = newFrame();

            if (! keepsSeveral)
                recent.clear();
            else if (recent.size() >= framesKept)
                recent.erase (recent.begin());

            for (int fed = 0;;)
            {
                const int result = receiveFrame (*decoder, *picture);

                if (result == AVERROR (EAGAIN))
                {
                    if (++fed > mostInVain || shouldReadersEnd())
                        return nullptr;

                    feed();
                    continue;
                }

                if (result == AVERROR_EOF)
                    return nullptr;

                if (result >= 0)
                {
                    fed = 0;
                    ReadingProcess::beginStep();    // the nearest start may lie thousands of frames before
                }

                if (result < 0 || (picture->flags & AV_FRAME_FLAG_DISCARD) != 0)      // damaged, or cut off by an edit list
                    continue;

                position = table.isCounted() ? table.time (std::min (count++, table.size() - 1)) : picture->best_effort_timestamp;

                recent.push_back ({ *position, std::move (picture) });
                return recent.back().picture.get();
            }
        }

        // A null packet after the last one makes the decoder hand out what it still holds.
        void feed()
        {
            while (! ended)
            {
                av_packet_unref (packet.get());

                if (source.nextPacket (*packet) < 0)
                {
                    ended = true;
                    sendPacket (*decoder, nullptr);
                    return;
                }

                if (packet->stream_index == track.index && packet->size > 0)
                {
                    constexpr int large = 10 << 20;
                    constexpr double bytesInASecond = 500'000;    // a fast processor has seven times as many

                    if (packet->size > large)
                        ReadingProcess::beginStep (ReadingProcess::longestStep + packet->size / bytesInASecond);

                    addColours();

                    // What can't be read is missing among the frames.
                    if (av_packet_make_writable (packet.get()) >= 0
                         && makeHarmless (track.codecpar->codec_id, packet->data, (size_t) packet->size))
                        sendPacket (*decoder, packet.get());

                    return;
                }
            }
        }

        void addColours()
        {
            if (colours.empty() || av_packet_get_side_data (packet.get(), AV_PKT_DATA_PALETTE, nullptr) != nullptr)
                return;

            if (auto* own = av_packet_new_side_data (packet.get(), AV_PKT_DATA_PALETTE, colours.size()))
                std::copy (colours.begin(), colours.end(), own);
        }

        struct Recent
        {
            int64_t time;
            Frame picture;
        };

        Source source;
        AVStream& track;
        const std::vector<uint8_t> colours;
        FrameTable table;
        Owned<AVCodecContext> decoder;
        Converter converter { SWS_BILINEAR | SWS_ACCURATE_RND | SWS_FULL_CHR_H_INT };      // the fast forms are a level too dark
        Packet packet = newPacket();
        MovieReader::Info info;
        Orientation orientation;
        std::vector<juce::uint32> unturned;
        std::vector<Recent> recent;               // the newest last
        std::optional<int64_t> position;          // time of the frame that came last
        int lastIndex = -2, inOrder = 0, count = 0;
        bool reorders = false, canOnlySeveral = false, several = false, keepsSeveral = false, ended = false;
    };

    MovieDecoder::MovieDecoder (Input input) : impl (std::make_unique<Impl> (std::move (input))) {}
    MovieDecoder::~MovieDecoder() = default;

    const MovieReader::Info& MovieDecoder::info() const        { return impl->info; }
    bool MovieDecoder::frame (int index, Pixels dest)          { return impl->frame (index, dest); }
    std::span<const int64_t> MovieDecoder::times() const       { return impl->table.all(); }
    double MovieDecoder::unitOfTimes() const                   { return av_q2d (impl->track.time_base); }
}
