#include <platform/media/SoundOutput.h>

namespace media
{
    SoundOutput::SoundOutput()
    {
        constexpr int usualBlock = 512, usualRate = 48000;
        mixer.prepareToPlay (usualBlock, usualRate);
    }

    void SoundOutput::open()
    {
        device.open();
        triggerAsyncUpdate();
    }

    void SoundOutput::handleAsyncUpdate()
    {
        constexpr int idleMs = 2000;
        startTimer (idleMs);
    }

    void SoundOutput::timerCallback()
    {
        if (sources > 0)
            return;

        stopTimer();
        device.close();
    }

    bool SoundOutput::isRunning() const
    {
        constexpr juce::uint32 longestBlock = 300;
        return lastAsked != 0 && juce::Time::getMillisecondCounter() - lastAsked < longestBlock;
    }

    void SoundOutput::add (juce::AudioSource& source)
    {
        const std::lock_guard hold (adding);
        ++sources;
        mixer.addInputSource (&source, false);
    }

    void SoundOutput::remove (juce::AudioSource& source)
    {
        mixer.removeInputSource (&source);
        --sources;
    }

    void SoundOutput::prepareToPlay (int samplesPerBlock, double sampleRate)
    {
        const std::lock_guard hold (adding);
        mixer.prepareToPlay (samplesPerBlock, sampleRate);
    }

    void SoundOutput::getNextAudioBlock (const juce::AudioSourceChannelInfo& block)
    {
        lastAsked = juce::Time::getMillisecondCounter();
        mixer.getNextAudioBlock (block);
    }
}
