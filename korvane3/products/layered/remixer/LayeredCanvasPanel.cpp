/*
 * Edits the canvas size and resolution of one item's layered picture and writes each change
 * straight into the item's settings. The size row and the DPI box lead to canvasEdited and
 * resolutionChosen, which store the value, report it to the other panels and refresh the controls
 * through update. Both controls are locked without settings, while the document is copied, and
 * while masks are edited; notifications from other panels bring the last two up to date.
 */
#include <korvane3/products/layered/remixer/LayeredCanvasPanel.h>
#include <korvane3/products/layered/Quillora.h>
#include <widgetry/ToolTips.h>

KvQuilloraRemixerSettings::KvQuilloraRemixerSettings()
{
    for (const int dpi : { 72, 96, 150, 300 })
        resolution.addItem (juce::String (dpi), dpi);

    table.addRow ("DPI", { { resolution, SettingsTable::shortControl } });
    canvasSize.onEdit = whileEditing ([this] (int width, int height, bool) { canvasEdited (width, height); });
    resolution.onChange = whileEditing ([this] { resolutionChosen(); });
    update();
}

void KvQuilloraRemixerSettings::setItemBatchData (KvBatchItemDS* newItem)
{
    // A flag left over from the previous item would keep the new item's controls locked.
    masksAreEdited = false;

    if (take (newItem, settings))
        settings->setPreviewPath (*item->productData);

    update();
}

void KvQuilloraRemixerSettings::update()
{
    const bool canChange = settings != nullptr && ! settings->copyPSD && ! masksAreEdited;
    canvasSize.setEnabled (canChange);
    resolution.setEnabled (canChange);

    if (settings != nullptr)
    {
        ToolTips::explainDisabled (*this, settings->getWhatToDoFirst());
        canvasSize.show (settings->composition->width, settings->composition->height, settings->dpi);
        resolution.setText (juce::String (settings->dpi), juce::dontSendNotification);
    }
}

void KvQuilloraRemixerSettings::canvasEdited (int width, int height)
{
    auto& c = *settings->composition;

    // An edit that ends at the same size must neither scale the layers nor give up the source
    // resolution.
    if (width != c.width || height != c.height)
    {
        settings->useSourceResolution = false;
        c.width = width;
        c.height = height;
        // ScaleLayers gets no size as an argument, so the composition must already hold the new
        // one.
        settings->ScaleLayers();
        pictureChanged();
        notifyTarget (SettingsMessage::canvasSizeChanged);

        if (const auto* layer = c.GetLayerAt (0); layer != nullptr && LayerUserData::of (*layer) != nullptr
             && LayerUserData::of (*layer)->scaleType == kActualSize)
            canvasSize.tellHowPictureFollows();
    }

    update();
}

void KvQuilloraRemixerSettings::resolutionChosen()
{
    const int dpi = resolution.getText().getIntValue();

    // The exchange stores the new value and returns the old: 72 after 72 stops here, 300 after 72
    // goes on with 300 stored.
    if (dpi == std::exchange (settings->dpi, dpi))
        return;

    pictureChanged();
    update();
    notifyTarget (SettingsMessage::outputFormatChanged);
}

void KvQuilloraRemixerSettings::handleNotification (VIDEOSETTINGS_MSG message, EventData, bool&)
{
    if (message == SettingsMessage::maskModeStarted || message == SettingsMessage::maskModeEnded)
        masksAreEdited = message == SettingsMessage::maskModeStarted;

    if (masksAreEdited || message == SettingsMessage::maskModeEnded || message == SettingsMessage::outputFormatChanged)
        update();
}
