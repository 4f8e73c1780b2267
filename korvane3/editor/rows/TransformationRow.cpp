/*
 * Puts the remixer's transformation panel into a row of the editor. The panel changes the layer
 * first and then notifies; the row takes that change back and hands it to
 * MvcCommonFunctions::SetValue. For that it needs the state that was last shown, which each run of
 * `follow` keeps in the panel.
 */
#include <korvane3/editor/rows/TransformationRow.h>
#include <korvane3/editor/actions/RowActions.h>
#include <korvane3/editor/model/LayerEdits.h>
#include <korvane3/remixer/effects/LayerTransformations.h>

namespace
{
    // The remixer's panel, which tells of a change when it is made. The row knows how things were before.
    struct Panel : KvTransformationsComponent, KvSettingsTarget
    {
        Panel (K4CompositionModel& model, Layer& layer, juce::int64 id)
            : KvTransformationsComponent (model.composition, layer.transformation, {}), controller (&model.controller), widgetId (id)
        {
            addTarget (this);
        }

        void handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&) override
        {
            const bool isEdit = code != SettingsMessage::panelHeightChanged;

            // The reference is weak, so a notification that comes after the controller's end does
            // nothing. Every code but panelHeightChanged counts as an edit.
            if (controller != nullptr)
                controller->PerformActionForWidget ({ .messageType = isEdit ? MessageType::effectChanged : MessageType::heightChanged,
                                                      .widgetId = widgetId, .payload = data });
        }

        const juce::WeakReference<Controller> controller;
        const juce::int64 widgetId;
        KeptState shown;
    };
}

Combination::Ptr CreateTransformationCombination::GetTransformationCombination (K4CompositionModel& model, Layer& layer)
{
    const auto made = std::make_shared<Combination>();
    auto& row = *made;
    row.SetDragDescription ("Transformation");

    auto& widget = row.AddWidget (0, WidgetKind::custom, "Transformation");
    widget.compWidth = widget.compHeight = -1;
    widget.SetCustomComponent (std::make_unique<Panel> (model, layer, widget.GetWidgetUniqueId()));
    auto& panel = static_cast<Panel&> (*widget.GetCustomComponent());
    const auto value = EditedValues::ofTransformation (layer);

    ActionInterface::bind (ActionType::plain, row, model).on (widget, [&, value] (const K4TimeLineUIMessage& message)
    {
        if (message.messageType == MessageType::heightChanged)
            return model.refresh();

        const auto* preset = std::any_cast<EventData> (message.payload).as<TransformationPresetData>();

        if (auto* fit = LayerUserData::of (layer); fit != nullptr && preset != nullptr)
            std::tie (fit->scaleType, fit->transformationPresetName) = std::tuple ((SCALE_TYPE) preset->scaleType, preset->presetName);

        // The order matters: the new state is read before the old one is put back, or the edit
        // would be lost. If a rotation went from 0 to 90, `after` keeps 90, the layer returns to
        // 0, and SetValue is given what brings back 90.
        const auto after = value();
        panel.shown.restore();
        MvcCommonFunctions::SetValue (model, layer, value, after.restore);
    });

    row.follow = [&, value]
    {
        // What is kept here is what the next edit is taken back to. The height is asked for only
        // after the panel was updated.
        panel.shown = value();
        panel.updateTransformation (false);
        row.SetHeight (panel.calculateHeight());

        if (const auto* fit = LayerUserData::of (layer))
            panel.setTransformationPreset (fit->transformationPresetName);
    };

    return made;
}
