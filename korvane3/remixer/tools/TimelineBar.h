// Where the remix preview stands in its composition, and which part of it is rendered: a track with a knob for the current frame
// and a bracket with two handles. The track also shows which frames the preview keeps, and how far its sound is prepared.
#pragma once

#include <widgetry/skin/SkinImage.h>

class TimelineBar : public juce::Component, juce::AsyncUpdater
{
public:
    static constexpr int usualHeight = 18;

    explicit TimelineBar (bool withWorkArea);

    // What the user did; the setters below are silent.
    void setThumbChangeListener (std::function<void()> listener)        { thumbMoved = std::move (listener); }
    void setWorkareaChangeListener (std::function<void()> listener)     { workAreaChanged = std::move (listener); }

    void setFrameCount (int);
    int  getFrameCount() const                  { return frameCount; }

    void setValue (int frame);
    int  getCurrentFrameIndex() const           { return currentFrame; }

    // First and last frame that are rendered. Nothing without a work area.
    void setCurrentInOutPoints (int in, int out);
    juce::Range<int> getCurrentInOutPoints() const      { return { inPoint, outPoint }; }

    // Asked while the bar is drawn. Clear them before what they ask is deleted.
    std::function<bool (int frame)> isFrameKept;
    std::function<int()> getAudioStatus;            // percent; -1: no sound is being prepared

    void paint (juce::Graphics&) override;
    void enablementChanged() override           { repaint(); }
    void mouseMove (const juce::MouseEvent&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;

private:
    enum class Part { none, knob, leftHandle, rightHandle, workArea };

    Part  partAt (juce::Point<int>) const;
    int   xOf (int frame) const;                // from the left end of the frames
    int   frameAt (int x) const;
    float pixelsPerFrame() const;
    juce::Rectangle<int> knobBounds() const;
    juce::Rectangle<int> workAreaBounds() const;
    void  handleAsyncUpdate() override;
    void  drawKeptFrames (juce::Graphics&, const juce::Image& mark, int y) const;

    const bool hasWorkArea;
    int frameCount = 0, currentFrame = 0, inPoint = 0, outPoint = 0;
    std::function<void()> thumbMoved, workAreaChanged;

    Part held = Part::none;
    int inAtPress = 0, outAtPress = 0, frameAtPress = 0;
    const juce::MouseCursor resizeCursor;
};
