// Blend mode and opacity of the selected layer. The slider for the opacity drops down over what stands below, until the user clicks
// elsewhere.
#pragma once

#include <korvane3/products/layered/layers/ShownDocument.h>
#include <widgetry/buttons/KvImageToggleButton.h>

// From 0 to 100 percent. The picture follows at the end of a drag: making it takes a while.
struct KvQuilloraSlider : juce::Slider
{
    KvQuilloraSlider();
    void paint (juce::Graphics&) override;    // on a ground of its own
    void valueChanged() override;
    void stoppedDragging() override    { onChoose(); }

    std::function<void()> onMove, onChoose;
};

class ControlsHolderComponent : public juce::Component
{
public:
    static constexpr int height = 15, heightWithSlider = 140;

    explicit ControlsHolderComponent (KvQuilloraBrowserActions&);
    ~ControlsHolderComponent() override;

    void update();                                 // what was changed of the layer, or which one is selected
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    void showOpacity (double percent);

    KvQuilloraBrowserActions& actions;
    juce::Label blendMode { "Blend" }, caption { "OpacityStatic", "Opacity:" }, opacity { "Opacity" };
    KvImageToggleButton button { "Opacity" };
    KvQuilloraSlider slider;
};
