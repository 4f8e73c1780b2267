/*
 * Delivers a layer's sound as interleaved floats, opening its media only when first asked. A frame
 * number becomes a place in the media by way of the layer's start, its frame rate and the ratio.
 * Reading goes straight to the importer or through StretchAudio, which calls back into
 * readOriginal; there loops are wound back and the rest is filled with silence.
 */
#include <motionstage/scene/Project.h>
#include <motionstage/sound/LayerSound.h>

// Media are made for 30 frames a second, and slower compositions take longer for the same frames. The rates of television are
// near enough. Lists from elsewhere can name any speed: what a sound passes over has to be read, and would be more than the memory holds.
static double lengthening (const Layer& layer, double framesPerSecond)
{
    constexpr double quickest = 0.01, slowest = 10000;
    const auto bySpeed = layer.stretch > 0 ? std::clamp (layer.stretch / 100.0, quickest, slowest) : 1.0;
    // At 24 frames a second and a stretch of 200 this gives 2 * 30 / 24 = 2.5; 29.97 changes
    // nothing.
    return framesPerSecond > 0 && framesPerSecond < 29 ? bySpeed * 30 / framesPerSecond : bySpeed;
}

// The callbacks hold this object's address, so it must not be moved once it is made.
LayerSound::LayerSound (const Layer& layer, const Timing& timing, int rate, int c)
    : inPoint (layer.inPoint), outPoint (layer.outPoint), startTime (layer.startTime), sampleRate (rate), channels (c),
    loops (layer.loopableMovie),
      positionsPerSecond (timing.framesPerSecond * (timing.countsFields ? 2 : 1)), ratio (lengthening (layer, timing.framesPerSecond)),
      stretched ([this] (float* samples, int frames) { readOriginal (samples, frames); }, rate, c, ratio)
{
    const auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId());

    if (source == nullptr)
        return;

    const auto& entry = source->containerEntry;
    file = source->usesContainerEntry ? juce::File (entry.fileName) : source->file;
    name = source->usesContainerEntry ? entry.fileToAccess : file.getFileName();

    if (source->usesContainerEntry)
        openSource = [this, entry] { return importer.OpenSoundFile (entry); };
    else
        openSource = [this] { return importer.OpenSoundFile (file.getFullPathName()); };
}

bool LayerSound::open()
{
    if (openSource == nullptr)
        return isOpen;

    // Emptied before it is called, so a failed opening isn't tried again, and the open() inside
    // seek() below returns at once.
    isOpen = std::exchange (openSource, nullptr)();
    isMissing = ! isOpen && ! file.existsAsFile();
    importer.SetResamplingParmas (sampleRate, 24, channels, true, false);
    seek (inPoint);
    return isOpen;
}

double LayerSound::seconds()    { return open() ? importer.GetMovieLength() * ratio : 0; }

juce::String LayerSound::getProblem() const
{
    const auto& problem = importer.GetProblem();
    return isMissing || problem.isEmpty() ? juce::String() : name + ": " + problem;
}

void LayerSound::seek (int frame)
{
    open();
    // With a start at 30, 30 positions a second and a ratio of 2, frame 90 lies 2 seconds into the
    // layer and 1 second into the media.
    seekOriginal ((std::max (frame, inPoint) - startTime) / positionsPerSecond / ratio);
    stretched.restart();
}

void LayerSound::seekOriginal (double seconds)
{
    const auto length = importer.GetMovieLength();

    if (loops && length > 0)
        seconds = std::fmod (seconds, length);

    // A place before the media's beginning is no end; it is moved to 0 below.
    ended = ! isOpen || seconds >= length;

    if (! ended)
        importer.SeekToFrame ((long) (std::max (0.0, seconds) * sampleRate), (float) sampleRate);
}

void LayerSound::read (float* samples, int frames)
{
    open();

    if (std::abs (ratio - 1) < 0.001)
        readOriginal (samples, frames);
    else
        stretched.read (samples, frames);
}

void LayerSound::readOriginal (float* samples, int frames)
{
    // Set after winding back: if the very next block is empty, the loop holds nothing and is given
    // up.
    for (bool isFresh = false; frames > 0 && ! ended;)
    {
        const auto count = readBlock (samples, frames);
        samples += count * channels;
        frames -= count;

        if (frames > 0)
        {
            // A loop goes on where the layer began. One without any sound would go on for ever.
            ended = ! loops || (isFresh && count == 0);
            isFresh = true;

            if (! ended)
                seekOriginal ((inPoint - startTime) / positionsPerSecond / ratio);
        }
    }

    // Both have moved on with each block, so this covers only what is still lacking.
    std::fill_n (samples, frames * channels, 0.0f);
}

int LayerSound::readBlock (float* samples, int frames)
{
    if (block._numberOfSamples != frames || block._numChannels != channels)
        block = AudioFrame (24, channels, frames);

    const auto count = importer.GetSamples (block);

    // Signed 24-bit samples divided by 2^23: -8388608 becomes -1, and 8388607 stays just below 1.
    for (int i = 0; i < count * channels; ++i)
        samples[i] = (float) juce::ByteOrder::littleEndian24Bit (block._buffer.data() + 3 * i) / 8388608.0f;

    return count;
}
