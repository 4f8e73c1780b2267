// Opens a menu, and is lit as long as the menu stands open.
#pragma once

#include <widgetry/buttons/KvImageToggleButton.h>

struct MenuButton : KvImageToggleButton
{
    MenuButton (const juce::String& name, const juce::String& tooltip) : KvImageToggleButton (name)
    {
        setImages ({ "batch_arrow_normal.png"_skin, {}, "batch_arrow_over.png"_skin }, { "batch_arrow_down.png"_skin });
        setTooltip (tooltip);
    }

    // The id of the chosen item; 0 for none, and when the button was deleted meanwhile, or its panel left with a quick key.
    int show (juce::PopupMenu& menu)
    {
        const SafePointer<MenuButton> stillThere (this);
        const bool wasShowing = isShowing();
        const int chosen = menu.showAt (this);

        if (stillThere == nullptr)
            return 0;

        setToggleState (false, juce::dontSendNotification);
        return isShowing() == wasShowing ? chosen : 0;
    }
};
