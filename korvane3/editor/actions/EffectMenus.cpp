/*
 * Offers two menus for an effect's row: one acts on the selected effects of its layer, the other
 * on the row's own effect. Both take layer and effect from the row's user data. Changes to an
 * effect's values go through ChangeEffect, and deletions through DeleteEffects.
 */
#include <korvane3/editor/actions/EffectMenus.h>
#include <korvane3/editor/actions/EditorLayerCommands.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/remixer/effects/EffectPresets.h>

using namespace MvcCommonFunctions;

EditorCommands EffectSubHeaderAction::getCommands()
{
    auto& layer = row.GetUserData<LayerEffectInfo>()->layer;
    auto paste = EditorLayerCommands::pasteEffects (model);
    // Only the caption is replaced. The command still pastes into all selected owners, not just
    // into this row's layer.
    paste.caption = "Paste Effects";

    return { { "Copy Effects", true,
               [this, &layer] { EditorLayerCommands::copy (model, model.effectsOf (layer).getSelected()); }, MessageType::copyEffects },
             paste,
             { "Clear Effects", true, [this, &layer] { DeleteEffects (model, { &layer }, true); }, MessageType::clearEffects } };
}

// An effect leaves the curves that are drawn in its rows to the editor.
static void resetWithCurves (Effect& effect)
{
    effect.Reset();

    // The curves are emptied here because Reset leaves them as they were.
    for (int i = 0; i < effect.getNumberOfAttribute(); ++i)
        if (auto& attribute = *effect.getAttributeAt (i); attribute.type == ATTR_SPLINE)
            attribute.SetValue ({});
}

EditorCommands EffectSubHeaderAction::getPresetCommands()
{
    auto& layer = row.GetUserData<LayerEffectInfo>()->layer;
    auto& effect = *row.GetUserData<LayerEffectInfo>()->effect;
    const bool hasPresets = ! effect.GetUniqueEffectName().equalsIgnoreCase ("Gradient_Effect");      // its own library keeps those
    // The change is kept by copy, as the parameter is gone by the time the user picks the command.
    const auto changing = [&] (std::function<void()> change) { return [&, change] { ChangeEffect (model, layer, effect, change); }; };

    // Null without text; presets are then loaded and saved without textures.
    auto* textures = model.text != nullptr ? &model.text->getBlends() : nullptr;
    EditorCommands presets;

    if (hasPresets)
        for (auto& preset : EffectPresets::getAll (effect))
            presets.push_back ({ preset.presetName, true, changing ([=, &effect] { EffectPresets::load (effect, preset, textures); }) });

    // An effect that keeps its own library has an empty list here, so both loading and saving are
    // greyed out. Saving isn't wrapped in changing, as it leaves the effect as it is.
    return { { .caption = "Load Preset", .isPossible = ! presets.empty(), .subMenu = presets },
             { "Save Preset", hasPresets && EffectPresets::canSave (effect), [=, &effect] { EffectPresets::save (effect, textures); } },
             { "Reset Effect", true, changing ([&effect] { resetWithCurves (effect); }) },
             { "Delete Effect", true, [this, &layer, &effect]
               {
                   // DeleteEffects takes the selected effects, so this one is selected alone
                   // first. Of three selected effects, the other two then stay.
                   model.selectOnly (layer, &effect);
                   DeleteEffects (model, { &layer }, true);
               } } };
}
