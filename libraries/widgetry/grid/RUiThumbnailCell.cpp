/*
 * Draws one cell of a grid and turns mouse events into selecting, choosing, dragging and button
 * clicks. A picture is asked for when the cell becomes visible or its item changes; the answer
 * comes through thumbnailLoaded, at once or later, and causes a repaint. Marks are not stored:
 * painting, hit testing and tooltips call placeMarks anew, so they agree on where a mark is.
 * mouseDown notes the kind of press, and mouseDrag and mouseUp act on it. Messages and click
 * handlers can end the cell, hence the SafePointers.
 */
#include <widgetry/grid/RUiThumbnailCell.h>
#include <widgetry/ProgramState.h>
#include <widgetry/grid/RUiBrowserListBox.h>
#include <widgetry/skin/SkinImage.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/KvTextEditor.h>
#include <widgetry/values/RUiRatingComponent.h>

using Choice = RUiBrowserListBox::Choice;
using Fit = juce::RectanglePlacement;

static SkinSelector& theSkin()                                             { return SkinSelector::getSkinInstance(); }
static RUiBrowserListBox::CellLook lookOf (const RUiBrowserListBox* grid)  { return grid != nullptr ? grid->cellLook
                                                                                                    : RUiBrowserListBox::CellLook(); }

RUiThumbnailCell::RUiThumbnailCell()
{
    setWantsKeyboardFocus (false);    // the keys are the grid's
    setMouseCursor (juce::MouseCursor::PointingHandCursor);
}

RUiThumbnailCell::~RUiThumbnailCell()
{
    // At shutdown the loader may be gone before the cell, and asking for the instance the usual
    // way would create it again.
    if (auto* loader = ThumbnailLoader::getInstanceWithoutCreating())
        loader->cancel (*this);
}

RUiBrowserListBox* RUiThumbnailCell::getGrid() const    { return findParentComponentOfClass<RUiBrowserListBox>(); }
int RUiThumbnailCell::getIndex() const                  { return getGrid() != nullptr ? getGrid()->getItemIndex (*this) : -1; }

//---- Picture

void RUiThumbnailCell::visibilityChanged()
{
    if (isVisible())
        return itemChanged();

    // A hidden cell withdraws its request and gives up its image, so items scrolled past don't
    // hold up those in view. Becoming visible asks again.
    ThumbnailLoader::getInstance()->cancel (*this);
    picture = {};
    pictureMissing = false;
}

void RUiThumbnailCell::itemChanged()
{
    if (! isVisible())
        return;

    auto place = findThumbnail();
    place.read = place.read != nullptr ? place.read : getReader();
    // Withdrawn before the new request, or a late answer for the former item would replace the new
    // picture. Until the answer comes, the old picture stays.
    ThumbnailLoader::getInstance()->cancel (*this);

    if (place.isSomewhere())
        ThumbnailLoader::getInstance()->request (place, *this);
    else
        thumbnailLoaded ({});
}

void RUiThumbnailCell::thumbnailLoaded (const juce::Image& image)
{
    // Kept apart from picture, which then holds the placeholder and so may be valid although the
    // item has none.
    pictureMissing = ! image.isValid();
    picture = pictureMissing ? getPlaceholder() : image;
    repaint();

    if (pictureMissing)
        pictureIsMissing();
}

void RUiThumbnailCell::lookAndFeelChanged()
{
    if (pictureMissing)
        picture = getPlaceholder();
}

juce::Image RUiThumbnailCell::getPlaceholder() const    { return "dummy_thumbnail.png"_skin; }

//---- Layout

juce::Rectangle<int> RUiThumbnailCell::getCaptionStrip() const
{
    // Without a strip this is an empty rectangle at the bottom edge, so getPictureBox can still
    // use its top. In a cell of 120 x 120 the picture box is 116 x 96 with a strip and 116 x 116
    // without.
    return getLocalBounds().removeFromBottom (lookOf (getGrid()).hasCaptionStrip ? captionHeight : 0);
}

juce::Rectangle<int> RUiThumbnailCell::getPictureBox() const
{
    return getLocalBounds().withBottom (getCaptionStrip().getY()).reduced (inset);
}

juce::Rectangle<int> RUiThumbnailCell::getPlaceOf (const juce::Image& image) const
{
    // 160 x 120 in a box of 116 x 96 becomes 116 x 87. A picture of 60 x 40 stays as it is unless
    // the grid enlarges, and then becomes 116 x 77.
    const Fit fit (Fit::centred | (lookOf (getGrid()).enlargesPictures ? 0 : Fit::onlyReduceInSize));
    return fit.appliedTo (image.getBounds(), getPictureBox());
}

