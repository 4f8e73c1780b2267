#include <korvane3/products/cutouts/CutoutiaSettingsUI.h>
#include <korvane3/products/cutouts/PackagedStills.h>
#include <markupscan/ForeignXml.h>

using juce::String;

//---- Canvas

CutoutiaRemixerSettings::CutoutiaRemixerSettings()
{
    addAndMakeVisible (canvas);
    table.addRow ("Presets", { presets });

    canvas.onChange = whileEditing ([this] { canvasChanged(); });
    presets.onChoose = [this] (const PresetsData& preset) { return settings != nullptr && presetChosen (preset); };
    presets.onNameChange = edits ([this] { settings->presetName = presets.getPreset(); });
    presets.getValue = [this] { return getPresetValue(); };
    presets.getProposedName = [this] { return "Custom-" + canvas.GetPresetDescription(); };
}

void CutoutiaRemixerSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    const bool isEdited = take (newItem, settings);
    presets.setEnabled (isEdited);
    canvas.setEnabled (isEdited);

    if (isEdited)
    {
        const auto& c = *settings->composition;
        settings->setPreviewPath (*item->productData);
        presets.setPreset (settings->presetName);
        canvas.RefreshComponent ({ c.width, c.height, settings->resolution, settings->canvasUnit, settings->resolutionUnit });
    }
}

void CutoutiaRemixerSettings::canvasChanged()
{
    const auto& chosen = canvas.getCanvas();
    auto& c = *settings->composition;
    const bool isResized = c.width != chosen.width || c.height != chosen.height;
    c.width = chosen.width;
    c.height = chosen.height;
    settings->resolution = chosen.resolution;
    settings->canvasUnit = chosen.sizeUnit;
    settings->resolutionUnit = chosen.resolutionUnit;
    settings->presetName = PresetChooser::custom;
    presets.setPreset (settings->presetName);
    batchChanged();

    if (isResized)
    {
        settings->useSourceResolution = false;
        settings->ScaleLayers();
        pictureChanged();
        notifyTarget (SettingsMessage::canvasSizeChanged);
    }
}

// A document in one line, with single quotes
String CutoutiaRemixerSettings::getPresetValue() const
{
    const auto& shown = canvas.getCanvas();
    juce::XmlElement value ("LettrifyCanvas");
    value.setAttribute ("Width", shown.width);
    value.setAttribute ("Height", shown.height);
    value.setAttribute ("Resolution", shown.resolution);
    value.setAttribute ("RUnit", shown.resolutionUnit);
    value.setAttribute ("CUnit", shown.sizeUnit);
    return value.toString (juce::XmlElement::TextFormat().singleLine().withoutHeader()).replaceCharacter ('"', '\'');
}

bool CutoutiaRemixerSettings::presetChosen (const PresetsData& preset)
{
    const auto value = xml::parseForeign (preset.presetValue, "LettrifyCanvas");

    if (value == nullptr)
        return preset.presetName == PresetChooser::custom;

    const auto sizeUnit = value->getIntAttribute ("CUnit", kPixels), resolutionUnit = value->getIntAttribute ("RUnit", kPixelsPerInch);
    canvas.RefreshComponent ({ std::max (1, value->getIntAttribute ("Width")), std::max (1, value->getIntAttribute ("Height")), value->getIntAttribute ("Resolution"),
                               (SizeUnit) juce::jlimit<int> (kPixels, kPoints, sizeUnit),
                               resolutionUnit == kPixelsPerCentimeter ? kPixelsPerCentimeter : kPixelsPerInch });
    canvasChanged();
    return true;
}

void CutoutiaRemixerSettings::resized()
{
    auto area = getLocalBounds();
    table.setBounds (area.removeFromTop (table.getNeededHeight()));
    canvas.setBounds (area);
}

//---- Output

CutoutiaOutputSettings::CutoutiaOutputSettings()
{
    format.onChange = edits ([this] { format.update(); });
    quality.onChange = [] { batchChanged(); };
}

void CutoutiaOutputSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    const bool isEdited = take (newItem, settings, output);
    format.setItem (settings, output);
    format.setEnabled (isEdited);
    quality.show (output);
    place.show (item);
}

//---- Page

CutoutiaSettingsUI::CutoutiaSettingsUI()
{
    settings.addTarget (preview.getPlayer());
    settings.addTarget (&output);
}
