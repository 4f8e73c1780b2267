// Shapes the curve of one channel by points, over the histogram. A press on the curve adds a point; with Ctrl, or Delete, it goes again.
// The points lie in the effect, with its table.
#pragma once

#include <korvane3/editor/widgets/EffectWidget.h>
#include <korvane3/editor/widgets/Spline.h>
#include <motionstage/effects/levels/CurvesEffect.h>

class VororoSplineHolderComp : public EffectWidget<CurvesEffect>
{
public:
    explicit VororoSplineHolderComp (Attribute&);

    int getComponentHeight() const override    { return side + 50; }
    void loadDataFromEngine() override;

    juce::Rectangle<int> getStrip() const      { return getLocalBounds().withHeight (side + 20).withSizeKeepingCentre (side, side); }

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    Spline::Points getPoints() const;           // from left to right, in pixels of the strip
    juce::Point<double> inStrip (const juce::MouseEvent&) const;
    void ApplyEffect (const Spline::Points&);
    void deleteSelected();

    enum Parameter { input = 3, output };       // the ends of a straight line that is applied to the channel too

    static constexpr int side = 255;
    juce::Slider ends { juce::Slider::TwoValueHorizontal, juce::Slider::NoTextBox };
    int selected = -1;
};
