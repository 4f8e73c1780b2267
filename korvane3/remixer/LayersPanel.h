// The panel with the layers of the item that is edited, their transformations, masks and effects. What the user changes there is in the
// item at once, and the preview and the other panels hear of it.
#pragma once

#include <korvane3/frame/SettingsPanels.h>
#include <korvane3/remixer/layers/LayerPanelList.h>

class KvVideoItemSettings;

class KvVideoRemixerEffects : public KvEffectsComponent, public KvSettingsTarget, public KvSettingsNotifier
{
public:
    KvVideoRemixerEffects();

    void setItemBatchData (KvBatchItemDS*) override;
    int getSettingsComponentHeight() override;

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    KvVideoCompositionComponent layers;
    KvVideoItemSettings* videoSettings = nullptr;

private:
    struct LayersTarget : KvSettingsTarget
    {
        explicit LayersTarget (KvVideoRemixerEffects& p) : panel (p) {}
        void handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&) override    { panel.layersTell (code, data); }
        KvVideoRemixerEffects& panel;
    };

    void layersTell (VIDEOSETTINGS_MSG, EventData);
    void relay (VIDEOSETTINGS_MSG, EventData = {});
    void markEdited();

    LayersTarget fromLayers { *this };

    KvBatchItemDS* item = nullptr;
    juce::Image pictureOfLayers;                                        // in their place while no item is edited
};
