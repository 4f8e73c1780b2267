// An unfinished file that is written piece by piece, with exceptions for errors. For this folder's own sources.
#pragma once

#include <platform/Error.h>
#include <platform/UnfinishedFile.h>
#include <sys/types.h>

namespace desktop
{
    // Throws Error; `reason` is an errno value.
    [[noreturn]] void fail (const juce::String& what, const juce::File&, int reason = errno);

    class Replacement
    {
    public:
        Replacement (const juce::File& dest, mode_t);
        ~Replacement();

        void write (const char* data, std::size_t size);
        void giveTime (timespec written) const;
        bool leaveHole (off_t size);    // zeros that take no room; false: not every drive can do that, and they are to be written
        void putInPlace();

    private:
        const juce::File dest;
        UnfinishedFile unfinished;
        int handle = -1;
        bool isBegun = false;
    };
}
