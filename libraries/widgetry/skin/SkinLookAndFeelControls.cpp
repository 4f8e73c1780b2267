/*
 * Draws scroll bars, sliders, buttons and progress bars with the pictures and colours of the skin
 * in use. The toolkit calls in with a control and its state, and each routine picks pictures by
 * that state and fades what is disabled where the control can be. Highlights on scroll bars are
 * laid over the normal picture, while sliders and buttons swap picture or colour. Sliders and
 * toggle buttons finish with drawFocusOutline, which asks the shared FocusMoves object whether a
 * key or a click came last.
 */
#include <widgetry/skin/SkinLookAndFeel.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/skin/SkinDrawing.h>
#include <widgetry/skin/SkinSelector.h>

using namespace juce;

static SkinSelector& theSkin()    { return SkinSelector::getSkinInstance(); }

static constexpr float faded = 0.4f;      // what is disabled

//---- Keyboard focus

// Knows whether the user moved the focus with the keyboard. A component hears of the focus later than of the click or key behind it, and
// the toolkit names the cause to nobody else: so the last thing that he did before counts.
struct FocusMoves : FocusChangeListener, KeyListener, MouseListener, DeletedAtShutdown
{
    // The first getInstance makes the object, without a lock, so it belongs to the message thread.
    // Keys pressed before that first call aren't counted.
    JUCE_DECLARE_SINGLETON_SINGLETHREADED_MINIMAL (FocusMoves)

    FocusMoves()
    {
        Desktop::getInstance().addFocusChangeListener (this);
        Desktop::getInstance().addGlobalMouseListener (this);
        // A component may have the focus already, and no change will be reported for it, so it is
        // taken on here.
        watch (Component::getCurrentlyFocusedComponent());
    }

    ~FocusMoves() override
    {
        // The component and the desktop can outlive this object, so every registration is undone
        // before it goes. Otherwise they would call a listener that no longer exists.
        watch (nullptr);
        Desktop::getInstance().removeGlobalMouseListener (this);
        Desktop::getInstance().removeFocusChangeListener (this);
        clearSingletonInstance();
    }

    // It also goes while a menu or another window is in front, and then comes back to where it was.
    void globalFocusChanged (Component* focused) override
    {
        // Null means that the focus went elsewhere for a while. The old component stays in last
        // with its outline, and getting the focus back counts as no move.
        if (focused == nullptr || focused == last)
            return;

        // The order matters, since show repaints whatever last points to: first the old component
        // loses its outline, then last changes, then the new one may get its own. With watch
        // first, the old outline would stay on the screen.
        show (false);
        watch (focused);
        show (lastWasKey);
    }

    // A navigation key only sets the flag, and the outline appears with the focus change that
    // follows. The flag stays set until the next click: after Tab, typing a letter doesn't clear
    // it. Only the key code is compared, so Shift and Tab together count as well.
    bool keyPressed (const KeyPress& key, Component*) override
    {
        // Who clicks types names too, and ends a dialog with Return or Escape.
        for (const int code : { KeyPress::tabKey, KeyPress::upKey, KeyPress::downKey, KeyPress::leftKey, KeyPress::rightKey })
            lastWasKey = lastWasKey || key.isKeyCode (code);

        // True would swallow the key, and Tab or an arrow would no longer reach the focused
        // component.
        return false;
    }

    void mouseDown (const MouseEvent&) override
    {
        // Both steps are needed. The flag covers a focus change that this click causes, and show
        // covers a click that moves no focus, after which globalFocusChanged wouldn't be called.
        lastWasKey = false;
        show (false);
    }

    // Belongs to the component in last. It is changed through show, so that a change comes with a
    // repaint.
    bool isShown = false;

private:
    void show (bool shouldBe)
    {
        // Repaints on a real change only, so repeated clicks cost nothing.
        if (std::exchange (isShown, shouldBe) != shouldBe && last != nullptr)
            last->repaint();
    }

    // Keys reach the component that has the focus first.
    void watch (Component* focused)
    {
        // The listener must leave the old component before last is overwritten, as nothing else
        // remembers where it was added.
        if (last != nullptr)
            last->removeKeyListener (this);

        if (last = focused; focused != nullptr)
            focused->addKeyListener (this);
    }

    // Becomes null by itself when the component is deleted, so show and watch never touch a dead
    // one.
    Component::SafePointer<Component> last;
    // False at the start, so a focus that the program sets before any key is pressed gets no
    // outline.
    bool lastWasKey = false;
};

JUCE_IMPLEMENT_SINGLETON (FocusMoves)

