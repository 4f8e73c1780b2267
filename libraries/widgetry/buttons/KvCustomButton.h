// A row of a list with a check box: a name, and a size or remark at the right.
#pragma once

#include <toolkit/toolkit.h>

class KvCustomButton : public juce::Component
{
public:
    KvCustomButton();

    void updateComponent (const juce::String& name, const juce::String& size, bool isTicked, bool isEnabled, int row);
    bool getToggleButtonState() const                              { return checkBox.getToggleState(); }
    int getRowNumber() const                                       { return rowNumber; }

    std::function<void (int row, bool isTicked)> onTick;

    void paint (juce::Graphics&) override;
    void resized() override                                        { checkBox.setBounds (9, (getHeight() - 16) / 2, getWidth() - 18, 16); }

private:
    juce::ToggleButton checkBox;
    juce::String sizeText;
    int rowNumber = -1;                                            // none yet: an empty row
};
