#include <toolkit/ClaimedSize.h>
#include <algorithm>
#include <string_view>

static thread_local int64_t mostPixels = PictureLimit::ofPreview;

PictureLimit::PictureLimit (int64_t pixels) : before (mostPixels)    { mostPixels = std::min (before, pixels); }
PictureLimit::~PictureLimit()                                        { mostPixels = before; }
int64_t PictureLimit::get()                                          { return mostPixels; }

bool isCrediblePicture (int64_t width, int64_t height, int64_t bytes)
{
    constexpr int64_t mostInAByte = 8 * 1032;    // one bit for each, deflated at best
    return width > 0 && height > 0 && width <= mostPixels / height && (bytes < 0 || width * height / mostInAByte <= bytes);
}

bool hasTooManyPasses (const void* jpeg, size_t bytes, int64_t pixels)
{
    constexpr int64_t pixelsInAll = 20 * PictureLimit::ofPreview;
    const auto most = std::min<int64_t> (64, pixelsInAll / std::max<int64_t> (1, pixels));
    constexpr std::string_view pass ("\xff\xda\0", 3);
    const std::string_view file (static_cast<const char*> (jpeg), bytes);
    int64_t passes = 0;

    // Decoders don't agree where a part that they can't use ends, and passes can lie in one. All begin alike, with their length and their
    // number of colours, and nothing in packed pixels does.
    for (auto start = file.find (pass); start != file.npos && start + 5 <= bytes && passes <= most; start = file.find (pass, start + 1))
        passes += file[start + 3] == 6 + 2 * file[start + 4] ? 1 : 0;

    return passes > most;
}