void drawFocusOutline (Graphics& g, const Component& component, Rectangle<int> area)
{
    // The argument true includes children, so a slider is outlined while its text box has the
    // focus.
    if (! FocusMoves::getInstance()->isShown || ! component.hasKeyboardFocus (true))
        return;

    // Half a pixel inwards puts one-pixel lines on the middle of pixels. An area from 0 to 100
    // gets lines at 0.5 and 99.5, which cover its first and last pixel exactly instead of blurring
    // over two.
    const auto r = area.toFloat().reduced (0.5f);
    const float dots[] = { 2.0f, 2.0f };
    g.setColour (Colours::silver.withAlpha (0.5f));

    // Each side runs rightwards or downwards, so the dots of opposite sides start at the same end
    // and line up.
    for (auto& side : { Line<float> (r.getTopLeft(), r.getTopRight()), Line<float> (r.getTopLeft(), r.getBottomLeft()),
                        Line<float> (r.getTopRight(), r.getBottomRight()), Line<float> (r.getBottomLeft(), r.getBottomRight()) })
        g.drawDashedLine (side, dots, 2);
}

//---- Scroll bars

int SkinLookAndFeel::getDefaultScrollbarWidth()               { return "scroller_up_normal.png"_skin.getWidth() + 2; }
int SkinLookAndFeel::getScrollbarButtonSize (ScrollBar& bar)
{
    return (bar.isVertical() ? "scroller_up_normal.png"_skin.getWidth() : "scroller_up_normal.png"_skin.getHeight()) + 1;
}

// The toolkit numbers directions clockwise: 0 is up, 1 right, 2 down, 3 left. All three arrays
// keep that order and are indexed without a check, so a change to one must be made in the others.
void SkinLookAndFeel::drawScrollbarButton (Graphics& g, ScrollBar&, int, int, int direction, bool isVertical, bool isOver, bool isDown)
{
    // The horizontal ones are named after the opposite end.
    const SkinImage normal[] = { "scroller_up_normal.png"_skin, "scroller_arrow_left_nor_h.png"_skin,
                                 "scroller_down_normal.png"_skin, "scroller_arrow_right_nor_h.png"_skin };
    const SkinImage pressed[] = { "scroller_up_highlight.png"_skin, "scroller_arrow_left_highlig_h.png"_skin,
                                  "scroller_down_highlight.png"_skin, "scroller_arrow_right_highli_h.png"_skin };
    // The button is one pixel longer than its picture, and that pixel belongs to the outer end of
    // the bar. So up and left start at 1 along the bar, while down and right start at 0 and leave
    // the pixel behind them.
    const Point<int> places[] = { { 1, 1 }, { 0, 1 }, { 1, 0 }, { 1, 1 } };

    g.drawImageAt (normal[direction], places[direction].x, places[direction].y);

    if (isOver || isDown)
    {
        // The normal arrow already lies beneath, so half opacity mixes the two under the mouse,
        // and a pressed arrow covers it fully.
        g.setOpacity (isDown ? 1.0f : 0.5f);
        g.drawImageAt (pressed[direction], places[direction].x, places[direction].y);
    }
}

void SkinLookAndFeel::drawScrollbar (Graphics& g, ScrollBar& bar, int x, int y, int width, int height, bool isVertical,
                                     int thumbStart, int thumbSize, bool isOver, bool isDown)
{
    // This fills the whole bar, including the ends; the arrow buttons are children and are painted
    // on top afterwards.
    g.fillAll (theSkin().getScrollBarBackgroundColour());
    g.setColour (theSkin().getScrollBarBoundaryColour());
    g.drawRect (bar.getLocalBounds());

    // Between the track and its buttons.
    for (const int end : { 0, (isVertical ? height : width) - 1 })
        g.fillRect (isVertical ? Rectangle<int> (x, y + end, width, 1) : Rectangle<int> (x + end, y, 1, height));

    // With a limit of 0 to 10 and 10 in view, the sizes are equal and the method stops here,
    // leaving an empty track without a thumb.
    if (thumbSize <= 0 || bar.getCurrentRangeSize() >= bar.getRangeLimit().getLength())    // there is nothing to scroll
        return;

    // One pixel stays free on each side, so the thumb doesn't cover the border. A vertical thumb
    // that starts at 20 with size 40 is drawn from 21 to 59.
    const auto thumb = isVertical ? Rectangle<int> (x + 1, thumbStart + 1, width - 2, thumbSize - 2)
                                  : Rectangle<int> (thumbStart + 1, y + 1, thumbSize - 2, height - 2);
    // Takes end, tile, end and a grip, and is used twice, for the normal thumb and for its
    // highlight. The grip keeps its own size in the middle, however long the thumb is.
    const auto draw = [&] (const SkinStrip& strip, const Image& grip, float opacity)
    {
        isVertical ? strip.drawDown (g, thumb, opacity) : strip.drawAcross (g, thumb, opacity);
        const auto middle = thumb.withSizeKeepingCentre (grip.getWidth(), grip.getHeight());
        g.setOpacity (opacity);
        g.drawImageAt (grip, middle.getX(), middle.getY());
    };

    if (isVertical)
        draw ({ "knob_top.png"_skin, "knob_tile_nor.png"_skin, "knob_bottom.png"_skin }, "knob_center.png"_skin, 1.0f);
    else
        draw ({ "knob_left_nor_h.png"_skin, "knob_tile_nor_h.png"_skin, "knob_right_nor_h.png"_skin }, "knob_middle_nor_h.png"_skin, 1.0f);

    // The highlight goes over the thumb that was just drawn, at half strength under the mouse and
    // at full strength while pressed.
    if (! (isOver || isDown))
        return;

    if (isVertical)
        draw ({ "knob_top_highlight.png"_skin, "knob_tile_highlight.png"_skin, "knob_bottom_highlight.png"_skin },
              "knob_center_highlight.png"_skin, isDown ? 1.0f : 0.5f);
    else
        draw ({ "knob_left_highlight_h.png"_skin, "knob_tile_highlight_h.png"_skin, "knob_right_highlight_h.png"_skin },
              "knob_middle_highlight_h.png"_skin, isDown ? 1.0f : 0.5f);
}

