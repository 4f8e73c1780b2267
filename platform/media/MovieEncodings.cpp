/*
 * Turns a movie format into an encoder context that is set up but not yet opened. A constant table
 * ties each codec's code to an FFmpeg encoder, its pixel formats and a set-up function.
 * prepareEncoder finds the row, fills in what the codecs have in common and then lets the row's
 * function add its own settings. Whatever can't be written is thrown as an Error on the way.
 * findTrouble takes the same path and gives back the text of that Error, so a format can be tried
 * before a movie is begun.
 */
#include <platform/media/FormatCheck.h>
#include <platform/media/MovieEncodings.h>
#include <toolkit/WorkPool.h>

namespace media
{
    using namespace ffmpeg;
    using Format = MovieWriter::Format;

    // Sets an option of the encoder itself, which lives in priv_data and so exists only in a
    // context that was allocated for its codec. A name or value that the encoder refuses gives a
    // negative result, which check receives.
    static void option (AVCodecContext& c, const char* name, const juce::String& value)
    {
        check (av_opt_set (c.priv_data, name, value.toRawUTF8(), 0), "The codec cannot be opened");
    }

    static void plain (AVCodecContext&, const Format&) {}

    static void png (AVCodecContext& c, const Format&)
    {
        c.compression_level = 1;
        option (c, "pred", "up");
    }

    // A fixed quantiser: the encoder's own search costs four times as long for the same quality and size.
    static void proRes (AVCodecContext& c, const Format& f)
    {
        const bool is4444 = f.codec.codec == 'ap4h';
        c.flags |= AV_CODEC_FLAG_QSCALE;
        // global_quality counts in lambda units, of which FF_QP2LAMBDA make one quantiser step:
        // this is quantiser 1.
        c.global_quality = FF_QP2LAMBDA;
        option (c, "profile", is4444 ? "4" : "2");

        // Has to agree with storesAlpha: below depth 32 the context gets a pixel format without
        // alpha, so the encoder is told to write none.
        if (is4444)
            option (c, "alpha_bits", f.codec.depth == 32 ? "16" : "0");
    }

    // Quality 1024 is the finest quantiser, 1; 0 the coarsest, 31.
    static void byQuantiser (AVCodecContext& c, const Format& f)
    {
        c.flags |= AV_CODEC_FLAG_QSCALE;
        // FFmpeg's own lower limit is 2, which would keep quantiser 1 out of reach.
        c.qmin = 1;
        // For example, 512 gives 1 + 511 * 30 / 1023 = 15, as the division rounds down. The limit
        // of 1023 makes 1024 the same as 1023.
        c.global_quality = FF_QP2LAMBDA * (1 + (1023 - juce::jlimit (0, 1023, f.codec.quality)) * 30 / 1023);
    }

    static void h264 (AVCodecContext& c, const Format& f)
    {
        // In 4:2:0 one colour sample serves two columns and two rows. Refused here, it shows in
        // findTrouble and not only when the encoder is opened.
        if (f.width % 2 != 0 || f.height % 2 != 0)
            throw Error (Error::unsupported, "H.264 needs an even width and height.");

        option (c, "preset", "veryfast");

        // A data rate goes before the quality. It comes in bytes and is widened before it is
        // multiplied, so that a high rate doesn't overflow. Without one, quality 1024 becomes crf
        // 10, 512 becomes 25 and 0 becomes 40.
        if (f.codec.dataRate > 0)
            c.bit_rate = (int64_t) f.codec.dataRate * 8;
        else
            option (c, "crf", juce::String (10 + (1024 - juce::jlimit (0, 1024, f.codec.quality)) * 30 / 1024));
    }

    // The height is a template parameter so that each instance fits the table's plain function
    // pointer.
    template <int height>
    static void dv (AVCodecContext&, const Format& f)
    {
        if (f.width != 720 || f.height != height)
            throw Error (Error::unsupported, "This kind of DV takes only pictures of 720 x " + juce::String (height) + ".");
    }

    // The codes are all different, so the order matters only to those who list encodings(). A
    // row's code is also the tag that the codec gets in the file.
    static const Encoding rows[] =
    {
        { 'rle ', "Animation",    "qtrle",     AV_PIX_FMT_ARGB,        AV_PIX_FMT_RGB24,     false, false, plain },
        { 'png ', "PNG",          "png",       AV_PIX_FMT_RGBA,        AV_PIX_FMT_RGB24,     false, false, png },
        { 'ap4h', "ProRes 4444",  "prores_ks", AV_PIX_FMT_YUVA444P10,  AV_PIX_FMT_YUV444P10, false, true,  proRes },
        { 'apcn', "ProRes 422",   "prores_ks", AV_PIX_FMT_NONE,        AV_PIX_FMT_YUV422P10, false, true,  proRes },
        { 'jpeg', "Photo - JPEG", "mjpeg",     AV_PIX_FMT_NONE,        AV_PIX_FMT_YUVJ422P,  true,  false, byQuantiser },
        { 'avc1', "H.264",        "libx264",   AV_PIX_FMT_NONE,        AV_PIX_FMT_YUV420P,   true,  true,  h264 },
        { 'raw ', "None",         "rawvideo",  AV_PIX_FMT_ARGB,        AV_PIX_FMT_RGB24,     false, false, plain },
        { '2vuy', nullptr,        "rawvideo",  AV_PIX_FMT_NONE,        AV_PIX_FMT_UYVY422,   false, false, plain },
        { 'v210', nullptr,        "v210",      AV_PIX_FMT_NONE,        AV_PIX_FMT_YUV422P10, false, false, plain },
        { 'mp4v', nullptr,        "mpeg4",     AV_PIX_FMT_NONE,        AV_PIX_FMT_YUV420P,   true,  false, byQuantiser },
        { 'tiff', nullptr,        "tiff",      AV_PIX_FMT_RGBA,        AV_PIX_FMT_RGB24,     false, false, plain },
        { 'tga ', nullptr,        "targa",     AV_PIX_FMT_BGRA,        AV_PIX_FMT_BGR24,     false, false, plain },
        { 'dvc ', nullptr,        "dvvideo",   AV_PIX_FMT_NONE,        AV_PIX_FMT_YUV411P,   false, true,  dv<480> },
        { 'dvcp', nullptr,        "dvvideo",   AV_PIX_FMT_NONE,        AV_PIX_FMT_YUV420P,   false, true,  dv<576> },
    };

