/*
 * A viewport with lasting scroll bars that shares out keys and the mouse wheel between them
 * itself. Keys may go to one bar or to both, the wheel to just one. The frame and the lines beside
 * the bars are painted over the content.
 */
#include <widgetry/lists/uncalled/JuceShownViewport.h>

using juce::KeyPress;

JuceShownViewport::JuceShownViewport()
{
    setScrollBarThickness (18);
    getVerticalScrollBar().setAutoHide (false);
    getHorizontalScrollBar().setAutoHide (false);
}

void JuceShownViewport::paint (juce::Graphics& g)    { g.fillAll (juce::Colours::lightgrey); }

void JuceShownViewport::paintOverChildren (juce::Graphics& g)
{
    g.setColour (juce::Colours::darkgrey);
    g.drawRect (getLocalBounds());

    // The line lies just outside the bar: at a width of 200 it is at 181, and the bar begins at
    // 182.
    if (isVerticalScrollBarShown())
        g.fillRect (getWidth() - getScrollBarThickness() - 1, 0, 1, getHeight());

    if (isHorizontalScrollBarShown())
        g.fillRect (0, getHeight() - getScrollBarThickness() - 1, getWidth(), 1);
}

bool JuceShownViewport::keyPressed (const KeyPress& key)
{
    const auto isOneOf = [&] (std::initializer_list<int> codes) { return std::any_of (codes.begin(), codes.end(),
                                                                                      [&] (int code) { return key.isKeyCode (code); }); };

    // A JUCE scroll bar takes left for up and right for down, whichever way it lies. The upright
    // one mustn't get these two.
    if (! isOneOf ({ KeyPress::leftKey, KeyPress::rightKey }))
        getVerticalScrollBar().keyPressed (key);

    // The upright bar has had these keys; returning false offers them to the parent as well, and
    // keeps them from moving the content sideways.
    if (isOneOf ({ KeyPress::upKey, KeyPress::downKey, KeyPress::pageUpKey, KeyPress::pageDownKey }))
        return false;

    // Home and End get here after the upright bar has had them, so they move both.
    getHorizontalScrollBar().keyPressed (key);
    return true;
}

void JuceShownViewport::mouseWheelMove (const juce::MouseEvent& e, const juce::MouseWheelDetails& wheel)
{
    const bool goesSideways = ! isVerticalScrollBarShown() || (e.mods.isAnyModifierKeyDown() && isHorizontalScrollBarShown());
    auto turned = wheel;

    // A level scroll bar reads only deltaX, which is 0 for an ordinary wheel, so the upright turn
    // is lent to it.
    if (wheel.deltaX == 0)
        turned.deltaX = wheel.deltaY;

    goesSideways ? getHorizontalScrollBar().mouseWheelMove (e, turned) : getVerticalScrollBar().mouseWheelMove (e, wheel);
}
