/*
 * Decides whether a render's sound goes into the movie, into a file of its own or nowhere, and
 * then delivers it block by block. The settings must have gone through `prepare` first, because
 * the constructor chooses between mixer, file and nothing by the two flags it leaves behind. After
 * that, each frame that brings sound takes one block from the mixer and hands it to the file if
 * there is one, else to the movie.
 */
#include <motionstage/render/RenderedSound.h>
#include <motionstage/scene/Composition.h>

// Afterwards at most one of the two flags is set: _hasAudio for sound in the movie, _separateAudio
// for a file. An image sequence with a visible audio layer ends with false and true.
void RenderedSound::prepare (const Composition& composition, OutputSettings& settings)
{
    const auto& layers = composition.GetAllAudioLayers();
    settings._hasAudio = std::any_of (layers.begin(), layers.end(), [] (auto* layer) { return layer->visible; });
    // Pictures have no place for it.
    settings._separateAudio = settings._hasAudio && (settings._separateAudio || settings._outputFormat == OutputFormatImageSequence);

    // A movie takes less than a file of sound alone.
    if (settings._hasAudio && ! settings._separateAudio && settings._outputFormat == OutputFormatQuickTime)
    {
        if (settings._sampleRate == 96000)
            settings._sampleRate = 48000;

        if (settings._bitsPerSample == 24)
            settings._bitsPerSample = 16;
    }

    if (settings._separateAudio)
        settings._hasAudio = false;
}

const char* RenderedSound::getEnding (const OutputSettings& settings)
{
    return settings._outputAudioFormat == OutputFormatAIFF ? ".aiff" : ".wav";
}

// A sequence is named by a folder, which may have a dot in its name.
juce::File RenderedSound::getFreeFile (const OutputSettings& settings)
{
    const juce::File output (settings._outputFileName);
    // A folder "shot.v2" gives "shot.v2.wav"; cutting off an ending would make it "shot.wav".
    const auto name = settings._outputFormat == OutputFormatImageSequence ? output.getFileName() : output.getFileNameWithoutExtension();
    const auto suffix = getEnding (settings);
    auto file = output.getSiblingFile (name + suffix);

    // Beside "clip.mov" this tries "clip.wav", then "clip_1.wav", "clip_2.wav" and so on.
    for (int number = 1; file.exists() || file.isSymbolicLink(); ++number)    // one that leads nowhere has its name, too
        file = output.getSiblingFile (name + "_" + juce::String (number) + suffix);

    return file;
}

RenderedSound::RenderedSound (const Composition& composition, const OutputSettings& settings, int first, bool countsFields)
    : firstFrame (first), step (countsFields ? 2 : 1)
{
    if (! settings._hasAudio && ! settings._separateAudio)
        return;

    if (settings._separateAudio)
        file = std::make_unique<media::SoundWriter> (getFreeFile (settings), settings._outputAudioFormat == OutputFormatAIFF,
                                                     settings._sampleRate, settings._bitsPerSample, settings._numberOfChannels);

    mixer = std::make_unique<OutputAudioMixer> (composition.GetAllAudioLayers(), LayerSound::Timing { composition.fps, countsFields },
                                                settings._sampleRate, settings._bitsPerSample, settings._numberOfChannels);
    mixer->SeekToFrame (firstFrame);
}

void RenderedSound::writeFrame (int frame, OutputChannel& movie)
{
    // Counted from the first frame, so that an odd start works too: with fields from frame 5 on, 5
    // and 7 bring sound, 6 doesn't.
    if (mixer == nullptr || (frame - firstFrame) % step != 0)
        return;

    const auto& sound = mixer->GetAudioFrame (frame);

    if (file != nullptr)
        file->write (sound._buffer.data(), sound._numberOfSamples);
    else
        movie.writeSoundFrame (sound);
}

void RenderedSound::close()
{
    if (file != nullptr)
        file->close();
}
