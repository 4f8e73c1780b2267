#include <korvane3/editor/rows/LayerRows.h>
#include <korvane3/editor/actions/RowActions.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/editor/rows/EffectRows.h>
#include <korvane3/editor/rows/PaintRoutines.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <korvane3/remixer/layers/LayerPanel.h>

using namespace MvcCommonFunctions;
using namespace RowParts;

static Combination::Ptr makeTitleRow (Layer& layer, const char* kind)
{
    auto row = std::make_shared<Combination>();
    row->SetHeight (34);
    row->SetOpenState (false);
    row->SetHasPopupMenuOnRightClick (true);
    row->SetDragDescription (kind);
    row->SetUserData (std::make_unique<LayerEffectInfo> (layer));
    row->SetPaintRoutine<LayerPaintRoutine>();
    return row;
}

static void showNumberOfEffects (WidgetProperties& arrow, size_t number)
{
    arrow.normalImage = number > 0 ? "arrow_effectsNormal.png"_skin : "arrow_normal.png"_skin;
    arrow.downImage = number > 0 ? "arrow_effectsDown.png"_skin : "arrow_down.png"_skin;
    arrow.comboText = number > 0 ? juce::String (number) + " Effect(s) applied" : juce::String();
}

//---- Layers

Combination::Ptr CreateLayerCombination::GetLayerCombination (Model& model, Layer& layer)
{
    const auto made = makeTitleRow (layer, "Layer");
    auto& row = *made;
    row.SetIndent (0, indent);
    row.SetIsDragAndDropEnabled (true);

    auto& arrow = addArrow (row, 10);
    auto& light = addButton (row, "OnOffButton", "Led_off.png"_skin, "Led_on.png"_skin, {}, 8);
    addThumbnail (row, 15);
    auto& name = row.AddWidget (0, WidgetKind::editableLabel, "LayerName");
    name.border.setLeft (10);

    auto& action = ActionInterface::bind (ActionType::layer, row, model);
    const bool selects = model.family == Model::customFonts;
    action.foldsWith (arrow, selects);
    action.on (light, [&] (auto& message) { ChangeLayer (model, layer, [&] { layer.visible = message.toggleState; }); }, selects);

    action.on (name, [&] (auto& message)
    {
        const auto typed = message.text.trim();
        ChangeLayer (model, layer, [&] { layer.name = typed.isNotEmpty() ? typed : layer.name; });
    });

    row.follow = [&]
    {
        row.SetIsCombinationSelected (layer.selected);
        showNumberOfEffects (arrow, model.effectsOf (layer).getAll().size());
        light.toggleState = layer.visible;
        name.text = layer.name;

        if (row.IsOpen() && row.GetCombinationCount() == 0)
            model.addRowsOfLayer (row, layer);
    };

    return made;
}

// The fraction is cut off. Steps of a tenth don't add up exactly.
static int wholePercentOf (double opacity)    { return (int) (opacity + 0.001); }

static Combination::Ptr makeBlendRow (Model& model, Layer& layer, bool addsEffects)
{
    const auto made = std::make_shared<Combination>();
    auto& row = *made;
    row.SetIndent (0, indent);
    row.SetPaintRoutine<EffectMainHeaderPaintRoutine>();
    auto& action = ActionInterface::bind (ActionType::plain, row, model);

    addCaption (row, "Mode", SkinColour::EffectsSelectionTextColour, 40);
    auto& mode = addBlendModes (row, "ModeComboBox");
    mode.compWidth = 85;

    if (addsEffects)
        CreateEffectsCombination::offerEffects (model, layer, action, addMenuButton (row, "AddFXBtn", "Add an effect", "Fx", 18),
                                                AddEffectMenu::textureFill | AddEffectMenu::gradientFill | AddEffectMenu::flipFlops
                                                    | AddEffectMenu::firstTexture);

    auto& opacity = addNumber (row, "OpacityDraggableLabel", 0, 100);
    onTheRight (addCaption (row, "Opacity", SkinColour::EffectsSelectionTextColour, 52));

    action.on (mode, [&] (auto& message) { ChangeLayer (model, layer,
                                                        [&] { layer.blendMode = KvLayerComponent::GetModeForString (message.text); }); });
    action.on (opacity, [&] (auto& message)
    {
        ChangeLayer (model, layer, [&] { layer.transformation.opacity.value = wholePercentOf (message.value); });
    });

    row.follow = [&]
    {
        mode.comboText = KvLayerComponent::GetStringForMode (layer.blendMode);
        opacity.value = layer.transformation.opacity.value;
    };

    return made;
}

Combination::Ptr CreateLayerCombination::CreateAddEffectCombination (Model& model, Layer& layer)
{
    return makeBlendRow (model, layer, true);
}

Combination::Ptr CreateLayerCombination::AddBlendModeCombinationForGBK (Model& model, Layer& layer)
{
    return makeBlendRow (model, layer, false);
}

//---- The composite layer

Combination::Ptr CreateCompositeLayerCombination::GetCompositeLayerAddEffectCombination (Model& model)
{
    auto& layer = model.getCompositeLayer();
    const auto contents = std::make_shared<Combination>();
    contents->SetHeight (0);
    contents->SetOpenState (false);
    contents->SetDragDescription ("CompLayerAddFxParent");
    contents->SetUserData (std::make_unique<LayerEffectInfo> (layer));

    auto& row = contents->AddCombination (std::make_shared<Combination>());
    row.SetPaintRoutine<EffectMainHeaderPaintRoutine>();
    CreateEffectsCombination::offerEffects (model, layer, ActionInterface::bind (ActionType::plain, row, model),
                                            addMenuButton (row, "AddFXBtn", "Add an effect", "Add Effect", 75),
                                            AddEffectMenu::usualEffects);
    CreateEffectsCombination::followEffects (model, *contents, layer);
    return contents;
}

Combination::Ptr CreateCompositeLayerCombination::GetCompositeLayerCombination (Model& model, Combination& contents)
{
    auto& layer = model.getCompositeLayer();
    const auto made = makeTitleRow (layer, "CompLayer");
    auto& row = *made;
    auto& arrow = addArrow (row, 10);
    addThumbnail (row, 12).background = juce::Colours::black;
    addCaption (row, "Composite Layer", SkinColour::SettingsHeadingSelectedTextColour, 0, 10);
    ActionInterface::bind (ActionType::compositeLayer, row, model).foldsWith (arrow);

    row.follow = [&]
    {
        row.SetIsCombinationSelected (layer.selected);
        showNumberOfEffects (arrow, model.effectsOf (layer).getAll().size());
        contents.SetOpenState (row.IsOpen());
    };

    return made;
}
