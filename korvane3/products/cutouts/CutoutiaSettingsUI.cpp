/*
 * Binds the panels of the cut-out page to the item being edited. Each setItemBatchData fetches the
 * item's settings through take(), fills the controls and enables them only where a picture is
 * rendered. From then on the callbacks set up in the constructors write back what the user
 * changes. A canvas edit goes into the composition first, then into the layers, and is then
 * announced to the player and the output panel, which CutoutiaSettingsUI registers as targets.
 */
#include <korvane3/products/cutouts/CutoutiaSettingsUI.h>
#include <korvane3/products/cutouts/PackagedStills.h>

//---- Canvas

CutoutiaRemixerSettings::CutoutiaRemixerSettings()
{
    addAndMakeVisible (canvas);
    table.setLook (table.addRow ("Presets", { presets }), SettingsTable::Look::heading);

    canvas.onChange = whileEditing ([this] { canvasChanged(); });
    canvas.onUnitChange = edits ([this] { takeUnits(); });
    presets.offersCustom = false;
    presets.onChoose = [this] (const PresetsData& preset) { return settings != nullptr && presetChosen (preset); };
    presets.onNameChange = edits ([this] { settings->presetName = presets.getPreset(); });
    presets.getValue = [this] { return canvas.GetPresetValue(); };
    presets.isShown = [this] (const juce::String& value) { return canvas.hasSizeOf (value); };
    presets.getProposedName = [this] { return "Custom-" + canvas.GetPresetDescription(); };
}

void CutoutiaRemixerSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    // isRenderedAsPicture() reads *item, so it may only run once take() has succeeded; the order
    // of the two operands sees to that.
    const bool isEdited = take (newItem, settings), isPicture = isEdited && isRenderedAsPicture (*item);
    presets.setEnabled (isPicture);
    canvas.setEnabled (isPicture);

    if (isEdited)
    {
        const auto& c = *settings->composition;
        settings->setPreviewPath (*item->productData);

        // Panoramas are larger than canvases become.
        canvas.SetMinMaxLimit (20, std::max ({ 6000, settings->sourceWidth, settings->sourceHeight, c.width, c.height }));
        // The limits come first, so that a canvas larger than 6000 already fits them when its size
        // is filled in.
        canvas.RefreshComponent ({ c.width, c.height, settings->resolution, settings->canvasUnit, settings->resolutionUnit });
        presets.setPreset (settings->presetName);
    }
}

// They are how the user likes to see the canvas: a choice of them changes no picture, but stays with the item.
void CutoutiaRemixerSettings::takeUnits()
{
    settings->canvasUnit = canvas.getCanvas().sizeUnit;
    settings->resolutionUnit = canvas.getCanvas().resolutionUnit;
}

void CutoutiaRemixerSettings::canvasChanged()
{
    const auto& chosen = canvas.getCanvas();
    auto& c = *settings->composition;
    // Has to be compared before the next lines overwrite the old size, or no change would ever be
    // noticed.
    const bool isResized = c.width != chosen.width || c.height != chosen.height;
    c.width = chosen.width;
    c.height = chosen.height;
    settings->resolution = chosen.resolution;
    takeUnits();    // a preset brings its own
    settings->presetName = PresetChooser::custom;
    presets.setPreset (settings->presetName);
    batchChanged();

    // Layers depend on width and height alone. Going from 300 to 150 at 2500 x 2500 is stored, but
    // neither scales them nor notifies the targets.
    if (isResized)
    {
        settings->useSourceResolution = false;
        settings->ScaleLayers();
        pictureChanged();
        notifyTarget (SettingsMessage::canvasSizeChanged);
    }
}

bool CutoutiaRemixerSettings::presetChosen (const PresetsData& preset)
{
    // A value that the canvas can't load is accepted only for the custom entry, which leaves the
    // canvas as it is.
    if (! canvas.LoadPreset (preset.presetValue))
        return preset.presetName == PresetChooser::custom;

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
    const bool isPicture = take (newItem, settings, output) && isRenderedAsPicture (*item);
    format.setItem (settings, output);

    if (output != nullptr)    // a texture that a list or a font brought along has none
        format.rename (kFormatPhotoshop, "Flattened PSD");

    format.setEnabled (isPicture);
    quality.show (output);
    quality.setEnabled (isPicture);
    place.show (item);
}

//---- Page

CutoutiaSettingsUI::CutoutiaSettingsUI()
{
    // What the settings panel sends with notifyTarget(), such as a new canvas size, reaches these
    // two.
    settings.addTarget (preview.getPlayer());
    settings.addTarget (&output);
}
