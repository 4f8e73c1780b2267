#include <korvane3/editor/rows/OptionRows.h>
#include <korvane3/editor/actions/RowActions.h>
#include <korvane3/editor/actions/EditorLayerCommands.h>
#include <korvane3/editor/library/LibraryVisit.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/model/LettersWithLayers.h>
#include <korvane3/editor/rows/PaintRoutines.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/presets/SavedEffects.h>
#include <kit/KvEventHandler.h>
#include <widgetry/dialogs/MessageDialog.h>

using namespace RowParts;

Combination::Ptr OptionRows::GetMoreOptionsCombination (K4CompositionModel& model)
{
    const auto row = std::make_shared<Combination>();
    row->SetDragDescription ("MoreOptions");
    row->SetPaintRoutine<EffectSubHeaderPaintRoutine>();
    auto& action = ActionInterface::bind (ActionType::moreOptions, *row, model);
    action.showsMenuWith (addMenuButton (*row, "MoreOptionsBtn", "Layers and fonts", "More Options", 90),
                          [&action] { return action.getCommands(); });
    return row;
}

Combination::Ptr OptionRows::GetExtraOptionsCombination (K4CompositionModel& model)
{
    const auto row = std::make_shared<Combination>();
    row->SetDragDescription ("ExtraOptions");
    row->SetDrawBorder (false);
    auto& button = onTheRight (addButton (*row, "ExtraOptionsBtn", "NewLayer_nor.png"_skin, "NewLayer_over.png"_skin,
                                          "NewLayer_over.png"_skin, 3));
    button.comboText = "Add New Layer";
    auto& action = ActionInterface::bind (ActionType::plain, *row, model);
    action.showsMenuWith (button, [&model] { return EditorLayerCommands::newGlyphLayers (model); });
    return row;
}

static SourceInfoGroup* texturesOf (K4CompositionModel& model)    { return model.text != nullptr ? &model.text->getBlends() : nullptr; }

// For hosts without a page that shows the library.
static EditorCommands listLibrary (K4CompositionModel& model, Layer& layer, Effect& effect)
{
    auto packages = EffectLibrary::getFolder (effect).findChildFiles (juce::File::findFiles | juce::File::ignoreHiddenFiles, true, "*.tz*",
                                                                      juce::File::FollowSymlinks::no);
    packages.sort();
    EditorCommands commands;

    for (auto& package : packages)
        commands.push_back ({ package.getFileNameWithoutExtension(), true, [&, package]
        {
            juce::String fault;
            MvcCommonFunctions::ChangeEffect (model, layer, effect,
                                              [&] { fault = EffectLibrary::apply (package, effect, texturesOf (model)); });

            if (fault.isNotEmpty())
                Utilities::showErrorMessageDialog (TzDialogError, fault);
        } });

    if (commands.empty())
        commands.push_back ({ "The library is empty", false, [] {} });

    return commands;
}

Combination::Ptr OptionRows::GetBrowseLibraryCombination (K4CompositionModel& model, Layer& layer, Effect& effect)
{
    // Gradients and flip-flops have it in editors of their own.
    const bool isExtruded = effect.GetUniqueEffectName().equalsIgnoreCase ("CG_TypeliftEffect");

    if (! isExtruded && ! GenericSettingsBrowserAction::IsBrowseLibrarySupported (effect.GetUniqueEffectName()))
        return nullptr;

    const auto row = std::make_shared<Combination>();
    row->SetIndent (0, indent);

    auto& browse = row->AddWidget (0, WidgetKind::imageButton, "Browse Library");
    browse.text = browse.name;
    browse.colour = SkinColour::BatchItemBorderSelectedColour;
    browse.compWidth = 85;
    browse.border.setLeft (10);
    auto& save = onTheRight (addButton (*row, "Save", "savePreset_Nor.png"_skin, "savePreset_Nor.png"_skin, "savePreset_over.png"_skin));
    save.comboText = "Save as Preset to effect Library";

    auto& action = ActionInterface::bind (ActionType::plain, *row, model);
    action.on (save, [&] (auto&) { EffectLibrary::SaveEffect (effect, texturesOf (model)); });

    if (! model.canBrowseLibraries)
        action.showsMenuWith (browse, [&] { return listLibrary (model, layer, effect); });
    else
        action.on (browse, [&, isExtruded] (auto&)
        {
            EffectLibraryRequest request { &layer, &effect };
            model.tellHost (isExtruded ? SettingsMessage::browseTypeliftLibrary : SettingsMessage::browseEffectLibrary,
                            EventData (&request));
        });

    return row;
}
