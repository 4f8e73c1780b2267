// The two boxes in the product tree that narrow the list of training videos.
#pragma once

#include <toolkit/toolkit.h>

class TzTFilterItem : public juce::Component
{
public:
    static constexpr int height = 85;

    TzTFilterItem (juce::String& software, juce::String& product);    // what the boxes show is kept there, beyond the tree's life

    std::function<void()> onChange;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void offer (juce::ComboBox&, const juce::StringArray& values, juce::String& chosen);

    juce::ComboBox softwareBox { "Filter by Software Used:" }, productBox { "Filter by Tz Product Used:" };
};
