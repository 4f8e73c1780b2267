// The panels with which a layered picture is edited.
#pragma once

#include <korvane3/products/kit/VideoItemPreview.h>
#include <korvane3/products/layered/remixer/LayeredCanvasPanel.h>
#include <korvane3/products/layered/remixer/LayeredOutputPanel.h>
#include <korvane3/remixer/LayersPanel.h>
#include <korvane3/remixer/panels/VideoSettingsPreset.h>

// The picture's transformation, masks and effects, as long as it is flattened.
class KvQuilloraEffects : public KvVideoRemixerEffects
{
public:
    // Sets the lock for the new item, as the previous one may have had the other choice.
    void setItemBatchData (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    // Works from the current settings and does nothing if they aren't those of a layered picture,
    // so it can be called at any time after the base class has its item.
    void enableControls();
};

// Owns the panels and hands out plain pointers to them, which are valid only as long as the page
// lives. The members are complete before the constructor's body connects them to each other.
class KvQuilloraSettingsUI : public KvVideoSettingsUI
{
public:
    KvQuilloraSettingsUI();

    KvSettingsComponent* getSettingsComponent() override                { return &settings; }
    KvOutputComponent* getOutputComponent() override                    { return &output; }
    KvEffectsComponent* getEffectsComponent() override                  { return &effects; }
    KvPreviewComponent* getPreviewComponent() override                  { return &preview; }
    KvSettingsComponent* getGloabalVideoSettingsComponent() override    { return &presets; }

private:
    KvGlobalVideoSettingsComp presets;
    KvQuilloraRemixerSettings settings;
    KvQuilloraOutputSettings output;
    VideoItemPreview preview;
    KvQuilloraEffects effects;
};