//---- Sliders

int SkinLookAndFeel::getSliderThumbRadius (Slider& slider)    { return slider.getSliderStyle() == Slider::LinearVertical ? 13 : 5; }

// The position, minimum and maximum are already pixels within the slider, not its values, so they
// are used as coordinates directly. Minimum and maximum matter only for sliders with two or three
// values.
void SkinLookAndFeel::drawLinearSlider (Graphics& g, int x, int y, int width, int height, float position, float minimum, float maximum,
                                        Slider::SliderStyle style, Slider& slider)
{
    const bool isLit = slider.isEnabled() && slider.isMouseOverOrDragging (true);
    const auto opacity = slider.isEnabled() ? 1.0f : faded;
    // Here at is the middle of the knob: one 11 pixels wide at 50.4 is drawn from 50 - 5 = 45.
    const auto drawCentred = [&] (const Image& knob, float at, int top)
    {
        g.setOpacity (opacity);
        g.drawImageAt (knob, roundToInt (at) - knob.getWidth() / 2, top);
    };

    // Bars must be asked for first, because isHorizontal is true of a LinearBar too.
    if (slider.isBar())
    {
        g.fillAll (slider.findColour (Slider::backgroundColourId).withMultipliedAlpha (opacity));
        g.setColour (slider.findColour (Slider::thumbColourId).brighter (isLit ? 0.2f : 0.0f).withMultipliedAlpha (opacity));
        g.fillRect (Rectangle<float> ((float) x, (float) y, position - (float) x, (float) height));
    }
    else if (slider.isHorizontal())
    {
        // Knobs point at the track from below. Of three values the largest points down from above and the middle one is a dot
        // on the track.
        const bool isThree = slider.isThreeValue();
        const SkinStrip track { "slider_horiz_left.png"_skin, "slider_horiz_tile.png"_skin, "slider_horiz_right.png"_skin };
        const Image knob = isLit ? "slider_horiz_knob_over.png"_skin : "slider_horiz_knob_nor.png"_skin;
        // Three values need room for the knob above, so the track moves down by 6 while that knob
        // starts at y.
        const int top = isThree ? y + 6 : y;
        // Knobs hang below the track but must stay inside the slider. With the track's end at 8, a
        // knob 14 high and a slider 20 high, the smaller of 8 and 6 is taken, and the knob
        // overlaps the track instead of being cut off.
        const int below = jmin (top + track.end.getHeight(), slider.getHeight() - knob.getHeight());
        track.drawAcross (g, { x, top, width, track.tile.getHeight() }, opacity);

        if (slider.isTwoValue() || isThree)
        {
            drawCentred (knob, minimum, below);
            drawCentred (isThree ? Image (isLit ? "slider_horiz_topknob_over.png"_skin : "slider_horiz_topknob_nor.png"_skin) : knob,
                         maximum, isThree ? y : below);
        }

        // Position is a bead among three values and a knob when it is the only value. With two
        // values it isn't drawn, since minimum and maximum have their knobs already.
        if (const Image bead = isLit ? "layer_on_small.png"_skin : "layer_off_small.png"_skin; isThree)
            drawCentred (bead, position, top + (track.tile.getHeight() - bead.getHeight()) / 2);
        else if (! slider.isTwoValue())
            drawCentred (knob, position, below);
    }
    else
    {
        const SkinStrip track { "slider_top.png"_skin, "slider_tile.png"_skin, "slider_down.png"_skin };
        const Image knob = "slider_knob.png"_skin;
        // The track is centred: a tile 6 wide in a width of 30 starts at 12. Knobs then sit to its
        // left, their right edge touching it.
        const int left = x + (width - track.tile.getWidth()) / 2;
        track.drawDown (g, { left, y, track.tile.getWidth(), height }, opacity);

        for (auto at : slider.isTwoValue() ? std::vector<float> { minimum, maximum } : std::vector<float> { position })
        {
            // An idle knob is slightly dimmed at 0.8 so that it can light up under the mouse. A
            // disabled one is exempt, or it would be faded twice, to 0.32 instead of 0.4.
            g.setOpacity (opacity * (isLit || ! slider.isEnabled() ? 1.0f : 0.8f));
            g.drawImageAt (knob, left - knob.getWidth(), roundToInt (at) - knob.getHeight() / 2);
        }
    }

    drawFocusOutline (g, slider, slider.getLocalBounds().reduced (slider.isBar() ? 2 : 0));
}

