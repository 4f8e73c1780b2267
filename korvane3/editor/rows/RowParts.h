// What the rows of the layer editor have in common.
#pragma once

#include <triadframe/Controller.h>

namespace RowParts
{
    constexpr int indent = 5;

    WidgetProperties& addCaption (Combination&, const juce::String& text, SkinColour, double width = 0, int leftGap = 5, int column = 0);
    WidgetProperties& addArrow (Combination&, int leftGap);
    WidgetProperties& addButton (Combination&, const juce::String& name, SkinImage off, SkinImage on, SkinImage over = {}, int leftGap = 5);
    // The caption, if there is one, opens the menu too.
    WidgetProperties& addMenuButton (Combination&, const juce::String& name, const juce::String& tip, const juce::String& caption = {},
                                     int captionWidth = 0);
    WidgetProperties& addNumber (Combination&, const juce::String& name, double minimum, double maximum, double delta = 1);
    WidgetProperties& addBlendModes (Combination&, const juce::String& name);
    WidgetProperties& onTheRight (WidgetProperties&);       // the first one is the rightmost

    WidgetProperties& addThumbnail (Combination&, int leftGap);
    WidgetProperties& thumbnailOf (Combination&);

    // Gives the parent, after its first rows, one row for each thing that is wanted, in that order. Those that it has stay.
    template <typename Thing, typename IsRowOf, typename Make>
    void match (Controller& controller, Combination& parent, int numFixed, const std::vector<Thing>& wanted, IsRowOf isRowOf, Make make)
    {
        const auto& present = parent.GetCombinationList();

        if (std::equal (present.begin() + numFixed, present.end(), wanted.begin(), wanted.end(),
                        [&] (auto& row, auto& thing) { return isRowOf (*row, thing); }))
            return;

        std::vector<Combination::Ptr> rows (present.begin(), present.begin() + numFixed), left (present.begin() + numFixed, present.end());

        for (auto& thing : wanted)
        {
            const auto found = std::find_if (left.begin(), left.end(), [&] (auto& row) { return row != nullptr && isRowOf (*row, thing); });
            rows.push_back (found != left.end() ? std::move (*found) : make (thing));
        }

        for (auto& row : left)
            if (row != nullptr)
                controller.DeleteFromCombinationList (*row);

        parent.SetCombinationList (std::move (rows));
    }
}
