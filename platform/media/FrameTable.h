// When each frame of a movie is shown, and where decoding can begin to reach it. Made once, when the movie is opened, without
// decoding anything: only so does "frame 500" name the same picture however the reader gets there.
#pragma once

#include <platform/media/FFmpeg.h>

namespace media
{
    class FrameTable
    {
    public:
        FrameTable (ffmpeg::Source&, const AVStream&);

        int size() const                   { return (int) shown.size(); }
        int64_t time (int frame) const     { return shown[(size_t) frame]; }
        std::span<const int64_t> all() const    { return shown; }
        int64_t next (int64_t time) const; // of the frame after the one shown at `time`
        bool isSteady() const;             // all frames last equally long, but for the rounding of their times

        // Where to begin for a frame: its place in decoding order, in which files are sought, and when it is shown.
        struct Start
        {
            int64_t shown, decoded;
        };

        const Start& startFor (int64_t time) const;

        // The decoder's times can't be trusted: its pictures are counted from the first one, and each is the frame of its number.
        bool isCounted() const             { return counted; }

    private:
        void add (int64_t shownAt, int64_t decodedAt, bool key, bool hidden);
        void readIndex (const AVStream&);
        void undelay (size_t delay);
        void readPackets (ffmpeg::Source&, const AVStream&);

        std::vector<int64_t> shown;
        std::vector<Start> starts;
        bool counted = false;
    };
}