juce::Rectangle<int> RUiThumbnailCell::getPictureArea() const
{
    if (! picture.isValid())
        return getPictureBox();

    return pictureMissing ? Fit (Fit::centred | Fit::onlyReduceInSize).appliedTo (picture.getBounds(), getPictureBox())
                          : getPlaceOf (picture);
}

static constexpr int grooveWidth = 6;

// Marks of the row are cut from its ends in the order of getMarks, each taking its width and a
// gap; the others have fixed places and take nothing from it. In a cell 120 wide the row runs from
// 2 to 118, so two icons 16 wide land at 102 and 84.
std::vector<RUiThumbnailCell::PlacedMark> RUiThumbnailCell::placeMarks() const
{
    constexpr int gap = 2;
    auto row = getCaptionStrip().withTrimmedBottom (inset).reduced (gap, 0);
    const auto box = getPictureBox().reduced (gap);
    std::vector<PlacedMark> placed;

    for (auto& mark : getMarks())
    {
        const int width = mark.icon.getWidth(), height = mark.icon.getHeight();
        juce::Rectangle<int> area;

        switch (mark.place)
        {
            case Mark::inRow:         area = row.removeFromRight (width + gap).withTrimmedLeft (gap); break;
            case Mark::beforeCaption: area = row.removeFromLeft (width + gap).withTrimmedRight (gap); break;
            case Mark::topLeft:       area = { 10, 8, width, height }; break;
            case Mark::topRight:
            case Mark::topRightOfFolder:    area = { getWidth() - 25, mark.place == Mark::topRight ? 5 : 15, width, height }; break;
            case Mark::onPicture:
            case Mark::overPicture:   area = box.withLeft (box.getRight() - width).withTop (box.getBottom() - height); break;
        }

        if (mark.standsApart)
            row.removeFromRight (grooveWidth);

        // removeFromRight and removeFromLeft give no more than is left, hence the comparison of
        // widths. Without a caption strip the row has no height, and its marks are dropped as
        // well.
        if (area.getWidth() == width && ! area.isEmpty())    // or the cell is too small for it
            placed.push_back ({ std::move (mark), area.withSizeKeepingCentre (width, height) });
    }

    return placed;
}

std::optional<RUiThumbnailCell::PlacedMark> RUiThumbnailCell::findMark (juce::Point<int> position) const
{
    // One pixel on either side closes the gap of two between neighbours without overlap: 84 to 100
    // and 102 to 118 become 83 to 101 and 101 to 119. Whether a mark is painted needn't be asked,
    // as under the mouse they all are.
    for (auto& mark : placeMarks())
        if (mark.area.expanded (1, 2).contains (position))
            return mark;

    return {};
}

//---- Painting

void RUiThumbnailCell::paintBehind (juce::Graphics& g)
{
    const auto own = getCellColour();
    g.setColour (own.isTransparent() ? theSkin().getTzDBackButtonColor() : own);
    g.fillRect (getPictureBox().expanded (1));
}

void RUiThumbnailCell::paint (juce::Graphics& g)
{
    paintBehind (g);
    g.setOpacity (1);

    if (picture.isValid())
    {
        // getPlaceOf can be overridden to return more than the box, so the clip keeps the picture
        // off caption and frame; it ends with this block.
        const juce::Graphics::ScopedSaveState state (g);
        g.reduceClipRegion (getPictureBox());
        g.drawImage (picture, getPictureArea().toFloat());
    }

    paintInFront (g);
    const auto lamp = getLamp();
    g.setOpacity (1);
    Lamp::paint (g, lamp, getLampArea());

    // The timer runs for one blink: its callback stops it and repaints the lamp, and that paint
    // starts it again. So a cell that is no longer painted, or whose lamp has changed, stops
    // ticking by itself.
    if ((lamp == eBlinking || lamp == eDisable) && ! isTimerRunning())    // something is on its way
        startTimer (Lamp::blinkMilliseconds);

    if (hasFrame())
    {
        g.setColour (isCellSelected() ? theSkin().getBrowserThumbnailPreviewSelectedColour()
                                      : theSkin().getBrowserThumbnailPreviewNormalColour());
        g.drawRect (getPictureBox().expanded (inset), lookOf (getGrid()).isLibrary ? 1 : inset);
    }

    const bool isOver = isMouseOver (true), showsRow = lookOf (getGrid()).showsMarksAlways || isCellSelected() || isOver;
    const auto marks = placeMarks();
    paintCaption (g, marks, showsRow);

    for (const auto& mark : marks)
    {
        if (mark.place == Mark::inRow ? ! showsRow : mark.place == Mark::overPicture && ! isOver)
            continue;

        g.setOpacity (mark.opacity);
        // Marks are made anew for each paint, so the one under the mouse is recognised by its
        // area.
        g.drawImageAt (isOver && mark.area == markUnderMouse && mark.overIcon.isValid() ? mark.overIcon : mark.icon, mark.area.getX(),
                       mark.area.getY());

        if (mark.standsApart)
        {
            g.setColour (theSkin().getPrefTabComOuterLineColour());
            g.fillRect (mark.area.withX (mark.area.getX() - 5).withWidth (1));
            g.setColour (theSkin().getPrefTabComInnerLineColour());
            g.fillRect (mark.area.withX (mark.area.getX() - 4).withWidth (1));
        }
    }
}

