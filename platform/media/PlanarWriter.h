// The other way of PlanarColours: pixels become the pictures that H.264 and ProRes take. The media library's own loops for vectors round
// in a way of their own, and so do these: a movie is the same byte for byte, and takes less time.
#pragma once

#include <platform/media/FFmpeg.h>

namespace media::ffmpeg
{
    class PlanarWriter
    {
    public:
        static bool canConvert (const AVFrame& from, const AVFrame& to, int swscaleFlags);

        explicit PlanarWriter (const int* matrix);    // as sws_getCoefficients has it
        void convert (const AVFrame& from, AVFrame& to) const;

    private:
        void mixRows (const AVFrame& from, AVFrame& to) const;

        using Weights = std::array<int, 3>;           // of red, green and blue

        Weights light, u, v;
    };
}
