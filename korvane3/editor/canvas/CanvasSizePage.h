// The page on which the canvas of a text gets another size, with its presets, and with or without what is on it.
#pragma once

#include <korvane3/editor/library/PanelFoot.h>
#include <korvane3/remixer/panels/CanvasSizeFields.h>
#include <kit/presets/PresetChooser.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/text/SkinCaption.h>

class CanvasPowerScaler : public juce::Component
{
public:
    CanvasPowerScaler();

    // Begins a visit.
    void RefreshComponent (const CanvasData&, const juce::String& presetName);
    void ResetBatchItemData();                                  // ends it without a word to `onFinished`, with the canvas as it is shown

    void finish (bool applies);                                 // as by one of its buttons

    const CanvasData& getCanvas() const                         { return canvas.getCanvas(); }
    const juce::String& getPresetName() const                   { return presets.getPreset(); }

    std::function<void (const CanvasData&)> onCanvasChange;     // to be shown: how the canvas of the beginning would become
    std::function<void()> onNameChange;                         // the canvas is kept as a preset, or its preset is gone
    std::function<void (bool isApplied)> onFinished;            // by a button. What isn't applied is for its host to take back

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    bool presetChosen (const PresetsData&);
    void canvasSizeChanged();

    bool isVisited = false;

    SkinCaption presetsCaption { "Presets", SkinColour::EffectsSelectionTextColour };
    PresetChooser presets { CanvasComponent::presetType };
    juce::Viewport viewport;
    CanvasComponent canvas { CanvasComponent::Proportions::linked, CanvasComponent::allSections };
    KvImageButton applyButton { "Apply" }, cancelButton { "Cancel" };
    SettingsBottomComp bottomBar;
};
