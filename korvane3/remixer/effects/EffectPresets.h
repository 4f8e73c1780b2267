// The user's presets of an effect, which go by its name in the interface.
#pragma once

#include <kit/database/PresetsDB.h>

class Effect;

namespace EffectPresets
{
    juce::String nameOf (const Effect&);                // not all effects have one for users
    std::vector<PresetsData> getAll (const Effect&);
    bool canSave (const Effect&);                       // one that isn't installed may have another name when it is back
    void save (const Effect&);                          // asks for the name; tells the user when it fails
    bool load (Effect&, const PresetsData&);            // likewise
}
