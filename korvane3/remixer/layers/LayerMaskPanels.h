// The masks of a layer and their panels, which stand in the layer's panel and are built when they are asked for. The masks are shapes
// that the canvas edits too; it adds and deletes them when it is told, since it also cuts the layer with them.
#pragma once

#include <korvane3/data/records/LayerUserData.h>
#include <korvane3/remixer/SettingsMessage.h>
#include <kit/KvEventHandler.h>

class KvLayerComponent;
class KvMaskModeComponent;

class LayerMaskPanels
{
public:
    LayerMaskPanels (KvLayerComponent& owner, Layer&);
    ~LayerMaskPanels();

    const juce::OwnedArray<KvMaskModeComponent>& getPanels();
    int getNumber() const;
    bool isEmpty() const                        { return getNumber() == 0; }
    void setControlsEnabled (bool);

    void addMask();
    void deleteMask (int index);                // nothing for one that isn't there
    void deleteAllMask();
    void reCreateMaskUI();                      // the masks are others now

    void setSelectedMask (int index);
    int getSelectedMask() const;                // -1: none
    void updateMask (int index);                // selects it and shows its values anew

    void tell (VIDEOSETTINGS_MSG, EventData = {});      // those who show the layer

    // Carries out what the panels ask for; false when that isn't about masks.
    bool handleNotification (VIDEOSETTINGS_MSG, EventData);

private:
    using Models = juce::OwnedArray<RemixerModelUI>;

    void addPanel (RemixerModelUI&);
    void retirePanel (int index);
    void forget (Models&, int index);

    KvLayerComponent& owner;
    Layer& layer;
    juce::OwnedArray<KvMaskModeComponent> panels;
    bool isBuilt = false, isEnabled = false;
};
