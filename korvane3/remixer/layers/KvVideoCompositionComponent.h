// The layers of a composition, one panel below the other, the topmost layer first. Only here do panels change which layers there are
// and in which order. What its owner has to know goes to the change listeners: all that the panels tell and that isn't done here.
#pragma once

#include <korvane3/data/K4UIStateInfo.h>
#include <korvane3/remixer/KvSettingsNotifier.h>
#include <toolkit/MessageBroadcaster.h>

class Composition;
class KvLayerComponent;
class Layer;

class KvVideoCompositionComponent : public juce::Component, public MessageBroadcaster<SettingsNotification>, public KvSettingsTarget,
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
    void SetLayerComponentsDraggable (bool);
    void SetLayersToShowBlendAndOpacity (bool);
    void SetRightClickOptionEnabled (bool);                     // name, visibility, menu and keys of each layer

    const juce::OwnedArray<KvLayerComponent>& GetLayerComponents() const    { return panels; }
    KvLayerComponent* GetLayerComponentWithLayerIndex (int) const;
    int getEffectsComponentHeight() const;                      // as high as the list wants to be

    //---- Selection. It belongs to the layers, and the canvas changes it too.

    std::vector<KvLayerComponent*> GetSelectedLayerComps() const;           // from the top
    void SelecteLayerWithID (const juce::Uuid&);                // and no other; nothing for an unknown one
    void DeselectAllLayers();
    bool IsAnyLayerDraggedIsAbove (const KvLayerComponent*) const;

    //---- Layers

    void AddLayerComponent (std::unique_ptr<Layer>);            // above the first selected one; it becomes the selected one
    void DuplicateLayer();                                      // each selected one; the copies are selected then
    void DeleteLayerComponent();                                // the selected ones
    void ReArrangeLayersDroppedOn (int position);               // the selected ones go there
    void MoveLayers (int from, int to);

    // Names the layer after its source, unless it keeps its name, and numbers it when another has that name.
    void CreateLayerNameFor (Layer&, bool keepName) const;

    //---- What others changed: the canvas, or other panels of the item

    void updateFromLayerSettings (const juce::Uuid* layer, bool showCustom);    // null: all layers
    void reCreateMaskUI();
    void updateMask (int index);                                // of the selected layer, as is the next
    void deleteMask();                                          // the selected one
    void setMaskMode (bool on);
    void setControlsEnabled (bool);

    // The panels that the mouse drags, in their order.
    static std::vector<juce::Component::SafePointer<juce::Component>> _vDraggedComponents;

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDragEnter (const SourceDetails&) override;
    void itemDragExit (const SourceDetails&) override;
    void itemDropped (const SourceDetails&) override;
};
