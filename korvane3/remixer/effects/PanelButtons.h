// The small picture buttons that the remixer's panels share.
#pragma once

#include <widgetry/buttons/MenuButton.h>

// Opens and closes what stands below it; open at first.
struct FoldButton : KvImageToggleButton
{
    explicit FoldButton (const juce::String& name) : KvImageToggleButton (name)
    {
        setImages ({ "arrow_normal.png"_skin, {}, "arrow_over.png"_skin }, { "arrow_down.png"_skin });
        setToggleState (true, juce::dontSendNotification);
    }

    bool isOpen() const    { return getToggleState(); }
};

// Keeps two numbers in proportion.
struct ChainButton : KvImageToggleButton
{
    explicit ChainButton (const juce::String& name) : KvImageToggleButton (name)
    {
        setImages ({ "link_off.png"_skin }, { "link_on.png"_skin });
        setTooltip ("Keep Proportions");
        setToggleState (true, juce::dontSendNotification);
    }
};