void SkinLookAndFeel::drawRotarySlider (Graphics& g, int x, int y, int width, int height, float proportion, float startAngle,
                                        float endAngle, Slider& slider)
{
    const Image face = "slider_rotary_image.png"_skin;
    // The face is never scaled, only centred, and the length of the pointer follows the face and
    // not the slider.
    const auto area = Rectangle<int> (x, y, width, height).withSizeKeepingCentre (face.getWidth(), face.getHeight());
    const bool isLit = slider.isEnabled() && slider.isMouseOverOrDragging (true);
    const auto radius = (float) jmin (area.getWidth(), area.getHeight()) * 0.5f;

    g.setOpacity (slider.isEnabled() ? 1.0f : faded);
    g.drawImageAt (face, area.getX(), area.getY());

    Path pointer;
    // The pointer starts at the origin and points straight up, which is angle zero for the
    // toolkit's rotary sliders.
    pointer.addLineSegment ({ 0.0f, 0.0f, 0.0f, -radius }, 2.0f);
    g.setColour ((isLit ? theSkin().getRotarySliderArrowSelectedColour() : theSkin().getRotarySliderArrowNormalColour())
                     .withMultipliedAlpha (slider.isEnabled() ? 1.0f : faded));
    // Rotation must come before translation, so that the pointer turns about its own end. From 1.2
    // pi to 2.8 pi, a proportion of 0.5 gives 1.2 + 0.5 * 1.6 = 2 pi, which is straight up again.
    g.fillPath (pointer,
                AffineTransform::rotation (startAngle + proportion * (endAngle - startAngle)).translated (area.toFloat().getCentre()));

    drawFocusOutline (g, slider, slider.getLocalBounds());
}

//---- Buttons

bool SkinLookAndFeel::looksLikeRadioButton (const ToggleButton& button) const    { return button.getRadioGroupId() != 0; }

void SkinLookAndFeel::drawToggleButton (Graphics& g, ToggleButton& button, bool isOver, bool isDown)
{
    // A group id other than zero makes it a radio button. A FormCheckButton differs only in a
    // narrower gap and a milder fading.
    const bool isRadio = looksLikeRadioButton (button), isInForm = dynamic_cast<FormCheckButton*> (&button) != nullptr;
    const Image off = isRadio ? "radio button_off.png"_skin : "radio_Normal.png"_skin;
    const Image on = isRadio ? "radio button_on.png"_skin : "radio_Check.png"_skin;
    const auto opacity = ! button.isEnabled() ? (isInForm ? 0.5f : faded) : isDown ? 0.7f : 1.0f;
    // A button can ask for another text size through its captionHeight property; without it the
    // size is 13.
    const Font font = theSkin().getFont (button.getProperties().getWithDefault (captionHeight, 13.0f));
    const int gap = off.getWidth() + (isInForm ? 5 : 10);

    g.setOpacity (opacity);
    g.drawImageAt (button.getToggleState() ? on : off, 0, 0);

    // Choices may be sentences; they go on below, beside the mark.
    const auto text = button.getButtonText();
    auto place = button.getLocalBounds().withTrimmedLeft (gap);
    // Only a radio button with room for two lines wraps. At font height 13 a height of 25 still
    // means one line, 26 allows two, and 40 allows 40 / 13 = 3. This also keeps the line count
    // below at two or more.
    const bool isOneLine = ! isRadio || place.getHeight() < 2 * (int) font.getHeight();
    // A colour set on the button itself wins over that of the skin, but the highlight under the
    // mouse replaces both.
    const auto colour = button.isColourSpecified (ToggleButton::textColourId) ? button.findColour (ToggleButton::textColourId)
                                                                              : theSkin().getDialogboxTextColour();
    g.setColour ((isOver && button.isEnabled() ? theSkin().getSettingsHeadingSelectedTextColour() : colour).withMultipliedAlpha (opacity));
    g.setFont (font);

    // The font that a desk has in place of ours may be wider.
    if (isOneLine)
        g.drawFittedText (text, place.withHeight (off.getHeight()), Justification::centredLeft, 1, 0.75f);
    else
        g.drawFittedText (text, place, Justification::topLeft, place.getHeight() / (int) font.getHeight(), 1.0f);

    // The outline hugs mark and text instead of the whole button: a gap of 26 and a text of 60
    // give 88. Wrapped text is measured as one long line, so the button's width caps it.
    drawFocusOutline (g, button,
                      { jmin (button.getWidth(), gap + font.getStringWidth (text) + 2), isOneLine ? off.getHeight() : button.getHeight() });
}

