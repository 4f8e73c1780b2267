// A caption in one of the skin's colours. What is clicked is the panel below it.
#pragma once

#include <widgetry/skin/SkinSelector.h>

class SkinCaption : public juce::Label
{
public:
    explicit SkinCaption (const juce::String& text, SkinColour c = SkinColour::SettingsHeaderTextColour) : Label (text, text), colour (c)
    {
        setInterceptsMouseClicks (false, false);
        setBorderSize ({ 0, 2, 0, 2 });
        SkinCaption::lookAndFeelChanged();
    }

    void setSkinColour (SkinColour c)
    {
        colour = c;
        lookAndFeelChanged();
    }

    void lookAndFeelChanged() override
    {
        const auto& skin = SkinSelector::getSkinInstance();
        setFont (skin.getFont (12));
        setColour (textColourId, skin.getColour (colour));
    }

private:
    SkinColour colour;
};
