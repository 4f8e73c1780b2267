// The effects of a layer, the first one applied first, and their panels, which stand in the layer's panel. The panels are built when
// they are asked for.
#pragma once

#include <korvane3/remixer/SettingsMessage.h>
#include <kit/KvEventHandler.h>
#include <motionstage/effects/Effect.h>

class KvEffectComponent;
class KvLayerComponent;
class Layer;

class LayerEffectPanels
{
public:
    LayerEffectPanels (KvLayerComponent& owner, Layer&);
    ~LayerEffectPanels();

    const juce::OwnedArray<KvEffectComponent>& getPanels();
    bool isEmpty() const;
    void setControlsEnabled (bool);

    void addEffect (std::unique_ptr<Effect>, int index = -1);           // at the end for an index outside the list
    void addEffects (std::vector<std::unique_ptr<Effect>>);             // pasted ones
    void deleteAllEffects()                                             { remove ([] (const Effect&) { return true; }); }
    void moveEffects (const std::vector<int>& indexes, int to);         // together, to before that one; in their order

    void DeSelectAllEffects();
    void SelectEffectsUpto (int index);                                 // from the first selected one, or to the last
    std::vector<int> getSelected() const;

    // Carries out what the panels ask for; false when that isn't about effects.
    bool handleNotification (VIDEOSETTINGS_MSG, EventData);

    // Brings the dragged effects of a layer, this or another one, to before the one at the index; -1: to the end.
    void effectsDropped (LayerEffectPanels& from, int index);

private:
    void addPanel (Effect&, int index);
    void remove (const std::function<bool (const Effect&)>& condition);
    void clearSelected();
    void clicked (const ComponentSelectionInfo&);
    void copySelected();
    void paste();
    void numberPanels();
    void repaintPanels();

    KvLayerComponent& owner;
    Layer& layer;
    juce::OwnedArray<KvEffectComponent> panels;
    bool isBuilt = false, isEnabled = true;
};
