// Shows the name of the current preset and looks like a combo box. Its owner shows the menu when it is clicked.
#pragma once

#include <widgetry/skin/SkinDrawing.h>

class LoadPresetsButton : public juce::Button
{
public:
    LoadPresetsButton (const juce::String& name, const juce::String& caption);

    void setCurrentText (const juce::String&);
    const juce::String& getCurrentText() const    { return currentText; }

    juce::String getTooltip() override;
    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;

private:
    juce::String currentText;
};
