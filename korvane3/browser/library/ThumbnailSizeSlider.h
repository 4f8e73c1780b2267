// The bar below the thumbnails of the library browser: the slider for their size and, for some lines, which previews play. What a
// change does is up to BrowserFrame.
#pragma once

#include <toolkit/toolkit.h>

class BottomComp : public juce::Component
{
public:
    static constexpr int height = 26;

    BottomComp();
    juce::Slider size { juce::Slider::LinearHorizontal, juce::Slider::NoTextBox };    // of a thumbnail, in pixels
    juce::ComboBox previewType { "Preview Type" };

    void paint (juce::Graphics&) override;
    void resized() override;
};
