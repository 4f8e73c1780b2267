/*
 * Ties the sound settings of the current item to a preset chooser. When the user picks a preset,
 * load writes its XML into the item's two settings records and tellOfLoaded informs the connected
 * panels. When a panel reports a change, the preset's name falls back to custom. The save and load
 * methods work on the item passed to them, while the other methods use the members that take
 * fills.
 */
#include <korvane3/remixer/panels/SoundSettingsPreset.h>
#include <korvane3/batch/KeptByLists.h>
#include <markupscan/ForeignXml.h>

using juce::String;

KvGlobalAudioSettingsComp::KvGlobalAudioSettingsComp() : GlobalSettingsRow ("Audio Settings")
{
    presets.onSaved = [this]
    {
        if (item != nullptr)
            tellWhatOnlyListsKeep (*item, GivenBy::preset);
    };
}

void KvGlobalAudioSettingsComp::connect (std::initializer_list<TablePanel*> panels)
{
    // tellOfLoaded reaches the panels through the first link, and their soundSettingsChanged
    // reaches handleNotification through the second.
    for (auto* panel : panels)
    {
        addTarget (panel);
        panel->addTarget (this);
    }
}

void KvGlobalAudioSettingsComp::setItemBatchData (KvBatchItemDS* newItem)
{
    KvAudioOutputSettings* output = nullptr;
    presets.setEnabled (take (newItem, audio, output));

    if (item != nullptr)
        presets.setPreset (audio->globalAudioSettingsPreset);
}

void KvGlobalAudioSettingsComp::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool& goOn)
{
    if (item == nullptr || message != SettingsMessage::soundSettingsChanged)
        return;

    // The name changes in the item and in the chooser, so that setItemBatchData shows custom again
    // when the item comes back.
    audio->SetGlobalAudioSettingsPreset (PresetChooser::custom);
    presets.setPreset (PresetChooser::custom);
    goOn = false;
}

//---- The preset's document

String KvGlobalAudioSettingsComp::save (const KvBatchItemDS& from) const
{
    // Casts to references throw std::bad_cast for an item with other records, instead of giving
    // null.
    const auto& settings = dynamic_cast<const KvAudioItemSettings&> (*from.itemSettings);
    const auto& output = dynamic_cast<const KvAudioOutputSettings&> (*from.outputSettings);
    juce::XmlElement document ("Settings");
    auto& both = *document.createNewChildElement ("Audio");

    auto& sound = *both.createNewChildElement ("AudioSettings");
    sound.setAttribute ("RenderMode", settings.renderMode);
    // The cast picks the overload for double, as an unsigned number would fit int and double
    // equally well.
    sound.setAttribute ("SampleRate", (double) settings.sampleRate);
    sound.setAttribute ("NumberOfChannels", settings.numOfChannels);
    sound.setAttribute ("BitDepth", settings.bitDepth);

    auto& file = *both.createNewChildElement ("OutputSettings");
    file.setAttribute ("OutputFormat", output.outputFormat);
    file.setAttribute ("ProductType", from.productData->productType);
    saveOwnOutput (from, file);
    return document.toString();
}

// A value with which no sound could be written leaves the item's.
bool KvGlobalAudioSettingsComp::load (KvBatchItemDS& onto, const String& text) const
{
    const auto document = xml::parseForeign (text);
    const auto* both = document != nullptr && document->hasTagName ("Settings") ? document->getChildByName ("Audio") : nullptr;

    // Nothing in the item has been touched yet, so a refused document leaves it whole.
    if (both == nullptr)
        return false;

    if (const auto* sound = both->getChildByName ("AudioSettings"))
    {
        auto& settings = dynamic_cast<KvAudioItemSettings&> (*onto.itemSettings);
        const double rate = sound->getDoubleAttribute ("SampleRate");
        const int channels = sound->getIntAttribute ("NumberOfChannels"), bits = sound->getIntAttribute ("BitDepth");
        settings.renderMode = sound->getIntAttribute ("RenderMode") == kRenderWithQuickTime ? kRenderWithQuickTime : kRenderWithOwnEngine;
        // A rate of 44100 is taken; 192000, or a missing attribute, which reads as 0, leaves the
        // item's rate.
        settings.sampleRate = rate >= 8000 && rate <= 96000 ? (uint32_t) rate : settings.sampleRate;
        settings.numOfChannels = channels == 1 || channels == 2 ? (uint16_t) channels : settings.numOfChannels;
        settings.bitDepth = bits == 8 || bits == 16 || bits == 24 ? (uint16_t) bits : settings.bitDepth;
    }

    if (const auto* file = both->getChildByName ("OutputSettings"))
    {
        auto& output = dynamic_cast<KvAudioOutputSettings&> (*onto.outputSettings);

        if (const int format = file->getIntAttribute ("OutputFormat"); format == kFormatWav || format == kFormatAiff)
            output.outputFormat = (outputFormat) format;

        // Called even if the format was refused, as a line's own attributes don't depend on it.
        loadOwnOutput (onto, *file);
    }

    return true;
}
