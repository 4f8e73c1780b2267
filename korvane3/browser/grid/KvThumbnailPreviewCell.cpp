/*
 * Draws a cell of the thumbnail grid and turns the mouse on it into selection, playing, menu and
 * drag. When the cell becomes visible, itemChanged() looks for the preview on disk and requests
 * the thumbnail, which arrives in thumbnailLoaded() and is painted from there on. Press, drag and
 * release are first sent to the grid as synchronous messages, and the handlers then go on with the
 * selection that results. As such a message may delete the cell, handlers that use members
 * afterwards hold a SafePointer.
 */
#include <korvane3/browser/grid/KvThumbnailPreviewCell.h>
#include <korvane3/browser/ItemMenu.h>
#include <korvane3/browser/grid/KvThumbnailViewController.h>
#include <korvane3/browser/grid/KvThumbnailViewport.h>
#include <korvane3/catalog/manager/ThumbnailOffer.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/KvGuiManager.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>

using State = K3MovieDownloadStack::Status;

static KvDataModel& model()    { return *KvDataModel::getInstance(); }

KvThumbnailPreviewCell::KvThumbnailPreviewCell (KvBatchItemDS* shownItem) : item (shownItem)
{
    setWantsKeyboardFocus (false);    // the keys are the grid's
    setMouseCursor (juce::MouseCursor::PointingHandCursor);
}

KvThumbnailPreviewCell::~KvThumbnailPreviewCell()
{
    // A pending request names this cell as its receiver and must be withdrawn before the cell
    // goes. At shutdown the loader may be gone already, and getInstance() would create it again.
    if (auto* loader = ThumbnailLoader::getInstanceWithoutCreating())
        loader->cancel (*this);
}

KvThumbnailViewport* KvThumbnailPreviewCell::getGrid() const    { return findParentComponentOfClass<KvThumbnailViewport>(); }

bool KvThumbnailPreviewCell::isParentEntry() const
{
    return item != nullptr && item->productData != nullptr && item->productData->getItemID() == "..";
}

//---- Picture and preview

void KvThumbnailPreviewCell::visibilityChanged()
{
    if (isVisible())
        itemChanged();
    else
        ThumbnailLoader::getInstance()->cancel (*this);
}

void KvThumbnailPreviewCell::itemChanged()
{
    // Nothing is lost by leaving here: visibilityChanged() calls this again when the cell appears,
    // and the item is read then.
    if (! isVisible())
        return;

    findPreview();

    // With no place to load from, the empty image takes the same way as a failed load and ends in
    // the placeholder.
    if (const auto place = findThumbnail(); place.isSomewhere())
        ThumbnailLoader::getInstance()->request (place, *this);
    else
        thumbnailLoaded ({});
}

void KvThumbnailPreviewCell::thumbnailLoaded (const juce::Image& image)
{
    pictureMissing = ! image.isValid();
    picture = pictureMissing ? getPlaceholder() : image;

    if (pictureMissing && item != nullptr && ! isParentEntry())
        offerMissingThumbnails (findThumbnail().file);

    repaint();
}

void KvThumbnailPreviewCell::lookAndFeelChanged()
{
    // The placeholder comes from the skin and must be fetched again after a change. A loaded
    // picture does not depend on the skin and stays.
    if (pictureMissing)
        thumbnailLoaded ({});
}

juce::Image KvThumbnailPreviewCell::getPlaceholder() const    { return isParentEntry() ? "icon_back.png"_skin : "dummy_thumbnail.png"_skin; }

void KvThumbnailPreviewCell::findPreview()
{
    if (item == nullptr || item->productData == nullptr)
        return;

    const auto& data = *item->productData;
    // The path is tested first because juce::File expects an absolute one and asserts on others in
    // debug builds.
    const auto isThere = [] (const juce::String& path) { return juce::File::isAbsolutePath (path) && juce::File (path).exists(); };
    // There are two ways to have a preview: the catalog's previews are installed and their folder
    // exists, or a downloaded file was kept. This asks the disk, so it runs when the item or the
    // download state changes, not at each paint.
    previewAvailable = (data.option == kPreviewsInstalled && isThere (data.catalogFolder))
                        || K3MovieDownloadStack::getKeptFile (data).existsAsFile();
}

