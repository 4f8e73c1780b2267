// A picture's head says how large it is before any of it has been read. That is believed only as far as its bytes can bear it out.
#pragma once

#include <cstdint>

// For PNG, JPEG and GIF. `bytes` is the length of the whole file, or negative when it isn't known.
constexpr bool isCrediblePicture (int64_t width, int64_t height, int64_t bytes)
{
    constexpr int64_t mostPixels = 1 << 28;
    constexpr int64_t mostInAByte = 8 * 1032;    // one bit for each, deflated at best
    return width > 0 && height > 0 && width <= mostPixels / height && (bytes < 0 || width * height / mostInAByte <= bytes);
}
