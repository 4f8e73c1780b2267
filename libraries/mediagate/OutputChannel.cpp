/*
 * Carries frames and sound from the renderer to a writing thread that works the exporter. Pictures
 * go through pass, for field renders by way of the weaver, into a ring of two canvases, and sound
 * goes into a queue under the lock; writeFrames takes out both and interleaves them by time.
 * Errors on the writing thread are kept by fail, and tellSettings copies them to the settings
 * during calls from outside. If the exporter takes sound, writeFrames ends by waiting for the end
 * of delivery, which isMovieClosed or finish announces.
 */
#include <mediagate/OutputChannel.h>

OutputChannel::~OutputChannel()    { finish(); }

bool OutputChannel::initialize (OutputSettings& s, uint32_t background)
{
    constexpr int framesAhead = 2;
    settings = &s;

    // By the thread that writes, so that encoders have all their memory from one part of the heap.
    thread.start ([&]
    {
        attempt ([&]
        {
            exporter = s.CreateExporter();

            if (exporter == nullptr)
                throw media::Error (media::Error::failed,
                                    "Renders cannot be written in the format " + juce::String (s._outputFormat) + ".");
        });
    });
    // Joined at once, because the work refers to variables of this call and the result is looked
    // at right below.
    thread.join();

    if (exporter == nullptr)
    {
        tellSettings();
        return false;
    }

    exporter->background = background & 0xffffff;

    total = FieldWeaver::framesFrom (s._totalFrames, s._fieldOption, s._ePullDownOption);
    // Rates below 1, zero included, count as 1, so there is no division by zero; 25 frames a
    // second give 0.04.
    frameSeconds = 1 / std::max (1.0f, s._fps);
    frame = Canvas (s._outputWidth, s._outputHeight);
    frames = std::make_unique<FrameRing> (framesAhead, s._outputWidth, s._outputHeight);

    if (s._fieldOption != NoField)
        weaver = std::make_unique<FieldWeaver> (s._fieldOption, s._ePullDownOption, s._outputWidth, s._outputHeight);

    thread.start ([this] { run(); });
    return true;
}

template <typename Frame>
void OutputChannel::pass (Frame&& rendered)
{
    // There is no ring before initialize has succeeded, and frames are then dropped.
    if (frames == nullptr)
        return;

    const auto write = [this] (Canvas&& woven) { frames->write (std::move (woven)); };

    if (weaver == nullptr)
        frames->write (std::forward<Frame> (rendered));
    else if constexpr (std::is_const_v<std::remove_reference_t<Frame>>)
        weaver->add (Canvas (rendered), write);
    else
        weaver->add (std::move (rendered), write);

    tellSettings();
}

void OutputChannel::writeFrame (const Canvas& rendered)    { pass (rendered); }
void OutputChannel::writeFrame (Canvas&& rendered)         { pass (std::move (rendered)); }

void OutputChannel::writeSoundFrame (const AudioFrame& block)
{
    if (frames == nullptr || closed)
        return;

    const std::lock_guard hold (lock);
    sound.push_back (block);
}

bool OutputChannel::isMovieClosed()
{
    endDelivery();
    tellSettings();
    return closed;
}

void OutputChannel::cancelRendering()
{
    // Comes before finish, so that a renderer waiting for a place in the ring is let go.
    if (frames != nullptr)
        frames->endReading();

    finish();
    const std::lock_guard hold (lock);    // the renderer may be handing over a frame
    settings = nullptr;
}

void OutputChannel::endDelivery()
{
    const std::lock_guard hold (lock);
    // Set under the lock, so that writeFrames can't miss the signal between testing this flag and
    // falling asleep.
    delivered = true;
    changed.notify_all();
}

void OutputChannel::finish()
{
    // The ends of pictures and sound are both announced before the join, as the writing thread may
    // be waiting for either. A second call, such as the destructor's after cancelRendering, finds
    // no thread to join.
    if (frames != nullptr)
        frames->endWriting();

    endDelivery();

    if (thread.joinable())
        thread.join();

    tellSettings();
}

//==================================================================================================================
template <typename Work>
void OutputChannel::attempt (Work&& work)
{
    try
    {
        work();
    }
    catch (const media::Error& e)
    {
        fail (e);
    }
    catch (const std::bad_alloc&)
    {
        // Caught ahead of std::exception, its base class, which would give it the general message.
        fail ({ media::Error::noMemory, "There is not enough memory." });
    }
    catch (const std::exception& e)    // a damaged list claims a canvas that can't be
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (e.what()));
        fail ({ media::Error::failed, "Nothing can be written with these settings." });
    }
}

void OutputChannel::run()
{
    attempt ([this] { writeFrames(); });
    // Needed here as well, for when an error has thrown writeFrames out before its own call.
    frames->endReading();
    attempt ([this] { exporter->close(); });      // on a full disc, too, the frames so far are a movie

    // Destroyed before closed is set, so whoever sees true knows that the exporter is gone.
    exporter.reset();
    closed = true;
}

void OutputChannel::writeFrames()
{
    int written = 0;

    for (; written < total && frames->read (frame); ++written)
    {
        exporter->writeFrame (frame);
        writeSound ((written + 1) * frameSeconds);
    }

    frames->endReading();       // nobody may wait for a place that isn't read any more

    // The sound of a frame comes after it, and not for every frame.
    if (exporter->takesSound())
    {
        std::unique_lock hold (lock);
        changed.wait (hold, [this] { return delivered; });
    }

    writeSound (written * frameSeconds);
}

// Renders of fields deliver sound for more frames than come out of them: it ends with the pictures.
void OutputChannel::writeSound (double untilSeconds)
{
    std::unique_lock hold (lock);

    // Blocks are written whole and may reach past the picture. With frames of 0.04 and blocks of
    // 0.1 seconds, the first frame brings one block, the second none, and the third, ending at
    // 0.12, the next.
    while (! sound.empty() && soundSeconds < untilSeconds)
    {
        const auto block = std::move (sound.front());
        sound.pop_front();
        // The block is out of the queue by now, so the renderer can add sound while this one is
        // being written.
        hold.unlock();
        soundSeconds += exporter->writeAudioFrame (block);
        hold.lock();
    }
}

//==================================================================================================================
void OutputChannel::fail (const media::Error& e)
{
    juce::Logger::writeToLog ("Output: " + e.text());
    const std::lock_guard hold (lock);

    // The first error is kept, since those after it, as from closing, may merely follow from it.
    if (error != EX_NO_ERROR)
        return;

    switch (e.kind)
    {
        case media::Error::noSpace:        error = EX_ERR_NO_DISC_SPACE; errorMessage = "No disk space"; break;
        case media::Error::unsupported:    error = EX_ERR_VIDEO_CODEC_NOT_INSTALLED; errorMessage = e.text(); break;
        default:                           error = EX_ERR_UNEXPECTED; errorMessage = e.text(); break;
    }
}

void OutputChannel::tellSettings()
{
    const std::lock_guard hold (lock);

    if (settings != nullptr && error != EX_NO_ERROR)
    {
        settings->_error = error;
        settings->_errorMsg = errorMessage;
    }
}
