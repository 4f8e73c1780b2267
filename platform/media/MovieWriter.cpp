/*
 * Writes pictures and sound into a QuickTime movie with FFmpeg, encoding one picture in the
 * background while the caller prepares the next. addFrame() converts a picture, waits for the one
 * before and starts the thread, which encodes it and writes the packets that come out. While the
 * thread runs, the encoder, the packet and the file are its own, so addSound() only queues its
 * blocks; finishEncoding() joins it, passes on its error and writes that sound. Animation pictures
 * take a shorter way, encoded and written on the caller's thread. close() drains the encoder and
 * writes the trailer, without which the movie can't be opened.
 */
#include <platform/media/AnimationEncoder.h>
#include <platform/media/MovieEncodings.h>
#include <platform/media/MovieFile.h>
#include <toolkit/KeptThread.h>
#include <toolkit/WorkPool.h>

namespace media
{
    using namespace ffmpeg;
    using Format = MovieWriter::Format;

    // The index's share of the file: an upper limit for each frame with its block of sound, and for the rest.
    constexpr int64_t indexPerFrame = 64, indexBase = 64 << 10;

    const std::vector<MovieWriter::Choice>& MovieWriter::choices()
    {
        // Built once and kept for good, so the pointers that choice() returns stay valid.
        static const auto offered = []
        {
            std::vector<Choice> result;

            // An encoding without a name can still be written, but isn't offered.
            for (auto& e : encodings())
                if (e.name != nullptr)
                    result.push_back ({ e.codec, e.name, e.withAlpha != AV_PIX_FMT_NONE, e.hasQuality });

            return result;
        }();

        return offered;
    }

    const MovieWriter::Choice* MovieWriter::choice (FourCC codec)
    {
        for (auto& c : choices())
            if (c.codec == codec)
                return &c;

        return nullptr;
    }

    //==============================================================================================================
    struct MovieWriter::Impl
    {
        Impl (const juce::File& target, const Format& f) : format (f), encoding (encodingFor (f.codec.codec)), file (target)
        {
            AVFormatContext* made = nullptr;
            check (avformat_alloc_output_context2 (&made, nullptr, "mov", nullptr), "The movie cannot be written");
            movie.reset (made);
            movie->pb = file.io();
            // Tells FFmpeg that the input and output belong to the caller, here to `file`.
            movie->flags |= AVFMT_FLAG_CUSTOM_IO;

            picture = notNull (avformat_new_stream (movie.get(), nullptr));
            addPictureTrack();

            if (format.sampleRate > 0)
            {
                sound = notNull (avformat_new_stream (movie.get(), nullptr));
                addSoundTrack();
            }

            // With the usual thousandths of a second a short clip of 29.97 frames a second would count as one of 30.
            AVDictionary* options = nullptr;
            // With a frame length of 1001/30000 the time scale is 30000 and each picture lasts
            // exactly 1001 units.
            av_dict_set_int (&options, "video_track_timescale", frameLength.den, 0);
            av_dict_set_int (&options, "movie_timescale", frameLength.den, 0);
            // Both tracks must be fully described by now. FFmpeg may choose other time bases for
            // them here, which is why writePicture() and addSound() convert to the one that the
            // stream has.
            const int result = avformat_write_header (movie.get(), &options);
            av_dict_free (&options);
            check (result, "The movie cannot be written");
        }

        void addPictureTrack()
        {
            const bool alpha = storesAlpha (format);
            auto& parameters = *picture->codecpar;

            if (encoding.codec == 'rle ')
            {
                animation = std::make_unique<AnimationEncoder> (format.width, format.height, alpha, format.codec.keyFrameEvery);
                animation->describe (parameters);
            }
            else
            {
                openEncoder();
                check (avcodec_parameters_from_context (&parameters, encoder.get()), "The movie cannot be written");
            }

            // FFmpeg keeps the first letter of a tag in the lowest byte, while the codes here have
            // it in the highest: 'rle ' is 0x726c6520 and becomes 0x20656c72.
            parameters.codec_tag = juce::ByteOrder::swap (encoding.codec);
            // A depth of 32 is how QuickTime marks pictures with an alpha channel.
            parameters.bits_per_coded_sample = alpha ? 32 : 24;
            parameters.field_order = fieldOrderOf (format);
            parameters.sample_aspect_ratio = picture->sample_aspect_ratio = { format.hSpacing, format.vSpacing };
            picture->time_base = { 1, frameLength.den };
            picture->avg_frame_rate = av_inv_q (frameLength);
        }

        void openEncoder()
        {
            encoder = prepareEncoder (format);

            if (const int result = avcodec_open2 (encoder.get(), encoder->codec, nullptr); result < 0)
            {
                const auto name = juce::String (encoding.name != nullptr ? encoding.name : encoding.encoder);
                const auto size = juce::String (format.width) + " x " + juce::String (format.height);
                const auto error = errorFor (result, "The codec " + name + " takes no pictures of " + size);
                // A plain failure to open is reported as a format that isn't supported; more
                // definite kinds, such as those errorFor() tells apart, are kept.
                throw Error (error.kind == Error::failed ? Error::unsupported : error.kind, error.text());
            }
        }

