// Memory for the pixels of a frame, zero-filled. Large frames are fresh pages from the system, big ones where it has them:
// touching new memory for the first time costs more than any pixel kernel.
#pragma once

#include <toolkit/toolkit.h>

class FrameMemory
{
public:
    FrameMemory() = default;
    explicit FrameMemory (size_t words);        // empty when the system has no such memory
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
