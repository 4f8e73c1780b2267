/*
 * Shows canvas size and resolution of one item and writes changes straight back to it. Edits run
 * through canvasEdited() or resolutionChosen(), which store the value, mark the item and batch as
 * changed and notify the other panels. Messages from those come in through handleNotification()
 * and decide, through update(), whether the controls can be used.
 */
#include <korvane3/products/layered/remixer/KvQuilloraRemixerSettings.h>
#include <korvane3/data/KvStateManager.h>
#include <korvane3/products/layered/Quillora.h>

KvQuilloraRemixerSettings::KvQuilloraRemixerSettings()
{
    for (const int dpi : { 72, 96, 150, 300 })
        resolution.addItem (juce::String (dpi), dpi);

    table.addRow ("DPI", { { resolution, SettingsTable::shortControl } });
    addAndMakeVisible (table);

    // Both tell later, when the item may be gone.
    canvasSize.onEdit = [this] (int width, int height, bool)
    {
        if (settings != nullptr)
            canvasEdited (width, height);
    };
    resolution.onChange = [this]
    {
        // Choosing the value that is already set changes nothing and marks nothing.
        if (settings != nullptr && resolution.getText().getIntValue() != settings->dpi)
            resolutionChosen();
    };
    update();
}

void KvQuilloraRemixerSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    settings = newItem != nullptr ? dynamic_cast<KvQuilloraSettings*> (newItem->itemSettings.get()) : nullptr;
    // Set only together with settings, so markEdited() may use it wherever settings isn't null.
    item = settings != nullptr ? newItem : nullptr;
    itemSettings = settings;
    masksAreEdited = false;

    if (settings != nullptr)
        settings->setPreviewPath (*item->productData);

    update();
}

void KvQuilloraRemixerSettings::update()
{
    // A document that is copied as it is keeps its size, and the canvas is locked while masks are
    // edited.
    const bool canChange = settings != nullptr && ! settings->copyPSD && ! masksAreEdited;
    canvasSize.setEnabled (canChange);
    resolution.setEnabled (canChange);

    if (settings != nullptr)
    {
        canvasSize.show (settings->composition->width, settings->composition->height);
        resolution.setText (juce::String (settings->dpi), juce::dontSendNotification);
    }
}

void KvQuilloraRemixerSettings::markEdited()
{
    item->edited = item->imageChanged = true;
    KvStateManager::getInstance()->setBatchAltered (true);
}

void KvQuilloraRemixerSettings::canvasEdited (int width, int height)
{
    auto& c = *settings->composition;

    if (width != c.width || height != c.height)
    {
        // A size set by hand ends the use of the source resolution. The layers are scaled after
        // the composition has its new size and before others are told.
        settings->useSourceResolution = false;
        c.width = width;
        c.height = height;
        settings->ScaleLayers();
        markEdited();
        notifyTarget (SettingsMessage::canvasSizeChanged);
    }

    // Runs for an unchanged size too, so the row shows the stored values again.
    update();
}

void KvQuilloraRemixerSettings::resolutionChosen()
{
    settings->dpi = resolution.getText().getIntValue();
    markEdited();
    notifyTarget (SettingsMessage::outputFormatChanged);
}

void KvQuilloraRemixerSettings::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    // Other messages leave the flag as it is.
    if (message == SettingsMessage::maskModeStarted || message == SettingsMessage::maskModeEnded)
        masksAreEdited = message == SettingsMessage::maskModeStarted;

    // The switch between copying and flattening in the output panel arrives as
    // outputFormatChanged, and it locks or frees these controls.
    if (masksAreEdited || message == SettingsMessage::maskModeEnded || message == SettingsMessage::outputFormatChanged)
        update();
}
