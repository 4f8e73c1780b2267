// Where the text of an editor stands: canvas, zoom, the box around the text, and the modes in which all this is changed.
#include <motionstage/text/editor/BoundingBoxComponent.h>
#include <motionstage/text/editor/CgTextEditor.h>

static constexpr float smallestBox = 50.0f;

juce::Rectangle<int> CgTextEditor::getCanvasArea() const
{
    const auto width = (float) canvasWidth * zoomFactor, height = (float) canvasHeight * zoomFactor;
    const juce::Rectangle area (((float) getWidth() - width) / 2 + (float) canvasX, ((float) getHeight() - height) / 2 + (float) canvasY,
                                width, height);
    return area.toNearestInt();
}

juce::Rectangle<int> CgTextEditor::getBoxArea() const
{
    return (box * zoomFactor).toNearestInt() + getCanvasArea().getPosition();
}

void CgTextEditor::resized()
{
    if (! isOnMessageThread())
        return;

    viewport->setBounds (getCanvasArea());
    boundingBox->SetBoundingBoxBounds (getBoxArea());

    if (canvasBox != nullptr)
        canvasBox->setBounds (viewport->getBounds());

    updateOverflow();
}

void CgTextEditor::SetCanvasSize (int width, int height, bool sendNotification)
{
    constexpr int largest = 6000;    // as users can choose; files may ask for more than the memory holds
    canvasWidth = juce::jmin (width, largest);
    canvasHeight = juce::jmin (height, largest);

    // At once, so that whoever listens can place the canvas before it is drawn.
    if (sendNotification && isOnMessageThread())
    {
        const juce::WeakReference<juce::Component> self (this);
        tell (canvasWasResized);

        if (self == nullptr)
            return;
    }

    resized();
}

void CgTextEditor::SetPanValue (int x, int y)
{
    canvasX = x;
    canvasY = y;
}

void CgTextEditor::SetZoomValue (float zoom)
{
    zoomFactor = zoom;
    resized();
    repaintText();
}

//---- Box

void CgTextEditor::SetBoundsForBoundingBox (float x, float y, float width, float height, bool canvasUnits, bool sendNotification)
{
    box = { x, y, width, height };

    if (! canvasUnits)
        box = (box - getCanvasArea().getPosition().toFloat()) / zoomFactor;

    resized();
    repaintText();

    if (sendNotification)
        notify (boxWasChanged);
}

void CgTextEditor::placeBox (juce::Rectangle<float> place)
{
    SetBoundsForBoundingBox (place.getX(), place.getY(), place.getWidth(), place.getHeight(), true, false);
}

void CgTextEditor::ResetBoundingBoxToFitCanvas (bool sendNotification)
{
    SetBoundsForBoundingBox (0, 0, (float) canvasWidth, (float) canvasHeight, true, sendNotification);
}

void CgTextEditor::SetBBoxVisibility (bool visible)    { boundingBox->setVisible (visible); }
bool CgTextEditor::IsBBoxVisible() const               { return boundingBox->isVisible(); }

bool CgTextEditor::textOverflows() const
{
    return hasRoom() && ! isEmpty() && topIndent + getLayout().getBottom() > box.getHeight();
}

void CgTextEditor::updateOverflow()
{
    if (isOnMessageThread())
        boundingBox->setTextOverflows (textOverflows());
}

bool CgTextEditor::IsClickedOutsideBBox (const juce::MouseEvent& event)
{
    const auto area = getBoxArea();

    if (editorMode == scalingBox || editorMode == resizingCanvas
         || area.withSize (area.getWidth() + 1, area.getHeight() + 1).contains (event.getEventRelativeTo (this).getPosition()))
        return false;

    if (editorMode != movingBox)
    {
        escapePressed();
        notify (boxWasChanged);
    }

    return true;
}

void CgTextEditor::GetScaleLimit (float& minScale, float& maxScale) const
{
    const auto highest = std::accumulate (sections.begin(), sections.end(), 0.0f, [] (float height, const auto& section)
                                          { return std::max (height, section->getFont().getHeight()); });

    minScale = zoomFactor * smallestBox / std::max (1.0f, std::min (box.getWidth(), box.getHeight()));
    maxScale = largestSize / (isEmpty() ? currentFont.getHeight() : highest);
}

