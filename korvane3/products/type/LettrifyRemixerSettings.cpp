#include <korvane3/products/type/LettrifyRemixerSettings.h>
#include <korvane3/remixer/KvSettingsView.h>

using juce::dontSendNotification;
using juce::Justification;

static constexpr auto defaultPreset = "Default";

static constexpr std::pair<const char*, Justification::Flags> anchors[]
{
    { "Top Left", Justification::topLeft },       { "Top", Justification::centredTop },       { "Top Right", Justification::topRight },
    { "Left", Justification::centredLeft },       { "Center", Justification::centred },       { "Right", Justification::centredRight },
    { "Bottom Left", Justification::bottomLeft }, { "Bottom", Justification::centredBottom }, { "Bottom Right", Justification::bottomRight }
};

LettrifyRemixerSettings::LettrifyRemixerSettings()
{
    table.addRow ("Presets", { presets });
    lastRows.addRow ("Anchor", { anchor });
    typefaceRow = &lastRows.addRow ("Font", { typeface });
    addAndMakeVisible (canvas);
    addAndMakeVisible (lastRows);

    for (const auto& [name, place] : anchors)
        anchor.addItem (name, place);

    anchor.setSelectedId (Justification::topLeft, dontSendNotification);
    canvas.lockKeepsNewSize = true;
    canvas.setLinked (false);

    const auto stored = PresetsDB::getPresetRecord (CanvasComponent::presetType);

    if (std::none_of (stored.begin(), stored.end(), [] (auto& preset) { return preset.presetName == defaultPreset; }))
        presets.ownEntries.add (defaultPreset);

    canvas.onChange = whileEditing ([this] { canvasSizeChanged (canvas.isLinked()); });
    typeface.onChange = whileEditing ([this] { fontChosen(); });
    presets.onChoose = [this] (const PresetsData& preset) { return text != nullptr && presetChosen (preset); };
    presets.onNameChange = edits ([this] { text->canvasPreset = presets.getPreset(); });
    presets.getValue = [this] { return canvas.GetPresetValue(); };
    presets.getProposedName = [this] { return "Custom-" + canvas.GetPresetDescription(); };
    setItemBatchData (nullptr);
}

void LettrifyRemixerSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    setEnabled (take (newItem, text));

    if (text == nullptr)
        return;

    presets.setPreset (text->canvasPreset);
    canvas.RefreshComponent ({ text->editor.getCanvasWidth(), text->editor.getCanvasHeight(), text->resolution, (SizeUnit) juce::jlimit<int> (kPixels, kPoints, text->sizeUnit),
                               text->resolutionUnit == kPixelsPerCentimeter ? kPixelsPerCentimeter : kPixelsPerInch });

    if (typeface.getNumItems() == 0 && text->isSystemFont())
        typeface.addItemList (juce::Font::findAllTypefaceNames(), 1);

    typeface.setText (text->getFont().getTypefaceName(), dontSendNotification);
    lastRows.setShown (*typefaceRow, text->isSystemFont());
    KvSettingsView::layOutAround (*this);
}

void LettrifyRemixerSettings::updateSettingsFromUI()
{
    canvas.endEdit();

    if (text != nullptr)
    {
        text->sizeUnit = canvas.getCanvas().sizeUnit;
        text->resolutionUnit = canvas.getCanvas().resolutionUnit;
    }
}

void LettrifyRemixerSettings::canvasSizeChanged (bool scalesText)
{
    const auto chosen = canvas.getCanvas();
    notifyTarget (SettingsMessage::backToElements);    // a scaling that was only tried would count from the old size
    text->resizeCanvas (chosen.width, chosen.height, anchor.getSelectedId(), scalesText);
    text->resolution = chosen.resolution;
    text->sizeUnit = chosen.sizeUnit;
    text->resolutionUnit = chosen.resolutionUnit;
    text->canvasPreset = PresetChooser::custom;
    presets.setPreset (text->canvasPreset);

    pictureChanged();
    notifyTarget (SettingsMessage::canvasSizeChanged);
}

bool LettrifyRemixerSettings::presetChosen (const PresetsData& preset)
{
    if (preset.presetName == defaultPreset)
        canvas.RefreshComponent ({ 1000, 1000 });
    else if (! canvas.LoadPreset (preset.presetValue))
        return preset.presetName == PresetChooser::custom;

    canvasSizeChanged (false);
    return true;
}

void LettrifyRemixerSettings::fontChosen()
{
    if (typeface.getSelectedId() == 0 || typeface.getText() == text->getFont().getTypefaceName())
        return;

    auto font = text->getFont();
    font.setTypefaceName (typeface.getText());
    notifyTarget (SettingsMessage::backToElements);
    text->setFont (font);
    pictureChanged();
    notifyTarget (SettingsMessage::effectChanged);
}

void LettrifyRemixerSettings::resized()
{
    auto area = getLocalBounds();
    table.setBounds (area.removeFromTop (table.getNeededHeight()));
    canvas.setBounds (area.removeFromTop (canvas.GetRequiredHeight()));
    lastRows.setBounds (area);
}
