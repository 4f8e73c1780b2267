// The bar above a section of an item's settings: a click folds the section up, the next one opens it again.
#pragma once

#include <toolkit/toolkit.h>

class KvRemixerSettingsButton : public juce::Button
{
public:
    static constexpr int height = 26;

    explicit KvRemixerSettingsButton (const juce::String& name);    // open

    void paintButton (juce::Graphics&, bool isMouseOver, bool isDown) override;
};
