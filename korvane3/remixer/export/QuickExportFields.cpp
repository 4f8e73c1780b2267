/*
 * Runs the quick export dialog on an item that it edits in place, be it a whole picture or a still
 * that the user has arranged on a canvas. A new size is turned into the part of the source that it
 * stands for and ends in resizeTo(), which starts again from the arrangement saved at opening. The
 * choice between the original document and the flattened picture lives in the output's renderType,
 * and whatChosen() enables the controls to suit it. Before the dialog closes with Export Now or
 * the keep button, takeEdits() brings unfinished input into the item.
 */
#include <korvane3/remixer/export/QuickExportFields.h>
#include <korvane3/batch/RenderQueue.h>
#include <korvane3/data/records/StillSize.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/presets/TextureImporter.h>
#include <korvane3/preview/ThumbnailRenderer.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::dontSendNotification;

static const juce::Rectangle<int> frame { 13, 17, 830, 400 }, pictureBox { 22, 25, 224, 385 };

static juce::Image drawArrangement (const KvVideoItemSettings& still)
{
    // Asks for 204 x 365 pixels, the space that paint() leaves for the picture inside pictureBox.
    // Both have to shrink the box by the same 10.
    const auto area = pictureBox.reduced (10);
    ThumbnailRenderer renderer;
    renderer.thumbnailWidth = area.getWidth();
    renderer.thumbnailHeight = area.getHeight();
    renderer.LoadComposition (still.composition.get());
    return renderer.Render();
}

static juce::Image findPicture (KvBatchItemDS& item)
{
    // An arranged still is drawn from its composition. If that gives no valid picture, the preview
    // file is tried next.
    if (const auto& still = dynamic_cast<const KvVideoItemSettings&> (*item.itemSettings); isArranged (still))
        if (const auto drawn = drawArrangement (still); drawn.isValid())
            return drawn;

    juce::String folder;
    auto option = kPreviewsOnWeb;
    item.productData->getPreviewsInstallPath (folder, option);
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (item.productData->productType);
    const File file (facade.previewFiles (item, folder).movieFile);
    const auto preview = TextureImporter::isPackage (file) ? TextureImporter (file).GetPreviewImageForTzX()
                                                           : media::loadForeignPicture (file);
    const bool isOwn = item.productData->itemProductType == item.productData->productType;
    // The skin's pictures are the last resort, chosen by whether the item's type and its product's
    // type agree.
    return preview.isValid() ? preview : isOwn ? "CTA_Projects.png"_skin.in ("Cutoutia").get() : "ET.png"_skin.get();
}

// Whole pictures don't become larger than their source. What stands on a canvas may need a larger one.
static int findLargestSide (const KvVideoItemSettings& still)
{
    constexpr int largestCanvas = 6000;
    const auto& canvas = *still.composition;
    // For a whole picture the 1 only keeps the limit above zero: a source of 3000 x 2000 gives
    // 3000. An arranged one gets at least 6000, and more if its source or canvas is larger. As the
    // canvas itself counts, the size at opening is within the limit.
    return std::max ({ isArranged (still) ? largestCanvas : 1, still.sourceWidth, still.sourceHeight, canvas.width, canvas.height });
}

static bool isUndecided (const KvOutputSettings* settings)
{
    // A null pointer or another kind of output counts as decided.
    const auto* output = dynamic_cast<const StillOutputValues*> (settings);
    return output != nullptr && (output->renderType & kRenderUndecided) != 0;
}

// The item can be older than the defaults.
static bool isFirstOfItsKind (const KvBatchItemDS& item)
{
    const auto* defaults = KvUserPreferences::getInstance()->getDefaultSettingsForProduct (item.productData->productType, item);
    // Without stored defaults the answer is no.
    return isUndecided (item.outputSettings.get()) && defaults != nullptr && isUndecided (defaults->outputSettings.get());
}

