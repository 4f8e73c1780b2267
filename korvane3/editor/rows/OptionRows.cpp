#include <korvane3/editor/rows/OptionRows.h>
#include <korvane3/editor/actions/ActionInterface.h>
#include <korvane3/editor/actions/EditorLayerCommands.h>
#include <korvane3/editor/rows/PaintRoutines.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/presets/EffectLibrary.h>

using namespace RowParts;

Combination::Ptr OptionRows::GetMoreOptionsCombination (K4CompositionModel& model)
{
    const auto row = std::make_shared<Combination>();
    row->SetDragDescription ("MoreOptions");
    row->SetPaintRoutine<EffectSubHeaderPaintRoutine>();
    auto& action = ActionInterface::bind (ActionType::moreOptions, *row, model);
    action.showsMenuWith (addMenuButton (*row, "MoreOptionsBtn", "More Options", 90), [&action] { return action.getCommands(); });
    return row;
}

Combination::Ptr OptionRows::GetExtraOptionsCombination (K4CompositionModel& model)
{
    const auto row = std::make_shared<Combination>();
    row->SetDragDescription ("ExtraOptions");
    row->SetDrawBorder (false);
    auto& button = onTheRight (addButton (*row, "ExtraOptionsBtn", "NewLayer_nor.png"_skin, "NewLayer_over.png"_skin, "NewLayer_over.png"_skin, 3));
    button.comboText = "Add New Layer";
    ActionInterface::bind (ActionType::plain, *row, model).showsMenuWith (button, [&model] { return EditorLayerCommands::newGlyphLayers (model); });
    return row;
}

Combination::Ptr OptionRows::GetBrowseLibraryCombination (K4CompositionModel& model, Layer& layer, Effect& effect)
{
    if (! EffectLibrary::hasPresets (effect))
        return nullptr;

    const auto row = std::make_shared<Combination>();
    row->SetIndent (0, indent);

    auto& browse = row->AddWidget (0, WidgetKind::imageButton, "Browse");
    browse.text = "Browse Library";
    browse.colour = SkinColour::BatchItemBorderSelectedColour;
    browse.compWidth = 100;
    browse.border.setLeft (23);
    auto& save = onTheRight (addButton (*row, "Save", "savePreset_Nor.png"_skin, "savePreset_Nor.png"_skin, "savePreset_over.png"_skin));
    save.comboText = "Save as Preset to effect Library";

    auto& action = ActionInterface::bind (ActionType::plain, *row, model);
    action.on (save, [&effect] (auto&) { EffectLibrary::SaveEffect (effect); });

    action.on (browse, [&] (auto&)
    {
        EffectLibraryRequest request { &layer, &effect };
        const bool isExtruded = effect.GetUniqueEffectName().equalsIgnoreCase ("CG_TypeliftEffect");
        model.tellHost (isExtruded ? SettingsMessage::browseTypeliftLibrary : SettingsMessage::browseEffectLibrary, EventData (&request));
    });

    row->follow = [&model, &browse] { browse.enabled = model.canBrowseLibraries; };
    return row;
}
