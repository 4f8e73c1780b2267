/*
 * Puts a sound reader behind calls that don't pass on its media errors: findTrouble catches them
 * and gives back their text, which opening and reading keep as the problem. A sound is opened
 * first, then given its output format and a position, and then read frame by frame with
 * GetSamples. While none is open, the format and position are ignored and reading gives silence.
 */
#include <mediagate/QT7SoundImporter.h>
#include <platform/media/Movie.h>
#include <qffcodec/EntryStream.h>

QT7SoundImporter::QT7SoundImporter() = default;
QT7SoundImporter::~QT7SoundImporter() = default;

// Why the work couldn't be done; empty: it could.
template <typename Work>
static juce::String findTrouble (const Work& work)
{
    try
    {
        work();
        return {};
    }
    catch (const media::Error& error)
    {
        juce::Logger::writeToLog (error.text());
        return error.text();
    }
}

bool QT7SoundImporter::OpenSoundFile (const juce::String& path)
{
    // The earlier sound goes first, so after a failed opening none is left and the result is
    // false.
    sound.reset();
    problem = findTrouble ([&] { sound = std::make_unique<media::SoundReader> (juce::File (path)); });
    return sound != nullptr;
}

bool QT7SoundImporter::OpenSoundFile (const QFFDescriptor& entry)
{
    sound.reset();
    problem = findTrouble ([&] { sound = std::make_unique<media::SoundReader> (std::make_unique<EntryStream> (entry)); });
    return sound != nullptr;
}

void QT7SoundImporter::CloseSoundFile()                         { sound.reset(); }
int QT7SoundImporter::GetOriginalSampleRate() const             { return sound != nullptr ? sound->sampleRate() : 0; }
int QT7SoundImporter::GetOriginalNumberOfChannels() const       { return sound != nullptr ? sound->channels() : 0; }
int QT7SoundImporter::GetOriginalBitsPerSample() const          { return sound != nullptr ? sound->bitsPerSample() : 0; }
double QT7SoundImporter::GetMovieLength() const                 { return sound != nullptr ? sound->seconds() : 0; }

void QT7SoundImporter::SetResamplingParmas (int sampleRate, int bitsPerSample, int numChannels, bool isSigned, bool isBigEndian)
{
    if (sound != nullptr)
        sound->setFormat (sampleRate, bitsPerSample, numChannels, isSigned, isBigEndian);
}

void QT7SoundImporter::SeekToFrame (long frame, float framesPerSecond)
{
    // Frame 50 at 25 frames a second lies at 2 seconds. A rate of zero or less is ignored, and
    // reading goes on from where it was.
    if (sound != nullptr && framesPerSecond > 0)
        findTrouble ([&] { sound->seek ((double) frame / (double) framesPerSecond); });    // what can't be read from there shows then
}

int QT7SoundImporter::GetSamples (AudioFrame& frame)
{
    int count = 0;

    if (sound != nullptr)
    {
        const auto trouble = findTrouble ([&] { count = sound->read (frame._buffer.data(), frame._numberOfSamples); });
        // A reading that works doesn't wipe out an earlier problem.
        problem = trouble.isNotEmpty() ? trouble : problem;
    }

    // Silence begins behind the bytes that were read: 800 samples of 16 bits in 2 channels take
    // 3200. After an error the count is still 0, so the whole buffer is cleared.
    std::fill (frame._buffer.begin() + count * frame._bitsPerSample * frame._numChannels / 8, frame._buffer.end(), (char) 0);
    return count;
}

bool QT7SoundImporter::GetNextSample (AudioFrame& frame)
{
    // The frame must be filled completely; a partly filled last one is cleared too and counts as
    // the end.
    if (frame._numberOfSamples > 0 && GetSamples (frame) == frame._numberOfSamples)
        return true;

    frame.Clear();
    return false;
}