    std::span<const Encoding> encodings()    { return rows; }

    // The reference points into the constant table and stays valid for as long as the program
    // runs.
    const Encoding& encodingFor (FourCC codec)
    {
        for (auto& e : rows)
            if (e.codec == codec)
                return e;

        throw Error (Error::unsupported,
                     "This movie's codec '" + toString (codec) + "' cannot be written here. Choose another under Format Options.");
    }

    //==============================================================================================================
    // Hundredths are enough for all rates but 23.976.
    AVRational frameLengthOf (const Format& f)
    {
        // 25 becomes 100/2500 and 29.97 becomes 100/2997. 23.976 * 100 is 2397.6, which is 0.4 off
        // a whole number, so it becomes 1000/23976. The tolerance is for rates that a float can't
        // hold exactly.
        const int scale = std::abs (f.frameRate * 100 - std::round (f.frameRate * 100)) < 0.05f ? 100 : 1000;
        return { scale, juce::roundToInt (f.frameRate * (float) scale) };
    }

    bool storesAlpha (const Format& f)      { return f.codec.depth == 32 && encodingFor (f.codec.codec).withAlpha != AV_PIX_FMT_NONE; }

    // Woven into one picture. The other two orders say that the fields are stored apart.
    AVFieldOrder fieldOrderOf (const Format& f)
    {
        return f.fields == Fields::upper ? AV_FIELD_TB : f.fields == Fields::lower ? AV_FIELD_BT : AV_FIELD_PROGRESSIVE;
    }

    // H.264 compresses by fields only when each of them is a whole number of double rows.
    static bool isInterlacedInside (const Format& f, const Encoding& e)
    {
        // 1080 rows make fields of 540, which works. 486 make fields of 243, so H.264 compresses
        // these as whole pictures, and only field_order tells of the fields.
        return f.fields != Fields::none && e.knowsFields && (e.codec != 'avc1' || f.height % 4 == 0);
    }

    Owned<AVCodecContext> prepareEncoder (const Format& format)
    {
        const auto& encoding = encodingFor (format.codec.codec);
        // By name and not by codec id, because FFmpeg can have several encoders for one codec and
        // the options set here belong to particular ones. Which are there depends on how the
        // library was built.
        const auto* codec = avcodec_find_encoder_by_name (encoding.encoder);

        if (codec == nullptr)
            throw Error (Error::unsupported, "The codec " + juce::String (encoding.encoder) + " is not installed.");

        Owned<AVCodecContext> encoder (notNull (avcodec_alloc_context3 (codec)));
        auto& c = *encoder;
        c.width = format.width;
        c.height = format.height;
        c.pix_fmt = storesAlpha (format) ? encoding.withAlpha : encoding.withoutAlpha;
        // One frame is one unit of time, so timestamps simply count frames.
        c.time_base = frameLengthOf (format);
        c.framerate = av_inv_q (c.time_base);
        c.sample_aspect_ratio = { format.hSpacing, format.vSpacing };
        c.gop_size = std::max (1, format.codec.keyFrameEvery);
        // The code has its first letter in the highest byte, FFmpeg's tags have it in the lowest:
        // 'avc1' is 0x61766331 here and 0x31637661 there.
        c.codec_tag = juce::ByteOrder::swap (encoding.codec);
        c.thread_count = WorkPool::numThreads();
        // QuickTime files keep the codec's headers once in the index, not in front of each key
        // frame.
        c.flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
        c.field_order = fieldOrderOf (format);

        if (! isRgb (c.pix_fmt))
        {
            // Players undo the conversion from RGB by these tags. JPEG keeps to the BT.601 matrix
            // and the full range at any height, the others change to BT.709 above 576 rows. The
            // primaries go by height alone: JPEG of 1080 rows has a BT.601 matrix with BT.709
            // primaries.
            const bool jpeg = c.pix_fmt == AV_PIX_FMT_YUVJ422P, large = format.height > 576 && ! jpeg;
            c.colorspace = large ? AVCOL_SPC_BT709 : jpeg ? AVCOL_SPC_BT470BG : AVCOL_SPC_SMPTE170M;
            c.color_primaries = format.height > 576 ? AVCOL_PRI_BT709 : format.height == 576 ? AVCOL_PRI_BT470BG : AVCOL_PRI_SMPTE170M;
            c.color_trc = AVCOL_TRC_BT709;
            c.color_range = jpeg ? AVCOL_RANGE_JPEG : AVCOL_RANGE_MPEG;
        }

        if (isInterlacedInside (format, encoding))
            c.flags |= AV_CODEC_FLAG_INTERLACED_DCT;

        // Comes last, since it adds to the flags set above and needs the allocated private
        // options. It may throw.
        encoding.setUp (c, format);
        return encoder;
    }

    // Empty when the format can be written. The encoder isn't opened, so what only opening would
    // show isn't found here.
    juce::String findTrouble (const Format& format)
    {
        try
        {
            prepareEncoder (format);
            return {};
        }
        catch (const Error& error)
        {
            return error.text();
        }
    }
}