// isFirstChoice and arrangement describe the item as it was at opening. They have to be taken
// before the controls work, because these overwrite the renderType and the composition that both
// are found from. The casts to references throw for an item without video settings, while
// outputValues is null if the output is of another kind.
QuickExportComp::QuickExportComp (KvBatchItemDS& toExport, bool addsToBatch)
    : DialogContent ("Quick Export"), item (toExport), settings (dynamic_cast<KvVideoItemSettings&> (*item.itemSettings)),
      output (dynamic_cast<KvVideoOutputSettings&> (*item.outputSettings)), outputValues (dynamic_cast<StillOutputValues*> (&output)),
      isFirstChoice (isFirstOfItsKind (item)), picture (findPicture (item)), largestSide (findLargestSide (settings)),
      arrangement (settings)
{
    addButtons (addsToBatch);

    for (juce::Component* part : std::initializer_list<juce::Component*> { &sizeTable, &canvas, &fileTable, &asDefault })
        addAndMakeVisible (part);

    if (const auto* originals = dynamic_cast<const StillOriginals*> (item.productData.get()); originals != nullptr
         && outputValues != nullptr)
        addOriginal (originals->findOriginal());

    scale.SetValueRange (1, 100, 1, 2, 1);
    scale.addItemList ({ "12.5", "25", "50", "100" }, 1);
    scale.onChange = [this] { scaleTyped(); };
    sizeTable.addRow ("Scale Percentage", { { scale, SettingsTable::shortControl } });

    const auto* values = dynamic_cast<const StillCanvasValues*> (&settings);
    const auto& composition = *settings.composition;
    canvas.SetMinMaxLimit (1, largestSide);
    // Without canvas values only the size is known, and CanvasData keeps its own units.
    canvas.RefreshComponent (values != nullptr ? CanvasData { composition.width, composition.height, values->resolution, values->canvasUnit,
                                                              values->resolutionUnit }
                                               : CanvasData { composition.width, composition.height });
    canvas.onChange = [this] { canvasTyped(); };

    constexpr int captionWidth = 103;
    sizeTable.setCaptionWidth (captionWidth);
    canvas.setCaptionWidth (captionWidth);
    fileTable.setCaptionWidth (captionWidth);

    format.setItem (&settings, &output);
    format.rename (kFormatPhotoshop, "Flattened PSD");
    quality.show (outputValues);
    // Set before whatChosen(), which is the first to show the item in this field.
    place.refusesMissingFolders = true;
    showSize();
    whatChosen();
}

// Uses outputValues unchecked, so it may be called only if there are still values; the constructor
// sees to that. The kind is noted even if it is kRenderPicture, because resized() tells by it
// whether the two choices need room.
void QuickExportComp::addOriginal (RenderType kind)
{
    kindOfOriginal = kind;

    if (kind == kRenderPicture)
        return;

    const bool isWanted = outputValues->getWhatToRender() == kind;
    original.setButtonText (kind == kCopyDocument ? "Copy Layered Photoshop File" : "Copy Adobe Illustrator Artwork");
    (isWanted ? original : flattened).setToggleState (true, dontSendNotification);

    for (auto* choice : { &original, &flattened })
    {
        choice->setRadioGroupId (2, dontSendNotification);
        // Both buttons share this handler. It asks for the state of the original's button, so it
        // gives the same answer whichever of them was clicked.
        choice->onClick = [this]
        {
            outputValues->renderType = original.getToggleState() ? kindOfOriginal : kRenderPicture;
            whatChosen();
        };
        addAndMakeVisible (*choice);
    }
}

void QuickExportComp::addButtons (bool addsToBatch)
{
    constexpr int discView = 3;
    exportButton = &addButton ("Export Now", exportsPicture, juce::KeyPress (juce::KeyPress::returnKey));
    // Replaces the handler that addButton() has set, as exportNow() closes the dialog itself and
    // only if all went well.
    exportButton->onClick = [this] { exportNow(); };

    keepButton = &addButton (addsToBatch ? "Add To Batch" : "OK", kept);
    keepButton->setEnabled (! addsToBatch || KvStateManager::getInstance()->currentBatchViewType != discView);
    // Here the former handler is kept and called last, so that the edits are in the item before
    // the dialog ends.
    keepButton->onClick = [this, close = keepButton->onClick]
    {
        takeEdits();
        close();
    };
    cancelButton = &addButton ("Cancel", cancelled, juce::KeyPress (juce::KeyPress::escapeKey));
}

// Checks the item and closes with a result that tells the caller what is left to do. A picture is
// rendered by the caller after the dialog has closed. An original is copied right here, and if
// that fails, or if there is trouble, the dialog stays open.
void QuickExportComp::exportNow()
{
    // Must precede both the question what to render and the check, which read the item.
    takeEdits();
    const bool isPicture = outputValues == nullptr || outputValues->getWhatToRender() == kRenderPicture;

    if (const auto reason = KvRenderThread::findTrouble (item); reason.isNotEmpty())
        Utilities::showErrorMessageDialog (TzDialogNotification, reason);
    else if (isPicture || copyOriginal())
        getParentComponent()->exitModalState (isPicture ? exportsPicture : copiedOriginal);
}

// What is being typed counts, too, and that the user has agreed to what the item becomes.
void QuickExportComp::takeEdits()
{
    fileTable.endEdit();
    canvas.endEdit();
    // Comes after the canvas has ended its edit, so that a unit or resolution just typed is
    // included.
    takeUnits();

    if (outputValues != nullptr)
        outputValues->renderType = outputValues->getWhatToRender();
}