void KvThumbnailPreviewCell::timerCallback()
{
    // Each start gives one change of the light, and paintBullet() starts the timer again while the
    // download runs. A cell that is no longer painted therefore stops blinking by itself.
    stopTimer();    // until the cell is drawn with its preview still on the way
    blinkOn = ! blinkOn;
    repaint();
}

//---- Painting

juce::Rectangle<int> KvThumbnailPreviewCell::getPlaceOf (const juce::Image& image) const
{
    // Reduces but never enlarges. A cell of 164 x 144 has a picture box of 160 x 120 at (2, 2): a
    // picture of 320 x 180 is drawn at 160 x 90, one of 100 x 80 keeps its size.
    const juce::RectanglePlacement fit (juce::RectanglePlacement::xLeft | juce::RectanglePlacement::yTop | juce::RectanglePlacement::onlyReduceInSize);
    return fit.appliedTo (image.getBounds(), getPictureBox());
}

juce::String KvThumbnailPreviewCell::getCaption() const
{
    return item != nullptr && item->productData != nullptr ? item->productData->getItemID() : juce::String();
}

juce::Rectangle<int> KvThumbnailPreviewCell::getBulletArea() const
{
    const juce::Image bullet = "butlet_nor.png"_skin;
    // Five pixels from the top and right edges: in a cell 164 wide, a bullet 12 wide starts at x =
    // 147. The tooltip tests the same area.
    return bullet.getBounds().withPosition (getWidth() - bullet.getWidth() - 5, 5);
}

void KvThumbnailPreviewCell::paintBullet (juce::Graphics& g)
{
    const auto place = getBulletArea().getPosition();
    const bool hasRecord = item != nullptr && item->productData != nullptr;
    // Keeps the state for getTooltip() and returns the one of the last paint for the comparison
    // below. A folder's cell counts as having no download.
    const auto before = std::exchange (download, hasRecord ? K3MovieDownloadStack::GetInstance()->getMovieStreamAndDownloadStatus (*item->productData) : State::none);

    if (download == State::running && ! isTimerRunning())
        startTimer (250);

    // When a download ends, running turns into another state and the kept file may now exist.
    // Without this look the bullet would stay as it was until the cell is shown again.
    if (download != before)
        findPreview();

    if (download != State::none)
        g.drawImageAt ("butlet_nor.png"_skin, place.x, place.y);

    // Drawn over the plain bullet. It is steady when the preview is here, and while the download
    // runs it comes and goes with blinkOn, about 250 ms each.
    if (previewAvailable || (download == State::running && blinkOn))
        g.drawImageAt ("butlet_active.png"_skin, place.x, place.y);
}

void KvThumbnailPreviewCell::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    const bool isLit = isCellSelected() || highlighted;
    paintBehind (g);

    if (picture.isValid())
    {
        using Fit = juce::RectanglePlacement;
        // Images are drawn with the opacity of the current colour, and paintBehind() may have left
        // a translucent one.
        g.setOpacity (1);
        g.drawImage (picture, (pictureMissing ? Fit (Fit::centred | Fit::onlyReduceInSize).appliedTo (picture.getBounds(), getPictureBox())
                                              : getPlaceOf (picture)).toFloat());
    }

    paintInFront (g);
    paintBullet (g);

    g.setColour (isLit ? skin.getBrowserThumbnailPreviewSelectedColour() : skin.getBrowserThumbnailPreviewNormalColour());
    // The frame is as thick as the margin that getPictureBox() leaves free, so it does not cover
    // the picture.
    g.drawRect (getLocalBounds().withTrimmedBottom (captionHeight), inset);

    const auto* grid = getGrid();
    // Outside a grid the default look applies, with the name and the marks shown.
    const auto look = grid != nullptr ? grid->cellLook : KvThumbnailViewport::CellLook();

    if (look.showsNames)
    {
        g.setColour (isLit ? skin.getBrowserThumbnailPreviewSelectedColour() : skin.getBrowserThumbnailTextNormalColour());
        g.setFont (skin.getFont (13));
        g.drawText (getCaption(), 6, getHeight() - captionHeight - inset, getWidth() - 2 * inset, captionHeight - inset, juce::Justification::centredLeft);
    }

    if (look.showsMarksAlways || isLit || isMouseOver())
        paintMarks (g);
}

