// A song whose tracks can be mixed: one file that holds each track as a whole FLAC or Ogg stream, cut into chunks that lie side by side,
// so that a player that reads all tracks moves forward through the file. Little-endian, positions from the start of the file:
//
//   header, 176 bytes       at 4 "LFLAC", "LFLC2" or "LOGG"; at 140 the number of tracks, the rate-independent length, the click mark
//   for each track          a record of 316 bytes with its name; perhaps "LHMADV" and 1308 bytes; its waveform: a count, then floats
//   table of chunks         length in bytes, then where each begins in the data behind it. Chunk k belongs to track k mod tracks
//
// The oldest songs have only the records between header and table; nothing in the file tells, the catalog's version of the volume does.
#pragma once

#include <toolkit/toolkit.h>

class LHMFileParser
{
public:
    struct Track
    {
        juce::String name;
        std::vector<float> waveform;                        // loudness from begin to end, in pixels
        std::vector<juce::Range<juce::int64>> chunks;       // of the file
    };

    static constexpr int mostTracks = 256;

    bool LoadFile (const juce::File&, bool isOldLayout = false);    // false: no song, or a damaged one
    bool read (juce::InputStream&, bool isOldLayout);

    juce::File file;
    bool isOgg = false;
    std::vector<Track> tracks;
    juce::int64 sampleCount = 0;                            // of each track
    bool hasClickTrack = false;                             // the last one: a metronome, which counts in before the music
    juce::int64 clickOffset = 0;                            // length of that count-in

    // Its stream, as a file of its own would have it. Several can share the song's file, on one thread.
    std::unique_ptr<juce::InputStream> openTrack (int index, std::shared_ptr<juce::InputStream> song) const;

private:
    bool readTrack (juce::InputStream&, bool isOldLayout, juce::int64& pointsLeft);
    bool readChunks (juce::InputStream&, size_t numTracks);
};
