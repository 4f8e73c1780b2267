/*
 * Translates the settings into the format of a movie writer and hands it pictures and sound. The
 * check in findTrouble and the constructor both use formatOf, so they judge and write by the same
 * format.
 */
#include <mediagate/QuickTimeICMExporter.h>
#include <platform/media/FormatCheck.h>

// The ratios of the common video formats, by the rounded numbers that settings carry.
static std::pair<int, int> pixelSpacing (const OutputSettings& s)
{
    struct Known { float aspect; int horizontal, vertical; };

    for (auto& k : { Known { 1.0f, 1, 1 }, Known { 1.2f, 6, 5 }, Known { 1.33f, 4, 3 }, Known { 1.42f, 1024, 720 },
                     Known { 1.067f, 768, 720 } })
        if (std::abs (s._pixelAspect - k.aspect) < 0.01f)
            return { k.horizontal, k.vertical };

    // Other ratios are expressed over the width: 1.5 at a width of 720 gives 1080 to 720. The
    // first number is kept at 1 or more.
    return { std::max (1, (int) (s._pixelAspect * (float) s._outputWidth)), s._outputWidth };
}

// Sound that goes into a file of its own counts as none here.
static int soundRate (const OutputSettings& s)    { return s._hasAudio && ! s._separateAudio ? s._sampleRate : 0; }

static media::MovieWriter::Format formatOf (const QuickTimeOutputSettings& s)
{
    media::MovieWriter::Format f;
    f.codec = s._mec;
    f.width = s._outputWidth;
    f.height = s._outputHeight;
    std::tie (f.hSpacing, f.vSpacing) = pixelSpacing (s);
    f.frameRate = s._fps;
    f.fields = (media::Fields) s._fieldOption;

    f.sampleRate = soundRate (s);
    f.bitsPerSample = s._bitsPerSample;
    f.channels = s._numberOfChannels;
    return f;
}

juce::String QuickTimeICMExporter::findTrouble (const QuickTimeOutputSettings& s, int width, int height)
{
    auto format = formatOf (s);
    format.width = width;
    format.height = height;
    return media::findTrouble (format);
}

// The writer is made here, so its errors come out of CreateExporter.
QuickTimeICMExporter::QuickTimeICMExporter (const QuickTimeOutputSettings& s)
    : Exporter (s), movie (juce::File (s._outputFileName), formatOf (s)), sampleRate (soundRate (s)) {}

void QuickTimeICMExporter::write (const media::Pixels& frame)    { movie.addFrame (frame); }
void QuickTimeICMExporter::close()                               { movie.close(); }

double QuickTimeICMExporter::writeAudioFrame (const AudioFrame& sound)
{
    // With 0 the caller's sound clock stands still, and OutputChannel empties its queue without
    // writing.
    if (sampleRate == 0)
        return 0;

    movie.addSound (sound._buffer.data(), sound._numberOfSamples);
    // 1920 samples at 48000 a second are 0.04 seconds.
    return (double) sound._numberOfSamples / sampleRate;
}
