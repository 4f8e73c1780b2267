// Edits the direction of a light: a mark on a half ball that is seen from above, and its two angles.
#pragma once

#include <korvane3/remixer/effects/attributes/AttributeRow.h>
#include <widgetry/values/KvDraggableLabel.h>

class TrackballComponent : public juce::Component
{
public:
    // Degrees: around the ball from the right against the clock, and up from its rim.
    juce::Point<double> angles;
    std::function<void()> onChange;

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent& e) override    { mouseDrag (e); }
    void mouseDrag (const juce::MouseEvent&) override;
};

class TrackballComponentHolder : public AttributeRow, juce::ChangeListener
{
public:
    explicit TrackballComponentHolder (Attribute&);

    int getComponentHeight() const override    { return 40; }
    void loadDataFromEngine() override;

private:
    void changeListenerCallback (juce::ChangeBroadcaster*) override;
    void placeControls (juce::Rectangle<int>) override;

    KvDraggableLabel zLabel { "ZLabel", 0 }, yLabel { "YLabel", 0 };
    TrackballComponent trackball;
};