// Lines whose pictures come with documents remember the first choice for all others.
bool QuickExportComp::isDefault() const
{
    // So this can be true without the box being ticked. The caller asks isDefaultWanted()
    // separately and then stores no more than the choice of what to render, if there are former
    // defaults.
    return asDefault.getToggleState() || (isFirstChoice && ProductLine::of (item.productData->itemProductType).settings.hasDocuments);
}

//---- What and how large

void QuickExportComp::whatChosen()
{
    // An output without still values can only be a picture here.
    const bool isPicture = outputValues == nullptr || outputValues->getWhatToRender() == kRenderPicture;

    for (juce::Component* part : std::initializer_list<juce::Component*> { &scale, &canvas })
        part->setEnabled (isPicture);

    format.setEnabled (isPicture);
    quality.setEnabled (isPicture && outputValues != nullptr);
    place.show (&item);    // each has its folder
}

void QuickExportComp::scaleTyped()
{
    // Has to be read before resizing, because showSize() rewrites the field with two decimals: 50
    // comes back as 50.00. The loop then finds 50 in the list and puts that text in its place. A
    // value that isn't in the list stays with its decimals.
    const auto typed = scale.getText();
    resizePicture (typed.getDoubleValue() / 100);

    // The usual parts stay as the list has them.
    for (int i = 0; i < scale.getNumItems(); ++i)
        if (const auto usual = scale.getItemText (i); juce::approximatelyEqual (usual.getDoubleValue(), typed.getDoubleValue()))
            scale.setText (usual, dontSendNotification);
}

void QuickExportComp::canvasTyped()
{
    const auto& typed = canvas.getCanvas();
    const auto& shown = *settings.composition;

    // The size is the same, so only a unit or the resolution can have changed, and the layers
    // needn't be touched.
    if (typed.width == shown.width && typed.height == shown.height)
        return takeUnits();

    if (! arrangement.isByUser)
        return resizePicture (findPart (typed.width, typed.height));

    // The longer side says it more exactly.
    const auto factor = shown.width > shown.height ? (double) typed.width / shown.width : (double) typed.height / shown.height;
    // An arranged still of 800 x 600 shown at a part of 0.5 and typed as 1000 wide has a factor of
    // 1.25 and gets the part 0.625. This way skips the limits of resizePicture(), so the part may
    // exceed 1; the canvas control has largestSide as its limit.
    resizeTo (getPartOfSource (settings) * factor);
}

// The part of the picture whose size comes nearest: a whole percentage, if it gives the same
double QuickExportComp::findPart (int newWidth, int newHeight) const
{
    // A source of 1001 x 667 at 50 percent measures 500 x 333 with fractions cut off. Typing that
    // size gives 49.95 percent, but the whole 50 leads to the same pixels and is returned as 0.5.
    // A width of 505 has no whole percentage that fits and returns about 0.5045. The height serves
    // only for this comparison.
    const auto percent = 100.0 * newWidth / std::max (1, settings.sourceWidth), whole = std::round (percent);
    const bool isSame = (int) (settings.sourceWidth * whole / 100) == newWidth && (int) (settings.sourceHeight * whole / 100) == newHeight;
    return (isSame ? whole : percent) / 100;
}

// It is kept as it is shown, in hundredths of a percent.
void QuickExportComp::resizePicture (double part)
{
    const auto& c = *settings.composition;
    // For an arranged still this is the part at which its longer side reaches largestSide: 1000
    // pixels at a part of 0.1 with a limit of 6000 allow 0.6, so typing 80 percent ends at 0.6.
    // Size and part are both the current ones, so their ratio holds after earlier changes.
    const auto largest = arrangement.isByUser ? getPartOfSource (settings) * largestSide / std::max (c.width, c.height) : 1.0;
    // Input is held between 1 and 100 percent; text that is no number reads as 0 and ends at the
    // lower bound.
    resizeTo (std::min (largest, juce::jlimit (0.01, 1.0, std::round (part * 10000) / 10000)));
}

QuickExportComp::Arrangement::Arrangement (const KvVideoItemSettings& still)
    : isByUser (isArranged (still)), width (still.composition->width), height (still.composition->height)
{
    // Copies, not pointers: the layers' own transformations are changed by each resizing.
    for (const auto* layer : still.composition->GetAllLayers())
        layers.push_back (layer->transformation);
}

void QuickExportComp::Arrangement::giveTo (Composition& composition) const
{
    composition.width = width;
    composition.height = height;

    // Matches the layers by position. This needs GetLayerAt() to count as GetAllLayers() does, and
    // the number of layers to stay the same while the dialog is open.
    for (int i = 0; i < (int) layers.size(); ++i)
        composition.GetLayerAt (i)->transformation = layers[(size_t) i];
}

