// A picture's head says how large it is before any of it has been read. That is believed only as far as its bytes can bear it out, and as
// whoever reads it has use for.
#pragma once

#include <cstddef>
#include <cstdint>

// For PNG, JPEG and GIF. `bytes` is the length of the whole file, or negative when it isn't known.
bool isCrediblePicture (int64_t width, int64_t height, int64_t bytes);

// Each pass goes over the whole picture, and may take a few bytes only. No program makes more than some dozens, and of large pictures more
// than 18. Whoever can tell how many pixels there are is spared the seconds that more would take.
bool hasTooManyPasses (const void* jpeg, size_t bytes, int64_t pixels = 0);

// While one lives, its thread takes no picture of more pixels. Without one no window shows more than a preview has; who needs a large
// picture of the user's as a whole reads it by media::readStill.
class PictureLimit
{
public:
    static constexpr int64_t ofPreview = 1 << 24, ofThumbnail = 2000 * 2000;

    explicit PictureLimit (int64_t pixels);
    ~PictureLimit();

    static int64_t get();    // of this thread

    PictureLimit (const PictureLimit&) = delete;
    PictureLimit& operator= (const PictureLimit&) = delete;

private:
    const int64_t before;
};
