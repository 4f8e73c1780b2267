// The frame around a text, by which people move and resize it or scale it with its letters. A second one resizes the canvas.
#pragma once

#include <toolkit/toolkit.h>

class CgTextEditor;

// Shown when text runs out of the box; a click makes the box as large as the canvas.
class TextOverflowComp : public juce::Component, public juce::SettableTooltipClient
{
public:
    explicit TextOverflowComp (CgTextEditor&);

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseEnter (const juce::MouseEvent&) override      { repaint(); }
    void mouseExit (const juce::MouseEvent&) override       { repaint(); }

private:
    CgTextEditor& editor;
};

class BoundingBoxComponent : public juce::Component, juce::Timer
{
public:
    static constexpr int rim = 4;                   // around the box, for the handles

    explicit BoundingBoxComponent (CgTextEditor&);

    void SetBoundingBoxBounds (juce::Rectangle<int> box)    { setBounds (box.expanded (rim)); }
    void SetMargin (int left, int right, bool show);        // for a moment
    void SetMarginColour (juce::Colour);
    void setTextOverflows (bool);
    void modeChanged();

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseMove (const juce::MouseEvent& e) override     { updateMouseZone (e); }
    void mouseEnter (const juce::MouseEvent& e) override    { updateMouseZone (e); }
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

private:
    enum Zone : int { none = 0, left = 1, right = 2, top = 4, bottom = 8 };

    void timerCallback() override;
    void updateMouseZone (const juce::MouseEvent&);
    int zoneAt (juce::Point<int>) const;
    juce::Rectangle<int> getBox() const                     { return getBoundsInParent().reduced (rim); }

    void dragBox (juce::Point<int> distance);
    void dragScale (juce::Point<int> distance);
    void dragCanvas (juce::Point<int> distance);

    CgTextEditor& editor;
    TextOverflowComp overflowButton;
    bool textOverflows = false, showMargins = false;
    int leftMargin = 0, rightMargin = 0;
    juce::Colour marginColour = juce::Colours::blue;
    int mouseZone = none;

    struct                                          // when the drag began
    {
        juce::Rectangle<int> box, canvasArea, textBox;
        juce::Point<int> canvasSize, pan;
        float scaleFactor = 1;
        juce::Rectangle<float> onCanvas;
    } start;
};
