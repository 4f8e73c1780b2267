// A JPEG 2000 picture of a few hundred bytes can claim millions of tiles, components or blocks, and the library takes memory for each of
// them. So they are counted before.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    // True for pictures whose parts aren't absurdly small.
    bool hasCredibleJp2Parts (const void* data, size_t size);

    // Of this size, too, and in three or four colours.
    bool hasCredibleJp2Header (const void* data, size_t size, int width, int height);
}
