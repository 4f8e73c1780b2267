// The panel with the layers of the item that is edited, their transformations, masks and effects. What the user changes there is in the
// item at once, and the preview and the other panels hear of it.
#pragma once

#include <korvane3/frame/SettingsPanels.h>
#include <korvane3/remixer/layers/KvVideoCompositionComponent.h>

class KvVideoItemSettings;

class KvVideoRemixerEffects : public KvEffectsComponent, public KvSettingsTarget, public KvSettingsNotifier,
                              MessageBroadcaster<SettingsNotification>::Listener
{
public:
    KvVideoRemixerEffects();
    ~KvVideoRemixerEffects() override;

    void setItemBatchData (KvBatchItemDS*) override;
    int getSettingsComponentHeight() override;

    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

    void paint (juce::Graphics&) override;
    void resized() override;

protected:
    KvVideoCompositionComponent layers;
    KvVideoItemSettings* videoSettings = nullptr;

private:
    void changeListenerCallback (const SettingsNotification&) override;
    void relay (const SettingsNotification&);
    void markEdited();

    KvBatchItemDS* item = nullptr;
    juce::Image pictureOfLayers;                                        // in their place while no item is edited
};
