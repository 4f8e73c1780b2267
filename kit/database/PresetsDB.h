// The user's named presets and the built-in ones. Each is known by its row: catalogs may hold several of one name, which are
// different presets all the same.
#pragma once

#include <toolkit/toolkit.h>

struct PresetsData
{
    juce::String presetType, presetValue, presetName;
    int          presetSource = 1;    // 0 built in, 1 saved by the user
    juce::String presetSubType;
    std::int64_t row = 0;             // 0: not stored, as what a menu offers beside the presets

    bool isStored() const    { return row != 0; }
};

namespace PresetsDB
{
    // In the order in which they were added, since menus count on it.
    std::vector<PresetsData> getPresetRecord (const juce::String& type, const juce::String& subType = {});    // an empty one: all
    juce::StringArray getPresetTypes();

    // False: the catalog can't be written. The last two want a preset as it was read.
    bool addPresetRecord (const PresetsData&);
    bool updatePresetRecord (const PresetsData&, const juce::String& newName);
    bool deletePresetRecord (const PresetsData&);

    juce::ChangeBroadcaster& changes();    // tells, a little later, that one of the user's has come, gone or got another name

    //---- Names. Items remember that of their preset, and menus show nothing else: letter case doesn't tell two apart.

    bool isNameTaken (const juce::String& type, const juce::String& name, const PresetsData* renamed = nullptr);

    // Entries of a type's menu that are no presets, said beside the menu. "Custom" is one everywhere.
    struct OtherEntries
    {
        OtherEntries (const juce::String& type, const juce::StringArray& names);
    };
}
