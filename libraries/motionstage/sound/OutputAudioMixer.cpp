#include <motionstage/scene/Layer.h>
#include <motionstage/sound/OutputAudioMixer.h>

OutputAudioMixer::OutputAudioMixer (const juce::OwnedArray<Layer>& all, const LayerSound::Timing& timing, int sampleRate, int bitsPerSample,
                                    int channels)
    : output (bitsPerSample, channels, 0), samplesPerFrame (sampleRate / std::max (1.0, timing.framesPerSecond))
{
    for (const auto* layer : all)
        if (layer->visible)
            layers.push_back (std::make_unique<LayerSound> (*layer, timing, sampleRate, channels));
}

void OutputAudioMixer::SeekToFrame (int frame)
{
    for (auto& layer : layers)
        layer->seek (frame);
}

const AudioFrame& OutputAudioMixer::GetAudioFrame (int frame)
{
    // Frames don't last whole samples. Cut off, the sound would run ahead of the pictures by a second in an hour.
    const auto samplesUntil = [this] (int64_t frames) { return (int64_t) ((double) frames * samplesPerFrame); };
    output._numberOfSamples = (int) (samplesUntil (framesDone + 1) - samplesUntil (framesDone));
    output._buffer.resize ((size_t) output.Size());
    ++framesDone;

    sum.assign ((size_t) (output._numberOfSamples * output._numChannels), 0.0f);
    sound.resize (sum.size());

    for (auto& layer : layers)
    {
        if (layer->isHeardAt (frame))
        {
            layer->read (sound.data(), output._numberOfSamples);
            std::transform (sum.begin(), sum.end(), sound.begin(), sum.begin(), std::plus());
        }

        // A film would go on without it, and nobody would know.
        if (const auto problem = layer->getProblem(); problem.isNotEmpty())
            throw std::runtime_error (problem.toStdString());
    }

    // Two loud sounds together stay within the sample range.
    const auto bytes = output._bitsPerSample / 8;
    const auto full = (float) (1 << (output._bitsPerSample - 1));
    auto* to = output._buffer.data();

    for (auto value : sum)
    {
        const auto sample = (int) std::lrint (juce::jlimit (-full, full - 1, value * full));

        for (int byte = 0; byte < bytes; ++byte)
            *to++ = (char) (sample >> 8 * byte);
    }

    return output;
}
