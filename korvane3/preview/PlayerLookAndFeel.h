// Draws the sliders of players from the skin. A slider's name chooses the bar: "BrowserMovie" and "RemixerMovie" show positions,
// any other the volume.
#pragma once

#include <widgetry/skin/SkinLookAndFeel.h>

class PlayerLookAndFeel : public SkinLookAndFeel
{
public:
    // The knob shines while the player plays, and that of the volume while it is dragged.
    void setPlayButtonSelect (bool isPlaying)         { playButtonSelected = isPlaying; }
    void setVolumeSliderSelect (bool isDragged)       { volumeSliderSelected = isDragged; }

    // Of a preview that is being rendered: which of its frames are ready. The bar shows those instead of the position.
    std::function<const std::vector<bool>*()> readyFrames;

    int getSliderThumbRadius (juce::Slider&) override;
    void drawLinearSlider (juce::Graphics&, int x, int y, int width, int height, float position, float, float,
                           juce::Slider::SliderStyle, juce::Slider&) override;

private:
    bool playButtonSelected = false, volumeSliderSelected = false;
};
