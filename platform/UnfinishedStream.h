// Writes an unfinished file bit by bit, for contents that would be large in memory.
#pragma once

#include <platform/UnfinishedFile.h>

namespace desktop
{
    class UnfinishedStream : public juce::OutputStream
    {
    public:
        explicit UnfinishedStream (const juce::File& target, const Privacy& ofContents = {});
        ~UnfinishedStream() override;

        bool finish();                                  // false: not all could be written, and nothing is left. errno tells why

        Privacy getPrivacy() const                      { return unfinished.getPrivacy(); }

        bool write (const void*, size_t) override;
        void flush() override                           {}
        juce::int64 getPosition() override              { return position; }
        bool setPosition (juce::int64 p) override       { return p == position; }

    private:
        void empty();

        UnfinishedFile unfinished;
        int handle = -1, failure = 0;
        std::vector<char> buffer;
        juce::int64 position = 0;
    };
}
