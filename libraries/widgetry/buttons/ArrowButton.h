// A wide button that opens a panel or a page of its own: it ends in an arrow.
#pragma once

#include <widgetry/buttons/KvImageButton.h>

class ArrowButton : public KvImageButton
{
public:
    static constexpr int height = 21;

    explicit ArrowButton (const juce::String& caption) : KvImageButton (caption)
    {
        setButtonImages ({ "Button_21_nor.png"_skin, "Button_21_nor.png"_skin, "Button_21_Arrow_nor.png"_skin },
                         { "Button_21_over.png"_skin, "Button_21_over.png"_skin, "Button_21_Arrow_over.png"_skin });
        setMouseCursor (juce::MouseCursor::PointingHandCursor);
        justification = juce::Justification::centredLeft;
    }
};
