// A value beneath the preview, with what it is in front.
#pragma once

#include <widgetry/skin/SkinSelector.h>

// Draws caption and value in one line, in two colours. setValue() keeps the caption; set()
// replaces both.
class PlayerReadout : public juce::Component
{
public:
    explicit PlayerReadout (const juce::String& text = {}, bool isAtTheRight = false) : Component (text), caption (text),
        atTheRight (isAtTheRight)
    {
        // Clicks go to what lies beneath.
        setInterceptsMouseClicks (false, false);
    }

    void setValue (const juce::String& newValue)                          { set (caption, newValue); }
    void set (const juce::String& newCaption, const juce::String& newValue)
    {
        // The player sets its times again for each frame that plays; equal text costs no repaint.
        if (caption == newCaption && value == newValue)
            return;

        caption = newCaption;
        value = newValue;
        repaint();
    }

    void paint (juce::Graphics& g) override
    {
        const auto& skin = SkinSelector::getSkinInstance();
        const auto font = skin.getFont (12);
        const int captionWidth = caption.isEmpty() ? 0 : font.getStringWidth (caption) + 6;
        auto area = getLocalBounds();

        // In 200 pixels, a caption of 46 and a value of 50 leave 102 to cut off, so the text ends
        // 2 pixels before the right edge.
        if (atTheRight)
            area.removeFromLeft (getWidth() - captionWidth - font.getStringWidth (value) - 2);

        g.setFont (font);
        g.setColour (skin.getPlayerTextColour());
        g.drawText (caption, area.removeFromLeft (captionWidth), juce::Justification::centredLeft, false);
        g.setColour (skin.getPlayerPlayingTimeColour());
        // At the right the area is just 2 pixels wider than the value, so no ellipsis is allowed
        // there.
        g.drawText (value, area, juce::Justification::centredLeft, ! atTheRight);
    }

private:
    juce::String caption, value;
    const bool atTheRight;
};
