// What an effect needs beside its picture. When the system has no more memory it throws: then the picture can't be drawn, and whoever draws
// it says so.
#pragma once

#include <toolkit/FrameMemory.h>

struct WorkMemory : FrameMemory
{
    explicit WorkMemory (size_t words) : WorkMemory (scratch (words), words) {}    // with whatever it held
    static WorkMemory copy (const uint32_t* pixels, size_t words)    { return { FrameMemory::copy (pixels, words), words }; }

private:
    WorkMemory (FrameMemory memory, size_t words) : FrameMemory (std::move (memory))
    {
        if (size() < words)
            throw std::bad_alloc();
    }
};
