// A damaged or hostile file can make a library take all memory in ever new ways, and the system then ends the program, or another with
// unsaved work. While a budget lives, its thread gets no more than that; libraries take it for the end of the memory, and give the file up.
#pragma once

#include <cstddef>

class MemoryBudget
{
public:
    explicit MemoryBudget (std::size_t bytes);
    ~MemoryBudget();
    MemoryBudget (const MemoryBudget&) = delete;

    // For what a library calls back: our own code doesn't expect to get nothing.
    class Pause
    {
    public:
        Pause();
        ~Pause();
        Pause (const Pause&) = delete;

    private:
        const bool wasOn;
    };

private:
    const std::size_t most, before;
    const bool wasOn;
};
