/*
 * Turns frame numbers into pixels and back, and on that basis lets the mouse seek or change the
 * work area, and paints the bar. A press records which part is held and the state at that moment;
 * each drag computes the new state from that record and the whole distance, so rounding does not
 * add up. Setters called by the owner only store and repaint, while the mouse methods also call
 * the listeners.
 */
#include <korvane3/remixer/tools/TimelineBar.h>
#include <widgetry/skin/SkinDrawing.h>

static constexpr int margin = 10;           // beside the first and the last frame
static constexpr int handleWidth = 11;

TimelineBar::TimelineBar (bool withWorkArea) : hasWorkArea (withWorkArea), resizeCursor ("cursor_leftRightResizer.png"_skin, 10, 4)
{
    setSize (0, usualHeight);
}

//---- Frames and pixels

float TimelineBar::pixelsPerFrame() const
{
    // There is one step fewer than there are frames: 620 pixels and 301 frames give 600 / 300 = 2.
    // The result is 0 below two frames and negative in a bar narrower than its margins, so callers
    // that divide by it test for more than 0 first.
    return frameCount > 1 ? (float) (getWidth() - 2 * margin) / (float) (frameCount - 1) : 0.0f;
}

// Counts from the place of the first frame. The margin is left out here and in frameAt, so callers
// add or subtract it.
int TimelineBar::xOf (int frame) const       { return juce::roundToInt (pixelsPerFrame() * (float) frame); }

int TimelineBar::frameAt (int x) const
{
    const auto step = pixelsPerFrame();
    return step > 0 ? juce::jlimit (0, frameCount - 1, juce::roundToInt ((float) x / step)) : 0;
}

juce::Rectangle<int> TimelineBar::knobBounds() const
{
    const juce::Image knob = "downplay_knob_over.png"_skin;
    return { xOf (currentFrame) + margin - knob.getWidth() / 2, 0, knob.getWidth(), knob.getHeight() };
}

juce::Rectangle<int> TimelineBar::workAreaBounds() const
{
    // Includes a margin on both sides, where the handles sit, so even an area of one frame is 20
    // pixels wide. At 2 pixels per frame, 30 to 270 reaches from x 60 to 560. Without a work area
    // the rectangle is empty and contains no point.
    return hasWorkArea ? juce::Rectangle<int> (xOf (inPoint), 0, xOf (outPoint) - xOf (inPoint) + 2 * margin, getHeight())
                       : juce::Rectangle<int>();
}

//---- Set by the owner

void TimelineBar::setFrameCount (int newCount)
{
    // Must be read before frameCount changes. An out point on the last frame follows the new end;
    // another is only cut: 80 of 100 frames stays 80 when there are 200, and becomes 49 when there
    // are 50.
    const bool reachedTheEnd = outPoint >= frameCount - 1;
    frameCount = std::max (0, newCount);
    const int last = std::max (0, frameCount - 1);
    setCurrentInOutPoints (std::min (inPoint, last), reachedTheEnd ? last : std::min (outPoint, last));
}

void TimelineBar::setValue (int frame)
{
    currentFrame = std::max (0, frame);
    repaint();
}

void TimelineBar::setCurrentInOutPoints (int in, int out)
{
    inPoint = in;
    outPoint = out;
    repaint();
}

//---- Mouse

TimelineBar::Part TimelineBar::partAt (juce::Point<int> mouse) const
{
    // The knob is asked first, as it is painted over the handles and must stay within reach there.
    if (knobBounds().contains (mouse))
        return Part::knob;

    const auto area = workAreaBounds();

    if (! area.contains (mouse))                                return Part::none;
    // In an area of 20 pixels the two handles of 11 overlap, and there the left one wins.
    if (mouse.x < area.getX() + handleWidth)                    return Part::leftHandle;
    if (mouse.x >= area.getRight() - handleWidth)               return Part::rightHandle;

    // An area that has no room to move is no obstacle to seeking.
    return inPoint <= 0 && outPoint >= frameCount - 1 ? Part::none : Part::workArea;
}

void TimelineBar::mouseMove (const juce::MouseEvent& event)
{
    const auto part = partAt (event.getPosition());
    const bool resizes = part == Part::leftHandle || part == Part::rightHandle;
    setMouseCursor (resizes && isEnabled() ? resizeCursor : juce::MouseCursor (juce::MouseCursor::NormalCursor));
}

void TimelineBar::mouseDown (const juce::MouseEvent& event)
{
    if (! isEnabled())
        return;

    held = partAt (event.getPosition());
    inAtPress = inPoint;
    outAtPress = outPoint;

    if (held == Part::none || held == Part::workArea)
    {
        setValue (frameAt (event.x - margin));
        // Called directly so that the owner hears of a press at once, unlike the moves of a drag.
        handleAsyncUpdate();
    }

    if (held == Part::none)
        held = Part::knob;

    // Read after the seek above, so that a drag goes on from the frame that was clicked.
    frameAtPress = currentFrame;
}

