#include <platform/media/Decoders.h>
#include <platform/media/FFmpeg.h>

namespace media
{
    using namespace ffmpeg;

    // Decoders of compressed sound need a run-up before their samples are the right ones. In Ogg files the last page doesn't tell
    // its time, only those before it do, and a page may last six seconds.
    constexpr double shortRunUp = 0.2, oggRunUp = 6.5;

    // The frames of thin MP3 borrow bytes from many before them.
    constexpr double thinMp3RunUp = 2;
    constexpr int thinMp3 = 64000;

    // A sound that begins later than that after the picture has a damaged time.
    constexpr double longestLead = 120;

    // Of the sound before the first picture. Recorders of a screen or a broadcast may wait for a whole one.
    constexpr double longestCut = 2;

    // In seconds. Recorders round the times of packets, a few too early and one too late, so a gap or an overlap counts only when all
    // packets of the next moment have it. One that grows slowly comes from another clock, and is mended rarely.
    constexpr double shortestGap = 0.005, longestDrift = 0.04, lookAhead = 0.5;
    constexpr size_t mostFramesAhead = 64;    // a damaged file may have them as short as a sample

    // Broadcasts and sounds that were put together change it on their way.
    struct Shape
    {
        int format, rate, channels;
        uint64_t places;    // of the channels

        explicit Shape (const AVFrame& frame)
            : format (frame.format), rate (frame.sample_rate), channels (frame.ch_layout.nb_channels),
              places (frame.ch_layout.order == AV_CHANNEL_ORDER_NATIVE ? frame.ch_layout.u.mask : 0)
        {
        }

        bool operator== (const Shape&) const = default;
    };

    struct SoundDecoder::Impl
    {
        explicit Impl (Input i)
            : source (std::move (i)), track (source.choose (AVMEDIA_TYPE_AUDIO)), decoder (openDecoder (track, 1, 0))
        {
            rate = decoder->sample_rate;
            channels = decoder->ch_layout.nb_channels;

            if (! isCredible (rate, channels))
                throw Error (Error::cannotOpen, "The file's sound track is damaged.");

            runUp = juce::String (source->iformat->name) == "ogg" ? oggRunUp : shortRunUp;
            hasExactTimes = juce::String (source->iformat->name).startsWith ("mov");
            start = track.start_time != AV_NOPTS_VALUE ? track.start_time : 0;

            if (decoder->codec_id == AV_CODEC_ID_MP3 && track.codecpar->bit_rate < thinMp3)
                runUp = thinMp3RunUp;

            measure();
            findLead();
            decoded = isCounted() ? std::optional<int64_t> (0) : std::nullopt;
        }

        // A movie's sound may begin after its picture, or a little before.
        void findLead()
        {
            const int picture = av_find_best_stream (source.get(), AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);

            if (picture < 0 || source->streams[picture]->start_time == AV_NOPTS_VALUE
                 || (source->streams[picture]->disposition & AV_DISPOSITION_ATTACHED_PIC) != 0)
                return;

            const auto zero = av_rescale_q (source->streams[picture]->start_time, source->streams[picture]->time_base, track.time_base);

            if (const auto seconds = ((double) start - (double) zero) * av_q2d (track.time_base); seconds != 0 && seconds > -longestCut
                 && seconds < longestLead)
            {
                lead = std::max (0ll, std::llround (seconds * rate));
                start = zero;
                length += seconds;
                seek (0);
            }
        }

        // In WAV files their blocks have no times of their own, only a guess by the bit rate: samples are counted from the start. So are
        // those of several sounds in one file, where each has times from zero.
        bool isCounted() const
        {
            return isJoined || (juce::String (source->iformat->name) == "wav" && juce::String (decoder->codec->name).startsWith ("adpcm"));
        }

        // An Ogg file may hold several sounds, one behind the other, and the library tells the length of the last one. Each page says up to
        // which sample its own sound goes. Nothing when there is only one.
        std::optional<double> measureJoined()
        {
            constexpr int headerSize = 27, placeOfTime = 6, placeOfSerial = 14;
            constexpr std::string_view mark = "OggS";
            auto* file = source->pb;
            const auto place = avio_tell (file);
            std::array<uint8_t, headerSize + 255> page;
            std::optional<uint32_t> current;
            double before = 0, samples = 0;
            int numSounds = 0;

            for (int64_t at = 0; avio_seek (file, at, SEEK_SET) >= 0 && avio_read (file, page.data(), headerSize) == headerSize
                                 && std::equal (mark.begin(), mark.end(), page.begin());)
            {
                const int numParts = page[headerSize - 1];

                if (avio_read (file, page.data() + headerSize, numParts) != numParts)
                    break;

                const auto serial = juce::ByteOrder::littleEndianInt (page.data() + placeOfSerial);
                const auto time = (double) (int64_t) juce::ByteOrder::littleEndianInt64 (page.data() + placeOfTime);

                if (std::exchange (current, serial) != serial)
                {
                    before += std::exchange (samples, 0);
                    ++numSounds;
                }

                samples = std::max (samples, time);
                at += headerSize + std::accumulate (page.begin() + headerSize, page.begin() + headerSize + numParts, numParts);
            }

            avio_seek (file, place, SEEK_SET);
            return numSounds > 1 ? std::optional ((before + samples) / rate) : std::nullopt;
        }

