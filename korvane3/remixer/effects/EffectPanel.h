// Edits one effect of a layer: a header with its name and presets, and below it an editor for each parameter, which fold away.
//
// The effect's result shows in the preview after effectChanged. The panel asks for its removal with effectRemoved or clearEffects;
// the layer's panel then takes effect and panel away.
#pragma once

#include <korvane3/remixer/PanelMessages.h>
#include <korvane3/remixer/effects/PanelButtons.h>
#include <korvane3/remixer/effects/attributes/KvAttributeComponent.h>
#include <korvane3/remixer/layers/LeavingPanels.h>
#include <widgetry/text/SkinCaption.h>

class Effect;
struct PresetsData;

class KvEffectComponent : public juce::Component, public KvSettingsNotifier, public juce::DragAndDropTarget,
                          MessageBroadcaster<AttributeEditorMessage>::Listener
{
public:
    KvEffectComponent (Effect&, int index);
    ~KvEffectComponent() override;

    Effect& getEffect() const               { return effect; }
    int getIndex() const                    { return index; }
    void setIndex (int i)                   { index = i; }

    int calculateHeight() const;
    void SetHeaderXPosition (int);          // where the header begins
    void SetIndent (int);                   // of the parameters' names, from there
    void setUIStateInfo (K4UIStateInfo&);   // remembers what stands open; lives longer than the panel
    void setControlsEnabled (bool);

    // Shows the effect as it is now. An effect that got other parameters needs new editors.
    virtual void UpdateEffectUI (bool rebuild);
    KvAttributeComponent* GetAttributeComponentAtIndex (int) const;        // null outside the list

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDragEnter (const SourceDetails&) override;
    void itemDragMove (const SourceDetails&) override;
    void itemDragExit (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;

    static constexpr int headerHeight = 19;

private:
    void addEditors();
    void placeEditors();
    void changeListenerCallback (const AttributeEditorMessage&) override;

    void select (juce::ModifierKeys = {});
    void tellChanged();
    void showContextMenu();

    //---- Presets

    void showPresets();
    void loadPreset (const PresetsData&);
    void resetEffect();
    void SaveTypeliftEffect();              // as a package of the effect library

    Effect& effect;
    int index;
    int headerX = 20, indent = 10;
    bool controlsEnabled = true, isPressedAlone = false;    // by the mouse, without a key that adds to the selection
    K4UIStateInfo* uiState = nullptr;

    SkinCaption nameLabel;
    juce::ToggleButton enableButton { "enableEffect" };
    FoldButton expandButton { "toggleAttributes" };
    MenuButton presetsButton { "Presets PopUpBtn", "Presets" };
    KvImageToggleButton saveButton { "Save effect" };       // of effects that the library takes
    std::vector<std::unique_ptr<KvAttributeComponent>> editors;
    LeavingPanels leavingEditors;

    enum class DropMark { none, above, below } dropMark = DropMark::none;
};
