// Files in folders that others can write to. There can be any number of them, of any size, and each can change places with another one at
// any moment. So one is opened once: its length, its owner and its bytes are those of one file. What others may have made is paid from one
// allowance, and the user's own always counts.
#pragma once

#include <platform/WorkTime.h>
#include <toolkit/toolkit.h>

namespace desktop
{
    class SharedFile
    {
    public:
        explicit SharedFile (const juce::File&);
        ~SharedFile();
        JUCE_DECLARE_NON_COPYABLE (SharedFile)

        juce::int64 getSize() const            { return size; }        // 0 also when it can't be opened
        bool isOnlyUsers() const;                                      // nobody else can have written it
        juce::String readText (juce::int64 most) const;                // from its beginning
        std::string readStart (size_t most) const;                     // the same, as it is

    private:
        int handle = -1;
        juce::int64 size = 0;
        bool canOthersWrite = true;
    };

    // For one pass over many files, as a start, a scan or a list takes it.
    class AllowanceForOthers
    {
    public:
        explicit AllowanceForOthers (double secondsOfThisThread = 5) : end (secondsOfWork() + secondsOfThisThread) {}

        bool hasTimeFor (const juce::File&) const;                     // to look into it
        bool covers (const SharedFile&);                               // all of it

        juce::int64 bytes = 64 << 20;

    private:
        const double end;
    };
}
