#include <korvane3/remixer/panels/SoundSettingsPreset.h>
#include <markupscan/ForeignXml.h>

using juce::String;

void KvGlobalAudioSettingsComp::connect (std::initializer_list<TablePanel*> panels)
{
    for (auto* panel : panels)
    {
        addTarget (panel);
        panel->addTarget (this);
    }
}

void KvGlobalAudioSettingsComp::setItemBatchData (KvBatchItemDS* newItem)
{
    presets.setEnabled (take (newItem, audio, output));

    if (item != nullptr)
        presets.setPreset (audio->globalAudioSettingsPreset);
}

void KvGlobalAudioSettingsComp::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool& goOn)
{
    if (item == nullptr || message != SettingsMessage::soundSettingsChanged)
        return;

    audio->SetGlobalAudioSettingsPreset (PresetChooser::custom);
    presets.setPreset (PresetChooser::custom);
    goOn = false;
}

//---- The preset's document

String KvGlobalAudioSettingsComp::SaveSettingsInXMLFormat() const
{
    juce::XmlElement document ("Settings");
    auto& both = *document.createNewChildElement ("Audio");

    auto& sound = *both.createNewChildElement ("AudioSettings");
    sound.setAttribute ("RenderMode", audio->renderMode);
    sound.setAttribute ("SampleRate", (double) audio->sampleRate);
    sound.setAttribute ("NumberOfChannels", audio->numOfChannels);
    sound.setAttribute ("BitDepth", audio->bitDepth);

    auto& file = *both.createNewChildElement ("OutputSettings");
    file.setAttribute ("OutputFormat", output->outputFormat);
    file.setAttribute ("ProductType", item->productData->productType);
    saveOwnOutput (file);
    return document.toString();
}

// A value with which no sound could be written leaves the item's.
bool KvGlobalAudioSettingsComp::LoadSettingsFromXML (const String& text)
{
    const auto document = xml::parseForeign (text);
    const auto* both = document != nullptr && document->hasTagName ("Settings") ? document->getChildByName ("Audio") : nullptr;

    if (both == nullptr)
        return false;

    if (const auto* sound = both->getChildByName ("AudioSettings"))
    {
        const double rate = sound->getDoubleAttribute ("SampleRate");
        const int channels = sound->getIntAttribute ("NumberOfChannels"), bits = sound->getIntAttribute ("BitDepth");
        audio->renderMode = sound->getIntAttribute ("RenderMode") == kRenderWithQuickTime ? kRenderWithQuickTime : kRenderWithOwnEngine;
        audio->sampleRate = rate >= 8000 && rate <= 96000 ? (uint32_t) rate : audio->sampleRate;
        audio->numOfChannels = channels == 1 || channels == 2 ? (uint16_t) channels : audio->numOfChannels;
        audio->bitDepth = bits == 8 || bits == 16 || bits == 24 ? (uint16_t) bits : audio->bitDepth;
    }

    if (const auto* file = both->getChildByName ("OutputSettings"))
    {
        if (const int format = file->getIntAttribute ("OutputFormat"); format == kFormatWav || format == kFormatAiff)
            output->outputFormat = (outputFormat) format;

        loadOwnOutput (*file);
    }

    notifyTarget (SettingsMessage::soundSettingsChanged);
    return true;
}
