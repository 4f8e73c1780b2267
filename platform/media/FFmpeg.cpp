#include <platform/media/FFmpeg.h>
#include <platform/WorkTime.h>
#include <platform/media/ClaimedSamples.h>
#include <platform/media/DecoderMemory.h>
#include <platform/media/OpenedMovie.h>
#include <platform/media/PackedColours.h>
#include <platform/media/PlanarColours.h>
#include <platform/media/PlanarWriter.h>
#include <platform/media/ReadCodecs.h>
#include <toolkit/FreeMemory.h>
#include <toolkit/WorkPool.h>

namespace media
{
    juce::String toString (FourCC code)
    {
        const char text[] = { char (code >> 24), char (code >> 16), char (code >> 8), char (code), 0 };
        return juce::String (text);
    }
}

namespace media::ffmpeg
{
    constexpr int bufferSize = 64 << 10;

    // Encoders print statistics and decoders every oddity of a file: only errors are worth a line, and that in our log.
    void log (void* sender, int level, const char* format, va_list arguments)
    {
        const bool isOurRefusal = std::string_view (format).find ("not on whitelist") != std::string_view::npos;

        if (level > AV_LOG_ERROR || isOurRefusal)    // every still is tried as a movie first
            return;

        const MemoryBudget::Pause ours;
        char line[1024];
        int startsLine = 1;
        av_log_format_line2 (sender, level, format, arguments, line, sizeof (line), &startsLine);
        juce::Logger::writeToLog (juce::String::fromUTF8 (line).trimEnd());
    }

    void loadLibraries()
    {
        newFrame();
        newPacket();
        avformat_free_context (avformat_alloc_context());
        sws_getCoefficients (SWS_CS_DEFAULT);
        SwrContext* none = nullptr;
        swr_free (&none);
    }

    Error errorFor (int result, const juce::String& text)
    {
        switch (result)
        {
            case AVERROR (ENOSPC):
            case AVERROR (EDQUOT):    return { Error::noSpace, "There is not enough space on the disc." };
            case AVERROR (EFBIG):     return { Error::failed, "The disc takes no file of this size." };    // whatever is free
            case AVERROR (ENOMEM):    return { Error::noMemory, "There is not enough memory." };
            default:                  break;
        }

        char reason[AV_ERROR_MAX_STRING_SIZE] = {};
        av_strerror (result, reason, sizeof (reason));
        return { Error::failed, text + ": " + juce::String::fromUTF8 (reason) };
    }

    int check (int result, const char* doing)
    {
        if (result < 0)
            throw errorFor (result, doing);

        return result;
    }

    //==============================================================================================================
    int Source::read (void* opaque, uint8_t* dest, int size)
    {
        const MemoryBudget::Pause ours;
        auto& self = *static_cast<Source*> (opaque);

        if (shouldReadersEnd())
            return AVERROR_EXIT;

        // Only a packet's contents are asked for in pieces larger than the buffer.
        if (self.timesOnly && size > bufferSize)
        {
            const auto left = self.input->getTotalLength() - self.input->getPosition();
            const auto skipped = (int) std::min<juce::int64> (size, left);
            return skipped > 0 && self.input->setPosition (self.input->getPosition() + skipped) ? skipped : AVERROR_EOF;
        }

        // A damaged head makes one packet of all that follows, for which the library takes twice the memory.
        self.inPacket = size > bufferSize ? self.inPacket + size : 0;

        if (self.inPacket > self.getLargestPacket())
            return AVERROR_EOF;

        // Where nothing tells how long a frame is, the library keeps all that it reads until it finds the next one, and half a gigabyte
        // ends the program.
        constexpr int64_t mostInVain = 64 << 20;

        if ((self.readInVain += size) > mostInVain && self.isPlainSound())
        {
            if (! self.hasFoundPackets())
                return AVERROR_EOF;

            self.readInVain = 0;
        }

        const int got = self.input->read (dest, size);

        if (self.isOpening)
            self.hideTags (dest, got);

        return got > 0 ? got : AVERROR_EOF;
    }

