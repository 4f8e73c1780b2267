// The curves by which a bevel tells how its highlight and its shadow run: one for both, or one for each. They are the values of two
// parameters; as long as the second has none, its curve is the first one's.
#pragma once

#include <korvane3/editor/widgets/CurveStrip.h>
#include <korvane3/editor/widgets/EffectWidget.h>
#include <widgetry/text/SkinCaption.h>

class DoubleSplineComp : public EffectEditor
{
public:
    explicit DoubleSplineComp (Attribute& ofHighlight);

    int getComponentHeight() const override    { return isCombined() ? 290 : 180; }
    void loadDataFromEngine() override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Curve
    {
        Curve (DoubleSplineComp&, Attribute&, int side, const char* caption);

        VororoSplineStripComp strip;
        SkinCaption name;
    };

    bool isCombined() const                    { return ofShadow.value.text.isEmpty(); }
    void combine (bool);

    Attribute& ofShadow;
    juce::ToggleButton toggle;
    SkinCaption toggleCaption { "Combined Control" };
    Curve both { *this, attribute, 255, "" }, shadow { *this, ofShadow, 128, "Shadow" }, highlight { *this, attribute, 128, "Highlight" };
};
