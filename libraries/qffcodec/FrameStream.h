// The program's own movie format, found inside containers: a header, a seek table, and one JPEG picture a frame; with alpha a
// second, grey one. Each picture may be enciphered by itself.
#pragma once

#include <toolkit/toolkit.h>

class FrameStream
{
public:
    static constexpr int headerSize = 176, minBytesToRecognise = 8;

    // Whether these first bytes of an entry begin a frame stream.
    static bool recognises (const char* data, int size);

    // Takes over a stream that holds nothing else. Null unless there is a frame, and header, table and all pictures lie in it.
    static std::unique_ptr<FrameStream> open (std::unique_ptr<juce::InputStream>, bool isEnciphered);

    int getWidth() const                { return width; }
    int getHeight() const               { return height; }
    juce::int64 getNumFrames() const    { return (juce::int64) pictures.size() / (withAlpha ? 2 : 1); }
    bool hasAlpha() const               { return withAlpha; }

    // The encoded picture of a frame; empty when it can't be read.
    juce::MemoryBlock readColours (juce::int64 frame)    { return read (withAlpha ? 2 * frame : frame); }
    juce::MemoryBlock readAlpha (juce::int64 frame)      { return read (2 * frame + 1); }

private:
    FrameStream() = default;
    juce::MemoryBlock read (juce::int64 picture);

    std::unique_ptr<juce::InputStream> stream;
    std::vector<juce::Range<juce::int64>> pictures;
    int width = 0, height = 0;
    bool withAlpha = false, enciphered = false;
};

// Writes a movie as a frame stream at the stream's position, to which it must be able to return. Quality 0 to 1024.
bool EncodeCGMMovie (const juce::String& path, juce::OutputStream*, int quality, bool encipher);