    // Texts and pictures in the tag of a song may be packed. The library unpacks them to whatever length they have and keeps them, though
    // nobody here reads them. So each tag gets a version that it doesn't know, and passes over.
    void Source::hideTags (uint8_t* bytes, int number)
    {
        constexpr std::string_view mark = "ID3";
        constexpr uint8_t newestVersion = 4, unknownVersion = 99;

        for (int i = 0; i < number; ++i)
        {
            if (lettersOfTag == mark.size() && bytes[i] <= newestVersion)
                bytes[i] = unknownVersion;

            lettersOfTag = lettersOfTag < mark.size() && bytes[i] == mark[lettersOfTag] ? lettersOfTag + 1 : bytes[i] == mark[0] ? 1 : 0;
        }
    }

    bool Source::isPlainSound() const
    {
        static const juce::StringArray formats { "flac", "mp3", "wav", "aiff" };
        return format != nullptr && format->iformat != nullptr && formats.contains (format->iformat->name);
    }

    // A picture takes no more than it does unpacked, and sound much less.
    int64_t Source::getLargestPacket() const
    {
        constexpr int64_t ofSound = 64 << 20, bytesOfPixel = 8, mostPixels = int64_t (1) << 31;    // a file can claim any size
        int64_t largest = ofSound;

        for (unsigned i = 0; format != nullptr && i < format->nb_streams; ++i)
            if (const auto& track = *format->streams[i]->codecpar; track.codec_type == AVMEDIA_TYPE_VIDEO)
                largest = std::max (largest, ofSound + std::min (int64_t (track.width) * track.height, mostPixels) * bytesOfPixel);

        return largest;
    }

    // On its way to a place late in a long song the library reads all packets before it, and notes where they are.
    bool Source::hasFoundPackets()
    {
        int64_t last = 0;

        for (unsigned i = 0; i < format->nb_streams; ++i)
            if (const int known = avformat_index_get_entries_count (format->streams[i]); known > 0)
                last = std::max (last, avformat_index_get_entry (format->streams[i], known - 1)->pos);

        return std::exchange (lastFound, last) != last;
    }

    int Source::nextPacket (AVPacket& packet)
    {
        readInVain = inPacket = 0;
        const LibraryMemory most;
        return av_read_frame (format, &packet);
    }

    int64_t Source::seek (void* opaque, int64_t offset, int from)
    {
        const MemoryBudget::Pause ours;
        auto& input = *static_cast<Source*> (opaque)->input;

        switch (from & ~AVSEEK_FORCE)
        {
            case AVSEEK_SIZE:    return input.getTotalLength() >= 0 ? input.getTotalLength() : AVERROR (ENOSYS);
            case SEEK_CUR:       offset += input.getPosition(); break;
            case SEEK_END:       offset += input.getTotalLength(); break;
            default:             break;
        }

        return offset >= 0 && input.setPosition (offset) ? offset : AVERROR (EINVAL);
    }

    Source::Source (Input i) : input (std::move (i))
    {
        if (input == nullptr)
            throw Error (Error::cannotOpen, "The file cannot be read.");

        const auto claimed = countClaimedSamples (*input);
        input->setPosition (0);

        if (! claimed.areCredible)
            throw Error (Error::cannotOpen, "The file is damaged: it can't hold as many frames as it says.");

        io = notNull (avio_alloc_context ((uint8_t*) notNull (av_malloc (bufferSize)), bufferSize, 0, this, read, nullptr, seek));
        format = notNull (avformat_alloc_context());
        format->pb = io;
        format->flags |= AVFMT_FLAG_CUSTOM_IO;

        AVDictionary* options = nullptr;
        // Else a layered picture is taken for tracker music, and a play list would open other files.
        av_dict_set (&options, "format_whitelist", "mov,avi,wav,aiff,mp3,ogg,flac,dv", 0);
        av_dict_set (&options, "codec_whitelist", readCodecs, 0);
        // For each edit the library goes through all samples.
        av_dict_set (&options, "advanced_editlist", claimed.haveManyEdits ? "0" : "1", 0);
        av_dict_set (&options, "ignore_chapters", claimed.haveManyChapters ? "1" : "0", 0);
        int result = [&]
        {
            const LibraryMemory most;
            return avformat_open_input (&format, nullptr, nullptr, &options);      // frees the format when it fails
        }();
        av_dict_free (&options);
        isOpening = false;

        if (result >= 0)
            result = describeStreams();

        if (result >= 0)
            forgetUnknownTimes();

        if (result < 0)
        {
            close();
            const auto error = errorFor (result, "The file is no movie or sound that can be read");
            throw Error (error.kind == Error::noMemory ? error.kind : Error::cannotOpen, error.text());
        }
    }

