/*
 * Edits the transformation, opacity and blend mode of a layer directly in the layer's data and
 * tells its own target about it, with the layer's id. SetData() has to come first: it chooses the
 * layer and builds the component with the values, which exists only if there are both a layer and
 * a composition. Edits made in that component come in through handleNotification(), which
 * refreshes the blend row and passes them on.
 */
#include <korvane3/remixer/effects/uncalled/TransformationPanel.h>
#include <korvane3/remixer/layers/LayerMattes.h>
#include <motionstage/scene/Composition.h>

TransformationPanel::TransformationPanel()
{
    // In the order of Part, because the index of a button is cast to the part that it resets.
    static constexpr std::pair<const char*, const char*> names[numParts]
    {
        { "ResetScale", "Reset Scale" }, { "ResetPosition", "Reset Position" }, { "ResetRotation", "Reset Rotation" },
        { "ResetFlip", "Reset Flip" }
    };
    for (int part = 0; part < numParts; ++part)
    {
        auto& button = *(resetButtons[(size_t) part] = std::make_unique<KvImageToggleButton> (names[part].first));
        button.setImages ({ "Reset_nor.png"_skin, "Reset_over.png"_skin });
        button.setClickingTogglesState (false);
        button.setTooltip (names[part].second);
        button.onClick = [this, part] { reset ((Part) part); };
        addAndMakeVisible (button);
    }

    addAndMakeVisible (blendRow);
    blendRow.onBlendMode = [this] (BlendMode mode) { SetBlendMode (mode); };

    blendRow.onOpacity = [this] (int opacity)
    {
        if (layer == nullptr)
            return;

        layer->transformation.opacity.value = opacity;
        updateTransformation();
        Notify (SettingsMessage::opacityChanged);
    };
}

void TransformationPanel::SetData (Layer* shownLayer, Composition* shownComposition)
{
    layer = shownLayer;
    composition = shownComposition;
    // The old component goes first, so values stays null if the layer or the composition is
    // missing.
    values.reset();

    if (layer != nullptr && composition != nullptr)
    {
        const auto* fit = LayerUserData::of (*layer);
        values = std::make_unique<KvTransformationsComponent> (*composition, layer->transformation,
                                                               fit != nullptr ? fit->transformationPresetName : juce::String());
        values->addTarget (this);
        addAndMakeVisible (*values);
    }

    setEnabled (values != nullptr);
    updateTransformation();
    resized();
}

void TransformationPanel::updateTransformation()
{
    // If there are values, there is a layer too, since SetData() builds them only with both. That
    // is why layer is used unchecked below.
    if (values == nullptr)
        return;

    values->updateTransformation (false);
    blendRow.show (layer->blendMode, layer->transformation.opacity.value);
}

void TransformationPanel::reset (Part part)
{
    if (values == nullptr)
        return;

    auto& t = layer->transformation;
    // Resetting the scale keeps a mirrored layer mirrored: (-0.4, 0.7) becomes (-1, 1). Resetting
    // the flip does the reverse and gives (0.4, 0.7). A scale of 0 counts as positive, and z stays
    // in both cases.
    const auto signOf = [] (double value) { return value < 0 ? -1.0 : 1.0; };

    if (part == scale)
        t.scale.value = { signOf (t.scale.value.x), signOf (t.scale.value.y), t.scale.value.z };
    else if (part == position)
        t.position.value = { 0, 0, t.position.value.z };
    else if (part == rotation)
        t.rotationZ.value = 0;
    else
        t.scale.value = { std::abs (t.scale.value.x), std::abs (t.scale.value.y), t.scale.value.z };

    // In the order of Part, too.
    constexpr VIDEOSETTINGS_MSG codes[numParts] { SettingsMessage::horizontalScaleChanged, SettingsMessage::transformationEdited,
                                                  SettingsMessage::rotationChanged, SettingsMessage::verticalScaleChanged };
    values->updateTransformation (true);
    Notify (codes[part]);
}

void TransformationPanel::SetBlendMode (BlendMode mode)
{
    if (layer == nullptr || composition == nullptr)
        return;

    // Has to be asked before the mode changes, to be compared with the answer afterwards.
    const bool didCut = cutsBelow (*layer);
    layer->blendMode = mode;

    // The layer below has the next higher index. Its matte is touched only if the layer starts or
    // stops cutting; a change between two modes that both cut, or both don't, leaves it alone, and
    // so does a lowest layer.
    if (auto* below = composition->GetLayerAt (layer->index + 1); below != nullptr && cutsBelow (*layer) != didCut)
        setMatteFrom (*layer, *below);

    Notify (SettingsMessage::transformationEdited);
    Notify (SettingsMessage::effectChanged);
}

void TransformationPanel::handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&)
{
    // A new height changes nothing in the layer, so it ends here with a new layout and isn't
    // passed on.
    if (code == SettingsMessage::panelHeightChanged)
        return resized();

    // The preset is noted only if the layer has user data and the message carries a preset.
    if (auto* fit = LayerUserData::of (*layer))
        if (const auto* preset = data.as<TransformationPresetData>())
            std::tie (fit->scaleType, fit->transformationPresetName) = std::tuple ((SCALE_TYPE) preset->scaleType, preset->presetName);

    blendRow.show (layer->blendMode, layer->transformation.opacity.value);
    Notify (code);
}

void TransformationPanel::Notify (VIDEOSETTINGS_MSG code)
{
    // The target gets the address of a local copy, which is gone once this method returns.
    auto id = layer->uniqueId;
    notifyTarget (code, &id);
}

void TransformationPanel::resized()
{
    constexpr int rowHeight = 20;
    auto area = getLocalBounds();
    blendRow.setBounds (area.removeFromTop (rowHeight));

    // Laid out from the right, so the button for the scale is the rightmost and the one for the
    // flip the leftmost.
    for (auto buttons = area.removeFromBottom (rowHeight); auto& button : resetButtons)
        button->setBounds (buttons.removeFromRight (rowHeight).reduced (2));

    if (values != nullptr)
        values->setBounds (area.withHeight (values->calculateHeight()));
}
