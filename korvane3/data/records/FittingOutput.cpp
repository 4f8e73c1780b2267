#include <korvane3/data/records/FittingOutput.h>

// No video of 720 lines, or of less than 25 frames, is made of fields.
bool canHaveFields (const Composition& canvas)    { return canvas.height != 720 && canvas.fps >= 24.5; }

void dropFields (KvBatchItemDS& item)
{
    auto* output = dynamic_cast<KvVideoOutputSettings*> (item.outputSettings.get());
    const auto* clip = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());

    if (output != nullptr && clip != nullptr && ! canHaveFields (*clip->composition)
         && std::exchange (output->engineSettings->_fieldOption, NoField) != NoField)
        output->presetName = "Custom";
}

// Sequences have no place for sound, and movies none for the highest rate.
bool canEmbedSound (const VideoItemValues& clip, const KvVideoOutputSettings& output)
{
    return output.engineSettings->_outputFormat != OutputFormatImageSequence && clip.audioSampleRate != 96000;
}

// Who only tries a format or a rate doesn't look at the sound, and the film would be silent. Nor does anybody see what a silent clip
// gives to others.
void fitSound (const VideoItemValues& clip, KvVideoOutputSettings& output)
{
    if (! clip.hasSoundEffect)
        return;

    auto& isSeparate = output.engineSettings->_separateAudio;

    if (! canEmbedSound (clip, output))
        output.isSoundPutOut = ! std::exchange (isSeparate, true) || output.isSoundPutOut;
    else if (std::exchange (output.isSoundPutOut, false))
        isSeparate = false;
}

void keepWhatIsNotGiven (const KvItemSettings& byGiver, const VideoItemValues& before, VideoItemValues& taker)
{
    const auto* giver = dynamic_cast<const KvVideoItemSettings*> (&byGiver);

    if (giver != nullptr && ! giver->hasSoundEffect)
    {
        taker.audioSampleRate = before.audioSampleRate;
        taker.audioBitsPerChannel = before.audioBitsPerChannel;
        taker.audioNumChannels = before.audioNumChannels;
        taker.audioPreset = before.audioPreset;
    }

    if (giver != nullptr && ! giver->trackMatteSupported)
        taker.renderTrackMatte = before.renderTrackMatte;
}

void keepSoundNotGiven (const KvItemSettings& byGiver, const KvOutputSettings& before, KvOutputSettings& taker)
{
    const auto* giver = dynamic_cast<const KvVideoItemSettings*> (&byGiver);
    const auto* former = dynamic_cast<const KvVideoOutputSettings*> (&before);
    auto* output = dynamic_cast<KvVideoOutputSettings*> (&taker);

    if (giver == nullptr || giver->hasSoundEffect || former == nullptr || output == nullptr)
        return;

    output->SetAudioFormat (former->getAudioFormat());
    output->SetTrackOptions (former->getTrackOptions());
    output->isSoundPutOut = former->isSoundPutOut;
}
