// The process's one sound device. Every player is a source of its mixer. Others get the device soon after the last one is gone.
#pragma once

#include <platform/media/SoundDevice.h>

namespace media
{
    class SoundOutput : public juce::AudioSource, juce::Timer, juce::AsyncUpdater
    {
    public:
        SoundOutput();

        void open();       // before something plays. Any thread, and none waits

        // A machine without a device reports no error: it just never asks for samples.
        bool isRunning() const;

        // The device is being opened, which mostly takes a moment: what plays begins with it.
        bool isAwaited() const    { return device.isAwaited(); }

        void add (juce::AudioSource&);
        void remove (juce::AudioSource&);

        // Called by the device. Sources stay prepared, with or without it.
        void prepareToPlay (int samplesPerBlock, double sampleRate) override;
        void releaseResources() override {}
        void getNextAudioBlock (const juce::AudioSourceChannelInfo&) override;

    private:
        void timerCallback() override;
        void handleAsyncUpdate() override;

        std::mutex adding;                          // a source that comes while the device is prepared is prepared, too
        juce::MixerAudioSource mixer;
        std::atomic<juce::uint32> lastAsked { 0 };
        std::atomic<int> sources { 0 };
        SoundDevice device { *this };
    };
}
