// A file on a drive of this computer, which another process can read by the same handle. A server's file has to come through the program,
// which gives up a silent one.
#pragma once

#include <platform/media/Media.h>

namespace media
{
    class LocalFile : public juce::InputStream
    {
    public:
        static Input open (const juce::File&);    // of a server's drive the toolkit's own stream. Null: there is no such file

        explicit LocalFile (int handle);          // takes it
        ~LocalFile() override;

        int getHandle() const                     { return handle; }
        juce::int64 getTotalLength() override     { return length; }
        juce::int64 getPosition() override        { return position; }
        bool isExhausted() override               { return position >= length; }
        bool setPosition (juce::int64) override;
        int read (void* to, int wanted) override;

    private:
        const int handle;
        const juce::int64 length;
        juce::int64 position = 0, furthest = 0;
    };
}
