// The file that a movie grows in. It keeps room for the movie's index at the end, so that a full disc costs the frames that
// didn't fit and not the movie.
#pragma once

#include <platform/UnfinishedFile.h>
#include <platform/media/FFmpeg.h>

namespace media
{
    class MovieFile
    {
    public:
        explicit MovieFile (const juce::File& target);
        ~MovieFile();

        AVIOContext* io() const    { return context; }

        // Throws noSpace unless the file can grow to this size.
        void makeRoom (int64_t bytes);

        // For codecs that tell their fields themselves, which they can't in every height, the muxer leaves the label out. The movie
        // is complete but for that.
        void labelFields (FourCC codec, Fields);

        // Takes the final name.
        void finish();

    private:
        static int write (void*, uint8_t*, int);
        static int64_t seek (void*, int64_t, int);
        bool isDone (const std::function<bool (int file)>& call) const;

        desktop::UnfinishedFile unfinished;
        int descriptor = -1;
        AVIOContext* context = nullptr;
        int64_t room = 0;
    };
}
