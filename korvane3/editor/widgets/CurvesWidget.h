// Shapes the curve of one channel over its histogram. The points lie in the effect, with its table.
#pragma once

#include <korvane3/editor/widgets/CurveStrip.h>
#include <korvane3/editor/widgets/EffectWidget.h>
#include <motionstage/effects/levels/CurvesEffect.h>
#include <widgetry/values/KvSlider.h>

class VororoSplineHolderComp : public EffectWidget<CurvesEffect>
{
public:
    explicit VororoSplineHolderComp (Attribute&);

    int getComponentHeight() const override    { return strip.side + 70; }
    void loadDataFromEngine() override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    enum Parameter { input = 3, output };       // the ends of a straight line that is applied to the channel too

    void ApplyEffect (const Spline::Points&);

    VororoSplineStripComp strip { 255 };
    KvSlider ends { "Ends" };
};
