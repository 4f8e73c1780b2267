// The process's one sound device. Every player is a source of its mixer. Others get the device soon after the last one is gone.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    class SoundOutput : public juce::AudioSource, juce::Timer, juce::AsyncUpdater
    {
    public:
        SoundOutput();
        ~SoundOutput() override;

        void open();       // before something plays. Any thread

        // A machine without a device reports no error: it just never asks for samples.
        bool isRunning() const;

        void add (juce::AudioSource&);
        void remove (juce::AudioSource&);

        // Decodes ahead for all sources.
        juce::TimeSliceThread& reader()    { return thread; }

        // Called by the device.
        void prepareToPlay (int samplesPerBlock, double sampleRate) override;
        void releaseResources() override;
        void getNextAudioBlock (const juce::AudioSourceChannelInfo&) override;

    private:
        void timerCallback() override;
        void handleAsyncUpdate() override;

        juce::TimeSliceThread thread { "Sound" };
        juce::MixerAudioSource mixer;
        juce::AudioSourcePlayer player;
        juce::AudioDeviceManager device;
        std::atomic<juce::uint32> lastAsked { 0 };
        std::atomic<int> sources { 0 };
        bool opened = false;
    };
}
