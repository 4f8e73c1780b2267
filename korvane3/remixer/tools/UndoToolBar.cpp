/*
 * Lays out up to four image buttons in a row and tells listeners which one was clicked. A click
 * goes through clicked() as a message with the button's name; what the click means is left to the
 * receiver. State comes back through toggleButtonState and enableUndoRedo, which send nothing.
 */
#include <korvane3/remixer/tools/ToolBarSeparator.h>
#include <korvane3/remixer/tools/UndoToolBar.h>

static constexpr int barHeight = 23;

KvRemixerTopToolBar::KvRemixerTopToolBar (bool undoRedo, bool withScale, bool withRotate)
    : Component ("RemixerTopToolBar"), hasUndoRedo (undoRedo), hasScale (withScale), hasRotate (withRotate)
{
    const auto prepare = [this] (KvImageToggleButton& button, const char* tooltip, SkinImage normal, SkinImage over)
    {
        button.setTooltip (tooltip);
        button.setImages ({ normal, over }, { over });
        button.setWantsKeyboardFocus (false);
        // The reference stays valid because the buttons are members of the bar.
        button.onClick = [this, &button] { clicked (button); };
        addChildComponent (button);
    };

    prepare (undo, "Undo(Ctrl + Z)", "undo_nor.png"_skin, "undo_over.png"_skin);
    prepare (redo, "Redo(Ctrl + Y)", "redo_nor.png"_skin, "redo_over.png"_skin);
    prepare (scale, "Scale (Alt + S)", "scale_nor.png"_skin, "scale_over.png"_skin);
    prepare (rotate, "Rotate (Alt + R)", "rotate_nor.png"_skin, "rotate_over.png"_skin);

    undo.setClickingTogglesState (false);
    redo.setClickingTogglesState (false);
    scale.setVisible (hasScale);
    rotate.setVisible (hasRotate);
    toggleButtonState (false, true);
    // Comes last, since it also gives the bar its first size.
    shouldSupportUndoRedo (undoRedo);
}

void KvRemixerTopToolBar::shouldSupportUndoRedo (bool should)
{
    hasUndoRedo = should;
    undo.setVisible (should);
    redo.setVisible (should);
    // With all four buttons the bar is 60 + 30 + 30 = 120 wide, and rotate ends at 119.
    setSize ((hasUndoRedo ? 60 : 0) + (hasScale ? 30 : 0) + (hasRotate ? 30 : 0), barHeight);
    // setSize lays out by itself just when the size changes.
    resized();
}

void KvRemixerTopToolBar::toggleButtonState (bool rotateOn, bool scaleOn)
{
    // Both are set together, as a click on one doesn't clear the other here.
    rotate.setToggleState (rotateOn, juce::dontSendNotification);
    scale.setToggleState (scaleOn, juce::dontSendNotification);
}

void KvRemixerTopToolBar::clicked (const juce::Button& button)
{
    sendSynchronousChangeMessage ({ ToolBarMessage::buttonClicked, button.getName() });    // of the item in view
}

void KvRemixerTopToolBar::resized()
{
    int x = 5;

    if (hasUndoRedo)
    {
        undo.setBounds (x, 0, 23, 23);
        redo.setBounds (x + 28, 0, 23, 23);
        x += 63;
    }

    if (hasScale)
    {
        scale.setBounds (x, 0, 23, 22);
        x += 28;
    }

    rotate.setBounds (x, 0, 23, 23);
}

void KvRemixerTopToolBar::paint (juce::Graphics& g)
{
    // Redo ends at 56, so the lines stand at 61 and 62, before scale at 68.
    if (hasUndoRedo)
        drawSeparator (g, *this, redo.getRight() + 5);
}
