// The user's presets of an effect, which go by its name in the interface.
#pragma once

#include <kit/database/PresetsDB.h>

class Effect;
class SourceInfoGroup;

namespace EffectPresets
{
    juce::String nameOf (const Effect&);                // not all effects have one for users
    std::vector<PresetsData> getAll (const Effect&);
    bool canSave (const Effect&);                       // one that isn't installed may have another name when it is back

    // Asks for the name, and tells the user when it fails. A texture that was edited for its text goes with the preset.
    void save (const Effect&, const SourceInfoGroup* texturesOfText = nullptr);
    bool load (Effect&, const PresetsData&, SourceInfoGroup* texturesOfText = nullptr);

    // The entries that give values up lie beside the one that saves them. Asks, unless "Undo" brings them back or all are as in new ones.
    bool mayLoseValues (const std::vector<const Effect*>&);
}
