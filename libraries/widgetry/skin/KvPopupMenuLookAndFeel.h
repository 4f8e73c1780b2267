// Menus of values, in the colours of the combo boxes' lists.
#pragma once

#include <widgetry/skin/SkinLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>

// Replaces the font and colours of SkinLookAndFeel's menus, naming the colours by SkinColour and
// leaving the rest to the base.
class KvPopupMenuLookAndFeel : public SkinLookAndFeel
{
public:
    juce::Font getPopupMenuFont() override    { return SkinSelector::getSkinInstance().getFont (12.0f); }

protected:
    MenuColours getMenuColours() const override
    {
        // Matched by position: two swapped names still compile, as the first five are all
        // SkinColours.
        return { SkinColour::ComboboxPopupBackgroundColour, SkinColour::ComboboxOutlineColour, SkinColour::ComboboxPopupTextColour,
                 SkinColour::ComboboxPopupHighlightBackgroundColour, SkinColour::ComboboxPopupHighlightTextColour, 1 };
    }
};
