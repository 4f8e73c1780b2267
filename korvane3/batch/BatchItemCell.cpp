/*
 * Shows one item of the batch list as a tile or a row, and lets the user select, drag and rename
 * it. Changes end in itemChanged(), which loads a missing picture, fits it to the cell and
 * repaints; it skips a hidden cell, and visibilityChanged() catches up later. Thumbnails are
 * redrawn through updateThumbnail() or showSettings(), and thumbnailDrawn() tries again what isn't
 * finished. Presses, drags and releases go out as synchronous messages, menus and double clicks as
 * callbacks. editName() puts an editor over the caption; takeName() closes it and stores the name.
 */
#include <korvane3/batch/BatchItemCell.h>
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/ItemThumbnail.h>
#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PasteRules.h>
#include <korvane3/frame/Commands.h>
#include <korvane3/frame/ItemTip.h>
#include <platform/WorkTime.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

static constexpr int border = 2, captionHeight = 20;

// The cell owns the item from here on. It must not be null, as the methods use it without asking.
KvBatchItemCell::KvBatchItemCell (std::unique_ptr<KvBatchItemDS> newItem) : item (std::move (newItem))
{
    setWantsKeyboardFocus (false);    // the keys are the list's
}

//---- Picture

void KvBatchItemCell::visibilityChanged()
{
    // This also starts a drawing that showSettings() asked for while the cell was hidden, since
    // drawsSettings stays set until then.
    if (isVisible())
        return itemChanged();

    item->batchListImage = item->batchListImagePlaying = {};    // made from the thumbnail whenever it is seen
}

void KvBatchItemCell::itemChanged()
{
    constexpr double mostAtOnce = 1;
    // Shared by all cells. If each load takes 0.4 seconds, three of them make 1.2, and the fourth
    // cell puts itself off to a later message.
    static double secondsForPictures = 0;    // since the last message

    if (! isVisible())
        return;

    if (auto* images = item->getBatchImages(); images != nullptr && images->image.isNull())
    {
        // The other large ones of a page come one by one, so that the user can go on.
        if (secondsForPictures > mostAtOnce)
            return (void) juce::MessageManager::callAsync ([cell = SafePointer (this)] { if (cell != nullptr) cell->itemChanged(); });

        // Posted before the first load, and so ahead of the calls with which later cells put
        // themselves off: these find the sum at 0 again.
        if (secondsForPictures == 0)
            juce::MessageManager::callAsync ([] { secondsForPictures = 0; });

        const auto start = desktop::secondsOfWork();
        images->loadImages (*item);
        secondsForPictures += desktop::secondsOfWork() - start;
    }

    fitPicture();
    repaint();

    // One at a time, so that the user can go on.
    if (std::exchange (drawsSettings, false))
        juce::MessageManager::callAsync ([cell = SafePointer (this)]
        {
            constexpr int noticedMs = 300;

            if (cell == nullptr)
                return;

            cell->item->imageChanged = true;
            // drawsSettings was cleared before this was posted, so the itemChanged() in
            // thumbnailDrawn() doesn't ask for yet another drawing.
            cell->thumbnailDrawn (::updateThumbnail (*cell->item, noticedMs));
        });
}

// What takes long, as letters with large textures, is looked at again for some minutes.
void KvBatchItemCell::thumbnailDrawn (bool isDone, int attemptsLeft)
{
    constexpr int pauseMs = 1000;
    isPutOff = ! isDone;
    itemChanged();

    // With 3 attempts left, it is tried after each of three pauses, passing on 2, 1 and 0; then it
    // stays put off.
    if (! isDone && attemptsLeft > 0)
        juce::Timer::callAfterDelay (pauseMs, [cell = SafePointer (this), attemptsLeft]
        {
            // A hidden cell ends the series. showSettings() only leaves a note, and a new series
            // can begin when the cell is seen.
            if (cell != nullptr && ! cell->isVisible())
                cell->showSettings();
            else if (cell != nullptr)
                cell->thumbnailDrawn (::updateThumbnail (*cell->item, 0), attemptsLeft - 1);
        });
}

bool KvBatchItemCell::updateThumbnail (bool hasTime)
{
    // Draws at once if there is time, except for a hidden cell that was put off before: that one
    // waits until it is shown.
    if (hasTime && (isVisible() || ! isPutOff))
    {
        const bool isDone = ::updateThumbnail (*item);
        thumbnailDrawn (isDone);
        return isDone;
    }

    isPutOff = isThumbnailOutdated (*item);

    if (isPutOff)
        showSettings();

    // True means that the thumbnail isn't outdated; false, that a drawing has been asked for.
    return ! isPutOff;
}

void KvBatchItemCell::showSettings()
{
    drawsSettings = true;
    itemChanged();
}

