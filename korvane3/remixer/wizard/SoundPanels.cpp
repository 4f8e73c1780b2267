/*
 * Sets the form of an item's sound and picks which sound of a clip is heard. The choice is stored
 * nowhere but in the visible flags of the composition's audio layers: chooseSound() sets them,
 * getChosenSound() reads them back, and other panels ask it whether there is a sound to set.
 * AudioSetting serves both video and plain sound items, told apart by a cast.
 */
#include <korvane3/remixer/wizard/SoundPanels.h>
#include <korvane3/data/records/FittingOutput.h>
#include <korvane3/data/records/KvAudioItemSettings.h>

using juce::String;

AudioSetting::AudioSetting (KvBatchItemDS& edited, const String& nameOfLine)
    : WizardPanel ("Audio Settings",
                   "Choose the preferred Audio Settings for your "
                   + (nameOfLine.isNotEmpty() ? nameOfLine : edited.productData->productName)),
      item (edited)
{
    foldBelowFirstRow();
    setControlsLeft (109);

    rows.onChange = [this] (bool)
    {
        // Passes a copy, because setForm() gives the form back to the same rows that it came from.
        setForm (SoundRows::Form (rows.getForm()));
        juce::Logger::writeToLog ("\t AUDIO PRESETS  =  " + rows.getForm().preset);
        onChange();
    };

    // Plain sound items store no preset, so theirs is shown as custom.
    if (const auto* video = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get()))
        rows.show ({ video->audioSampleRate, video->audioBitsPerChannel, video->audioNumChannels, video->audioPreset });
    else if (const auto* sound = dynamic_cast<const KvAudioItemSettings*> (item.itemSettings.get()))
        rows.show ({ (int) sound->sampleRate, sound->bitDepth, sound->numOfChannels, PresetChooser::custom });
}

void AudioSetting::setForm (const SoundRows::Form& form)
{
    rows.show (form);

    if (auto* sound = dynamic_cast<KvAudioItemSettings*> (item.itemSettings.get()))
    {
        sound->sampleRate = (uint32_t) form.sampleRate;
        sound->bitDepth = (uint16_t) form.bitsPerSample;
        sound->numOfChannels = (uint16_t) form.channels;
    }
    else if (auto* video = dynamic_cast<KvVideoItemSettings*> (item.itemSettings.get()))
    {
        video->audioSampleRate = form.sampleRate;
        video->audioBitsPerChannel = (int16_t) form.bitsPerSample;
        video->audioNumChannels = (int16_t) form.channels;
        video->audioPreset = form.preset;
        // Comes after the new values are stored, as it works on these settings together with those
        // of the output.
        fitSound (*video, dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings));
    }
}

void AudioSetting::refresh()
{
    const auto* video = dynamic_cast<const KvVideoItemSettings*> (item.itemSettings.get());
    // A plain sound item can be edited at any time, a video only while one of its sounds is
    // chosen.
    rows.setEnabled (video == nullptr || WizardNoisewell::getChosenSound (*video) >= 0);
}

//---- The choice between a clip's sounds

WizardNoisewell::WizardNoisewell (KvBatchItemDS& item)
    : WizardPanel ("Choose Audio Track", "Choose the preferred Noisewell Track for your " + item.productData->productDisplayName),
      video (dynamic_cast<KvVideoItemSettings&> (*item.itemSettings))
{
    const int numSounds = video.composition->GetAllAudioLayers().size();
    setNote ("Noisewell (NWX) stands for the sound effects that belong to it.");

    // Runs one past the last sound to add "None". Two sounds give "NWX 1", "NWX 2" and "None"; a
    // single one is "NWX" without a number.
    for (int i = 0; i <= numSounds; ++i)
    {
        const String name (i == numSounds ? "None" : numSounds == 1 ? "NWX" : "NWX " + String (i + 1));
        auto& choice = *choices.add (new FormCheckButton (name));
        choice.setRadioGroupId (1, juce::dontSendNotification);
        choice.onClick = [this, &choice, i]
        {
            // Only the button that is now on may act, not one that its radio group has switched
            // off.
            if (! choice.getToggleState())
                return;

            // For "None" the index equals the number of sounds, which matches no layer and so
            // silences them all.
            chooseSound (video, i);
            juce::Logger::writeToLog (&choice == choices.getLast() ? String ("\t NOSOUND OPTION is Selected")
                                                                   : "\t NWX" + String (i + 1) + " OPTION is Selected");
            onChange();
        };
        addToggle (choice);
    }
}

// The index of the first visible audio layer, or -1 if none is visible, as in a composition
// without sounds.
int WizardNoisewell::getChosenSound (const KvVideoItemSettings& video)
{
    const auto& sounds = video.composition->GetAllAudioLayers();
    const auto heard = std::find_if (sounds.begin(), sounds.end(), [] (auto* sound) { return sound->visible; });
    return heard != sounds.end() ? (int) (heard - sounds.begin()) : -1;
}

void WizardNoisewell::chooseSound (KvVideoItemSettings& video, int index)
{
    // Leaves at most one layer visible: index 1 of three gives off, on, off.
    for (int i = 0; auto* sound : video.composition->GetAllAudioLayers())
        sound->visible = i++ == index;

    video.disableAudio = getChosenSound (video) < 0;
    video.AudioOptionChanged();
}

void WizardNoisewell::refresh()
{
    const int chosen = getChosenSound (video);

    // Buttons stand in the order of the layers, so a layer's index finds its button; -1 selects
    // the last one, "None".
    for (auto* choice : choices)
        choice->setToggleState (choice == (chosen >= 0 ? choices[chosen] : choices.getLast()), juce::dontSendNotification);
}
