// A new file that grows beside the one it shall replace and disappears again unless it is put in place: half a file never
// stands under the final name. For this folder's own sources.
#pragma once

#include <platform/Error.h>
#include <toolkit/toolkit.h>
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
        void putInPlace();

    private:
        const juce::File dest, file;
        int handle = -1;
    };
}
