// The pictures of nearly all movies have one colour for four pixels. Here they become whole pixels exactly as the media library makes them
// in its accurate way, bit by bit, but in a tenth of the time.
#pragma once

#include <platform/media/FFmpeg.h>

namespace media::ffmpeg
{
    class PlanarColours
    {
    public:
        static bool canConvert (const AVFrame& from, const AVFrame& to, int swscaleFlags);

        // A matrix as sws_getCoefficients has it
        PlanarColours (int width, int height, const int* matrix, bool isFullRange);

        void convert (const AVFrame& from, AVFrame& to) const;

    private:
        // How much the four stored colours around a pixel count.
        struct Place
        {
            int first;
            std::array<int, 4> weights;
        };

        static Place placeOf (int pixel, int numColours, int one);
        void widen (const uint8_t* colours, int16_t* to) const;

        const int width, height;
        std::array<int, 6> matrix;
        std::vector<Place> columns, rows;
    };
}