        void addSoundTrack()
        {
            auto& p = *sound->codecpar;
            p.codec_type = AVMEDIA_TYPE_AUDIO;
            // addSound() copies its bytes unchanged, so the caller's samples must already be
            // interleaved, signed and little-endian.
            p.codec_id = format.bitsPerSample == 8 ? AV_CODEC_ID_PCM_S8
                       : format.bitsPerSample == 24 ? AV_CODEC_ID_PCM_S24LE : AV_CODEC_ID_PCM_S16LE;
            // FFmpeg has no signed sample format of 8 bits, and 24 bits are held in 32 once
            // decoded. What the file stores is decided by `codec_id`.
            p.format = format.bitsPerSample == 8 ? AV_SAMPLE_FMT_U8 : format.bitsPerSample == 24 ? AV_SAMPLE_FMT_S32 : AV_SAMPLE_FMT_S16;
            p.sample_rate = format.sampleRate;
            p.bits_per_coded_sample = format.bitsPerSample;
            // Two channels of 24 bits make 6 bytes, and at 48000 a second 2304000 bits.
            p.block_align = format.channels * format.bitsPerSample / 8;
            p.bit_rate = (int64_t) p.block_align * 8 * p.sample_rate;
            av_channel_layout_default (&p.ch_layout, format.channels);
            sound->time_base = { 1, format.sampleRate };
        }

        //==========================================================================================================
        void addFrame (const Pixels& pixels)
        {
            jassert (pixels.width == format.width && pixels.height == format.height);

            if (animation != nullptr)
            {
                animation->encode (pixels, *packet);
                packet->pts = packet->dts = frames++;
                writePicture();
                return;
            }

            // The conversion comes before the wait in finishEncoding(), so it runs beside the
            // encoding of the last picture. Afterwards the caller's pixels aren't needed any more.
            auto& frame = freeFrame();
            const auto source = newFrame();
            wrap (*source, pixels);
            converter.convert (*source, frame);
            frame.pts = frames++;
            frame.quality = encoder->global_quality;
            frame.interlaced_frame = (encoder->flags & AV_CODEC_FLAG_INTERLACED_DCT) != 0;
            frame.top_field_first = format.fields == Fields::upper;
            // Must come before `inEncoder` is changed, which the thread may still be reading. An
            // error of the last picture is thrown here, one call late, and this picture isn't
            // encoded then.
            finishEncoding();
            inEncoder = &frame;

            // The next picture is converted meanwhile.
            thread.start ([this]
            {
                try
                {
                    check (avcodec_send_frame (encoder.get(), inEncoder), "The frame cannot be encoded");
                    writeEncoded();
                }
                catch (...)
                {
                    // An exception that left the thread would end the program, so finishEncoding()
                    // throws it again on the caller's thread.
                    failure = std::current_exception();
                }
            });
        }

        // Throws what went wrong with the last picture. The sound that came since then follows it.
        void finishEncoding()
        {
            if (thread.joinable())
                thread.join();

            // Taken out of the queue before anything can throw, so no block is written twice.
            // After a failed picture these blocks are dropped.
            const auto following = std::exchange (sounds, {});

            if (failure != nullptr)
                std::rethrow_exception (std::exchange (failure, nullptr));

            for (auto& samples : following)
                write (*samples);
        }

        // New memory for each picture would cost more than many an encoder, so those that the encoder is done with serve again.
        AVFrame& freeFrame()
        {
            // The thread may not have passed `inEncoder` on yet, so its buffer could look free.
            // For the others, being writable means that the encoder holds no reference to them;
            // the list grows only while it holds them all.
            for (auto& f : pictures)
                if (f.get() != inEncoder && av_frame_is_writable (f.get()) > 0)
                    return *f;

            auto f = newFrame();
            f->format = encoder->pix_fmt;
            f->width = format.width;
            f->height = format.height;
            f->colorspace = encoder->colorspace;
            f->color_primaries = encoder->color_primaries;
            f->color_trc = encoder->color_trc;
            f->color_range = encoder->color_range;
            check (av_frame_get_buffer (f.get(), 0), "The frame cannot be encoded");
            return *pictures.emplace_back (std::move (f));
        }

        void writeEncoded()
        {
            // One picture in may bring no packet out, or several. EAGAIN says that the encoder
            // wants another picture first, the end of file that it is drained; any other error is
            // thrown.
            for (int result; (result = avcodec_receive_packet (encoder.get(), packet.get())) != AVERROR (EAGAIN) && result != AVERROR_EOF;)
            {
                check (result, "The frame cannot be encoded");
                writePicture();
            }
        }

