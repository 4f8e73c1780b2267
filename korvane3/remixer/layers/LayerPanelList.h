// The layers of a composition, one panel below the other, the topmost layer first. Only here do panels change which layers there are
// and in which order. What its owner has to know goes to the targets: all that the panels tell and that isn't done here.
#pragma once

#include <korvane3/data/state/K4UIStateInfo.h>
#include <korvane3/presets/AlternateSets.h>
#include <korvane3/remixer/PanelMessages.h>
#include <korvane3/remixer/layers/LeavingPanels.h>

class Composition;
class KvLayerComponent;
class Layer;

class KvVideoCompositionComponent : public juce::Component, public KvSettingsNotifier, public KvSettingsTarget,
    public juce::DragAndDropTarget
{
public:
    KvVideoCompositionComponent();
    ~KvVideoCompositionComponent() override;

    // None empties the list. The composition stays its owner's, and must live until then.
    void setItemBatchData (Composition*);
    void setUIStateMap (UIStateInfoMap*);                       // for later fills: which panels stood open; null remembers nothing

    // What the panels offer, those that stand and those to come
    void SetRequiredComponentsForLayerComponents (int sections);    // a sum of KvLayerComponent::Section
    void SetLayerComponentsDraggable (bool);                    // nothing in the program calls this, nor the next two
    void SetLayersToShowBlendAndOpacity (bool);
    void SetRightClickOptionEnabled (bool);                     // name, visibility, menu and keys of each layer

    void SetEffectOffer (int);                                  // a sum of AddEffectMenu::Offer

    // Makes the panels to come; by default plain ones.
    std::function<std::unique_ptr<KvLayerComponent> (Composition&, Layer&)> makePanel;

    const juce::OwnedArray<KvLayerComponent>& GetLayerComponents() const    { return panels; }
    int getEffectsComponentHeight() const;                      // as high as the list wants to be

    //---- Selection. It belongs to the layers, and the canvas changes it too.

    std::vector<KvLayerComponent*> GetSelectedLayerComps() const;           // from the top
    void SelecteLayerWithID (const juce::Uuid&);                // and no other; nothing for an unknown one
    void DeselectAllLayers();
    bool IsAnyLayerDraggedIsAbove (const KvLayerComponent*) const;

    //---- Layers

    void AddLayerComponent (std::unique_ptr<Layer>);            // above the first selected one; it becomes the selected one
    void DuplicateLayer (bool activeOnly = false);              // each selected one; the copies are selected then
    void DeleteLayerComponent();                                // the selected ones
    void ReArrangeLayersDroppedOn (int position);               // the selected ones go there

    // A layer that cuts through below is the matte of the next one.
    void UpdateMatteBelow (const KvLayerComponent&);

    // Nothing in the program calls these.
    void CreateLayerNameFor (Layer&, bool keepName);            // that no other layer has. By default it takes its source's
    void ChangeSourcesForTheLayers (int source);                // of the first selected one
    static void SetRemixerStateForAllLayers (Composition*);     // only the first layer is edited on the canvas

    //---- Alternates: layers of which one is shown. Only lists with a record of such sets have them; they keep it up to date.
    // Nothing in the program calls this.

    void SetAlternateSets (AlternateSets*);                     // for later fills; outlives them
    void ShowAlternate (KvLayerComponent&, Layer&);             // in place of the one that the panel shows
    void CreateAlternateLayerFromSelection();                   // the first selected panel takes the others' layers
    bool AddSelectedItemsAsAlternateGroupTo (KvLayerComponent*);    // the first of them is shown then
    void UngroupAltrenateLayers();                              // of the lowest selected panel that has some

    //---- What others changed: the canvas, or other panels of the item

    void updateFromLayerSettings (const juce::Uuid* layer, bool showCustom);    // null: all layers
    void reCreateMaskUI();
    void updateMask (int index);                                // of the selected layer, as is the next
    void deleteMask (int index = -1);                           // without an index the selected one
    void setMaskMode (bool on);
    void setControlsEnabled (bool);

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDragEnter (const SourceDetails&) override;
    void itemDragExit (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;

private:
    using Layers = std::vector<Layer*>;
    using NewLayers = std::vector<std::unique_ptr<Layer>>;

    KvLayerComponent* addPanel (Layer&, int position);
    void AddLayerComponent (NewLayers, int shown);
    void insertLayers (const Layers&, int position);            // that are in the composition elsewhere
    Layers takeAlternatesFor (KvLayerComponent&, bool& changesPicture);     // those of the other selected panels, which go
    void combined (KvLayerComponent&, const Layers& cutBefore);
    void retire (KvLayerComponent&, std::shared_ptr<void> shown = nullptr);
    KvLayerComponent& replacePanel (KvLayerComponent&, Layer& shown, Layers);
    Layers getCutLayers() const;                                // whose matte is the layer above
    void refreshMattes (const Layers& cutBefore);               // after a change of which layers there are, or of their order
    void updateAlternateSets();
    template <typename Function> void configure (Function&&);
    KvLayerComponent* getPanelWithMasks() const;
    void selectOnly (Layer&);
    void copyEffects();
    void pasteEffects();

    Composition* composition = nullptr;
    juce::OwnedArray<KvLayerComponent> panels;
    UIStateInfoMap* uiStates = nullptr;
    AlternateSets* alternateSets = nullptr;
    LeavingPanels leavingPanels;

    int sections, effectOffer;
    bool draggable = false, showsBlendAndOpacity = false, hasCommands = false;
    bool isDropAtEnd = false;
};
