/*
 * Edits render mode, sample rate, channels and bit depth of an item's sound. The engine limits the
 * rates on offer, so AddRateValues() rebuilds that list before a rate is selected or stored.
 * show() goes from the settings to the boxes without notifications, valueChosen() from the boxes
 * to the settings, followed by a message that makes handleNotification() show them again.
 */
#include <korvane3/remixer/panels/SoundSettingsPanel.h>
#include <korvane3/data/state/ProductLine.h>

using juce::dontSendNotification;

// Entries need numbers above zero.
static constexpr int entryOf (KvRenderModes mode)    { return mode + 1; }

KvAudioRemixerSettings::KvAudioRemixerSettings (ProductTypes line)
{
    engine.addItem ("Korvane", entryOf (kRenderWithOwnEngine));

    if (! ProductLine::of (line).settings.withoutQuickTime)
        engine.addItem ("QuickTime", entryOf (kRenderWithQuickTime));

    // The number of an entry is the value that it stands for.
    channels.addItem ("Mono", 1);
    channels.addItem ("Stereo", 2);

    for (int bits : { 8, 16, 24 })
        bitDepth.addItem (juce::String (bits) + " bits", bits);

    for (auto [caption, box] : { std::pair { "Render Mode", &engine }, { "Sample Rate", &sampleRate }, { "Channels", &channels },
                                 { "Bit Depth", &bitDepth } })
    {
        table.addRow (caption, { { *box, SettingsTable::shortControl } });
        box->onChange = edits ([this] { valueChosen(); });
    }

    show();
}

void KvAudioRemixerSettings::AddRateValues()
{
    struct Rate { const char* name; int value; };
    static constexpr Rate rates[] { { "8 kHz", 8000 }, { "11 kHz", 11025 }, { "12 kHz", 12000 }, { "16 kHz", 16000 }, { "22 kHz", 22050 },
                                    { "24 kHz", 24000 },
                                    { "32 kHz", 32000 }, { "44.1 kHz", 44100 }, { "48 kHz", 48000 }, { "64 kHz", 64000 },
                                    { "88.2 kHz", 88200 }, { "96 kHz", 96000 } };
    constexpr int highestOfQuickTime = 64000;
    const int highest = engine.getSelectedId() == entryOf (kRenderWithQuickTime) ? highestOfQuickTime : 96000;
    // Read before the list is cleared, which also clears the selection.
    int chosen = sampleRate.getSelectedId();

    // A rate above the limit is set aside: 96000 becomes 64000 with QuickTime, and rateBefore
    // keeps 96000. Back with the own engine, 64000 is below the new limit of 96000, so 96000
    // returns. Had the user taken 48000 in between, rateBefore would be 0 and 48000 would stay.
    if (chosen > highest)
        rateBefore = chosen;
    else if (chosen != highestOfQuickTime)    // by the user
        rateBefore = 0;
    else if (chosen < highest && rateBefore > 0)
        chosen = std::exchange (rateBefore, 0);

    sampleRate.clear (dontSendNotification);

    for (auto& [name, value] : rates)
        if (value <= highest)
            sampleRate.addItem (name, value);

    sampleRate.setSelectedId (juce::jmin (chosen, highest), dontSendNotification);
}

void KvAudioRemixerSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    // The rate set aside was chosen for another item.
    if (newItem != item)
        rateBefore = 0;

    take (newItem, audio);
    show();
}

void KvAudioRemixerSettings::show()
{
    for (auto* box : { &engine, &sampleRate, &channels, &bitDepth })
        box->setEnabled (audio != nullptr);

    if (audio == nullptr)
        return;

    const auto select = [] (juce::ComboBox& box, int value, int otherwise)
    {
        // A value that is not on the list is shown as the substitute, but the settings keep it
        // until the user changes something.
        box.setSelectedId (box.indexOfItemId (value) >= 0 ? value : otherwise, dontSendNotification);
    };

    // The engine has to be selected first, as AddRateValues() reads it, and the rate last, when
    // its list is complete. A rate that is too high shows as the last and highest entry.
    select (engine, entryOf (audio->renderMode), entryOf (kRenderWithOwnEngine));
    AddRateValues();
    select (sampleRate, (int) audio->sampleRate, sampleRate.getItemId (sampleRate.getNumItems() - 1));
    select (channels, audio->numOfChannels, 2);
    select (bitDepth, audio->bitDepth, 24);
}

void KvAudioRemixerSettings::valueChosen()
{
    // Comes first, so that the rate stored below is one that the chosen engine offers.
    AddRateValues();
    audio->renderMode = engine.getSelectedId() == entryOf (kRenderWithQuickTime) ? kRenderWithQuickTime : kRenderWithOwnEngine;
    audio->sampleRate = (uint32_t) sampleRate.getSelectedId();
    audio->numOfChannels = (uint16_t) channels.getSelectedId();
    audio->bitDepth = (uint16_t) bitDepth.getSelectedId();
    notifyTarget (SettingsMessage::soundSettingsChanged);
}

void KvAudioRemixerSettings::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (message == SettingsMessage::soundSettingsChanged)
        show();
}