        // The header of an MP3 file without a length only gives a guess.
        void measure()
        {
            const bool isOgg = source->nb_streams == 1 && juce::String (source->iformat->name) == "ogg";

            if (const auto joined = isOgg ? measureJoined() : std::nullopt)
            {
                isJoined = true;
                length = *joined;
                return;
            }

            if (track.duration > 0 && source->duration_estimation_method != AVFMT_DURATION_FROM_BITRATE)
            {
                length = (double) track.duration * av_q2d (track.time_base);
                return;
            }

            int64_t total = 0;

            for (; source.nextPacket (*packet) >= 0; av_packet_unref (packet.get()))
                if (packet->stream_index == track.index)
                    total = (hasExactTimes && packet->pts != AV_NOPTS_VALUE ? packet->pts - start : total) + packet->duration;

            length = (double) total * av_q2d (track.time_base);
            seek (0);
        }

        int bitsOfSource() const
        {
            const int bits = decoder->bits_per_raw_sample > 0 ? decoder->bits_per_raw_sample
                                                              : av_get_bits_per_sample (track.codecpar->codec_id);
            return bits > 0 ? bits : 16;
        }

        void seek (double seconds)
        {
            constexpr double longest = 1e18;    // in the track's own time, which damaged files can count as finely as they like
            seconds = juce::jlimit (0.0, std::max (0.0, length), seconds);
            // The place is looked for a little earlier, so that the decoder has run in when it comes. Counted sound is read from its start.
            const auto target = isCounted() ? start : start + (int64_t) std::min (longest, (seconds - runUp) / av_q2d (track.time_base));
            avcodec_flush_buffers (decoder.get());

            if (av_seek_frame (source.get(), track.index, target, AVSEEK_FLAG_BACKWARD) < 0)
                check (av_seek_frame (source.get(), track.index, start, AVSEEK_FLAG_BACKWARD), "The sound cannot be read");

            resampler.reset();
            ready.clear();
            readyUsed = 0;
            ahead.clear();
            isDrained = ended = hasBegun = false;
            next = (int64_t) std::llround (seconds * rate);
            lastOffset = 0;
            decoded = isCounted() ? std::optional<int64_t> (0) : std::nullopt;
        }

        int read (void* dest, int wanted)
        {
            auto* out = static_cast<uint8_t*> (dest);
            const int frameBytes = outChannels * outBits / 8;

            for (int got = 0; got < wanted;)
            {
                if (ready.size() - readyUsed == 0 && ! decode())
                    return got;

                const int n = std::min (wanted - got, int ((ready.size() - readyUsed) / (size_t) frameBytes));
                std::memcpy (out + (size_t) got * (size_t) frameBytes, ready.data() + readyUsed, (size_t) n * (size_t) frameBytes);
                readyUsed += (size_t) n * (size_t) frameBytes;
                got += n;
            }

            return wanted;
        }

        // Fills `ready` with the next samples. False: the sound has ended.
        bool decode()
        {
            while (readyUsed >= ready.size() && ! ended)
            {
                decodeAhead();
                ended = ahead.empty();

                if (ended || (resampler != nullptr && shape != Shape (*ahead.front())))
                {
                    convert (nullptr, 0);       // the resampler still holds a few samples
                    resampler.reset();
                    continue;
                }

                if (convertFrame())
                    ahead.pop_front();
            }

            return readyUsed < ready.size();
        }

        void decodeAhead()
        {
            const auto wanted = hasExactTimes ? (int64_t) (lookAhead * rate) : 1;
            int64_t held = 0;

            for (auto& decodedFrame : ahead)
                held += lengthOf (*decodedFrame);

            while (held < wanted && ahead.size() < mostFramesAhead && ! isDrained)
            {
                auto frame = newFrame();
                const int result = receiveFrame (*decoder, *frame);

                if (result == AVERROR (EAGAIN))
                {
                    feed();
                }
                else if (result == AVERROR_EOF)
                {
                    isDrained = true;
                }
                else if (result >= 0 && frame->nb_samples > 0 && isCredible (frame->sample_rate))
                {
                    held += lengthOf (*frame);
                    ahead.push_back (std::move (frame));
                }
            }
        }