    Source::~Source()    { close(); }

    // Of its first picture. 0: nobody knows.
    static int countJp2Colours (AVStream& track, juce::InputStream& file)
    {
        constexpr size_t placeOfNumber = 40;    // behind the beginning of the code, before which the container may have a head
        const auto* first = avformat_index_get_entry (&track, 0);
        const auto position = file.getPosition();
        std::array<char, 256> start {};

        if (first != nullptr && file.setPosition (first->pos))
            file.read (start.data(), (int) start.size());

        file.setPosition (position);
        const auto code = std::string_view (start.data(), start.size()).find ("\xff\x4f\xff\x51");
        return code < start.size() - placeOfNumber - 1 ? juce::ByteOrder::bigEndianShort (start.data() + code + placeOfNumber) : 0;
    }

    // Else the library decodes a picture to see what its pixels are. Of this codec a large one takes a minute, and a tiny file all memory.
    static void describePixels (AVStream& track, juce::InputStream& file)
    {
        auto& described = *track.codecpar;

        // One decoder reads both. Under this name such a picture would be decoded here, however many passes it has.
        if (described.codec_id == AV_CODEC_ID_JPEGLS)
            described.codec_id = AV_CODEC_ID_MJPEG;

        if (described.codec_id != AV_CODEC_ID_JPEG2000)
            return;

        const int colours = countJp2Colours (track, file);
        const bool isTransparent = colours == 0 ? described.bits_per_coded_sample == 32 : colours % 2 == 0;    // grey, or three colours
        described.format = isTransparent ? AV_PIX_FMT_RGBA : AV_PIX_FMT_RGB24;
    }

    // The library tries one sample after the other until it knows each stream, and a damaged file may have millions. How long the drive
    // takes doesn't count.
    int Source::describeStreams()
    {
        leaveOutOtherTracks();

        for (unsigned i = 0; i < format->nb_streams; ++i)
            describePixels (*format->streams[i], *input);

        constexpr double most = 3;
        double end = desktop::secondsOfWork() + most;
        format->interrupt_callback = { [] (void* limit) { return (int) (desktop::secondsOfWork() > *static_cast<double*> (limit)); }, &end };
        const LibraryMemory memory;
        const int result = avformat_find_stream_info (format, nullptr);
        format->interrupt_callback = {};
        return result == AVERROR_EXIT ? 0 : result;
    }

    // Recorders that send while they record write all ones in place of a length. 0 says the same to whoever reads the tracks. And with times
    // that no media have nobody could reckon.
    void Source::forgetUnknownTimes()
    {
        constexpr int64_t unknown = std::numeric_limits<uint32_t>::max(), longest = int64_t (1) << 60;

        for (unsigned i = 0; i < format->nb_streams; ++i)
        {
            auto& track = *format->streams[i];

            if (track.duration == unknown || track.duration > longest)
                track.duration = format->duration = 0;

            if (std::abs (track.start_time / 2) > longest / 2)
                track.start_time = AV_NOPTS_VALUE;
        }
    }

    void Source::close()
    {
        avformat_close_input (&format);

        if (io != nullptr)
            av_freep (&io->buffer);

        avio_context_free (&io);
    }

    Input Source::release()
    {
        close();
        return std::move (input);
    }

    AVStream* Source::findTrack (AVMediaType type) const
    {
        AVStream* found = nullptr;
        const auto isOn = [] (const AVStream& stream) { return (stream.disposition & AV_DISPOSITION_DEFAULT) != 0; };

        for (unsigned i = 0; i < format->nb_streams; ++i)
        {
            auto* stream = format->streams[i];
            // A sound file's cover is no movie.
            const bool fits = stream->codecpar->codec_type == type && (stream->disposition & AV_DISPOSITION_ATTACHED_PIC) == 0;

            if (fits && (found == nullptr || (isOn (*stream) && ! isOn (*found))))
                found = stream;
        }

        return found;
    }

