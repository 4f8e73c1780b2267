/*
 * Shows the export dialog for a still and edits the given item in place, since settings and output
 * refer to the item's own objects. A size can be typed as a percentage or as a canvas size; both
 * ways meet in resizePicture(), which changes the composition and its layers and lets showSize()
 * bring the two controls in line. whatChosen() stores what is to be rendered and disables what
 * matters only for a picture. Export Now closes the dialog only if canBeExported() finds no
 * trouble.
 */
#include <korvane3/remixer/export/QuickExportComp.h>
#include <korvane3/batch/KvRenderThread.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/presets/TextureImporter.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::dontSendNotification;

static constexpr int margin = 20, pictureWidth = 230, captionWidth = 130, checkHeight = 20, gap = 14;

static juce::Image findPicture (KvBatchItemDS& item)
{
    juce::String folder;
    auto option = kPreviewsOnWeb;
    item.productData->getPreviewsInstallPath (folder, option);
    const File file (KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType)->previewFiles (item, folder).movieFile);
    // A package brings its own preview; any other file is read as an image. An unreadable one
    // gives an invalid image, which paint() leaves out.
    return TextureImporter::isPackage (file) ? TextureImporter (file).GetPreviewImageForTzX() : juce::ImageFileFormat::loadFrom (file);
}

// The casts to references throw if the item has no video settings. outputValues is a pointer
// instead, because the output may be of another kind; it is null then.
QuickExportComp::QuickExportComp (KvBatchItemDS& toExport, bool addsToBatch)
    : DialogContent ("Quick Export"), item (toExport), settings (dynamic_cast<KvVideoItemSettings&> (*item.itemSettings)),
      output (dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings)), outputValues (dynamic_cast<StillOutputValues*> (&output)), picture (findPicture (item))
{
    addButtons (addsToBatch);

    for (juce::Component* part : std::initializer_list<juce::Component*> { &sizeTable, &canvas, &fileTable, &asDefault })
        addAndMakeVisible (part);

    const auto* originals = dynamic_cast<const StillOriginals*> (item.productData.get());
    // kRenderPicture also stands for having no original. In that case the list has a single entry
    // and its row isn't added.
    const auto original = originals != nullptr && outputValues != nullptr ? originals->findOriginal() : kRenderPicture;
    what.addItem ("Flattened File", kRenderPicture);

    if (original != kRenderPicture)
    {
        what.addItem (original == kCopyDocument ? "Layered Photoshop File" : "Adobe Illustrator Artwork", original);
        sizeTable.addRow ("Export", { what });
    }

    what.onChange = [this] { whatChosen(); };
    // A wanted original that doesn't exist falls back to the picture. Nothing is sent, because
    // whatChosen() is called at the end anyway.
    what.setSelectedId (outputValues != nullptr && outputValues->getWhatToRender() == original ? original : kRenderPicture, dontSendNotification);

    scale.SetValueRange (1, 100, 1, 2, 1);
    scale.addItemList ({ "12.5", "25", "50", "100" }, 1);
    scale.onChange = [this] { scaleTyped(); };
    sizeTable.addRow ("Scale Percentage", { { scale, SettingsTable::shortControl } });

    const auto* values = dynamic_cast<const StillCanvasValues*> (&settings);
    canvas.SetMinMaxLimit (1, std::max (settings.sourceWidth, settings.sourceHeight));
    // Settings without canvas values give just a size, and the units stay those that CanvasData
    // starts with.
    canvas.RefreshComponent (values != nullptr ? CanvasData { settings.composition->width, settings.composition->height, values->resolution, values->canvasUnit, values->resolutionUnit }
                                               : CanvasData { settings.composition->width, settings.composition->height });
    canvas.onChange = [this] { resizePicture (canvas.getCanvas().width, canvas.getCanvas().height); };

    for (auto* table : { &sizeTable, &fileTable })
        table->setCaptionWidth (captionWidth);

    canvas.setCaptionWidth (captionWidth);
    format.setItem (&settings, &output);
    quality.show (outputValues);
    place.show (&item);
    showSize();
    whatChosen();
}

void QuickExportComp::addButtons (bool addsToBatch)
{
    constexpr int discView = 3;
    auto& exportNow = addButton ("Export Now", exportedNow, juce::KeyPress (juce::KeyPress::returnKey));
    // The capture copies the handler that addButton() has set before the new one replaces it, so
    // the button still closes the dialog, but only after the check.
    exportNow.onClick = [this, close = exportNow.onClick]
    {
        if (canBeExported())
            close();
    };
    // Adding is barred while the batch list shows the disc view. OK, for an item already listed,
    // is not.
    addButton (addsToBatch ? "Add To Batch" : "OK", kept).setEnabled (! addsToBatch || KvStateManager::getInstance()->currentBatchViewType != discView);
    addButton ("Cancel", cancelled, juce::KeyPress (juce::KeyPress::escapeKey));
}