void CgTextEditor::scaleBox (float scale, bool limited)
{
    SetEditorMode (scalingBox);

    const auto old = boxScaleFactor;
    auto width = std::max (1, juce::roundToInt (box.getWidth() * scale / old)),
        height = std::max (1, juce::roundToInt (box.getHeight() * scale / old));

    if (limited && std::min (width, height) < (int) smallestBox)
    {
        auto& smaller = width < height ? width : height;
        auto& larger = width < height ? height : width;
        const auto oldLarger = larger;
        larger = larger * (int) smallestBox / smaller;
        smaller = (int) smallestBox;
        scale *= (float) larger / (float) oldLarger;
    }

    const auto ratio = scale / old;
    const auto centre = box.getCentre();

    leftIndent *= ratio;
    rightIndent *= ratio;
    topIndent = limited && (leftIndent != 0 || rightIndent != 0) ? 10 : limited ? topIndent : topIndent * ratio;

    changeFonts ({ 0, getTotalNumChars() }, [&] (CgFont& font)
    {
        if (! limited || font.getHeight() * ratio >= 1)
            font.setHeight (font.getHeight() * ratio).SetBaselineY (font.GetBaselineY() * ratio);
    }, false);

    const auto fontHeight = currentCgFont.getHeight() * ratio, baseline = currentCgFont.GetBaselineY() * ratio;
    setCurrentFont (CgFont (currentCgFont).setHeight (fontHeight).SetBaselineY (baseline));
    boxScaleFactor = scale;
    scaleEffects (ratio);
    SetBoundsForBoundingBox (centre.x - (float) width / 2, centre.y - (float) height / 2, (float) width, (float) height, true, false);
    UpdateMargin (true);
}

void CgTextEditor::SetBBoxScaleFactor (float scale, bool finish, bool sendNotification)
{
    if (scale > 0)
        scaleBox (scale, true);

    if (finish)
    {
        boxScaleFactor = 1;
        SetEditorMode (movingBox);
    }

    if (sendNotification)
        notify (boxWasChanged);
}

void CgTextEditor::SetBBoxScaleFactorWithoutLimit (float scale, bool finish, bool sendNotification)
{
    if (scale > 0)
        scaleBox (scale, false);

    SetBBoxScaleFactor (-1, finish, sendNotification);
}

//---- Margins

void CgTextEditor::setIndents (float left, float right, float top, bool showMargins)
{
    if (left == leftIndent && right == rightIndent)
        return;

    leftIndent = left;
    rightIndent = right;
    topIndent = top;
    UpdateMargin (showMargins);
    repaintText();
}

void CgTextEditor::GetIndents (float& left, float& right, float& top) const
{
    std::tie (left, right, top) = std::tie (leftIndent, rightIndent, topIndent);
}

void CgTextEditor::UpdateMargin (bool show)
{
    if (! isOnMessageThread())
        return;

    boundingBox->SetMarginColour (background.status == checkerBoardBackground ? juce::Colours::blue : background.contrasting (0.75f));
    boundingBox->SetMargin (juce::roundToInt (leftIndent * zoomFactor), juce::roundToInt (rightIndent * zoomFactor), show);
}

//---- Modes

void CgTextEditor::beginTextEditing()
{
    SetEditorMode (textEditing);
    notify (boxWasChanged);
}

void CgTextEditor::SetEditorMode (TextEditorMode mode, bool takesFocus)
{
    // Ends in another mode by itself, so it comes first.
    if (mode == panning && editorMode == scalingBox)
        SetBBoxScaleFactor (-1, true, true);

    const auto oldMode = std::exchange (editorMode, mode);
    const bool boxIsDragged = mode == movingBox || mode == scalingBox;

    setCaretVisible (mode == textEditing);
    boundingBox->setInterceptsMouseClicks (boxIsDragged, true);

    if (mode == panning)
        setMouseCursor (juce::MouseCursor::DraggingHandCursor);

    if (mode == textEditing)
    {
        settings.caretFlashState = true;

        if (takesFocus && isShowing() && getWantsKeyboardFocus())
            grabKeyboardFocus();

        if (selection.isEmpty())
            moveCursorTo (getTotalNumChars(), false);
        else
            moveCaret (selection.getEnd());
    }

    if (! isOnMessageThread())
        return;

    if (mode == resizingCanvas)
    {
        if (canvasBox == nullptr)
        {
            canvasBox = std::make_unique<BoundingBoxComponent> (*this);
            addChildComponent (*canvasBox);
        }

        boundingBox->setVisible (false);
        canvasBox->setVisible (true);
        canvasBox->toFront (false);
        resized();
    }
    else if (oldMode == resizingCanvas)
    {
        boundingBox->setVisible (true);
        canvasBox->setVisible (false);
    }

    boundingBox->modeChanged();

    if (canvasBox != nullptr)
        canvasBox->modeChanged();
}
