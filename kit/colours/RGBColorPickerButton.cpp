/*
 * Shows a colour, lets the user change it in the chooser or by dragging one swatch onto another,
 * and tells its listeners. Such changes go through choose(), which ignores an equal colour and
 * otherwise notifies synchronously; setCurrentColor() only stores and repaints. Listeners run
 * inside that call and may delete components, so code that goes on after a modal loop or with the
 * other swatch of a drop checks a SafePointer first.
 */
#include <kit/colours/RGBColorPickerButton.h>
#include <kit/colours/ColorChooserDialog.h>
#include <widgetry/skin/SkinImage.h>

static const char* const dragDescription = "Color flip flop swatch dragged";

RGBColorPickerButton::RGBColorPickerButton (juce::Colour colour, bool p) : Button ("Color Picker"), swatchColour (colour), preview (p)
{
    setMouseClickGrabsKeyboardFocus (false);
}

void RGBColorPickerButton::setCurrentColor (juce::Colour colour)
{
    swatchColour = colour;
    repaint();
}

void RGBColorPickerButton::choose (juce::Colour colour)
{
    if (colour != swatchColour)
    {
        setCurrentColor (colour);
        sendSynchronousChangeMessage();
    }
}

void RGBColorPickerButton::clicked (const juce::ModifierKeys& mods)
{
    if (mods.isPopupMenu() && onPopupMenu != nullptr)
        onPopupMenu();
    else
        clickedShow();
}

void RGBColorPickerButton::clickedShow()
{
    const SafePointer<RGBColorPickerButton> swatch (this);
    // The preview and the final OK share this. If the preview has already set the colour, choose()
    // finds it equal and sends no second message.
    const auto take = [swatch] (juce::Colour colour)
    {
        if (swatch != nullptr)
            swatch->choose (colour);
    };

    ColorChooserDialog chooser (swatchColour, preview ? ColorChooserDialog::Preview (take) : nullptr);

    chooser.setPreviewing (wasPreviewing);
    const auto colour = chooser.showColorDialog();

    // Remembered for the next opening, also after a cancel.
    if (swatch != nullptr)
        wasPreviewing = chooser.isPreviewing();

    if (colour)
        take (*colour);
}

//---- Dragging

void RGBColorPickerButton::mouseDrag (const juce::MouseEvent& e)
{
    auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this);

    // When it isn't draggable, or no parent can carry the drag, it behaves as a plain button.
    if (! draggable || container == nullptr)
        return Button::mouseDrag (e);

    if (e.mouseWasDraggedSinceMouseDown() && ! container->isDragAndDropActive())
    {
        setState (buttonNormal);             // the release is no click
        container->startDragging (dragDescription, this);
    }
}

bool RGBColorPickerButton::isInterestedInDragSource (const SourceDetails& details)
{
    return draggable && details.description == dragDescription && details.sourceComponent != this;
}

void RGBColorPickerButton::setDropTarget (bool is)
{
    isDropTarget = is;
    repaint();
}

void RGBColorPickerButton::itemDropped (const SourceDetails& details)
{
    setDropTarget (false);

    if (auto* source = dynamic_cast<RGBColorPickerButton*> (details.sourceComponent.get()))
    {
        // Kept because choose() overwrites it. Dropping red on blue turns this one red and then
        // the source blue; with Shift the source stays red.
        const auto before = swatchColour;
        const SafePointer<RGBColorPickerButton> other (source);
        choose (source->swatchColour);

        if (other != nullptr && ! juce::ModifierKeys::currentModifiers.isShiftDown())
            other->choose (before);
    }
}

//---- Look

void RGBColorPickerButton::paintButton (juce::Graphics& g, bool isOver, bool isDown)
{
    const juce::Image box = "color_pick_box.png"_skin;
    const auto area = getLocalBounds().toFloat();
    g.setOpacity (isEnabled() ? 1.0f : 0.3f);

    // A disabled button shows only the faint box, without its colour.
    if (! isEnabled())
        return g.drawImageAt (box, 0, 0);

    // The picture is made for one width.
    if (getWidth() == box.getWidth())
    {
        g.drawImage (box, area);
    }
    else
    {
        g.setColour (juce::Colour (126, 137, 169));
        g.drawRoundedRectangle (area.reduced (1), 2, 2);
        g.setColour (juce::Colours::black);
        g.drawRoundedRectangle (area.reduced (2.5f), 2, 1);
    }

    // The black line drawn above covers the pixels from 2 to 3, so beside it the fill starts at 3.
    const auto inside = area.reduced (getWidth() == box.getWidth() ? 2 : 3);
    g.setColour (juce::Colour (78, 78, 78));      // shines through a clear colour
    g.fillRoundedRectangle (inside, 2);
    g.setColour (swatchColour);
    g.fillRoundedRectangle (inside, 2);

    if (isOver || isDown || isDropTarget || hasKeyboardFocus (false))
    {
        g.setColour (juce::Colours::white.withAlpha (isDown ? 1.0f : 0.7f));
        g.drawRoundedRectangle (area.reduced (0.5f), 2, 1);
    }
}
