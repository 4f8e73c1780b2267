// Memory for the pixels of a frame. Touching new memory for the first time costs more than any pixel kernel, so large frames
// lie in the system's big pages, and a few that were given back are kept for the next ones.
#pragma once

#include <toolkit/toolkit.h>

class FrameMemory
{
public:
    FrameMemory() = default;
    explicit FrameMemory (size_t words);            // zero-filled; empty when the system has no such memory
    static FrameMemory scratch (size_t words);      // the same with whatever it held before
    static FrameMemory copy (const uint32_t* pixels, size_t words);
    ~FrameMemory();

    FrameMemory (FrameMemory&& other) noexcept    { swap (other); }
    FrameMemory& operator= (FrameMemory&& other) noexcept
    {
        FrameMemory moved (std::move (other));
        swap (moved);
        return *this;
    }

    uint32_t* data() const    { return words; }
    size_t size() const       { return count; }

private:
    void swap (FrameMemory& other)
    {
        std::swap (words, other.words);
        std::swap (count, other.count);
    }

    uint32_t* words = nullptr;
    size_t count = 0;
};
