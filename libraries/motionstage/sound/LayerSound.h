// The sound of an audio layer as its composition plays it: from its place in the media on, as long as the pictures take, and
// repeated when the layer loops.
#pragma once

#include <mediagate/QT7SoundImporter.h>
#include <motionstage/sound/StretchAudio.h>

class Layer;

class LayerSound
{
public:
    struct Timing
    {
        double framesPerSecond = 30;
        bool countsFields = false;              // the layer's frame numbers do, and those below
    };

    // Silent when the layer's source can't be read. It is opened by whoever asks for the sound first, which may take a while. The samples
    // are interleaved, between -1 and 1.
    LayerSound (const Layer&, const Timing&, int sampleRate, int channels);

    bool isHeardAt (int frame)                  { return frame >= inPoint && frame <= outPoint && open(); }
    void seek (int frame);                      // one before the layer begins is its first
    void read (float* samples, int frames);     // the next ones; silence after the end

    double seconds();                           // of one run, as it is played

    // Why it is silent though its file is there, or from some place on, for the user. Empty: it isn't.
    juce::String getProblem() const;

private:
    bool open();
    void readOriginal (float* samples, int frames);
    int readBlock (float* samples, int frames);
    void seekOriginal (double seconds);

    juce::File file;
    juce::String name;                          // of the sound, which may lie in a package
    const int inPoint, outPoint, startTime, sampleRate, channels;
    const bool loops;
    const double positionsPerSecond, ratio;

    QT7SoundImporter importer;
    std::function<bool()> openSource;           // until it is done
    bool isOpen = false, isMissing = false, ended = false;
    AudioFrame block;
    StretchAudio stretched;
};
