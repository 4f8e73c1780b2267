// A small button that shows a colour. Draggable ones swap their colours when one is dropped on another, or copy it with Shift.
// Change listeners learn of every change by the user.
#pragma once

#include <toolkit/toolkit.h>

class RGBColorPickerButton : public juce::Button, public juce::ChangeBroadcaster, public juce::DragAndDropTarget
{
public:
    // With a preview it takes every colour that the user tries in the chooser.
    explicit RGBColorPickerButton (juce::Colour, bool preview = false);

    juce::Colour getColour() const           { return swatchColour; }
    void setCurrentColor (juce::Colour);     // tells nobody

    // Opens the chooser. A button does so by itself when it's clicked; with the right mouse button it calls onPopupMenu instead, if set.
    void clickedShow();
    std::function<void()> onPopupMenu;

    bool IsDraggable() const                 { return draggable; }
    void SetDraggable (bool b)               { draggable = b; }

    void clicked (const juce::ModifierKeys&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;
    bool isInterestedInDragSource (const SourceDetails&) override;
    void itemDragEnter (const SourceDetails&) override    { setDropTarget (true); }
    void itemDragExit (const SourceDetails&) override     { setDropTarget (false); }
    void itemDropped (const SourceDetails&) override;

private:
    void choose (juce::Colour);
    void setDropTarget (bool);

    juce::Colour swatchColour;
    const bool preview;
    bool draggable = false, isDropTarget = false, wasPreviewing = false;
};