    // To describe a track the library opens a decoder for it, which may take a gigabyte, and a file may have a thousand tracks.
    void Source::leaveOutOtherTracks()
    {
        const std::array chosen { findTrack (AVMEDIA_TYPE_VIDEO), findTrack (AVMEDIA_TYPE_AUDIO) };

        for (unsigned i = 0; i < format->nb_streams; ++i)
        {
            if (auto* stream = format->streams[i]; std::ranges::count (chosen, stream) == 0)
            {
                stream->codecpar->codec_type = AVMEDIA_TYPE_DATA;
                stream->codecpar->codec_id = AV_CODEC_ID_NONE;
                stream->discard = AVDISCARD_ALL;
            }
        }
    }

    AVStream& Source::choose (AVMediaType type)
    {
        auto* const chosen = findTrack (type);

        if (chosen == nullptr)
            throw Error (Error::noSuchTrack,
                         type == AVMEDIA_TYPE_VIDEO ? "The file has no picture track." : "The file has no sound track.");

        for (unsigned i = 0; i < format->nb_streams; ++i)
            format->streams[i]->discard = format->streams[i] == chosen ? AVDISCARD_DEFAULT : AVDISCARD_ALL;

        return *chosen;
    }

    void Source::leaveOutContents (bool b)    { timesOnly = b; }

    //==============================================================================================================
    // Decoders that make pictures of others keep two dozen of them.
    static void needMemoryForKept (const AVCodecParameters& track, int64_t pixels)
    {
        constexpr int64_t kept = 24;
        const auto* codec = avcodec_descriptor_get (track.codec_id);
        const auto* format = av_pix_fmt_desc_get ((AVPixelFormat) track.format);
        const auto bytes = pixels * (format != nullptr ? av_get_padded_bits_per_pixel (format) : 32) / 8;

        if (codec != nullptr && (codec->props & AV_CODEC_PROP_INTRA_ONLY) == 0 && ! hasMemoryFor (size_t (bytes * kept)))
            throw Error (Error::noMemory, "There is not enough memory.");
    }

    Owned<AVCodecContext> openDecoder (const AVStream& stream, int threads, int threadTypes)
    {
        const auto* decoder = avcodec_find_decoder (stream.codecpar->codec_id);

        if (decoder == nullptr || ! av_match_name (decoder->name, readCodecs))
            throw Error (Error::unsupported,
                         "The codec '" + toString (juce::ByteOrder::swap (stream.codecpar->codec_tag)) + "' cannot be read here.");

        Owned<AVCodecContext> context (notNull (avcodec_alloc_context3 (decoder)));
        check (avcodec_parameters_to_context (context.get(), stream.codecpar), "The track cannot be read");
        context->pkt_timebase = stream.time_base;

        // Each thread may take as much as the one that has a budget. So what is larger than any camera makes it gets a single one, and what
        // begins smaller can't grow.
        constexpr int64_t mostOfCamera = 40'000'000, most = 1 << 28;
        const auto pixels = int64_t (context->width) * context->height;
        const bool isHuge = pixels > mostOfCamera;

        if (isHuge)
            needMemoryForKept (*stream.codecpar, pixels);

        context->thread_count = isHuge ? 1 : threads;
        context->thread_type = threadTypes;
        useFrameMemory (*context, *decoder);
        context->max_pixels = isHuge ? most : mostOfCamera;
        check (avcodec_open2 (context.get(), decoder, nullptr), "The track cannot be read");
        return context;
    }

    int sendPacket (AVCodecContext& decoder, const AVPacket* packet)
    {
        const LibraryMemory most;
        return avcodec_send_packet (&decoder, packet);
    }

    int receiveFrame (AVCodecContext& decoder, AVFrame& frame)
    {
        const LibraryMemory most;
        return avcodec_receive_frame (&decoder, &frame);
    }

    //==============================================================================================================
    bool hasAlpha (int f)    { return (av_pix_fmt_desc_get ((AVPixelFormat) f)->flags & AV_PIX_FMT_FLAG_ALPHA) != 0; }
    bool isRgb (int f)       { return (av_pix_fmt_desc_get ((AVPixelFormat) f)->flags & (AV_PIX_FMT_FLAG_RGB | AV_PIX_FMT_FLAG_PAL)) != 0; }

    // The old formats whose name says "full range".
    static bool isJpegFormat (int f)
    {
        return f == AV_PIX_FMT_YUVJ420P || f == AV_PIX_FMT_YUVJ422P || f == AV_PIX_FMT_YUVJ444P || f == AV_PIX_FMT_YUVJ440P
            || f == AV_PIX_FMT_YUVJ411P;
    }