        void feed()
        {
            while (source.nextPacket (*packet) >= 0)
            {
                const bool ours = packet->stream_index == track.index && packet->size > 0;

                if (ours)
                    sendPacket (*decoder, packet.get());

                av_packet_unref (packet.get());

                if (ours)
                    return;
            }

            sendPacket (*decoder, nullptr);
        }

        // In samples of the track's rate.
        int64_t lengthOf (const AVFrame& frame) const    { return av_rescale_q (frame.nb_samples, { 1, frame.sample_rate }, { 1, rate }); }

        // By its own word, in samples from the start.
        std::optional<int64_t> timeOf (const AVFrame& frame) const
        {
            if (frame.best_effort_timestamp == AV_NOPTS_VALUE || isCounted())
                return {};

            return av_rescale_q (frame.best_effort_timestamp - start, track.time_base, { 1, rate });
        }

        // How many samples a recorder missed before the next frame. Less than 0: it begins before the last one ends.
        int64_t findGap()
        {
            const auto time = timeOf (*ahead.front());

            if (! time)
                return 0;

            const auto gap = *time - *decoded;
            const bool isSudden = (double) std::abs (gap - std::exchange (lastOffset, gap)) >= shortestGap * rate;
            auto sure = gap, end = *decoded;

            for (auto& frame : ahead)
            {
                if (const auto itsTime = timeOf (*frame))
                    sure = std::clamp (*itsTime - end, std::min<int64_t> (sure, 0), std::max<int64_t> (sure, 0));

                end += lengthOf (*frame);
            }

            const auto seconds = (double) std::abs (sure) / rate;

            if (seconds < (isSudden ? shortestGap : longestDrift) || seconds > longestLead)    // the longest are damaged times
                return 0;

            lastOffset = 0;
            return gap;
        }

        // Finds the next frame's place in the sound. False: nobody knows it yet, as some files tell the time only now and then.
        bool placeFrame()
        {
            if (decoded && hasExactTimes)
                *decoded += findGap();
            else if (const auto time = timeOf (*ahead.front()); time && ! hasBegun)
                decoded = time;
            else if (! decoded && next == 0)
                decoded = 0;

            return decoded.has_value();
        }

        // False: only a part of the silence before it.
        bool convertFrame()
        {
            if (! placeFrame())
                return true;

            const auto& frame = ahead.front();
            const auto at = *decoded;
            *decoded += lengthOf (*frame);

            if (*decoded <= next)
                return true;

            const auto skipped = std::max<int64_t> (0, next - at);
            auto silent = std::max<int64_t> (0, (hasExactTimes || hasBegun ? at : std::min (at, lead)) - next);

            if ((double) silent > longestLead * rate)    // a damaged time
                silent = 0;

            if (resampler == nullptr)
                makeResampler (*frame);

            const auto inFrame = [&] (int64_t samples) { return (int) av_rescale_q (samples, { 1, rate }, { 1, frame->sample_rate }); };
            const bool isLong = silent > rate;    // the converter keeps all that it is given at once

            if (silent > 0)
                check (swr_inject_silence (resampler.get(), inFrame (isLong ? rate : silent)), "The sound cannot be converted");

            if (isLong)
            {
                decoded = at;
                next += rate;
                convert (const_cast<const uint8_t**> (frame->extended_data), 0);
                return false;
            }

            next = *decoded;
            hasBegun = true;

            const bool planar = av_sample_fmt_is_planar ((AVSampleFormat) frame->format) != 0;
            const auto skippedBytes = (size_t) inFrame (skipped) * (size_t) av_get_bytes_per_sample ((AVSampleFormat) frame->format)
                                       * (size_t) (planar ? 1 : frame->ch_layout.nb_channels);
            std::vector<const uint8_t*> planes;

            for (int i = 0; i < (planar ? frame->ch_layout.nb_channels : 1); ++i)
                planes.push_back (frame->extended_data[i] + skippedBytes);

            convert (planes.data(), frame->nb_samples - inFrame (skipped));
            return true;
        }