void KvThumbnailPreviewCell::mouseEnter (const juce::MouseEvent&)
{
    // Entering and leaving change the drawing only where marks depend on the mouse. mouseExit()
    // comes here too.
    if (auto* grid = getGrid(); grid != nullptr && ! grid->cellLook.showsMarksAlways)
        repaint();
}

juce::String KvThumbnailPreviewCell::getTooltip()
{
    const auto mouse = getMouseXYRelative();

    // A mark's own text goes first. The bullet explains itself only while a download is known, as
    // of the last paint.
    if (const auto text = getTooltipAt (mouse); text.isNotEmpty() || download == State::none || ! getBulletArea().contains (mouse))
        return text;

    return download == State::running ? "Downloading preview" : "Preview waiting for download";
}

//---- Selection

std::vector<KvBatchItemDS*> KvThumbnailPreviewCell::getItems()
{
    if (item == nullptr || isParentEntry())
        return {};

    auto* facade = item->productData != nullptr ? KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType) : nullptr;
    // The member keeps the folder's list alive after the return. The next call on this cell
    // replaces it, so callers must not hold on to what they got.
    content = facade != nullptr ? facade->getFolderItems (*item) : nullptr;
    // No list means that the item stands for itself. An empty list is different: a folder without
    // content adds nothing.
    return content != nullptr ? std::vector<KvBatchItemDS*> (content->begin(), content->end()) : std::vector { item };
}

std::vector<KvBatchItemDS*> KvThumbnailPreviewCell::getSelectedItems()
{
    auto* grid = getGrid();
    return grid != nullptr ? grid->getSelectedItemsData() : std::vector<KvBatchItemDS*>();
}

void KvThumbnailPreviewCell::select (bool isOneOfSeveral)
{
    MatrixCell::select (isOneOfSeveral);
    oneOfSeveral = isOneOfSeveral;
    auto* grid = getGrid();

    if (grid == nullptr)
        return;

    auto& matrix = grid->getComponentMatrix();

    // A single selection starts the model's list afresh, while one of several is added to it:
    // index 7 alone and then 9 as well leaves both.
    if (! isOneOfSeveral)
        model().clearIndex();

    model().setIndexNumbers (grid->getItemIndex (*this));

    // When several are selected with the mouse, the view stays where it is instead of following
    // each cell.
    if (matrix.getSelectedCell().size() == 1 || matrix.IsArrowKeyPressed())
        matrix.scrollToCell (*this);

    // An arrow key brings no mouseUp(), which is where a clicked item is handed to the player, so
    // it is done here.
    if (matrix.IsArrowKeyPressed() && showsWithPlayer())
        KvGuiManager::getPanel<KvThumbnailViewController>().setCurrentItem (item, false);
}

void KvThumbnailPreviewCell::deselect()
{
    MatrixCell::deselect();
    oneOfSeveral = highlighted = false;
    removeQTComponent();

    if (auto* grid = getGrid())
    {
        // The model's list is cleared and built again from the cells that the matrix still counts
        // as selected.
        model().clearIndex();

        for (auto* cell : grid->getComponentMatrix().getSelectedCell())
            model().setIndexNumbers (grid->getItemIndex (*cell));
    }
}

//---- Mouse

// In the other view the cells play by themselves.
bool KvThumbnailPreviewCell::showsWithPlayer()
{
    constexpr int thumbnails = 2;
    return KvStateManager::getInstance()->getViewType() == thumbnails;
}

