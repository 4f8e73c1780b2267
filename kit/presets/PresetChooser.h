// The stored presets of a type: one is chosen from the menu of the box; the menu of the button beside it keeps what a panel shows as a
// new one, and deletes those of the user.
#pragma once

#include <kit/database/PresetsDB.h>
#include <kit/presets/LoadPresetsButton.h>
#include <widgetry/buttons/MenuButton.h>

class PresetChooser : public juce::Component, juce::ChangeListener
{
public:
    explicit PresetChooser (const juce::String& presetType);
    ~PresetChooser() override;

    static constexpr const char* custom = "Custom";        // values that are no preset's

    void setType (const juce::String& newType)    { type = newType; }    // then comes setPreset()

    // The name of no preset is shown as "Custom". So is that of one of the user's which has other values than the panel; when he has
    // renamed it, the panel shows the new name.
    void setPreset (const juce::String& name);
    const juce::String& getPreset() const    { return box.getCurrentText(); }

    juce::StringArray ownEntries;                          // what the panel offers beside the presets
    bool offersCustom = true;                              // else that entry is there only while it is the one that is shown
    juce::String menuWord = "Preset";                      // what the menu says that it keeps

    // What was chosen: a preset, or an entry that has only a name. False: it can't be taken, and the old one stays.
    std::function<bool (const PresetsData&)> onChoose;
    std::function<void()> onNameChange;                    // by the user, who chose, kept or deleted one
    std::function<void()> onSaved;                         // after that, if he kept one

    std::function<juce::String()> getValue;                // of what the panel shows, as a preset keeps it
    std::function<bool (const juce::String& value)> isShown;    // whether the panel has a preset's values; unset: names alone tell
    std::function<juce::String()> getProposedName = [] { return custom; };

    void resized() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void choose();
    void showMenu();
    void save();
    void deletePreset (const PresetsData&);
    void tellName (const juce::String&);

    juce::String type, nameOfItem { custom };              // the latter as it was told, whatever is shown for it
    LoadPresetsButton box;
    MenuButton menuButton;
};
