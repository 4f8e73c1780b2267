// Bends the colours together, each by itself, and the alpha, by curves that the curve editor draws.
#pragma once

#include <motionstage/effects/Effect.h>
#include <rasterdeck/Arguments.h>

class Layer;

class CurvesEffect : public Effect
{
public:
    struct Curve
    {
        Channel channel;
        const char* name;

        LevelsData table {};                            // what each level becomes
        double input = 0, output = 255;                 // the ends of the line that is applied to the current channel too
        std::vector<juce::Point<double>> points {};     // by which the editor draws the curve; none until it has
    };

    CurvesEffect();

    void render (Canvas&, const FrameContext&) override;

    // RGB, Red, Green, Blue or Alpha.
    Curve& GetCurve (Channel);
    Channel GetCurrentChannel() const                   { return current; }

    // The layer whose histogram the editor draws.
    void setLayer (Layer* l)                            { layer = l; }
    Layer* GetLayer() const                             { return layer; }

    void SetChannelValues();                            // keeps the input and output shown as those of the chosen channel

    void SetAttrValue (Attribute&, const KeyValueObj&) override;
    void Reset() override;                              // straight curves; the values stay
    std::unique_ptr<juce::XmlElement> getXmlElement (int id) const override;
    bool LoadDataFromXml (const juce::XmlElement&) override;

private:
    void copyStateTo (Effect&) const override;
    Curve* chosenCurve();

    std::array<Curve, 5> curves { { { RGB, "RGB" }, { Red, "Red" }, { Green, "Green" }, { Blue, "Blue" }, { Alpha, "Alpha" } } };
    Channel current = RGB;
    Layer* layer = nullptr;

    Attribute& histogram = checkbox ("Histogram", false).startingGroup();
    Attribute& editor = add ("CurvesEffect", ATTR_CURVES);
    Attribute& shownChannel = popup ("Channel", 1, { "RGB", "Red", "Green", "Blue", "Alpha" });
    Attribute& input = slider ("Input", 0, 0, 255).withUnits (AttributeUnits::percent);
    Attribute& output = slider ("Output", 255, 0, 255);
    Attribute& composite = checkbox ("Composite with original", false).withoutKeyframes().startingGroup();
    Attribute& compositeRange = percentage ("Composite range", 0);
    Attribute& compositeEnd = group();
};
