// Shows a gradient with a handle for each colour. The two ends go anywhere in the square, the others along the line between them.
// The colours and the options have rows of their own.
#pragma once

#include <korvane3/editor/widgets/EffectWidget.h>
#include <kit/colours/RGBColorPickerButton.h>
#include <motionstage/effects/textures/GradientEffect.h>
#include <widgetry/buttons/KvImageToggleButton.h>

class KvGradientCustomComponent : public EffectWidget<GradientEffect>, juce::ChangeListener
{
public:
    explicit KvGradientCustomComponent (Attribute&);

    int getComponentHeight() const override    { return 200; }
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

    int selectedPoint = 0;
    bool isOnPoint = false;
    KvImageToggleButton addButton { "Swatch Add Button" }, removeButton { "Swatch Remove Button" };
    RGBColorPickerButton chooser { {}, true };      // never seen
};