void TimelineBar::mouseDrag (const juce::MouseEvent& event)
{
    const int distance = event.getDistanceFromDragStartX();

    if (held == Part::none)
        return;

    if (held == Part::knob)
    {
        // Adding the distance to the old place, and not taking the mouse's own, keeps the knob
        // from jumping when it is grabbed off its centre.
        const int frame = frameAt (xOf (frameAtPress) + distance);

        if (frame != currentFrame)
        {
            setValue (frame);
            triggerAsyncUpdate();    // a frame takes longer to draw than the mouse to move on
        }

        return;
    }

    if (! event.mouseWasDraggedSinceMouseDown())    // a click that shakes by a pixel leaves the part that is rendered
        return;

    int in = inAtPress, out = outAtPress;

    if (held == Part::leftHandle)
        in = std::min (frameAt (xOf (in) + distance), out);
    else if (held == Part::rightHandle)
        out = std::max (frameAt (xOf (out) + distance), in);
    else if (const auto step = pixelsPerFrame(); step > 0)
    {
        // Both points move by the same amount, so the length stays. The limits are the free frames
        // before and after: 30 to 270 of 301 can move by -30 to 30. The inner max keeps the upper
        // limit from falling below the lower, which jlimit requires.
        const int moved = juce::jlimit (-in, std::max (-in, frameCount - 1 - out), juce::roundToInt ((float) distance / step));
        in += moved;
        out += moved;
    }

    if (in == inPoint && out == outPoint)
        return;

    setCurrentInOutPoints (in, out);

    if (workAreaChanged)
        workAreaChanged();
}

void TimelineBar::mouseUp (const juce::MouseEvent&)
{
    held = Part::none;
    // Delivers a seek still waiting from the last drag, so that the owner has the final frame when
    // the button is released.
    handleUpdateNowIfNeeded();
}

void TimelineBar::handleAsyncUpdate()
{
    if (thumbMoved)
        thumbMoved();
}

//---- Drawing

void TimelineBar::paint (juce::Graphics& g)
{
    // A negative status means that no sound is being prepared, and so does a missing callback; 0
    // already shows the empty audio track.
    const int audioStatus = getAudioStatus ? getAudioStatus() : -1;
    const bool preparesAudio = audioStatus >= 0;
    const SkinStrip track { "downplay_bg_v_start.png"_skin,
                            preparesAudio ? "downplay_audio_bg_tile.png"_skin : "downplay_bg_v_tile.png"_skin,
                            "downplay_bg_v_last.png"_skin };
    track.drawAcross (g, getLocalBounds());

    if (preparesAudio)
    {
        const juce::Image progress = "play_fill_audio.png"_skin;
        drawKeptFrames (g, "play_fill_video.png"_skin, 5);
        drawTiled (g, progress, { margin, 9, (getWidth() - 2 * margin) * std::min (audioStatus, 100) / 100, progress.getHeight() });
    }
    else
    {
        drawKeptFrames (g, "play_fill.png"_skin, 6);
    }

    g.setOpacity (isEnabled() ? 1.0f : 0.4f);

    if (hasWorkArea)
    {
        const auto area = workAreaBounds();
        const juce::Image right = "play_selectright_over.png"_skin;
        g.drawImageAt ("play_selectleft_over.png"_skin, area.getX(), 0);
        g.drawImageAt (right, area.getRight() - right.getWidth(), 0);
    }

    // Painted last and so over the handles, in the order in which partAt asks.
    g.drawImageAt ("downplay_knob_over.png"_skin, knobBounds().getX(), 0);
}

// A mark under each frame's place of the knob.
void TimelineBar::drawKeptFrames (juce::Graphics& g, const juce::Image& mark, int y) const
{
    if (! isFrameKept)
        return;

    const auto step = pixelsPerFrame();
    // Edges lie half a step before a frame, so each mark is centred under the knob's place. At 2
    // pixels per frame, frames 0 to 39 are marked from x 9 to 89.
    const auto edgeBefore = [&] (juce::int64 frame) { return juce::roundToInt ((float) margin + step * ((float) frame - 0.5f)); };

    // A stranger's clip may claim billions of frames. Of so many only some are asked, still more than the bar has pixels.
    const int next = 1 + frameCount / 100000;

    // The counter has 64 bits because its last step may go beyond the largest int. Up to 99999
    // frames the step is 1, so each frame is asked.
    for (juce::int64 frame = 0; frame < frameCount; frame += next)
    {
        const auto first = frame;

        while (frame < frameCount && isFrameKept ((int) frame))
            frame += next;

        // A run ends at the first frame that is not kept, and the loop's own step then passes over
        // that frame without asking again. A run narrower than a pixel still gets one.
        if (frame > first)
            drawTiled (g, mark, { edgeBefore (first), y, std::max (1, edgeBefore (frame) - edgeBefore (first)), mark.getHeight() });
    }
}
