// The small picture buttons that the remixer's panels share.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>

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

// Opens a menu, and is lit as long as the menu stands open.
struct MenuButton : KvImageToggleButton
{
    MenuButton (const juce::String& name, const juce::String& tooltip) : KvImageToggleButton (name)
    {
        setImages ({ "batch_arrow_normal.png"_skin, {}, "batch_arrow_over.png"_skin }, { "batch_arrow_down.png"_skin });
        setTooltip (tooltip);
    }

    // The id of the chosen item; 0 for none, and when the button was deleted meanwhile.
    int show (juce::PopupMenu& menu)
    {
        const SafePointer<MenuButton> stillThere (this);
        const int chosen = menu.showAt (this);

        if (stillThere == nullptr)
            return 0;

        setToggleState (false, juce::dontSendNotification);
        return chosen;
    }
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
