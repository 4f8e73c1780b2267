// Undo, redo, and what dragging a handle does: the strip over the left end of the remix preview's tools.
#pragma once

#include <korvane3/remixer/tools/ToolBarMessage.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class KvRemixerTopToolBar : public juce::Component, public MessageBroadcaster<ToolBarMessage>
{
public:
    KvRemixerTopToolBar (bool undoRedo, bool scale, bool rotate);

    void shouldSupportUndoRedo (bool);
    void enableUndoRedo (bool canUndo, bool canRedo)            { undo.setEnabled (canUndo); redo.setEnabled (canRedo); }
    void toggleButtonState (bool rotateOn, bool scaleOn);       // silent
    bool isRotateOn() const                                     { return rotate.getToggleState(); }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void clicked (const juce::Button&);

    KvImageToggleButton undo { "Undo" }, redo { "Redo" }, scale { "Scale" }, rotate { "Rotate" };
    bool hasUndoRedo;
    const bool hasScale, hasRotate;
};
