// The panels with which cut-outs and textures are edited.
#pragma once

#include <korvane3/products/kit/VideoItemPreview.h>
#include <korvane3/remixer/panels/CanvasComponent.h>
#include <korvane3/remixer/panels/KvVideoRemixerOutput.h>
#include <korvane3/remixer/panels/PictureQualityRows.h>
#include <kit/presets/PresetChooser.h>

class PackagedStillSettings;

// Size and resolution of the picture. Everything that is changed goes into the item at once.
class CutoutiaRemixerSettings : public KvSettingsComponent, public KvSettingsNotifier
{
public:
    CutoutiaRemixerSettings();

    void setItemSettings (KvItemSettings*) override {}            // they come with their item
    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override                          { canvas.endEdit(); }
    int getSettingsComponentHeight() override                     { return table.getNeededHeight() + canvas.GetRequiredHeight(); }
    void RenderingProcessStarted() override                       { setItemBatchData (nullptr); }
    void resized() override;

private:
    void update();
    void canvasChanged();
    bool presetChosen (const PresetsData&);
    juce::String getPresetValue() const;

    KvBatchItemDS* item = nullptr;
    PackagedStillSettings* settings = nullptr;                         // the item's; null: nothing is edited

    SettingsTable table;
    PresetChooser presets { "TzFonts  Canvas" };                  // shared with the type line
    CanvasComponent canvas { CanvasComponent::Proportions::linked };
};

class CutoutiaOutputSettings : public KvOutputComponent, public KvSettingsTarget
{
public:
    CutoutiaOutputSettings();

    void setItemOutputSettings (KvOutputSettings*) override {}    // they come with their item
    void setItemBatchData (KvBatchItemDS*) override;
    void updateOutputSettingsFromUI() override                    { file.updateOutputSettingsFromUI(); }
    int getOutputComponentHeight() override                       { return table.getNeededHeight() + file.getOutputComponentHeight(); }
    void RenderingProcessStarted() override                       { setItemBatchData (nullptr); }
    void handleNotification (VIDEOSETTINGS_MSG message, EventData data, bool& goOn) override    { file.handleNotification (message, data, goOn); }
    void resized() override;

private:
    SettingsTable table;
    PictureQualityRows quality { table };
    KvVideoRemixerOutput file;
};

class CutoutiaSettingsUI : public KvVideoSettingsUI
{
public:
    CutoutiaSettingsUI();

    KvSettingsComponent* getSettingsComponent() override    { return &settings; }
    KvOutputComponent* getOutputComponent() override        { return &output; }
    KvEffectsComponent* getEffectsComponent() override      { return nullptr; }
    KvPreviewComponent* getPreviewComponent() override      { return &preview; }

private:
    CutoutiaRemixerSettings settings;
    CutoutiaOutputSettings output;
    VideoItemPreview preview;
};