        void makeResampler (const AVFrame& frame)
        {
            AVChannelLayout from {}, to {};
            av_channel_layout_default (&to, outChannels);

            if (frame.ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
                av_channel_layout_default (&from, frame.ch_layout.nb_channels);
            else
                av_channel_layout_copy (&from, &frame.ch_layout);

            SwrContext* made = nullptr;
            const int result = swr_alloc_set_opts2 (&made, &to, AV_SAMPLE_FMT_S32, outRate, &from, (AVSampleFormat) frame.format,
                                                    frame.sample_rate, 0, nullptr);
            resampler.reset (made);
            const bool fromMono = from.nb_channels == 1 && to.nb_channels == 2;
            av_channel_layout_uninit (&from);
            av_channel_layout_uninit (&to);
            check (result, "The sound cannot be converted");

            // Else mono comes out 3 dB too low.
            const double both[] = { 1, 1 };

            if (fromMono)
                check (swr_set_matrix (resampler.get(), both, 1), "The sound cannot be converted");

            check (swr_init (resampler.get()), "The sound cannot be converted");
            shape = Shape (frame);
        }

        void convert (const uint8_t** planes, int samples)
        {
            ready.clear();
            readyUsed = 0;

            if (resampler == nullptr)
                return;

            const int most = check (swr_get_out_samples (resampler.get(), samples), "The sound cannot be converted");
            converted.resize ((size_t) most * (size_t) outChannels);
            auto* out = reinterpret_cast<uint8_t*> (converted.data());
            const int got = check (swr_convert (resampler.get(), &out, most, planes, samples), "The sound cannot be converted");
            converted.resize ((size_t) got * (size_t) outChannels);
            arrange();
        }

        // From the converter's words to the bytes that were asked for. It would cut off the lower bits, which lowers the sound by half
        // a step.
        void arrange()
        {
            const int bytes = outBits / 8, spare = 32 - outBits;
            const auto half = int64_t (1) << (spare - 1), highest = (int64_t (1) << (outBits - 1)) - 1;
            const uint32_t zero = outSigned ? 0 : 1u << (outBits - 1);
            ready.resize (converted.size() * (size_t) bytes);
            auto* dest = ready.data();

            for (const auto sample : converted)
            {
                const auto rounded = (uint32_t) std::min ((sample + half) >> spare, highest) + zero;

                for (int i = 0; i < bytes; ++i)
                    *dest++ = (uint8_t) (rounded >> 8 * (outBigEndian ? bytes - 1 - i : i));
            }
        }

        Source source;
        AVStream& track;
        Owned<AVCodecContext> decoder;
        Owned<SwrContext> resampler;
        std::optional<Shape> shape;         // of what the resampler takes
        Packet packet = newPacket();
        int rate = 0, channels = 0;
        double length = 0, runUp = 0;
        int64_t start = 0;                  // of the track, in its own time
        int64_t lead = 0;                   // samples of silence before the track's first

        int outRate = 0, outBits = 16, outChannels = 0;
        bool outSigned = true, outBigEndian = false;

        std::vector<int32_t> converted;
        std::vector<uint8_t> ready;         // of which readyUsed bytes were handed out
        size_t readyUsed = 0;
        std::deque<Frame> ahead;            // decoded, but not converted yet
        int64_t next = 0;                   // the sample to hand out next; what comes before it is dropped
        std::optional<int64_t> decoded;     // up to which sample
        int64_t lastOffset = 0;             // from the last frame's place to its time
        bool isJoined = false;              // of several sounds
        bool hasExactTimes = false, hasBegun = false, isDrained = false, ended = false;
    };

    SoundDecoder::SoundDecoder (Input input) : impl (std::make_unique<Impl> (std::move (input)))
    {
        setFormat (impl->rate, 16, impl->channels, true, false);
    }

    SoundDecoder::~SoundDecoder() = default;

    int SoundDecoder::sampleRate() const       { return impl->rate; }
    int SoundDecoder::channels() const         { return impl->channels; }
    int SoundDecoder::bitsPerSample() const    { return impl->bitsOfSource(); }
    double SoundDecoder::seconds() const       { return impl->length; }

    void SoundDecoder::setFormat (int rate, int bits, int channels, bool isSigned, bool bigEndian)
    {
        jassert (bits == 8 || bits == 16 || bits == 24);
        impl->outRate = rate;
        impl->outBits = bits;
        impl->outChannels = channels;
        impl->outSigned = isSigned;
        impl->outBigEndian = bigEndian;
        impl->resampler.reset();
        impl->ready.clear();
        impl->readyUsed = 0;
    }

    void SoundDecoder::seek (double seconds)
    {
        // The library finds the way from one sound to the next, but not back.
        if (impl->isJoined)
        {
            impl->ended = true;    // unless the file can be opened again
            impl->ready.clear();
            impl->readyUsed = 0;
            const auto before = std::exchange (impl, std::make_unique<Impl> (impl->source.release()));
            setFormat (before->outRate, before->outBits, before->outChannels, before->outSigned, before->outBigEndian);
            impl->next = std::llround (juce::jlimit (0.0, impl->length, seconds) * impl->rate);
            return;
        }

        impl->seek (seconds);
    }

    int SoundDecoder::read (void* dest, int sampleFrames)   { return impl->read (dest, sampleFrames); }
}
