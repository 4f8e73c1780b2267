// Decodes the tracks of a song. Strangers make songs, too, so another process does it, or this one when there is none.
#pragma once

#include <korvane3/products/songs/SongFile.h>
#include <platform/media/Reopening.h>
#include <bitset>

class SongDecoder
{
public:
    using Tracks = std::bitset<LHMFileParser::mostTracks>;

    SongDecoder (const LHMFileParser&, bool isOldLayout);    // throws media::Error, and so do the others
    ~SongDecoder();

    struct Description
    {
        Tracks tracks;               // that can be decoded
        juce::int64 length = 0;      // of the longest
        double rate = 0;
    };

    const Description& get() const    { return about; }

    // Of each of these tracks, which can all be decoded, the left and the right channel, one behind the other. Good until the next call.
    const float* read (const Tracks&, juce::int64 from, int number);

    // Reads until it hears something. The window may wait: what would take long is taken for silent, and so is what can't be decoded.
    bool isSilent (int track);

private:
    struct Wanted;
    class Here;

    template <bool isOldLayout>
    static void decodeFor (const media::ReadingProcess::Program&);

    void open();
    Description ask (const Wanted&);
    Description askOnce (const Wanted&);

    const bool isOldLayout;
    media::Input file;
    std::unique_ptr<media::ReadingProcess> process;
    media::Reopening reopening;
    std::unique_ptr<Here> here;
    std::vector<float> sound;        // decoded here
    Description about;
};
