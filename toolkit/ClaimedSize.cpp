#include <toolkit/ClaimedSize.h>
#include <algorithm>
#include <string_view>

static thread_local int64_t mostPixels = PictureLimit::ofPreview;

PictureLimit::PictureLimit (int64_t pixels) : before (mostPixels)    { mostPixels = std::min (before, pixels); }
PictureLimit::~PictureLimit()                                        { mostPixels = before; }

bool isCrediblePicture (int64_t width, int64_t height, int64_t bytes)
{
    constexpr int64_t mostInAByte = 8 * 1032;    // one bit for each, deflated at best
    return width > 0 && height > 0 && width <= mostPixels / height && (bytes < 0 || width * height / mostInAByte <= bytes);
}

bool hasTooManyPasses (const void* jpeg, size_t bytes)
{
    constexpr int most = 64;
    constexpr unsigned char endOfPicture = 0xd9, pass = 0xda;
    const std::string_view file (static_cast<const char*> (jpeg), bytes);
    const auto at = [&] (size_t i) { return (unsigned char) file[i]; };
    int passes = 0;

    // What comes between two marks is packed, where 0xff stands only before a 0 or a mark without contents.
    for (size_t mark = file.find ('\xff', 2); mark != file.npos && mark + 4 <= bytes && passes <= most; mark = file.find ('\xff', mark))
    {
        const auto kind = at (mark + 1);

        if (kind == endOfPicture)
            break;

        passes += kind == pass ? 1 : 0;
        const bool isAlone = kind < 0xc0 || (kind >= 0xd0 && kind <= 0xd8);
        mark += kind == 0xff ? 1 : isAlone ? 2 : 2 + (size_t) (at (mark + 2) << 8 | at (mark + 3));
    }

    return passes > most;
}
