// Edits the levels of one channel below their histogram: black, gamma and white of the input, black and white of the output.
#pragma once

#include <korvane3/editor/widgets/EffectWidget.h>
#include <korvane3/remixer/effects/PanelButtons.h>
#include <motionstage/effects/levels/LevelsEffect.h>
#include <widgetry/text/SkinCaption.h>
#include <widgetry/values/KvSlider.h>

class KvLevelCustomComponent : public EffectWidget<LevelsEffect>
{
public:
    explicit KvLevelCustomComponent (Attribute&);

    int getComponentHeight() const override    { return toggle.isOpen() ? 138 : headerHeight; }
    void loadDataFromEngine() override;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    enum Parameter { channel = 1, inputBlack, inputWhite, gamma, outputBlack, outputWhite };

    double get (Parameter p) const             { return effect.getAttributeAt (p)->value.x; }
    void set (Parameter p, double value)       { effect.SetAttrValue (*effect.getAttributeAt (p), value); }
    void takeInput();

    static constexpr int headerHeight = 19;
    FoldButton toggle { "Hide/Unhide" };
    SkinCaption headerLabel { "Histogram" };

    KvSlider input { "Input" }, output { "Output" };
};