void KvBatchItemCell::showAsRow (bool shouldBe)
{
    // The caption lies elsewhere in the other layout, so a name that is being typed is taken
    // first. Asking for the same layout again leaves the editor open.
    if (isRow != shouldBe)
        takeName();

    isRow = shouldBe;
    resized();
    repaint();
}

void KvBatchItemCell::fitPicture()
{
    auto* images = item->getBatchImages();

    if (images == nullptr || images->image.isNull() || getPictureBox().isEmpty())
        return;

    const juce::RectanglePlacement fit (juce::RectanglePlacement::centred);
    const auto* display = juce::Desktop::getInstance().getDisplays().getDisplayForRect (getScreenBounds());
    // Counted in pixels of the display, for a sharp picture. A tile of 104 x 124 has a box of 100
    // x 100; at a scale of 1.5 that is 150 x 150, and an image of 600 x 300 becomes 150 x 75.
    const auto pixels = getPictureBox() * (display != nullptr ? display->scale : 1.0);
    const auto size = fit.appliedTo (images->image.getBounds(), pixels);

    // Scaled anew only when the size differs, as this is reached with each change of the item.
    if (item->batchListImage.getBounds() != size.withZeroOrigin())
        item->changeBatchListItemImage (size.getWidth(), size.getHeight(), true);
}

void KvBatchItemCell::resized()
{
    if (isVisible())
        fitPicture();

    if (nameEditor != nullptr)
        nameEditor->setBounds (getCaptionArea());
}

juce::Rectangle<int> KvBatchItemCell::getPictureBox() const
{
    // A row 40 high has a picture box of 48 x 36, from 2 to 50, and its caption starts at 56.
    return isRow ? getLocalBounds().reduced (border).withWidth ((getHeight() - 2 * border) * 4 / 3)
                 : getLocalBounds().withTrimmedBottom (captionHeight).reduced (border);
}

juce::Rectangle<int> KvBatchItemCell::getCaptionArea() const
{
    return isRow ? getLocalBounds().withLeft (getPictureBox().getRight() + 6).withTrimmedRight (4).withHeight (captionHeight)
                 : getLocalBounds().removeFromBottom (captionHeight);
}

//---- Name

// The name that the user gave, or else whose item it is.
static juce::String findName (KvBatchItemDS& item)
{
    const auto& data = *item.productData;

    if (const auto name = getGivenName (item); name.isNotEmpty())
        return name;

    if (auto* images = item.getBatchImages(); images != nullptr && images->label.isNotEmpty())
        return images->label;

    return data.getItemName().isNotEmpty() ? data.getItemName() : data.getItemID();
}

juce::String KvBatchItemCell::getCaption() const    { return findName (*item).substring (0, CatalogLimits::lettersOfName); }

void KvBatchItemCell::editName()
{
    // takeName() writes into outputSettings, so no editor opens without them.
    if (item->outputSettings == nullptr || nameEditor != nullptr)    // what is being typed stays
        return;

    // Has to be asked before the editor grabs the focus; takeName() gives it back to this
    // component.
    edited = isOnSettingsCard() ? getCurrentlyFocusedComponent() : nullptr;
    nameEditor = std::make_unique<juce::TextEditor>();
    nameEditor->setFont (SkinSelector::getSkinInstance().getFont (13));
    nameEditor->setInputRestrictions (longestName);
    // The caption may be cut or come from elsewhere than saveName. takeName() compares with this,
    // so that merely opening the editor doesn't make it the given name.
    nameBefore = getCaption();
    nameEditor->setText (nameBefore, false);    // told later, it would take back what was typed by then
    nameEditor->setBounds (getCaptionArea());
    addAndMakeVisible (*nameEditor);
    nameEditor->grabKeyboardFocus();
    nameEditor->selectAll();

    // Keys that are pressed in a row come one after the other, also when the first one has taken the name.
    const auto take = [cell = SafePointer (this)] { if (cell != nullptr) cell->takeName(); };
    nameEditor->onReturnKey = nameEditor->onFocusLost = take;
    // Emptying the text is what cancels: takeName() closes the editor but stores no empty name.
    nameEditor->onEscapeKey = [take, editor = nameEditor.get()] { editor->setText ({}); take(); };
}

void KvBatchItemCell::takeName()
{
    // The editor is moved out of nameEditor below, so the loss of focus that follows Return finds
    // nothing left to take.
    if (nameEditor == nullptr)
        return;

    // Sticks and other systems refuse most of these. The settings card takes none of them.
    const auto typed = nameEditor->getText().trim(), name = typed.removeCharacters ("/\\:*?\"<>|\n\r\t").trim();

    // The editor is still at work in its own callback. The next keys are the list's or, during an edit, whose they were,
    // unless the user has gone elsewhere.
    const std::shared_ptr<juce::TextEditor> editor (std::move (nameEditor));
    // The message holds the last share and deletes the editor once its callback has returned.
    juce::MessageManager::callAsync ([editor] { });

    if (auto* next = edited != nullptr && edited->isShowing() ? edited.getComponent() : getParentComponent();
        next != nullptr && next->isShowing() && editor->hasKeyboardFocus (true))
        next->grabKeyboardFocus();

    if (name.isNotEmpty() && typed != nameBefore.trim())    // it may have got another one elsewhere
    {
        keepSettingsOf ({ item.get() });
        // keepOutputOf() is called now, before the name changes; what it returns runs at the end
        // of the block, after onRename.
        const juce::ScopeGuard keepOutput { PasteRules::keepOutputOf (*item) };
        item->outputSettings->saveName = name;

        if (onRename != nullptr)
            onRename();
    }

    repaint();
}

