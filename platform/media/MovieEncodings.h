// How each codec is written: encoder, pixel formats and what the user's quality means to it. A codec more is a row more.
#pragma once

#include <platform/media/FFmpeg.h>
#include <platform/media/Movie.h>

namespace media
{
    struct Encoding
    {
        FourCC codec;
        const char* name;                       // null: written for stored settings that name it, but not offered
        const char* encoder;
        AVPixelFormat withAlpha, withoutAlpha;  // none: the codec has no alpha
        bool hasQuality;
        bool knowsFields;                       // the compression itself works by fields
        void (*setUp) (AVCodecContext&, const MovieWriter::Format&);
    };

    std::span<const Encoding> encodings();
    const Encoding& encodingFor (FourCC);       // throws when it cannot be written

    // Set up for the format, and not opened yet. Throws when that can't be written.
    ffmpeg::Owned<AVCodecContext> prepareEncoder (const MovieWriter::Format&);

    AVRational frameLengthOf (const MovieWriter::Format&);      // in seconds
    AVFieldOrder fieldOrderOf (const MovieWriter::Format&);
    bool storesAlpha (const MovieWriter::Format&);
}
