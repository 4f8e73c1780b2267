#include <platform/media/MovieEncodings.h>

namespace media
{
    using namespace ffmpeg;
    using Format = MovieWriter::Format;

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
        c.global_quality = FF_QP2LAMBDA;
        option (c, "profile", is4444 ? "4" : "2");

        if (is4444)
            option (c, "alpha_bits", f.codec.depth == 32 ? "16" : "0");
    }

    // Quality 1024 is the finest quantiser, 1; 0 the coarsest, 31.
    static void byQuantiser (AVCodecContext& c, const Format& f)
    {
        c.flags |= AV_CODEC_FLAG_QSCALE;
        c.qmin = 1;
        c.global_quality = FF_QP2LAMBDA * (1 + (1023 - juce::jlimit (0, 1023, f.codec.quality)) * 30 / 1023);
    }

    static void h264 (AVCodecContext& c, const Format& f)
    {
        if (f.width % 2 != 0 || f.height % 2 != 0)
            throw Error (Error::unsupported, "H.264 needs an even width and height.");

        option (c, "preset", "veryfast");

        if (f.codec.dataRate > 0)
            c.bit_rate = (int64_t) f.codec.dataRate * 8;
        else
            option (c, "crf", juce::String (10 + (1024 - juce::jlimit (0, 1024, f.codec.quality)) * 30 / 1024));
    }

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
        { 'dvc ', nullptr,        "dvvideo",   AV_PIX_FMT_NONE,        AV_PIX_FMT_YUV411P,   false, true,  plain },
        { 'dvcp', nullptr,        "dvvideo",   AV_PIX_FMT_NONE,        AV_PIX_FMT_YUV420P,   false, true,  plain },
    };

    std::span<const Encoding> encodings()    { return rows; }

    const Encoding& encodingFor (FourCC codec)
    {
        for (auto& e : rows)
            if (e.codec == codec)
                return e;

        throw Error (Error::unsupported, "This movie's codec '" + toString (codec) + "' cannot be written here. Choose another under Format Options.");
    }
}
