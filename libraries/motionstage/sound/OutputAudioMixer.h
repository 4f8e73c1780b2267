// Adds up the sound of a composition's audio layers while its frames are written: a block for each frame.
#pragma once

#include <motionstage/sound/LayerSound.h>

class OutputAudioMixer
{
public:
    // Takes the layers that are visible.
    OutputAudioMixer (const juce::OwnedArray<Layer>&, const LayerSound::Timing&, int sampleRate, int bitsPerSample, int channels);

    void SeekToFrame (int frame);

    // The sound of the given frame, in ascending order. Valid until the next call. Throws when a layer's sound is there, but can't be read.
    const AudioFrame& GetAudioFrame (int frame);

private:
    std::vector<std::unique_ptr<LayerSound>> layers;
    std::vector<float> sum, sound;
    AudioFrame output;
    const double samplesPerFrame;
    int64_t framesDone = 0;
};
