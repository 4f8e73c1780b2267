/*
 * Draws a divider from the pictures of the skin and leaves the moving of the panes to the JUCE
 * base class. The lock is settled at construction and holds back presses, drags and the light
 * under the mouse; the look can be changed later with setNormal().
 */
#include <widgetry/layout/KvStretchableLayoutResizerBar.h>
#include <widgetry/skin/SkinDrawing.h>

KvStretchableLayoutResizerBar::KvStretchableLayoutResizerBar (juce::StretchableLayoutManager* layout, int item, bool isBarVertical,
                                                              bool isLocked)
    : StretchableLayoutResizerBar (layout, item, isBarVertical), locked (isLocked)
{
    // The base constructor has already asked for repaints under the mouse and set a resizing
    // cursor. A locked bar takes both back.
    setRepaintsOnMouseActivity (! locked);

    if (locked)
        setMouseCursor (juce::MouseCursor::NormalCursor);
}

void KvStretchableLayoutResizerBar::setNormal (bool plain)
{
    plainLook = plain;
    repaint();
}

void KvStretchableLayoutResizerBar::mouseDown (const juce::MouseEvent& e)
{
    if (! locked)
        StretchableLayoutResizerBar::mouseDown (e);
}

void KvStretchableLayoutResizerBar::mouseDrag (const juce::MouseEvent& e)
{
    // The base reckons a drag from the position it noted in mouseDown(), so the two are passed on
    // or held back together.
    if (! locked)
        StretchableLayoutResizerBar::mouseDrag (e);
}

void KvStretchableLayoutResizerBar::paint (juce::Graphics& g)
{
    const SkinStrip plain { {}, "pref_ dragbar_center.png"_skin, {} };
    const SkinStrip threePieces { "dragbar_01.png"_skin, "dragbar_center.png"_skin, "dragbar_03.png"_skin };
    (plainLook ? plain : threePieces).drawDown (g, getLocalBounds());

    // Below a window that waits for an answer, only the part that a menu had covered would be painted, and lit.
    if (! locked && isMouseOverOrDragging() && ! isCurrentlyBlockedByAnotherModalComponent())
        g.fillAll (juce::Colours::white.withAlpha (isMouseButtonDown() ? 0.2f : 0.1f));
}
