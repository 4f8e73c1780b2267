// Edits a colour: by saturation and brightness in a square, hue in a strip, three numbers, or as HTML writes it. Below stand the
// colour and the one it's compared with. Change listeners learn of every change, and once more when the mouse is let go.
#pragma once

#include <widgetry/text/KvTextEditor.h>
#include <widgetry/values/KvDraggableSlider.h>

class CGColourSelector : public juce::Component, public juce::ChangeBroadcaster, juce::ChangeListener
{
public:
    CGColourSelector();
    ~CGColourSelector() override;

    static constexpr int width = 225, height = 230;

    juce::Colour getCurrentColour() const         { return colour; }         // always opaque
    void setCurrentColour (juce::Colour, bool isReferenceToo);

    std::function<void()> onReturnKey, onEscapeKey;       // in the HTML colour
    void editNumbers()                            { red.getLabel().edit(); }
    void takeHtmlColour();                                // as it is typed so far

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseUp (const juce::MouseEvent&) override       { sendChangeMessage(); }

private:
    class CGColourSpaceView;
    class CGHueSelectorComp;
    struct HSV { float hue = 0, saturation = 0, value = 1; };

    void setHSV (HSV);
    void update();
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    juce::Colour colour = juce::Colours::white, reference = juce::Colours::white;
    HSV hsv;                                              // keeps the hue of a grey, which the colour forgets

    std::unique_ptr<CGColourSpaceView> space;
    std::unique_ptr<CGHueSelectorComp> hueStrip;
    KvDraggableSlider red { "Red", 255, juce::Slider::LinearHorizontal }, green { "Green", 255, juce::Slider::LinearHorizontal },
                      blue { "Blue", 255, juce::Slider::LinearHorizontal };
    KvTextEditor html { "HTML Color" };
};
