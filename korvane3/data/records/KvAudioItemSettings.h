// Item settings of the lines that play sound only.
#pragma once

#include <korvane3/data/records/KvItemSettings.h>

enum KvRenderModes : int
{
    kRenderWithOwnEngine = 0,
    kRenderWithQuickTime = 1
};

class KvAudioItemSettings : public KvItemSettings
{
public:
    using KvItemSettings::operator=;

    KvRenderModes renderMode = kRenderWithOwnEngine;
    uint32_t      sampleRate = 0;       // Hz; the line sets these three
    uint16_t      numOfChannels = 0;
    uint16_t      bitDepth = 0;
    juce::String  globalAudioSettingsPreset;

    virtual void SetGlobalAudioSettingsPreset (const juce::String& name)    { globalAudioSettingsPreset = name; }
};
