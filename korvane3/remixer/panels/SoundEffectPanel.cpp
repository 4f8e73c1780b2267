/*
 * Offers the sounds of a clip as radio buttons and makes the audio layer of the chosen one
 * visible, the other not. The choice is not stored here: updateUIFromSettings() reads it back from
 * the layers. canChoose says whether the buttons can be used; it is set with the item and then
 * changed by notifications about speed, rate and mask mode.
 */
#include <korvane3/remixer/panels/SoundEffectPanel.h>

KvNoisewellComponent::KvNoisewellComponent()
{
    constexpr int group = 1;

    for (const auto choice : { full, lite, none })
    {
        auto& button = buttons[choice];
        rows[choice] = &table.addRow (choice == full ? "NWX 1" : choice == lite ? "NWX 2" : "None", { button });
        button.setRadioGroupId (group, juce::dontSendNotification);
        button.onClick = whileEditing ([this, choice, &button]
        {
            // A click on one radio button also makes the one that goes off report a click, so only
            // the button that is now on may choose.
            if (button.getToggleState())
                choose (choice);
        });
    }

    updateUIFromSettings();
}

void KvNoisewellComponent::setItemBatchData (KvBatchItemDS* newItem)
{
    canChoose = take (newItem, video);

    if (canChoose)
    {
        const int numSounds = video->GetNumberofAudioItems (*item->productData);
        shown = numSounds > 0;
        // With two sounds the rows are "NWX 1", "NWX 2" and "None"; with one they are "NWX" and
        // "None".
        table.setCaption (*rows[full], numSounds > 1 ? "NWX 1" : "NWX");
        table.setShown (*rows[lite], numSounds > 1);
    }

    updateUIFromSettings();
}

void KvNoisewellComponent::updateUIFromSettings()
{
    // `full` and `lite` are 0 and 1, and serve as the indices of the audio layers as well. If both
    // layers are visible, `full` wins below.
    const auto isHeard = [this] (int index)
    {
        const auto* layer = video->composition->GetAudioLayerAt (index);
        return layer != nullptr && layer->visible;
    };
    // Without an item they go on showing the last one's, greyed.
    for (const auto choice : { full, lite, none })
        if (video != nullptr)
            buttons[choice].setToggleState (choice == (isHeard (full) ? full : isHeard (lite) ? lite : none), juce::dontSendNotification);

    for (auto& button : buttons)
        button.setEnabled (canChoose);
}

void KvNoisewellComponent::choose (Choice choice)
{
    static constexpr const char* lines[] { "Full NWX Button is clicked", "Lite NWX Button is clicked", "None NWX Button is clicked" };
    juce::Logger::writeToLog (lines[choice]);

    // For `lite`, layer 0 is hidden and layer 1 shown; for `none`, both are hidden. The layers and
    // disableAudio are set before anyone is told.
    for (const auto sound : { full, lite })
        if (auto* layer = video->composition->GetAudioLayerAt (sound))
            layer->visible = choice == sound;

    video->disableAudio = choice == none;
    video->AudioOptionChanged();
    batchChanged();
    notifyTarget (SettingsMessage::soundEffectSwitched);
}

void KvNoisewellComponent::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (video == nullptr)
        return;

    // A new speed or rate has decided about the sounds, which are as long as the clip at its own speed.
    const bool isOwnSpeed = (int) video->stretch == 100, isSlowRate = (int) video->composition->fps == 15;

    if (message == SettingsMessage::durationChanged)
        canChoose = isOwnSpeed;
    else if (message == SettingsMessage::audioOptionChanged)
        canChoose = ! isSlowRate && (isOwnSpeed || canChoose);
    else if (message == SettingsMessage::maskModeStarted || message == SettingsMessage::maskModeEnded)
        canChoose = message == SettingsMessage::maskModeEnded;

    updateUIFromSettings();
}
