// Edits how a layer stands in its composition: size, position, rotation, opacity and flip, or all of them at once by a preset. Only
// the values for the whole layer; keyframes stay as they are.
#pragma once

#include <korvane3/data/records/LayerUserData.h>
#include <korvane3/remixer/effects/NumberPair.h>
#include <korvane3/remixer/effects/RowPanel.h>
#include <kit/database/PresetsDB.h>
#include <motionstage/animation/Transformation.h>

class Composition;

class KvTransformationsComponent : public RowPanel, public juce::DragAndDropTarget, juce::ChangeListener
{
public:
    KvTransformationsComponent (const Composition&, Transformation&, const juce::String& presetName);
    ~KvTransformationsComponent() override    { PresetsDB::changes().removeChangeListener (this); }

    const Transformation& getTransformation() const    { return transformation; }

    // Shows the values as they are now. With `showCustom` they are no longer those of a preset.
    void updateTransformation (bool showCustom);
    void setTransformationPreset (const juce::String& name);    // as "Custom" when the layer has other values than that preset

    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void edited (VIDEOSETTINGS_MSG);
    void tell (VIDEOSETTINGS_MSG, const juce::String& presetName, SCALE_TYPE);
    void placeHeader (juce::Rectangle<int>) override;

    //---- Presets: the ways to fit a layer into its canvas, and those that the user stored

    // Which edits have replaced. Who takes them back has it again, so that the layer goes on following its canvas.
    struct ReplacedPreset
    {
        juce::String name;
        Transformation values;
        juce::Point<int> canvas;
    } replaced;

    juce::String findPresetAfterEdit() const;
    static SCALE_TYPE scaleTypeOf (const juce::String& presetName);

    void AddItemsToPresetCombo();
    void listPresetsAgain();
    void choosePreset();
    void fit (SCALE_TYPE);
    void applyStored (int row);
    void showPresetMenu();
    void savePreset();
    void deletePreset (const PresetsData&);
    void presetsChanged (const juce::String& nameToShow);

    static constexpr auto customName = "Custom";

    const Composition& composition;
    Transformation& transformation;
    TransformationPresetData presetRecord;
    std::vector<PresetsData> stored;

    juce::ComboBox presetCombo { "Transformation Preset" }, flipCombo { "Flip" };
    MenuButton presetButton { "Preset Batch Button", "Presets" };
    NumberPair scale { "Scale", NumberPair::linkable }, position { "Position", NumberPair::separate };
    KvDraggableLabel rotation { "Rotation", 0 }, opacity { "Opacity", 100 };
};