// It ends where marks and stars begin.
void RUiThumbnailCell::paintCaption (juce::Graphics& g, const std::vector<PlacedMark>& marks, bool showsRow)
{
    constexpr int narrowest = 116;    // for stars
    constexpr StarRow stars { 9, 9, 1 };
    auto area = getCaptionStrip().withTrimmedBottom (inset).withTrimmedLeft (4);

    for (const auto& mark : marks)
    {
        // Row marks run leftwards, so the last one sets the end: with icons at 102 and 84 the
        // caption stops at 82. The jmax is needed because setRight with a value left of the start
        // would move the start too.
        if (mark.place == Mark::beforeCaption)
            area.setLeft (mark.area.getRight() + 3);
        else if (mark.place == Mark::inRow && showsRow)
            area.setRight (juce::jmax (area.getX(), mark.area.getX() - 2));
    }

    if (const auto rating = getRating(); rating && getWidth() >= narrowest && ! area.isEmpty())
        stars.paint (g, area.removeFromRight (stars.getWidth() + inset), StarRow::getShown (*rating), canRate());

    if (lookOf (getGrid()).showsNames)
    {
        g.setColour (lookOf (getGrid()).isLibrary ? theSkin().getLabelTextColour()
                     : isCellSelected()           ? theSkin().getBrowserThumbnailPreviewSelectedColour()
                                                  : theSkin().getBrowserThumbnailTextNormalColour());
        g.setFont (theSkin().getFont (13));
        g.drawText (getCaption(), area, juce::Justification::centredLeft);
    }
}

void RUiThumbnailCell::timerCallback()
{
    stopTimer();    // until it is drawn so again
    repaint (getLampArea());
}

juce::String RUiThumbnailCell::getTooltip()
{
    const auto mouse = getMouseXYRelative();

    // A mark's tip is returned even when empty; a lamp without one lets the item's tip through.
    if (const auto mark = findMark (mouse))
        return mark->tip;

    const auto lampTip = getLampArea().contains (mouse) ? getLampTip() : juce::String();
    return lampTip.isNotEmpty() ? lampTip : getItemTip();
}

//---- Renaming

void RUiThumbnailCell::ShowEditor (std::function<void (const juce::String&)> renamed)
{
    nameEditor = std::make_unique<KvTextEditor> ("Name");
    nameEditor->setFont (theSkin().getFont (13));
    nameEditor->setIndents (3, 2);
    nameEditor->setText (getCaption(), false);
    nameEditor->setBounds (getLocalBounds().removeFromBottom (captionHeight));
    addAndMakeVisible (*nameEditor);
    nameEditor->selectAll();

    if (isShowing())
        nameEditor->grabKeyboardFocus();

    // Hiding the editor makes it lose the focus, which runs the other handler; that finds it
    // invisible and reports nothing, so Escape discards the text. Likewise Return reports a name
    // once. The editor is hidden and not deleted because its own handlers are running.
    nameEditor->onEscapeKey = [this] { nameEditor->setVisible (false); };
    nameEditor->onReturnKey = nameEditor->onFocusLost = [this, before = getCaption(), renamed]
    {
        const auto name = nameEditor->getText().trim();
        const bool isNew = nameEditor->isVisible() && name.isNotEmpty() && name != before;
        nameEditor->setVisible (false);

        if (isNew)
            juce::MessageManager::callAsync ([renamed, name] { renamed (name); });    // which may end cell and editor
    };
}