void KvThumbnailPreviewCell::mouseDown (const juce::MouseEvent& e)
{
    const SafePointer<KvThumbnailPreviewCell> stillThere (this);
    highlighted = dragged = false;
    popupClick = e.mods.isPopupMenu();
    // Asked before the grid hears of the press, and kept because mouseUp() must know whether a
    // mark took the click.
    markClicked = ! popupClick && clickMark (e.getPosition());
    sendSynchronousChangeMessage ({ this, MatrixCellMessage::pressed });    // the grid selects

    // The pointer is tested first, since popupClick is a member of a cell that may be gone. The
    // menu comes after the message, so that it works on the new selection.
    if (stillThere != nullptr && popupClick && ! isParentEntry())
        showMenu();
}

void KvThumbnailPreviewCell::showMenu()
{
    const SafePointer<KvThumbnailPreviewCell> stillThere (this);
    highlighted = true;
    repaint();

    if (auto* grid = getGrid())
        grid->inPlacePlayer.stop();

    // A cell outside a grid counts as one selected item.
    showItemMenu (item, getGrid() != nullptr ? getGrid()->getNumSelectedItems() : 1, "KvThumbnailPreviewCell");

    if (stillThere != nullptr)
    {
        highlighted = false;
        repaint();
    }
}

void KvThumbnailPreviewCell::mouseDrag (const juce::MouseEvent& e)
{
    auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this);

    // mouseWasClicked() stays true until the mouse has really moved, so a trembling hand starts no
    // drag. The dragged flag lets one press start one drag.
    if (dragged || popupClick || e.mouseWasClicked() || isParentEntry() || container == nullptr)
        return;

    dragged = true;
    // The grid hears of the drag before the selection is read, so that it can still change what is
    // dragged.
    sendSynchronousChangeMessage ({ this, MatrixCellMessage::dragStarted });
    removeQTComponent();
    const auto selected = getSelectedItems();
    container->startDragging (dragDescription, this, selected.size() > 1 ? makeDragImage (*selected.front(), (int) selected.size()) : juce::ScaledImage());
}

void KvThumbnailPreviewCell::mouseUp (const juce::MouseEvent& e)
{
    // The release that ends a drag is no click. The flag is cleared here for the next press.
    if (std::exchange (dragged, false))
        return;

    const SafePointer<KvThumbnailPreviewCell> stillThere (this);
    sendSynchronousChangeMessage ({ this, MatrixCellMessage::released });

    // Read after the message, as the grid may have changed the selection on release. A click that
    // leaves several selected plays nothing.
    if (stillThere == nullptr || popupClick || ! isCellSelected() || item == nullptr || isParentEntry() || oneOfSeveral)
        return;

    if (e.getNumberOfClicks() > 1)    // it would stop what the first click started
        return;

    if (showsWithPlayer())
        KvGuiManager::getPanel<KvThumbnailViewController>().setCurrentItem (item, markClicked);
    else if (! isLayeredImageLine (model().getCurrentViewedProduct()))    // its page shows the picture
        playInPlace();
}

// The next click ends it, unless it was on a mark: then the preview is another one now.
void KvThumbnailPreviewCell::playInPlace()
{
    auto* grid = getGrid();

    if (grid == nullptr || item->productData == nullptr || ! item->productData->detailsLoaded)
        return;

    // A film covers the picture exactly where it is drawn, or fills the box while there is none.
    // The item is not tested here: mouseUp() has done so.
    if (grid->inPlacePlayer.isIn (*this) && ! markClicked)
        grid->inPlacePlayer.stop();
    else
        grid->inPlacePlayer.play (*item, *this, picture.isValid() ? getPlaceOf (picture) : getPictureBox());
}

void KvThumbnailPreviewCell::removeQTComponent()
{
    // The player belongs to the whole grid and may be busy in another cell.
    if (auto* grid = getGrid(); grid != nullptr && grid->inPlacePlayer.isIn (*this))
        grid->inPlacePlayer.stop();
}

void KvThumbnailPreviewCell::mouseDoubleClick (const juce::MouseEvent&)
{
    if (item == nullptr || item->productData == nullptr || popupClick)
        return;

    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType);

    // On true nothing of this object may be touched any more, not even its members.
    if (facade != nullptr && facade->openItem (*item))    // then this cell is gone
        return;

    if (! isParentEntry() && showsWithPlayer())
        KvGuiManager::getPanel<KvThumbnailViewController>().setCurrentItem (item, true);
}
