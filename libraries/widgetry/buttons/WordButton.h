// A button that is only words, on the ground of the panel that it stands in.
#pragma once

#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/skin/SkinSelector.h>

class WordButton : public KvImageButton
{
public:
    explicit WordButton (const juce::String& caption, bool shouldStandOut = false) : KvImageButton (caption), standsOut (shouldStandOut)
    {
        setMouseCursor (juce::MouseCursor::PointingHandCursor);
        setButtonImages ({}, {});
        justification = juce::Justification::centredLeft;
        WordButton::lookAndFeelChanged();
    }

    void lookAndFeelChanged() override
    {
        const auto& skin = SkinSelector::getSkinInstance();
        setFont (skin.getFont (12));

        if (const auto colour = skin.getBatchItemBorderSelectedColour(); standsOut)
            setButtonTextColours ({}, colour, {}, colour.brighter());
    }

private:
    const bool standsOut;
};
