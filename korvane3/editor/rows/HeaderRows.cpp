#include <korvane3/editor/rows/HeaderRows.h>
#include <korvane3/editor/rows/RowParts.h>
#include <korvane3/remixer/layers/LayerPanel.h>

using namespace RowParts;

void CompositionMainHeaderCombination::UpdateObserver (const K4UIActionInfo& update)
{
    auto* layer = update.changeKind == layerWasSelected ? model.composition.GetLayerWithUniqueID (update.uuid) : nullptr;

    if (layer == nullptr || model.getSelectedOwners() == std::vector { layer })
        return;

    auto id = update.uuid;
    model.selectOnly (*layer);
    model.refresh();
    model.tellHost (SettingsMessage::layerSelected, EventData (&id));
}

Combination& LayerOptionsMainHeaderCombination::addSection (const char* caption)
{
    auto& title = AddCombination (std::make_shared<Combination>());
    auto& values = AddCombination (std::make_shared<Combination>());
    title.SetHeight (25);
    values.SetHeight (25);
    addCaption (title, caption, SkinColour::LabelTextColour);
    return values;
}

LayerOptionsMainHeaderCombination::LayerOptionsMainHeaderCombination (K4CompositionModel& model, Layer& shown)
{
    constexpr double most = 999999;
    auto& mode = onTheRight (addBlendModes (addSection ("Blend Mode"), "BlendCombo"));
    auto& scale = addSection ("Scale");
    auto& scaleY = addNumber (scale, "Scale Y", -most, most, 0.1);
    auto& scaleX = addNumber (scale, "Scale X", -most, most, 0.1);
    auto& position = addSection ("Position");
    auto& y = addNumber (position, "Position Y", -most, most);
    auto& x = addNumber (position, "Position X", -most, most);
    auto& rotation = addNumber (addSection ("Rotation"), "Rotation", -360, 360);
    auto& flip = onTheRight (addSection ("Flip").AddWidget (0, WidgetKind::comboBox, "FlipCombo"));
    auto& opacity = addNumber (addSection ("Opacity"), "Opacity", 0, 100);

    flip.items = { "No Flip", "Horizontal", "Vertical", "Both" };
    mode.compWidth = flip.compWidth = -0.5;

    for (auto* widget : { &mode, &scaleX, &scaleY, &x, &y, &rotation, &flip, &opacity })
        widget->enabled = false;

    follow = [&, id = shown.uniqueId]
    {
        const auto* layer = model.composition.GetLayerWithUniqueID (id);

        for (auto& row : GetCombinationList())
            row->SetHidden (layer == nullptr);

        if (layer == nullptr)
            return;

        const auto& place = layer->transformation;
        mode.comboText = KvLayerComponent::GetStringForMode (layer->blendMode);
        scaleX.value = 100 * place.scale.value.x;
        scaleY.value = 100 * place.scale.value.y;
        x.value = (int) (model.composition.width / 2 + place.position.value.x);
        y.value = (int) (model.composition.height / 2 - place.position.value.y);
        rotation.value = (int) juce::radiansToDegrees (place.rotationZ.value) % 360;
        flip.value = 1 + (scaleX.value < 0 ? 1 : 0) + (scaleY.value < 0 ? 2 : 0);
        opacity.value = place.opacity.value;
    };

    follow();
}
