/*
 * Lets the user pick which sound effect of a clip is heard, or none. The choice is kept in the
 * visibility of the composition's audio layers and in disableAudio, not in the panel, so the
 * buttons are set anew from there after an item or a notification arrives. A click goes the other
 * way, through choose, into the layers and on to the target.
 */
#include <korvane3/remixer/panels/KvNoisewellComponent.h>
#include <korvane3/data/KvBatchItemDS.h>
#include <korvane3/data/KvStateManager.h>

KvNoisewellComponent::KvNoisewellComponent()
{
    constexpr int group = 1;

    // The enum's values index buttons, rows and log lines, and full and lite are also the indices
    // of the audio layers, so their order must stay.
    for (const auto choice : { full, lite, none })
    {
        auto& button = buttons[choice];
        rows[choice] = &table.addRow (choice == full ? "NWX 1" : choice == lite ? "NWX 2" : "None", { button });
        button.setRadioGroupId (group, juce::dontSendNotification);
        button.onClick = [this, choice, &button]
        {
            // JUCE calls onClick for the radio button that goes off as well; only the one that
            // goes on may store a choice.
            if (video != nullptr && button.getToggleState())
                choose (choice);
        };
    }

    addAndMakeVisible (table);
    updateUIFromSettings();
}

void KvNoisewellComponent::setItemBatchData (KvBatchItemDS* item)
{
    auto* settings = item != nullptr ? dynamic_cast<KvVideoItemSettings*> (item->itemSettings.get()) : nullptr;
    // Without a composition the item counts as none, so the other methods need to test only video.
    video = settings != nullptr && settings->composition != nullptr ? settings : nullptr;
    itemSettings = video;
    masksAreEdited = false;

    if (video != nullptr)
    {
        const int numSounds = video->GetNumberofAudioItems (*item->productData);
        shown = numSounds > 0;
        table.setCaption (*rows[full], numSounds > 1 ? "NWX 1" : "NWX");
        // A single sound leaves one row, named plain NWX, beside None.
        table.setShown (*rows[lite], numSounds > 1);
    }

    updateUIFromSettings();
}

void KvNoisewellComponent::updateUIFromSettings()
{
    const auto isHeard = [this] (int index)
    {
        const auto* layer = video != nullptr ? video->composition->GetAudioLayerAt (index) : nullptr;
        return layer != nullptr && layer->visible;
    };
    // If both layers are visible, full wins.
    buttons[isHeard (full) ? full : isHeard (lite) ? lite : none].setToggleState (true, juce::dontSendNotification);

    // The sounds are as long as the clip at its own speed.
    const bool canChoose = video != nullptr && ! masksAreEdited && (int) video->stretch == 100 && (int) video->composition->fps != 15;

    for (auto& button : buttons)
        button.setEnabled (canChoose);
}

void KvNoisewellComponent::choose (Choice choice)
{
    static constexpr const char* lines[] { "Full NWX Button is clicked", "Lite NWX Button is clicked", "None NWX Button is clicked" };
    juce::Logger::writeToLog (lines[choice]);

    // At most one layer stays visible, and none hides both.
    for (const auto sound : { full, lite })
        if (auto* layer = video->composition->GetAudioLayerAt (sound))
            layer->visible = choice == sound;

    video->disableAudio = choice == none;
    video->AudioOptionChanged();
    KvStateManager::getInstance()->setBatchAltered (true);
    notifyTarget (SettingsMessage::soundEffectSwitched);
}

void KvNoisewellComponent::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (message == SettingsMessage::maskModeStarted || message == SettingsMessage::maskModeEnded)
        masksAreEdited = message == SettingsMessage::maskModeStarted;

    updateUIFromSettings();
}