    static int matrixOf (const AVFrame& f)
    {
        if (f.colorspace == AVCOL_SPC_RGB || f.colorspace == AVCOL_SPC_UNSPECIFIED || f.colorspace == AVCOL_SPC_RESERVED)
            return f.height > 576 ? SWS_CS_ITU709 : SWS_CS_ITU601;

        return f.colorspace;
    }

    static bool isFullRange (const AVFrame& f)
    {
        return isRgb (f.format) || isJpegFormat (f.format) || f.color_range == AVCOL_RANGE_JPEG;
    }

    static std::function<void (const AVFrame&, AVFrame&)> findQuicker (const AVFrame& from, const AVFrame& to, int flags, int fromMatrix,
                                                                       int toMatrix)
    {
        const auto with = [] (auto converter)
        {
            return [own = std::make_shared<const decltype (converter)> (std::move (converter))] (const AVFrame& a, AVFrame& b)
            {
                own->convert (a, b);
            };
        };

        if (PackedColours::canConvert (from, to))
            return PackedColours::convert;

        if (PlanarColours::canConvert (from, to, flags))
            return with (PlanarColours (from.width, from.height, sws_getCoefficients (fromMatrix), isFullRange (from)));

        if (PlanarWriter::canConvert (from, to, flags))
            return with (PlanarWriter (sws_getCoefficients (toMatrix)));

        return nullptr;
    }

    void Converter::convert (const AVFrame& from, AVFrame& to)
    {
        const Key wanted { from.format, from.width, from.height, matrixOf (from), isFullRange (from),
                           to.format, to.width, to.height, matrixOf (to), isFullRange (to) };

        if (wanted != key)
        {
            context = nullptr;
            quicker = findQuicker (from, to, flags, wanted.fromMatrix, wanted.toMatrix);
            key = wanted;
        }

        if (quicker != nullptr)
            return quicker (from, to);

        if (context == nullptr)
        {
            constexpr int worthThreads = 1 << 18;
            // The bilinear way is coarse where only the colours change their height: they would lie half a pixel too low.
            const bool onlyColours = from.height == to.height && isRgb (to.format) && ! isRgb (from.format);
            const int threads = std::max (from.width * from.height, to.width * to.height) < worthThreads
                                    ? 1 : std::min (8, WorkPool::numThreads());
            context.reset (notNull (sws_alloc_context()));
            const std::pair<const char*, int> options[] = { { "srcw", from.width }, { "srch", from.height }, { "src_format", from.format },
                                                            { "dstw", to.width }, { "dsth", to.height }, { "dst_format", to.format },
                                                            { "sws_flags", onlyColours ? (flags & ~SWS_BILINEAR) | SWS_BICUBIC : flags },
                                                            { "threads", threads } };
            for (auto& [name, value] : options)
                check (av_opt_set_int (context.get(), name, value, 0), "The picture cannot be converted");

            check (sws_init_context (context.get(), nullptr, nullptr), "The picture cannot be converted");

            // Without this every picture counts as BT.601. One side is RGB, so the matrix of the other one holds.
            const auto* matrix = sws_getCoefficients (isRgb (from.format) ? wanted.toMatrix : wanted.fromMatrix);
            sws_setColorspaceDetails (context.get(), matrix, wanted.fromRange, matrix, wanted.toRange, 0, 1 << 16, 1 << 16);
        }

        check (sws_scale_frame (context.get(), &to, &from), "The picture cannot be converted");
    }

    void wrap (AVFrame& frame, const Pixels& pixels)
    {
        frame.format = AV_PIX_FMT_BGRA;
        frame.width = pixels.width;
        frame.height = pixels.height;
        frame.data[0] = (uint8_t*) pixels.data;
        frame.linesize[0] = pixels.width * 4;
        // Without a counted buffer every conversion would copy the picture first.
        frame.buf[0] = notNull (av_buffer_create (frame.data[0], (size_t) pixels.width * (size_t) pixels.height * 4,
                                                  [] (void*, uint8_t*) {}, nullptr, 0));
    }

    void scale (const Pixels& from, const Pixels& to)
    {
        const auto source = newFrame(), target = newFrame();
        wrap (*source, from);
        wrap (*target, to);
        Converter (SWS_BILINEAR).convert (*source, *target);
    }
}
