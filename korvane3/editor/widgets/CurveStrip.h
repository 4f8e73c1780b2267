// A square in which a curve is shaped by points. A press on the curve adds one; with Ctrl, or Delete, it goes again. Whoever shows the
// strip keeps the points: in its pixels, from left to right.
#pragma once

#include <korvane3/editor/widgets/Spline.h>

class VororoSplineStripComp : public juce::Component
{
public:
    explicit VororoSplineStripComp (int length) : side (length)
    {
        setWantsKeyboardFocus (true);
        setSize (side + 2 * margin, side + 2 * margin);
    }

    static constexpr int margin = 4;                                // for the points at its edges
    juce::Rectangle<int> getSquare() const    { return { margin, margin, side, side }; }
    Spline::Points getStraight() const    { return { { 0.0, (double) side }, { (double) side, 0.0 } }; }

    std::function<Spline::Points()> getPoints;                      // at least two
    std::function<void (const Spline::Points&)> onEdit;
    std::function<void (juce::Graphics&, juce::Rectangle<int> square)> paintBehind;     // the curve

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

    const int side;

private:
    juce::Point<double> inStrip (const juce::MouseEvent&) const;
    Spline::Points getShown() const;
    void edit (const Spline::Points&);
    void deleteSelected();

    int selected = -1;
};
