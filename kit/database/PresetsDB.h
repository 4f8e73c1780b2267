// The user's named presets and the built-in ones. Types and names are compared exactly; nothing keeps a name unique.
#pragma once

#include <toolkit/toolkit.h>

struct PresetsData
{
    juce::String presetType, presetValue, presetName;
    int          presetSource = 1;    // 0 built in, 1 saved by the user
    juce::String presetSubType;
};

namespace PresetsDB
{
    // In the order in which they were added, since menus count on it.
    std::vector<PresetsData> getPresetRecord (const juce::String& type, const juce::String& subType = {});    // an empty one: all
    juce::StringArray getPresetTypes();

    // False: not stored. Double quotes become apostrophes, as readers of XML values rely on it.
    bool addPresetRecord (const PresetsData&);
    bool updatePresetRecord (const juce::String& type, const juce::String& oldName, const juce::String& newName);
    bool deletePresetRecord (const juce::String& type, const juce::String& name);
}
