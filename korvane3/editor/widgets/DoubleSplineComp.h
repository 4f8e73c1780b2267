// The curves by which a bevel tells how its highlight and its shadow run: one for both, or one for each.
#pragma once

#include <korvane3/editor/widgets/VororoSplineStripComp.h>
#include <korvane3/remixer/effects/attributes/KvAttributeComponent.h>
#include <widgetry/text/SkinCaption.h>

class DoubleSplineComp : public KvAttributeComponent
{
public:
    explicit DoubleSplineComp (Attribute&);

    int getComponentHeight() const override    { return isCombined() ? 290 : 180; }
    void loadDataFromEngine() override         {}

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Curve
    {
        Curve (int side, const char* caption);

        VororoSplineStripComp strip;
        Spline::Points points { strip.getStraight() };
        SkinCaption name;
    };

    bool isCombined() const                    { return toggle.getToggleState(); }

    juce::ToggleButton toggle;
    SkinCaption toggleCaption { "Combined Control" };
    Curve both { 255, "" }, shadow { 128, "Shadow" }, highlight { 128, "Highlight" };
};