void QuickExportComp::resizeTo (double part)
{
    // Without this step each resizing would build on the rounded result of the one before. This
    // way 10 percent followed by 100 gives the same as 100 at once. The part is relative to the
    // source and already computed, so resetting the composition doesn't disturb it.
    arrangement.giveTo (*settings.composition);
    resizeStill (settings, part);
    takeUnits();
    showSize();
}

void QuickExportComp::takeUnits()
{
    // Other settings have no place for units, and nothing is stored.
    if (auto* values = dynamic_cast<StillCanvasValues*> (&settings))
    {
        const auto& chosen = canvas.getCanvas();
        values->resolution = chosen.resolution;
        values->canvasUnit = chosen.sizeUnit;
        values->resolutionUnit = chosen.resolutionUnit;
    }
}

void QuickExportComp::showSize()
{
    // The control's units and resolution are kept; only the size comes from the composition.
    auto data = canvas.getCanvas();
    data.width = settings.composition->width;
    data.height = settings.composition->height;
    canvas.RefreshComponent (data);

    // Set silently, or the rounded text would come back through scaleTyped() as a new size.
    scale.setText (juce::String (100 * getPartOfSource (settings), 2), dontSendNotification);
}

//---- Look

static constexpr int left = 260, sectionWidth = 555, tableLeft = 290;

void QuickExportComp::resized()
{
    DialogContent::resized();
    original.setBounds (left, 24, 260, 20);
    flattened.setBounds (left, 48, 260, 20);

    // The two choices push everything below them down by 48 pixels if there is an original. The
    // tables are 260 + 555 - 20 - 290 = 505 wide, which ends them 20 pixels before the section
    // does.
    const int top = kindOfOriginal != kRenderPicture ? 48 : 0, tableWidth = left + sectionWidth - 20 - tableLeft;
    // Kept as members, because paint() draws the frames and titles from them.
    sizeSection = { left, top + 32, sectionWidth, 137 };
    fileSection = { left, top + 185, sectionWidth, 139 };
    sizeTable.setBounds (tableLeft, top + 58, tableWidth, sizeTable.getNeededHeight());
    canvas.setBounds (tableLeft, sizeTable.getBottom(), tableWidth, canvas.GetRequiredHeight());
    fileTable.setBounds (tableLeft, top + 208, tableWidth, fileTable.getNeededHeight());
    asDefault.setBounds (left, top + 342, 300, 20);

    // Goes from right to left in steps of 98, a button's 88 and a gap of 10, with Cancel
    // outermost. A missing button still takes up its step, so the others keep their places.
    for (int x = getWidth() - 108; auto* button : { cancelButton, keepButton, exportButton })
    {
        if (button != nullptr)
            button->setBounds (x, getHeight() - 70, 88, 25);

        x -= 98;
    }
}

void QuickExportComp::paint (juce::Graphics& g)
{
    DialogContent::paint (g);
    auto& skin = SkinSelector::getSkinInstance();

    for (auto* section : { &sizeSection, &fileSection })
    {
        g.setColour (skin.getPrefGenSelectAreaColour());
        g.fillRect (section->reduced (10, 0).withTrimmedTop (15).withTrimmedBottom (5));
    }

    for (const int shift : { 0, 1 })    // etched
    {
        g.setColour (shift == 0 ? skin.getPrefTabComOuterLineColour() : skin.getPrefTabComInnerLineColour());
        g.fillRect (17, getHeight() - 87 + shift, getWidth() - 33, 1);

        for (auto& area : { frame, sizeSection, fileSection })
            g.drawRect (area + juce::Point (shift, shift));
    }

    for (const auto& [section, title] : { std::pair (sizeSection, "Set Image Size"), std::pair (fileSection, "Output") })
    {
        const auto font = skin.getFont (13);
        // The box starts 7 pixels above the section and is 14 high, so the frame's upper line runs
        // through its middle. Filling it clears the line behind the title, which is why the frames
        // have to be drawn before.
        const juce::Rectangle<int> head (section.getX() + 18, section.getY() - 7, font.getStringWidth (title) + 12, 14);
        g.setColour (skin.getDialogboxBackgroundColour());
        g.fillRect (head);
        g.setColour (skin.getLabelTextColour());
        g.setFont (font);
        g.drawText (title, head, juce::Justification::centred);
    }

    g.setColour (skin.getPlayerBackgroundColour());
    g.fillRect (pictureBox);
    g.setColour (skin.getVideoPlayerInBorderColour());
    g.drawRect (pictureBox);
    // The opacity of the last colour would otherwise apply to the picture as well.
    g.setOpacity (1);
    // Needs no check for validity here, since findPicture() falls back on the skin. Small pictures
    // aren't enlarged.
    g.drawImage (picture, pictureBox.reduced (10).toFloat(),
                 juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
}
