/*
 * Edits the file format of an item that has only sound. The settings arrive through
 * setItemOutputSettings, a choice in the box is written straight into them, and the target is told
 * of it. Until an item is set, and again once rendering starts, the panel holds null and the box
 * is disabled.
 */
#include <korvane3/remixer/panels/KvAudioRemixerOutput.h>
#include <korvane3/data/KvStateManager.h>

KvAudioRemixerOutput::KvAudioRemixerOutput()
{
    format.addItem ("wav", kFormatWav);
    format.addItem ("aiff", kFormatAiff);
    format.onChange = [this] { formatChosen(); };
    table.addRow ("Format", { format });
    addAndMakeVisible (table);
    setItemOutputSettings (nullptr);
}

void KvAudioRemixerOutput::setItemOutputSettings (KvOutputSettings* settings)
{
    outputSettings = settings;
    // Settings of another kind give null here, which disables the box.
    audio = dynamic_cast<KvAudioOutputSettings*> (settings);
    format.setEnabled (audio != nullptr);

    if (audio != nullptr)
        format.setSelectedId (audio->outputFormat, juce::dontSendNotification);
}

void KvAudioRemixerOutput::RenderingProcessStarted()
{
    setItemOutputSettings (nullptr);
    setItemBatchData (nullptr);
}

void KvAudioRemixerOutput::formatChosen()
{
    // The box reports a choice later, when the settings may already be gone.
    if (audio == nullptr || format.getSelectedId() == 0)
        return;

    audio->outputFormat = (outputFormat) format.getSelectedId();
    KvStateManager::getInstance()->setBatchAltered (true);
    notifyTarget (SettingsMessage::soundSettingsChanged);
}

void KvAudioRemixerOutput::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (message == SettingsMessage::soundSettingsChanged)
        setItemOutputSettings (outputSettings);
}