//---- Mouse

void RUiThumbnailCell::mouseMove (const juce::MouseEvent& e)
{
    const auto mark = findMark (e.getPosition());
    const auto area = mark ? mark->area : juce::Rectangle<int>();

    if (std::exchange (markUnderMouse, area) != area)
        repaint();
}

void RUiThumbnailCell::mouseDown (const juce::MouseEvent& e)
{
    const SafePointer<RUiThumbnailCell> stillThere (this);
    const auto mark = findMark (e.getPosition());
    // The menu press comes first, even on a button. A cell that isn't selected by click does no
    // more here, yet its buttons still work, since mouseUp looks at press.
    press = e.mods.isPopupMenu() ? Press::forMenu : mark && mark->isButton() ? Press::onButton
          : isSelectedByClick() ? Press::plain : Press::none;

    if (! isSelectedByClick())
        return;

    if (press != Press::onButton)
        sendSynchronousChangeMessage ({ this, MatrixCellMessage::pressed });    // the grid selects
    else if (auto* grid = getGrid(); grid != nullptr && ! e.mods.isAnyModifierKeyDown())
        grid->selectItem (getIndex());

    if (stillThere != nullptr && press == Press::forMenu)
        showMenu();
}

void RUiThumbnailCell::showMenu()
{
    if (auto* grid = getGrid(); grid != nullptr && grid->onMenu != nullptr)
        grid->onMenu (getIndex());
}

void RUiThumbnailCell::mouseDrag (const juce::MouseEvent& e)
{
    auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this);

    if (press != Press::plain || e.mouseWasClicked() || container == nullptr || ! canBeDragged())
        return;

    // Cleared first: further drag events then start nothing, and mouseUp neither reports a release
    // nor chooses the item.
    press = Press::none;
    sendSynchronousChangeMessage ({ this, MatrixCellMessage::dragStarted });
    removeQTComponent();
    startDrag (*container);
}

void RUiThumbnailCell::mouseUp (const juce::MouseEvent& e)
{
    const SafePointer<RUiThumbnailCell> stillThere (this);
    const auto ended = std::exchange (press, Press::none);

    if (const auto mark = ended == Press::onButton && getGrid() != nullptr ? findMark (e.getPosition()) : std::nullopt)
        return use (*mark);

    if (ended != Press::plain)
        return;

    // The listener may end the cell or change the selection, so both are asked afterwards.
    sendSynchronousChangeMessage ({ this, MatrixCellMessage::released });

    // The second click of two would stop what the first one started.
    if (auto* grid = stillThere != nullptr ? getGrid() : nullptr; grid != nullptr && isCellSelected() && e.getNumberOfClicks() == 1)
        grid->choose (getIndex(), Choice::byClick);
}

void RUiThumbnailCell::use (const PlacedMark& mark)
{
    // The mark is mouseUp's own copy and outlives the cell, which may end while the menu is open
    // or in clicked; repaint therefore comes before that call.
    const SafePointer<RUiThumbnailCell> stillThere (this);

    if (auto menu = mark.menu != nullptr ? mark.menu() : juce::PopupMenu(); menu.getNumItems() > 0)
    {
        const auto place = localAreaToGlobal (mark.area);

        if (const auto& quiet = ProgramState::get().quietMainWindow)
            quiet();

        menu.showAt (place);
    }
    else if (mark.clicked != nullptr)
    {
        repaint();
        mark.clicked();
    }

    if (auto* grid = stillThere != nullptr ? getGrid() : nullptr; grid != nullptr && mark.changesPreview && isCellSelected())
        grid->choose (getIndex(), Choice::anew);
}

void RUiThumbnailCell::mouseDoubleClick (const juce::MouseEvent& e)
{
    auto* grid = getGrid();
    const auto mark = grid != nullptr ? findMark (e.getPosition()) : std::nullopt;

    if (grid == nullptr || e.mods.isPopupMenu() || (mark && mark->isButton()))
        return;

    // onChosen is copied, so the function lives on if the call replaces it or ends the grid.
    if (isSelectedByClick())
        grid->choose (getIndex(), Choice::byDoubleClick);
    else if (const auto chosen = grid->onChosen)    // without being selected first
        chosen (getIndex(), Choice::byDoubleClick);
}
