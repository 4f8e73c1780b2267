// The caption button of dialogs and panels. It takes the strip of the skin that suits its height: 17, 21, 23, 25, 28 or 32 pixels.
#pragma once

#include <widgetry/skin/SkinDrawing.h>

class KvImageButton : public juce::Button
{
public:
    static constexpr int usualHeight = 21, largeHeight = 32;                    // the latter at the foot of a page

    explicit KvImageButton (const juce::String& caption);

    // Buttons side by side, from the left, look like one that is cut; for the heights 28 and 32.
    static void join (std::initializer_list<KvImageButton*>);

    void setButtonImages (const SkinStrip& normal, const SkinStrip& over);      // instead of those for its height
    void setButtonTextColours (juce::Colour normalShadow, juce::Colour normalText, juce::Colour highlightShadow,
                               juce::Colour highlightText);
    void setFont (const juce::Font&);

    bool useToggleLook = false;                                                 // lit while on, whatever the mouse does
    juce::Justification justification = juce::Justification::centred;

    juce::String getTooltip() override;
    void paintButton (juce::Graphics&, bool isOver, bool isDown) override;

private:
    struct TextColours { juce::Colour shadow, text; };
    SkinStrip getStrip (bool isLit) const;
    TextColours getTextColours (bool isLit) const;

    enum End { round, continued, cut };
    End left = round, right = round;
    std::optional<std::array<SkinStrip, 2>> ownStrips;                          // normal, over
    std::optional<std::array<TextColours, 2>> ownColours;
    std::optional<juce::Font> ownFont;
};