        void writePicture()
        {
            // Timestamps come in whole frames. With a frame length of 1001/30000 and a time base
            // of 1/30000, picture 10 starts at 10010 and lasts 1001.
            av_packet_rescale_ts (packet.get(), frameLength, picture->time_base);
            packet->duration = av_rescale_q (1, frameLength, picture->time_base);
            packet->stream_index = picture->index;
            write (*packet);
            // Counted only after a successful write, because close() decides by it whether there
            // is a movie to finish.
            ++framesWritten;
        }

        // `number` counts samples per channel. Needs a format with a sample rate, or there is no
        // sound track. The samples are copied, so the caller can use his memory again at once.
        void addSound (const void* samples, int number)
        {
            const int size = number * sound->codecpar->block_align;
            auto& block = *sounds.emplace_back (newPacket());
            check (av_new_packet (&block, size), "The sound cannot be written");
            std::memcpy (block.data, samples, (size_t) size);
            // Placed by the samples that came before, so the blocks follow each other without
            // gaps, whatever their sizes.
            block.pts = block.dts = av_rescale_q (soundPosition, { 1, format.sampleRate }, sound->time_base);
            block.duration = av_rescale_q (number, { 1, format.sampleRate }, sound->time_base);
            block.stream_index = sound->index;
            block.flags |= AV_PKT_FLAG_KEY;
            soundPosition += number;

            // No picture is being encoded, so the block can be written at once; otherwise it waits
            // for the next finishEncoding().
            if (! thread.joinable())
                finishEncoding();
        }

        void write (AVPacket& data)
        {
            try
            {
                // Room for the index is asked for along with the data, so that the trailer still
                // fits when the disc fills up. After 1000 pictures that is 65536 + 64 * 1001 =
                // 129600 bytes on top.
                file.makeRoom (bytesGiven + data.size + indexBase + indexPerFrame * (framesWritten + 1));
            }
            catch (...)
            {
                full = true;
                // The call below would have taken over the data and left the packet empty for its
                // next use. It isn't reached, so the data is released here.
                av_packet_unref (&data);
                throw;
            }

            bytesGiven += data.size;
            check (av_interleaved_write_frame (movie.get(), &data), "The movie cannot be written");
        }

        void close()
        {
            // `full` may be read only when no thread is at work. If it is set already, an earlier
            // call has thrown the error to the caller.
            const bool wasFull = ! thread.joinable() && full;

            try
            {
                finishEncoding();

                // A null picture makes the encoder give out those it has held back. On a full disc
                // there is no room for them.
                if (encoder != nullptr && ! full)
                {
                    check (avcodec_send_frame (encoder.get(), nullptr), "The movie cannot be written");
                    writeEncoded();
                }
            }
            catch (const Error&)
            {
                if (! full)
                    throw;
            }

            // On a full disc the frames so far still make a movie. Without any there is none, and the file goes.
            if (framesWritten > 0)
            {
                // Also writes the packets that were still held for interleaving, then the index.
                check (av_write_trailer (movie.get()), "The movie cannot be written");

                if (const bool isUnlabelled = encoding.codec == 'avc1'
                     || encoding.codec == 'mp4v'; isUnlabelled && format.fields != Fields::none)
                    file.labelFields (encoding.codec, format.fields);

                file.finish();
            }

            // The error is thrown after the movie has been finished, and only if the caller hasn't
            // had it yet or nothing could be saved.
            if (full && (! wasFull || framesWritten == 0))
                throw errorFor (AVERROR (ENOSPC), {});
        }

        const Format format;
        const Encoding& encoding;
        // Computed from `format`, which must therefore be declared before it.
        const AVRational frameLength = frameLengthOf (format);
        // Declared before `movie`, which writes through it and so is destroyed first.
        MovieFile file;
        Owned<AVFormatContext> movie;
        AVStream* picture = nullptr;
        AVStream* sound = nullptr;
        Owned<AVCodecContext> encoder;
        std::unique_ptr<AnimationEncoder> animation;
        Converter converter { SWS_BILINEAR };
        std::vector<Frame> pictures;
        Packet packet = newPacket();
        int64_t frames = 0, framesWritten = 0, soundPosition = 0, bytesGiven = 0;
        bool full = false;
        std::vector<Packet> sounds;
        // The picture that the thread was given last; null before the first one.
        AVFrame* inEncoder = nullptr;
        std::exception_ptr failure;         // of the thread's, to which the encoder and the file belong while it runs
        KeptThread thread;
    };

    MovieWriter::MovieWriter (const juce::File& file, const Format& format) : impl (std::make_unique<Impl> (file, format)) {}
    // Stands here because the unique_ptr needs the complete Impl. It calls no close(): without
    // that call no trailer is written.
    MovieWriter::~MovieWriter() = default;

    void MovieWriter::addFrame (const Pixels& pixels)                           { impl->addFrame (pixels); }
    void MovieWriter::addSound (const void* samples, int number)                { impl->addSound (samples, number); }
    void MovieWriter::close()                                                   { impl->close(); }
}
