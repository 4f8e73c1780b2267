// The process's one sound device, opened when something first plays. Every player is a source of its mixer.
#pragma once

#include <toolkit/toolkit.h>

namespace media
{
    class SoundOutput : public juce::AudioSource
    {
    public:
        SoundOutput();
        ~SoundOutput() override;

        void open();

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
        juce::TimeSliceThread thread { "Sound" };
        juce::MixerAudioSource mixer;
        juce::AudioSourcePlayer player;
        juce::AudioDeviceManager device;
        std::atomic<juce::uint32> lastAsked { 0 };
        bool opened = false;
    };
}
