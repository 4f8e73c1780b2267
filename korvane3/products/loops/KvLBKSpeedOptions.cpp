/*
 * Lets the user pick one of three speeds and keeps the composition as long as the clip is at that
 * speed. Binding an item shows the offered rows and applies the speed; a click goes through
 * choose, and a changed audio option or video format applies it again. Each time
 * UpdateSpeedOfMovie tells the targets by what factor the length changed.
 */
#include <korvane3/products/loops/KvLBKSpeedOptions.h>
#include <korvane3/products/loops/Layerbench.h>

KvLBKSpeedOptions::KvLBKSpeedOptions()
{
    static constexpr const char* names[] { "Very Slow", "Slow", "Real-Time" };    // as PreviewOptions numbers them

    for (int i = 0; i < 3; ++i)
    {
        choices[i].setRadioGroupId (1);
        choices[i].onClick = whileEditing ([this, i]
        {
            // A radio button can also report a click when its neighbour switches it off, so only
            // the one that is now on makes a choice.
            if (choices[i].getToggleState())
                choose (i);
        });
        rows[i] = &table.addRow (names[i], { { choices[i], 20 } });
    }
}

void KvLBKSpeedOptions::setItemBatchData (KvBatchItemDS* newItem)
{
    // settings and clip may be used below only once take has accepted the item.
    if (! take (newItem, settings, clip))
        return;

    for (int i = 0; i < 3; ++i)
    {
        table.setShown (*rows[i], clip->speeds.isOffered ((PreviewOptions) i));
        // Filling in the buttons is no choice by the user, so onClick must not run.
        choices[i].setToggleState (i == settings->previewSpeed, juce::dontSendNotification);
    }

    setEnabled (true);
    UpdateSpeedOfMovie();
}

void KvLBKSpeedOptions::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (message == SettingsMessage::maskModeStarted || message == SettingsMessage::maskModeEnded)
        setEnabled (message == SettingsMessage::maskModeEnded);
    else if (item != nullptr && (message == SettingsMessage::audioOptionChanged || message == SettingsMessage::videoFormatChanged))
        UpdateSpeedOfMovie();    // the canvas may have another rate
}

void KvLBKSpeedOptions::choose (int option)
{
    if (settings->previewSpeed == option)
        return;

    settings->previewSpeed = (PreviewOptions) option;
    UpdateSpeedOfMovie();
    batchChanged();
}

void KvLBKSpeedOptions::UpdateSpeedOfMovie()
{
    const auto before = settings->composition->duration;
    settings->applySpeed();

    // A composition that grows from 150 to 300 frames sends 2. The lower bound of 1 prevents a
    // division by zero, and the pointer is to a local, so targets must read the factor during the
    // call.
    if (auto change = (float) (settings->composition->duration / juce::jmax (1.0, before)); change != 1)
        notifyTarget (SettingsMessage::speedOptionChanged, &change);
}

KvLBKSettingsUI::KvLBKSettingsUI()
{
    speed.addTargets ({ preview.getPlayer(), &settings });
    preview.getPlayer()->addTarget (&speed);
    effects.addTarget (&speed);
    settings.addTarget (&speed);
    presets.addTarget (&speed);
}