juce::String KvBatchItemCell::getTooltip()
{
    auto tip = getNameAndOrigin (*item->productData);

    if (item->outputSettings != nullptr)
        tip << "\n" << juce::File::addTrailingSeparator (getOutputLocation (*item->outputSettings)) << item->outputSettings->saveName;

    return tip;
}

//---- Look

void KvBatchItemCell::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const auto box = getPictureBox();
    const auto textColour = isCellSelected() ? skin.getBatchListSelectedTextColour() : skin.getBatchListNormalTextColour();

    if (isRow && isCellSelected())
        g.fillAll (skin.getBrowserBackgroundHighlightColour());

    const auto picture = item->batchListImage.isValid() ? item->batchListImage : juce::Image ("dummy_thumbnail.png"_skin);
    // The picture has display pixels: 150 x 75 is reduced to 100 x 50 in a box of 100 x 100, which
    // fills 150 x 75 again at a scale of 1.5. A smaller placeholder isn't enlarged.
    const juce::RectanglePlacement fit (juce::RectanglePlacement::centred | juce::RectanglePlacement::onlyReduceInSize);
    g.drawImage (picture, fit.appliedTo (picture.getBounds(), box).toFloat());

    g.setColour (isCellSelected() ? skin.getBatchItemBorderSelectedColour() : skin.getBatchItemBorderNormalColour());
    // Expanding the box gives back the space that getPictureBox() left for the frame.
    g.drawRect (isRow ? getLocalBounds() : box.expanded (border), isRow ? 1 : border);

    g.setColour (textColour);
    g.setFont (skin.getFont (13));
    g.drawText (getCaption(), getCaptionArea(), juce::Justification::centredLeft);

    if (isRow)
    {
        g.setFont (skin.getFont (11));
        g.setColour (textColour.withMultipliedAlpha (0.7f));
        const auto& data = *item->productData;
        const auto& origin = data.volumeDisplayName.isNotEmpty() ? data.volumeDisplayName : data.productDisplayName;
        g.drawText (origin.substring (0, CatalogLimits::lettersOfName),
                    getCaptionArea().translated (0, captionHeight - 3), juce::Justification::centredLeft);
    }
}

//---- Selection and mouse

void KvBatchItemCell::select (bool isOneOfSeveral)
{
    MatrixCell::select (isOneOfSeveral);

    if (onSelect != nullptr)
        onSelect (*this, isOneOfSeveral);
}

void KvBatchItemCell::deselect()
{
    MatrixCell::deselect();

    if (onDeselect != nullptr)
        onDeselect();
}

void KvBatchItemCell::mouseDown (const juce::MouseEvent& e)
{
    // Listeners are called synchronously and may delete this cell, so no member may be touched
    // afterwards without asking.
    const SafePointer<KvBatchItemCell> stillThere (this);
    isDragged = false;
    sendSynchronousChangeMessage ({ this, MatrixCellMessage::pressed });

    if (stillThere != nullptr && e.mods.isPopupMenu() && onMenu != nullptr)
        onMenu();
}

void KvBatchItemCell::mouseDrag (const juce::MouseEvent& e)
{
    auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this);

    // mouseWasClicked() holds as long as the pointer has hardly moved, so a shaky click doesn't
    // start a drag.
    if (isDragged || e.mods.isPopupMenu() || e.mouseWasClicked() || container == nullptr)
        return;

    isDragged = true;
    sendSynchronousChangeMessage ({ this, MatrixCellMessage::dragStarted });
    container->startDragging (dragDescription, this);
}

void KvBatchItemCell::mouseUp (const juce::MouseEvent&)
{
    // A click sends pressed and released, a drag pressed and dragStarted: listeners get no release
    // after a drag.
    if (! std::exchange (isDragged, false))
        sendSynchronousChangeMessage ({ this, MatrixCellMessage::released });
}

void KvBatchItemCell::mouseDoubleClick (const juce::MouseEvent& e)
{
    // In a row this is only the upper 20 pixels beside the picture; a double click further down
    // goes to onDoubleClick.
    if (getCaptionArea().contains (e.getPosition()))
        editName();
    else if (onDoubleClick != nullptr)
        onDoubleClick();
}
