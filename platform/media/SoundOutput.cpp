#include <platform/media/SoundOutput.h>

namespace media
{
    SoundOutput::SoundOutput()    { thread.startThread(); }

    SoundOutput::~SoundOutput()
    {
        device.removeAudioCallback (&player);
        device.closeAudioDevice();
        player.setSource (nullptr);
        thread.stopThread (-1);
    }

    void SoundOutput::open()
    {
        if (juce::MessageManager::existsAndIsCurrentThread())
            handleAsyncUpdate();
        else
            triggerAsyncUpdate();
    }

    void SoundOutput::handleAsyncUpdate()
    {
        constexpr int idleMs = 2000;
        startTimer (idleMs);

        if (std::exchange (opened, true))
            return;

        if (const auto error = device.initialiseWithDefaultDevices (0, 2); error.isNotEmpty())
            juce::Logger::writeToLog ("No sound: " + error);

        player.setSource (this);
        device.addAudioCallback (&player);
    }

    void SoundOutput::timerCallback()
    {
        if (sources > 0)
            return;

        stopTimer();
        opened = false;
        device.removeAudioCallback (&player);
        device.closeAudioDevice();
    }

    bool SoundOutput::isRunning() const
    {
        constexpr juce::uint32 longestBlock = 300;
        return lastAsked != 0 && juce::Time::getMillisecondCounter() - lastAsked < longestBlock;
    }

    void SoundOutput::add (juce::AudioSource& source)
    {
        ++sources;
        mixer.addInputSource (&source, false);
    }

    void SoundOutput::remove (juce::AudioSource& source)
    {
        mixer.removeInputSource (&source);
        --sources;
    }

    void SoundOutput::prepareToPlay (int samplesPerBlock, double sampleRate)    { mixer.prepareToPlay (samplesPerBlock, sampleRate); }
    void SoundOutput::releaseResources()                                       { mixer.releaseResources(); }

    void SoundOutput::getNextAudioBlock (const juce::AudioSourceChannelInfo& block)
    {
        lastAsked = juce::Time::getMillisecondCounter();
        mixer.getNextAudioBlock (block);
    }
}
