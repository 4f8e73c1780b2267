#include <korvane3/remixer/effects/KvEffectComponent.h>
#include <korvane3/presets/EffectLibrary.h>
#include <kit/database/PresetsDB.h>
#include <kit/presets/SavePresetDialog.h>
#include <markupscan/ForeignXml.h>
#include <motionstage/effects/Effect.h>
#include <widgetry/dialogs/MessageDialog.h>

// What these are made of, a preset can't hold.
static bool canHavePresets (const Effect& effect)
{
    static const juce::StringArray without { "Gradient_Effect", "Color Flip Flop", "Texture Flip Flop" };
    return ! without.contains (effect.GetUniqueEffectName(), true);
}

// The user's presets of an effect go by its name in the interface.
static std::vector<PresetsData> presetsOf (const Effect& effect)
{
    return canHavePresets (effect) ? PresetsDB::getPresetRecord (effect.GetEffectNameForDisplay()) : std::vector<PresetsData>();
}

void KvEffectComponent::showPresets()
{
    enum { save = 1, reset, remove, browsePresets, browseTextures, firstPreset };

    const auto presets = presetsOf (effect);
    juce::PopupMenu menu, toLoad;

    for (int item = firstPreset; auto& preset : presets)
        toLoad.addItem (item++, preset.presetName);

    menu.addSubMenu ("Load Preset", toLoad, ! presets.empty());
    menu.addItem (save, "Save Preset", canHavePresets (effect));

    if (EffectLibrary::hasPresets (effect))
        menu.addItem (browsePresets, "Browse Library");

    if (const auto fill = Fill::of (&effect))
        menu.addItem (browseTextures, fill->isPattern() ? "Pattern Library" : "Texture Library");

    menu.addItem (reset, "Reset Effect");
    menu.addItem (remove, "Delete Effect");

    switch (const int chosen = presetsButton.show (menu))
    {
        case 0:         return;
        case save:      return savePreset();
        case reset:     return resetEffect();
        case browsePresets:
        case browseTextures:
            return EffectLibrary::browse (effect, chosen == browseTextures, [this] { UpdateEffectUI (true); tellChanged(); });

        case remove:
            juce::Logger::writeToLog (effect.GetEffectNameForDisplay() + " effect is deleted.");
            notifyTarget (SettingsMessage::effectRemoved, &index);
            return;

        default:        return loadPreset (presets[(std::size_t) (chosen - firstPreset)]);
    }
}

void KvEffectComponent::savePreset()
{
    const SafePointer<KvEffectComponent> stillThere (this);
    SavePresetDialog dialog (effect.GetEffectNameForDisplay(), {});

    if (dialog.run() != 1 || stillThere == nullptr)
        return;

    const PresetsData preset { .presetType = effect.GetEffectNameForDisplay(),
                               .presetValue = effect.getXmlElement (0)->toString (juce::XmlElement::TextFormat().singleLine()),
                               .presetName = dialog.getPresetName() };

    if (PresetsDB::addPresetRecord (preset))
        juce::Logger::writeToLog (preset.presetName + " preset is saved");
    else
        Utilities::showErrorMessageDialog (TzDialogError, "The preset could not be saved.");
}

void KvEffectComponent::loadPreset (const PresetsData& preset)
{
    const auto xml = xml::parseForeign (preset.presetValue);

    if (xml == nullptr || ! effect.LoadDataFromXml (*xml))
    {
        Utilities::showErrorMessageDialog (TzDialogError, "The preset '" + preset.presetName + "' could not be read.");
        return;
    }

    juce::Logger::writeToLog ("Preset with name " + preset.presetName + " is loaded.");
    UpdateEffectUI (true);
    tellChanged();
}

void KvEffectComponent::resetEffect()
{
    juce::Logger::writeToLog ("Reset effect is clicked");
    effect.Reset();
    UpdateEffectUI (true);
    tellChanged();
}

//---- The effect library

void KvEffectComponent::SaveTypeliftEffect()    { EffectLibrary::SaveEffect (effect); }
