#include <korvane3/editor/canvas/CanvasSizePage.h>

static constexpr auto defaultPreset = "Default";
static constexpr int presetsHeight = 21;

CanvasPowerScaler::CanvasPowerScaler()
{
    canvas.SetMinMaxLimit (20, 6000);
    canvas.SetSizeChangerDraggable (true);
    canvas.SetResampleImageState (true);

    canvas.onChange = [this]
    {
        presets.setPreset (PresetChooser::custom);
        canvasSizeChanged();
    };

    // Catalogs of older versions lack it.
    const auto stored = PresetsDB::getPresetRecord (CanvasComponent::presetType);

    if (std::none_of (stored.begin(), stored.end(), [] (auto& preset) { return preset.presetName == defaultPreset; }))
        presets.ownEntries.add (defaultPreset);

    presets.offersCustom = false;
    presets.onChoose = [this] (const PresetsData& preset) { return presetChosen (preset); };
    presets.onNameChange = [this]
    {
        if (isVisited)
            juce::NullCheckedInvocation::invoke (onNameChange);
    };
    presets.getValue = [this] { return canvas.GetPresetValue(); };
    presets.isShown = [this] (const juce::String& value) { return canvas.hasSizeOf (value); };
    presets.getProposedName = [this] { return "Custom-" + canvas.GetPresetDescription(); };
    applyButton.onClick = [this] { finish (true); };
    cancelButton.onClick = [this] { finish (false); };
    applyButton.setButtonImages ({ "but32_left_nor.png"_skin, "but32_tile_nor.png"_skin, "but32_cut_nor.png"_skin },
                                 { "but32_left_ovr.png"_skin, "but32_tile_ovr.png"_skin, "but32_cut_ovr.png"_skin });
    cancelButton.setButtonImages ({ "but32_tile_nor.png"_skin, "but32_tile_nor.png"_skin, "but32_right_nor.png"_skin },
                                  { "but32_tile_ovr.png"_skin, "but32_tile_ovr.png"_skin, "but32_right_ovr.png"_skin });
    bottomBar.ShowToggleButton (false);
    viewport.setViewedComponent (&canvas, false);
    viewport.setScrollBarsShown (true, false);

    for (auto* child : std::initializer_list<Component*> { &presetsCaption, &presets, &viewport, &applyButton, &cancelButton, &bottomBar })
        addAndMakeVisible (child);
}

void CanvasPowerScaler::RefreshComponent (const CanvasData& shown, const juce::String& presetName)
{
    ResetBatchItemData();
    isVisited = true;
    canvas.RefreshComponent (shown);
    presets.setPreset (presetName);
    resized();
}

void CanvasPowerScaler::canvasSizeChanged()
{
    if (isVisited)
        juce::NullCheckedInvocation::invoke (onCanvasChange, canvas.getCanvas());
}

bool CanvasPowerScaler::presetChosen (const PresetsData& preset)
{
    if (preset.presetName == defaultPreset)
        canvas.RefreshComponent ({ .width = 1000, .height = 1000, .anchor = canvas.getCanvas().anchor });
    else if (! canvas.LoadPreset (preset.presetValue))
        return preset.presetName == PresetChooser::custom;

    presets.setPreset (preset.presetName);    // who is told of the canvas asks for it
    canvasSizeChanged();
    return true;
}

void CanvasPowerScaler::ResetBatchItemData()
{
    if (isVisited)
        canvas.endEdit();

    isVisited = false;
}

void CanvasPowerScaler::finish (bool applies)
{
    if (! applies)
        isVisited = false;    // what is being typed goes, too

    ResetBatchItemData();
    juce::NullCheckedInvocation::invoke (std::function (onFinished), applies);
}

//---- Look

void CanvasPowerScaler::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getBatchPanelBackgroundColour());
    g.setColour (skin.getEffectsMainHeadingBgColour());
    g.fillRect (getLocalBounds().withHeight (presetsHeight));
    g.setColour (skin.getLinesDrawnColour());
    g.fillRect (0, presetsHeight, getWidth(), 1);
    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRect (getLocalBounds().withTop (viewport.getBottom()));
}

void CanvasPowerScaler::resized()
{
    auto area = getLocalBounds();
    const auto top = area.removeFromTop (presetsHeight + 1);
    presetsCaption.setBounds (top.withWidth (getWidth() / 2).withTrimmedLeft (3));
    presets.setBounds (top.withTrimmedLeft (getWidth() / 2 + 5).reduced (0, 3));

    auto foot = area.removeFromBottom (75).withTrimmedTop (5);
    auto buttons = foot.removeFromTop (KvImageButton::largeHeight).withSizeKeepingCentre (120, KvImageButton::largeHeight);
    applyButton.setBounds (buttons.removeFromLeft (60));
    cancelButton.setBounds (buttons);
    bottomBar.setBounds (foot.withTrimmedTop (3).withHeight (SettingsBottomComp::usualHeight));
    viewport.setBounds (area);

    const int height = canvas.GetRequiredHeight();
    canvas.setSize (area.getWidth() - (height > area.getHeight() ? viewport.getScrollBarThickness() : 0), height);
}
