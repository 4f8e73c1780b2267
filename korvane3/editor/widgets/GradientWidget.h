// Shows a gradient with a handle for each colour. The two ends go anywhere in the square, the others along the line between them.
// The colours and the options have rows of their own.
#pragma once

#include <korvane3/editor/widgets/EffectWidget.h>
#include <kit/colours/RGBColorPickerButton.h>
#include <motionstage/effects/textures/GradientEffect.h>
#include <widgetry/layout/RuiResizerBar.h>

class KvGradientCustomComponent : public EffectWidget<GradientEffect>, juce::ChangeListener
{
public:
    explicit KvGradientCustomComponent (Attribute&);

    int getComponentHeight() const override    { return libraryLineHeight + gradientHeight; }
    void loadDataFromEngine() override;

    juce::Point<float> getPlaceOf (int stop) const;

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseDoubleClick (const juce::MouseEvent&) override;

private:
    void AddNewPoint();
    void RemoveSelectedPoint();
    void changeListenerCallback (juce::ChangeBroadcaster*) override;

    juce::Rectangle<int> getSquare() const;
    int getLast() const    { return effect.getNumberOfColours() - 1; }

    static constexpr int least = 200, most = 400;

    int gradientHeight = least;
    RuiResizerBar resizerBar { false, false };
    int selectedPoint = 0;
    bool isOnPoint = false;
    KvImageToggleButton addButton { "Swatch Add Button" }, removeButton { "Swatch Remove Button" };
    RGBColorPickerButton chooser { {}, true };      // never seen
};
