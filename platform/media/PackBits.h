// The run-length coding of Photoshop documents: a count from 0 to 127 stands before that many bytes and one more, a negative one before
// a byte that repeats.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    constexpr size_t mostBytesOfPackedByte = 64;       // two bytes stand for 128

    // False when the row is damaged: it must fill the target.
    bool unpackRow (const uint8_t* from, const uint8_t* end, uint8_t* to, uint8_t* toEnd);

    void packRow (std::vector<uint8_t>& to, const uint8_t* row, int length);
}
