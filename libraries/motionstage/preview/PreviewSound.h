// The sound of a composition's audio layers, heard while its frames are shown. Message thread only; the layers' media are read on a
// thread of their own.
#pragma once

#include <platform/media/SoundOutput.h>

class Composition;

class PreviewSound
{
public:
    explicit PreviewSound (const Composition&);     // takes the layers that are visible now
    ~PreviewSound();

    // Sound that runs and is near enough goes on undisturbed: a jump can be heard.
    void playFrom (int frame);
    void stop();

    // The percentage that is prepared of what must be there before the sound begins. -1: it is ready, or will be before anybody notices.
    int  GetAudioStatus() const;
    bool isReady();
    void SetVolume (float volume)                   { transport.setGain (volume); }

private:
    class Mix;

    const double framesPerSecond;
    std::unique_ptr<Mix> mix;
    juce::SharedResourcePointer<media::SoundOutput> output;
    juce::AudioTransportSource transport;
    bool isHeard = false;
    std::optional<juce::uint32> preparedSince;
};
