#include <platform/media/FFmpeg.h>
#include <platform/media/Movie.h>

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

    // Of the sound before the first picture, which some recorders show a few frames late.
    constexpr double longestCut = 0.25;

    // Between two packets, in seconds. Below that the times are rounded.
    constexpr double shortestGap = 0.005;

    struct SoundReader::Impl
    {
        explicit Impl (Input i)
            : source (std::move (i)), track (source.choose (AVMEDIA_TYPE_AUDIO)), decoder (openDecoder (track, 1, 0))
        {
            rate = decoder->sample_rate;
            channels = decoder->ch_layout.nb_channels;

            if (rate <= 0 || channels <= 0)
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

        // In WAV files their blocks have no times of their own, only a guess by the bit rate: samples are counted from the start.
        bool isCounted() const
        {
            return juce::String (source->iformat->name) == "wav" && juce::String (decoder->codec->name).startsWith ("adpcm");
        }

        // The header of an MP3 file without a length only gives a guess.
        void measure()
        {
            if (track.duration > 0 && source->duration_estimation_method != AVFMT_DURATION_FROM_BITRATE)
            {
                length = (double) track.duration * av_q2d (track.time_base);
                return;
            }

            int64_t total = 0;

            for (; av_read_frame (source.get(), packet.get()) >= 0; av_packet_unref (packet.get()))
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
            seconds = juce::jlimit (0.0, std::max (0.0, length), seconds);
            // at the beginning, before it
            const auto target = isCounted() ? start : start + (int64_t) ((seconds - runUp) / av_q2d (track.time_base));
            avcodec_flush_buffers (decoder.get());

            if (av_seek_frame (source.get(), track.index, target, AVSEEK_FLAG_BACKWARD) < 0)
                check (av_seek_frame (source.get(), track.index, start, AVSEEK_FLAG_BACKWARD), "The sound cannot be read");

            resampler.reset();
            ready.clear();
            readyUsed = 0;
            ended = false;
            firstSample = (int64_t) std::llround (seconds * rate);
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
            while (! ended)
            {
                const int result = avcodec_receive_frame (decoder.get(), frame.get());

                if (result == AVERROR (EAGAIN))
                {
                    feed();
                }
                else if (result == AVERROR_EOF)
                {
                    ended = true;
                    convert (nullptr, 0);       // the resampler still holds a few samples
                }
                else if (result >= 0)
                {
                    convertFrame();
                }

                if (readyUsed < ready.size())
                    return true;
            }

            return false;
        }

        void feed()
        {
            while (av_read_frame (source.get(), packet.get()) >= 0)
            {
                const bool ours = packet->stream_index == track.index && packet->size > 0;

                if (ours)
                    avcodec_send_packet (decoder.get(), packet.get());

                av_packet_unref (packet.get());

                if (ours)
                    return;
            }

            avcodec_send_packet (decoder.get(), nullptr);
        }

        void convertFrame()
        {
            int64_t skipped = 0, silent = 0;
            const auto before = decoded;

            // Some files tell the time only now and then; until they do, nobody knows which samples these are.
            if (frame->best_effort_timestamp != AV_NOPTS_VALUE && ! isCounted())
                decoded = av_rescale_q (frame->best_effort_timestamp - start, track.time_base, { 1, rate });
            else if (! decoded && firstSample == 0)
                decoded = 0;

            if (! decoded)
                return;

            const auto at = *decoded;
            *decoded += frame->nb_samples;

            if (firstSample >= 0)
            {
                if (*decoded <= firstSample)
                    return;

                skipped = std::max<int64_t> (0, firstSample - at);
                silent = std::max<int64_t> (0, (hasExactTimes ? at : std::min (at, lead)) - firstSample);
                firstSample = -1;
            }
            else if (hasExactTimes && before)
            {
                silent = at - *before;    // a recorder may leave a gap between two packets

                if ((double) silent < shortestGap * rate)
                    silent = 0;
            }

            if ((double) silent > longestLead * rate)    // a damaged time
                silent = 0;

            if (resampler == nullptr)
                makeResampler();

            if (silent > 0)
                check (swr_inject_silence (resampler.get(), (int) silent), "The sound cannot be converted");

            const bool planar = av_sample_fmt_is_planar ((AVSampleFormat) frame->format) != 0;
            const auto skippedBytes = (size_t) skipped * (size_t) av_get_bytes_per_sample ((AVSampleFormat) frame->format)
                                       * (size_t) (planar ? 1 : frame->ch_layout.nb_channels);
            std::vector<const uint8_t*> planes;

            for (int i = 0; i < (planar ? frame->ch_layout.nb_channels : 1); ++i)
                planes.push_back (frame->extended_data[i] + skippedBytes);

            convert (planes.data(), frame->nb_samples - (int) skipped);
        }

        void makeResampler()
        {
            AVChannelLayout from {}, to {};
            av_channel_layout_default (&to, outChannels);

            if (frame->ch_layout.order == AV_CHANNEL_ORDER_UNSPEC)
                av_channel_layout_default (&from, frame->ch_layout.nb_channels);
            else
                av_channel_layout_copy (&from, &frame->ch_layout);

            SwrContext* made = nullptr;
            const auto format = outBits == 8 ? AV_SAMPLE_FMT_U8 : outBits == 16 ? AV_SAMPLE_FMT_S16 : AV_SAMPLE_FMT_S32;
            const int result = swr_alloc_set_opts2 (&made, &to, format, outRate, &from, (AVSampleFormat) frame->format, frame->sample_rate,
                                                    0, nullptr);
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
        }

        void convert (const uint8_t** planes, int samples)
        {
            ready.clear();
            readyUsed = 0;

            if (resampler == nullptr)
                return;

            const int most = check (swr_get_out_samples (resampler.get(), samples), "The sound cannot be converted");
            const int sampleBytes = outBits == 8 ? 1 : outBits == 16 ? 2 : 4;
            ready.resize ((size_t) most * (size_t) (sampleBytes * outChannels));
            auto* out = ready.data();
            const int got = check (swr_convert (resampler.get(), &out, most, planes, samples), "The sound cannot be converted");
            ready.resize ((size_t) got * (size_t) (sampleBytes * outChannels));
            arrange();
        }

        // From the converter's words to the bytes that were asked for.
        void arrange()
        {
            if (outBits == 24)
            {
                for (size_t i = 0; i < ready.size() / 4; ++i)
                    std::memmove (ready.data() + i * 3, ready.data() + i * 4 + 1, 3);

                ready.resize (ready.size() / 4 * 3);
            }

            const auto bytes = (size_t) outBits / 8;

            if (outSigned == (outBits == 8))        // 8 bits come unsigned, the others signed
                for (auto i = bytes - 1; i < ready.size(); i += bytes)
                    ready[i] ^= 0x80;

            if (outBigEndian && bytes > 1)
                for (size_t i = 0; i < ready.size(); i += bytes)
                    std::swap (ready[i], ready[i + bytes - 1]);
        }

        Source source;
        AVStream& track;
        Owned<AVCodecContext> decoder;
        Owned<SwrContext> resampler;
        Packet packet = newPacket();
        Frame frame = newFrame();
        int rate = 0, channels = 0;
        double length = 0, runUp = 0;
        int64_t start = 0;                  // of the track, in its own time
        int64_t lead = 0;                   // samples of silence before the track's first

        int outRate = 0, outBits = 16, outChannels = 0;
        bool outSigned = true, outBigEndian = false;

        std::vector<uint8_t> ready;         // converted, of which readyUsed bytes were handed out
        size_t readyUsed = 0;
        int64_t firstSample = 0;            // everything before it is dropped; -1 once it was found
        std::optional<int64_t> decoded;     // up to which sample
        bool hasExactTimes = false, ended = false;
    };

    SoundReader::SoundReader (const juce::File& file) : SoundReader (ffmpeg::inputFrom (file)) {}

    SoundReader::SoundReader (Input input) : impl (std::make_unique<Impl> (std::move (input)))
    {
        setFormat (impl->rate, 16, impl->channels, true, false);
    }

    SoundReader::~SoundReader() = default;

    int SoundReader::sampleRate() const       { return impl->rate; }
    int SoundReader::channels() const         { return impl->channels; }
    int SoundReader::bitsPerSample() const    { return impl->bitsOfSource(); }
    double SoundReader::seconds() const       { return impl->length; }

    void SoundReader::setFormat (int rate, int bits, int channels, bool isSigned, bool bigEndian)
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

    void SoundReader::seek (double seconds)                { impl->seek (seconds); }
    int SoundReader::read (void* dest, int sampleFrames)   { return impl->read (dest, sampleFrames); }
}
