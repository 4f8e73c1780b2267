/*
 * Adds the choice of a sound format to the rows of an OutputPlace, for the item that take()
 * accepts. A chosen format is stored first and then announced; the same message from elsewhere
 * makes showFormat() read the settings again.
 */
#include <korvane3/remixer/panels/SoundOutputPanel.h>

KvAudioRemixerOutput::KvAudioRemixerOutput()
{
    format.addItem ("wav", kFormatWav);
    format.addItem ("aiff", kFormatAiff);
    format.onChange = edits ([this]
    {
        audio->outputFormat = (outputFormat) format.getSelectedId();
        notifyTarget (SettingsMessage::soundSettingsChanged);
    });
    // `place` has put its rows into the table while it was constructed, so this one comes below
    // them.
    table.addRow ("Format", { format });
    place.setMenuTip ("Select Save Location");
    format.setEnabled (false);
}

void KvAudioRemixerOutput::setItemBatchData (KvBatchItemDS* newItem)
{
    take (newItem, audio);
    place.show (item);
    showFormat();
}

void KvAudioRemixerOutput::showFormat()
{
    format.setEnabled (audio != nullptr);

    if (audio != nullptr)
        format.setSelectedId (audio->outputFormat, juce::dontSendNotification);
}

void KvAudioRemixerOutput::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (message == SettingsMessage::soundSettingsChanged)
        showFormat();
}