// The plain buttons of the toolkit's own dialogs, in the look of the skin's caption buttons.
void SkinLookAndFeel::drawButtonBackground (Graphics& g, Button& button, const Colour&, bool isOver, bool isDown)
{
    // Focus lights these buttons however it was gained, so they need no dotted outline.
    const bool isLit = button.isEnabled() && (isOver || isDown || button.hasKeyboardFocus (true) || button.getToggleState());
    const SkinStrip strip = isLit ? SkinStrip { "but_21_start_over.png"_skin, "but_21_tile_over.png"_skin, "but_21_end_over.png"_skin }
                                  : SkinStrip { "but_21_start_nor.png"_skin, "but_21_tile_nor.png"_skin, "but_21_end_nor.png"_skin };
    strip.drawStretched (g, button.getLocalBounds(), button.isEnabled() ? 1.0f : faded);
}

// A height of 15 gives 9, and from 20 up it stays at 12. Both drawButtonText and
// getWidthsForTextButtons use this, so captions are measured in the font that draws them.
Font SkinLookAndFeel::getTextButtonFont (TextButton&, int height)
{
    return theSkin().getFont (jmin (12.0f, (float) height * 0.6f), Font::bold);
}

void SkinLookAndFeel::drawButtonText (Graphics& g, TextButton& button, bool isOver, bool isDown)
{
    g.setFont (getTextButtonFont (button, button.getHeight()));
    g.setColour ((isOver || isDown || button.hasKeyboardFocus (true) ? theSkin().getSettingsHeadingSelectedTextColour()
                                                                     : theSkin().getSettingsHeadingNormalTextColour())
                     .withMultipliedAlpha (button.isEnabled() ? 1.0f : faded));
    g.drawFittedText (button.getButtonText(), button.getLocalBounds().reduced (4, 0), Justification::centred, 1);
}

//---- Progress

void SkinLookAndFeel::drawProgressBar (Graphics& g, ProgressBar&, int width, int height, double progress, const String&)
{
    const Rectangle<int> area (width, height);
    g.fillAll (theSkin().getProgressBarBgColour());
    // The ends are left empty, so the fill consists of the tile alone.
    const SkinStrip fill { {}, "progress_bar_tile1.png"_skin, {} };
    auto inside = area.reduced (2);

    // Anything outside 0 to 1 means that the progress is unknown. In range, an inner width of 196
    // at 0.25 is filled for 49 pixels.
    if (progress >= 0 && progress <= 1)
    {
        fill.drawStretched (g, inside.withWidth (roundToInt (inside.getWidth() * progress)));
    }
    else
    {
        // No measure yet: a piece that wanders along the bar.
        const int piece = inside.getWidth() / 4, way = inside.getWidth() + piece;
        // The piece moves one pixel every 8 milliseconds. With 196 pixels inside, piece is 49 and
        // way 245, so it runs from -49 to 195 in about two seconds and starts again. The lower
        // bound of 1 prevents a division by zero in a bar with no inside, and the intersection
        // cuts off what sticks out at either end.
        const int at = (int) (Time::getMillisecondCounter() / 8 % (uint32) jmax (1, way)) - piece;
        fill.drawStretched (g, inside.withX (inside.getX() + at).withWidth (piece).getIntersection (inside));
    }

    g.setColour (theSkin().getLabelBorderColour());
    g.drawRect (area);
}
