#include <korvane3/remixer/layers/AddEffectMenu.h>

namespace
{
    struct Entry
    {
        const char* caption;
        const char* effect;        // its unique name
        bool startsGroup = false;
    };

    constexpr Entry entries[]
    {
        { "Blur", "ADBE Fast Blur" },
        { "Unsharpen Mask", "Unsharpen Mask" },

        { "Brightness/Contrast", "ADBE Brightness _ Contrast 2", true },
        { "Hue/Saturation", "ADBE HUE SATURATION" },
        { "Invert", "ADBE Invert" },

        { "Simple Colorize", "Colorize V2", true },
        { "Duo Colorize", "ADBE Tint V2" },
        { "Tri Colorize", "CC Toner V2" },
        { "Fill", "ADBE Fill" },

        { "Drop Shadow", "ADBE Drop Shadow", true },
        { "Offset", "ADBE Offset" }
    };
}

juce::PopupMenu AddEffectMenu::create()
{
    juce::PopupMenu menu;
    bool isFirstOfGroup = false;

    for (int i = 0; i < (int) std::size (entries); ++i)
    {
        isFirstOfGroup |= entries[i].startsGroup;

        if (Effect::getEffectByName (entries[i].effect) == nullptr)
            continue;

        if (std::exchange (isFirstOfGroup, false))
            menu.addSeparator();

        menu.addItem (i + 1, entries[i].caption);
    }

    return menu;
}

std::unique_ptr<Effect> AddEffectMenu::getEffect (int chosen)
{
    return chosen > 0 ? Effect::getEffectByName (entries[chosen - 1].effect) : nullptr;
}
