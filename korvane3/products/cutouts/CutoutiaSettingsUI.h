// The panels with which cut-outs and textures are edited.
#pragma once

#include <korvane3/products/cutouts/CutoutiaPlayerComponent.h>
#include <korvane3/products/kit/VideoItemPreview.h>
#include <korvane3/remixer/TablePanel.h>
#include <korvane3/remixer/panels/CanvasSizeFields.h>
#include <korvane3/remixer/panels/FormatRow.h>
#include <korvane3/remixer/panels/OutputPlace.h>
#include <korvane3/remixer/panels/PictureQualityRows.h>
#include <kit/presets/PresetChooser.h>

// Only pointers to these two are held here, so their definitions are left to the source file.
class PackagedStillOutput;
class PackagedStillSettings;

// Size and resolution of the picture
class CutoutiaRemixerSettings : public TablePanel
{
public:
    CutoutiaRemixerSettings();

    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override                          { canvas.endEdit(); }
    // Has to add up to what resized() hands out: the table gets its height at the top, the canvas
    // fields get the rest.
    int getSettingsComponentHeight() override                     { return table.getNeededHeight() + canvas.GetRequiredHeight(); }
    void resized() override;

private:
    void canvasChanged();
    void takeUnits();
    bool presetChosen (const PresetsData&);

    // Belongs to the item, not to the panel. It changes with each setItemBatchData and can be
    // null, which is why choosing a preset tests it first.
    PackagedStillSettings* settings = nullptr;
    PresetChooser presets { CanvasComponent::presetType };        // shared with the type line
    CanvasComponent canvas { CanvasComponent::Proportions::linked };
};

// Format, scaling quality and place of the written file. The three row groups work on the table of
// the base class, which is built before them.
class CutoutiaOutputSettings : public TablePanel
{
public:
    CutoutiaOutputSettings();

    void setItemBatchData (KvBatchItemDS*) override;
    void updateSettingsFromUI() override    { TablePanel::updateSettingsFromUI(); place.rememberLocation(); }

private:
    PackagedStillSettings* settings = nullptr;
    PackagedStillOutput* output = nullptr;
    FormatRow format { table };
    PictureQualityRows quality { table, "Scaling quality" };
    OutputPlace place { table, OutputPlace::Host::settingsCard, "Location", "Name" };
};

// A preview with the still player in it, which fills the area except for two pixels at the bottom.
struct StillPreview : VideoItemPreview
{
    StillPreview() : VideoItemPreview (std::make_unique<CutoutiaPlayerComponent>()) {}
    void resized() override    { getPlayer()->setBounds (getLocalBounds().withTrimmedBottom (2)); }
};

// Owns the three panels and hands out plain pointers to them, which are valid as long as this
// object lives. There are no effects for stills, hence the null.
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
    StillPreview preview;
};