// What is being typed counts, too.
bool QuickExportComp::canBeExported()
{
    // Both edits end first, so that the check below sees an item that has the typed values.
    fileTable.endEdit();
    canvas.endEdit();
    const auto reason = KvRenderThread::findTrouble (item);

    if (reason.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, reason);

    return reason.isEmpty();
}

//---- What and how large

void QuickExportComp::whatChosen()
{
    const bool isPicture = what.getSelectedId() == kRenderPicture;

    if (outputValues != nullptr)
        outputValues->renderType = what.getSelectedId();

    scale.setEnabled (isPicture);
    canvas.setEnabled (isPicture);
    format.setEnabled (isPicture);
    quality.setEnabled (isPicture && outputValues != nullptr);
}

void QuickExportComp::scaleTyped()
{
    // Text that is no number reads as 0 and becomes 1 percent. For a source of 1000 x 600, 12.5
    // gives 0.125 and thus 125 x 75.
    const auto part = juce::jlimit (1.0, 100.0, scale.getText().getDoubleValue()) / 100;
    resizePicture (juce::roundToInt (settings.sourceWidth * part), juce::roundToInt (settings.sourceHeight * part));
}

void QuickExportComp::resizePicture (int newWidth, int newHeight)
{
    auto& composition = *settings.composition;
    // No side falls below one pixel: 1 percent of 30 pixels rounds to 0 and is raised to 1.
    composition.width = std::max (1, newWidth);
    composition.height = std::max (1, newHeight);
    // The width alone decides the scale. If a source of 1000 x 600 gets a canvas of 500 x 400, the
    // part is 0.5 and the layers keep their proportions. The lower bound of 1 avoids a division by
    // zero.
    const auto part = (double) composition.width / std::max (1, settings.sourceWidth);

    // All layers get the same scale, whatever they had before.
    for (auto* layer : composition.GetAllLayers())
        layer->transformation.scale.value = { part, part, part };

    // The canvas control reports its changes to this method, so its resolution and units are
    // stored here along with the size.
    if (auto* values = dynamic_cast<StillCanvasValues*> (&settings))
    {
        const auto& chosen = canvas.getCanvas();
        values->resolution = chosen.resolution;
        values->canvasUnit = chosen.sizeUnit;
        values->resolutionUnit = chosen.resolutionUnit;
    }

    showSize();
}

void QuickExportComp::showSize()
{
    // Starts from what the control holds, so that only the size is replaced and the units stay.
    auto data = canvas.getCanvas();
    data.width = settings.composition->width;
    data.height = settings.composition->height;
    canvas.RefreshComponent (data);

    // Written with two decimals, then shortened: 12.50 becomes 12.5, and 100.00 first loses its
    // zeros up to the point and then the point. Trimming both at once would turn 100 into 1. It is
    // set silently, so scaleTyped() isn't called in return.
    const juce::String percent (100.0 * data.width / std::max (1, settings.sourceWidth), 2);
    scale.setText (percent.trimCharactersAtEnd ("0").trimCharactersAtEnd ("."), dontSendNotification);
}

//---- Look

int QuickExportComp::getHeightNeeded() const
{
    // Adds up what resized() stacks, with the same gaps, and the row of buttons. A part added
    // there has to be counted here.
    return 2 * margin + sizeTable.getNeededHeight() + canvas.GetRequiredHeight() + gap + fileTable.getNeededHeight() + gap + checkHeight + buttonRow;
}

void QuickExportComp::resized()
{
    DialogContent::resized();
    // The left side stays free for the preview, which is painted and not a component.
    auto area = getLocalBounds().reduced (margin).withTrimmedLeft (pictureWidth + margin);
    sizeTable.setBounds (area.removeFromTop (sizeTable.getNeededHeight()));
    canvas.setBounds (area.removeFromTop (canvas.GetRequiredHeight()));
    area.removeFromTop (gap);
    fileTable.setBounds (area.removeFromTop (fileTable.getNeededHeight()));
    area.removeFromTop (gap);
    asDefault.setBounds (area.removeFromTop (checkHeight));
}

void QuickExportComp::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    auto& skin = SkinSelector::getSkinInstance();
    const auto box = getLocalBounds().reduced (margin).withTrimmedBottom (buttonRow).removeFromLeft (pictureWidth);
    g.setColour (juce::Colours::black);
    g.fillRect (box);
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.drawRect (box);
    // Images are drawn with the opacity of the current colour, so a translucent border colour
    // would fade the preview.
    g.setOpacity (1);

    // A preview smaller than the box keeps its size and is centred.
    if (picture.isValid())
        g.drawImage (picture, box.reduced (10).toFloat(), juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
}
