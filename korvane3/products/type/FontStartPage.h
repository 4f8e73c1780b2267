// What the browser shows of the font line until a volume is chosen: a picture with links to manual, training and support, or to the
// product while the user has no volume of it.
#pragma once

#include <toolkit/toolkit.h>

class FontStartPage : public juce::Component
{
public:
    FontStartPage();

    void paint (juce::Graphics&) override;
    void resized() override;
    void visibilityChanged() override    { resized(); }
    void lookAndFeelChanged() override;

    struct Link;

private:
    juce::Rectangle<float> getPicturePlace() const;

    juce::OwnedArray<juce::ImageButton> buttons;    // as the links
};
