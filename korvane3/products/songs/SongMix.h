// The sound of a song: the tracks that are on, each as loud as it should be. It reads like a WAV file that is made while it is read, so
// that whatever plays or converts sound takes it. Volumes can be changed from any thread meanwhile, and a reader that was left behind may
// still read when the next one begins; all else is one thread's.
#pragma once

#include <korvane3/products/songs/SongDecoder.h>

class SongMix
{
public:
    // Null: the file is no song, or none of its tracks can be decoded.
    static std::shared_ptr<SongMix> open (const juce::File&, bool isOldLayout = false);

    const LHMFileParser song;
    int getNumTracks() const                                { return (int) tracks.size(); }

    void setVolume (int track, float volume)
    {
        if (juce::isPositiveAndBelow (track, getNumTracks())) tracks[(size_t) track].volume = volume;
    }

    void setVolumeOfAll (float);
    float getVolume (int track) const                       { return tracks[(size_t) track].volume; }

    // Where the sound begins, in samples of the tracks: behind the count-in, unless it is heard.
    void setStart (juce::int64 sample);
    void setEnd (juce::int64 sample);                       // from a correction in the catalog
    juce::int64 getLength() const                           { return length - start; }
    double getSampleRate() const                            { return rate; }

    // Stereo. Nothing is heard behind the end.
    void read (juce::int64 position, juce::AudioBuffer<float>&);

    bool isSilent (int track);                              // see SongDecoder

    // Some of the sound is missing, and silence stands in its place: the file can't be read any more.
    bool hasGap() const                                     { return isGapped; }

    // Of the whole mix. A stranger's song may take hours: it is asked again and again whether that is still wanted.
    float getPeak (const std::function<bool()>& isWanted);

    // The mix as a stream of 32-bit floats, which no sum of tracks clips.
    // One that `isPlayed` hands out little at a time, so that no reader mixes far ahead of what is heard.
    static std::unique_ptr<juce::InputStream> asWave (std::shared_ptr<SongMix>, bool isPlayed = false);

private:
    struct Track
    {
        std::atomic<float> volume { 0 };
        float heard = 0;                                    // the volume at the end of the last block
    };

    SongMix (LHMFileParser&&, bool isOldLayout);

    std::mutex reading;
    SongDecoder decoder;
    std::vector<Track> tracks;
    juce::int64 start = 0, length, next = -1;               // next: where a reader that doesn't jump goes on
    const double rate;
    std::atomic<bool> isGapped { false };
};
