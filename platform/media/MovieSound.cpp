/*
 * Decodes a sound ahead of its playing, on a thread of its own, and hands it to the audio device,
 * whose requests move the clock that position() tells. useTimeSlice() reads a block with the lock
 * released and copies it into the ring `ready`, from which getNextAudioBlock() takes it. `given`
 * and `read` count stereo samples at the device's rate, and the ring holds what lies between them.
 * A jump sets both to the same place and raises `restarts`, which marks a read that is still under
 * way as out of date.
 */
#include <platform/media/OpenedMovie.h>

namespace media
{
    constexpr int ringSize = 1 << 15, chunk = 4096;      // stereo samples: two thirds of a second ahead

    MovieSound::MovieSound (std::unique_ptr<SoundReader> r, double movieSeconds, bool isChanging)
        : reader (std::move (r)), samples (2 * chunk), seconds (std::max (movieSeconds, reader->seconds())),
          changes (isChanging), ready (2 * ringSize)
    {
        output->add (*this);
        thread.addTimeSliceClient (this);
        thread.startThread();
    }

    MovieSound::~MovieSound()
    {
        // Set first, because readAhead() lets the readers ask for it: a read under way can then
        // give up. Both callbacks must be unregistered before the members they use are destroyed.
        isEnding = true;
        output->remove (*this);
        thread.removeTimeSliceClient (this);
    }

    void MovieSound::play()
    {
        const std::lock_guard hold (lock);
        playing = true;
    }

    void MovieSound::stop()
    {
        const std::lock_guard hold (lock);
        playing = false;
    }

    void MovieSound::setVolume (float v)
    {
        const std::lock_guard hold (lock);
        volume = v;
    }

    void MovieSound::setLooping (bool shouldLoop)
    {
        const std::lock_guard hold (lock);

        if (std::exchange (looping, shouldLoop) != shouldLoop)
            restartAt ((double) given / rate);
    }

    void MovieSound::setPosition (double to)
    {
        const std::lock_guard hold (lock);
        restartAt (to);
    }

    // What was read ahead is of no use any more.
    void MovieSound::restartAt (double to)
    {
        given = read = (juce::int64) (to * rate);
        ++restarts;
    }

    std::optional<double> MovieSound::position() const
    {
        const std::lock_guard hold (lock);

        if (! playing || ! output->isRunning() || (! looping && given >= length()))
            return {};

        // At 48000 samples a second, a looping sound of 10 seconds with `given` at 600000 is at
        // 600000 % 480000 = 120000, which is 2.5 seconds.
        return (double) (looping && length() > 0 ? given % length() : given) / rate;
    }

    void MovieSound::prepareToPlay (int samplesPerBlock, double sampleRate)
    {
        const std::lock_guard hold (lock);
        deviceBlock = samplesPerBlock;

        // The counts are in samples of the old rate, so the place is first taken in seconds and
        // then counted anew.
        if (const auto at = (double) given / rate; std::exchange (rate, sampleRate) != sampleRate)
            restartAt (at);
    }

    void MovieSound::getNextAudioBlock (const juce::AudioSourceChannelInfo& block)
    {
        // Whatever isn't filled below stays silent.
        block.clearActiveBufferRegion();
        const std::lock_guard hold (lock);

        if (! playing)
            return;

        // When the reader is late the sound waits for it, and the pictures with the sound.
        const int number = (int) std::min<juce::int64> (block.numSamples, read - given);

        for (int channel = 0; channel < std::min (2, block.buffer->getNumChannels()); ++channel)
        {
            auto* to = block.buffer->getWritePointer (channel, block.startSample);

            for (int i = 0; i < number; ++i)
                to[i] = (float) ready[(size_t) (((given + i) % ringSize) * 2 + channel)] / 32768.0f;
        }

        block.buffer->applyGainRamp (block.startSample, block.numSamples, lastVolume, volume);
        lastVolume = volume;
        given += number;
    }

    int MovieSound::useTimeSlice()
    {
        constexpr int smallChunk = 256;
        std::unique_lock hold (lock);

        // A change should be heard within three of the usual blocks of a device, about 35 ms.
        const int least = changes ? smallChunk : chunk, waitMs = changes && playing ? 2 : 20;
        const int ahead = changes ? juce::jlimit (6 * smallChunk, ringSize, 2 * deviceBlock + smallChunk) : ringSize;
        const auto from = read;
        // Limited to what is free, so that nothing in the ring is overwritten before the device
        // was given it.
        const int wanted = (int) std::min<juce::int64> (chunk, ahead - (read - given)), restart = restarts;

        if (wanted < least || length() <= 0 || (! looping && from >= length()))
            return waitMs;

        const auto place = from % length();
        // A block stops at the end of the sound; the next one begins at its start. With a length
        // of 100000 and `from` at 98000 only 2000 samples are read.
        const int number = (int) std::min<juce::int64> (wanted, length() - place);
        const auto currentRate = (int) rate;
        // The device's callback needs the same lock and mustn't wait for a drive.
        hold.unlock();

        if (std::exchange (readerRate, currentRate) != currentRate)
        {
            reader->setFormat (currentRate, 16, 2, true, false);
            // No place matches -1, so readAhead() has to seek after a change of format.
            readerPosition = -1;
        }

        readAhead (place, number);
        hold.lock();

        // After a jump or a new rate during the read, these samples belong to the old place and
        // are dropped.
        if (restart == restarts)
        {
            for (int i = 0; i < number; ++i)
                std::copy_n (samples.data() + 2 * i, 2, ready.data() + ((from + i) % ringSize) * 2);

            read += number;
        }

        return 0;
    }

    // Fills up with silence where the sound is shorter than the movie, or damaged.
    void MovieSound::readAhead (juce::int64 from, int wanted)
    {
        int got = 0;
        readersEndWhen = [this] { return isEnding.load(); };

        try
        {
            if (readerPosition != from)
                reader->seek ((double) from / readerRate);

            got = reader->read (samples.data(), wanted);
        }
        catch (const Error& e)
        {
            juce::Logger::writeToLog (e.text());
        }

        readersEndWhen = nullptr;
        std::fill (samples.begin() + 2 * got, samples.begin() + 2 * wanted, (juce::int16) 0);
        readerPosition = from + wanted;
    }
}
