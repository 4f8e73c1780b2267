// The column headings of a list of items: click to sort, drag to move or widen, double-click an edge to fit the column to its texts;
// the menu hides and shows columns. Columns go by their titles.
#pragma once

#include <korvane3/preferences/GeneralPreferences.h>
#include <toolkit/TableHeader.h>

struct HeaderInfo
{
    juce::String title;              // empty: the first column, with the row's state
    int  width = 100;                // at first, and the least
    bool isVisible = true;
};

class KvDBListHeader : public TableHeader
{
public:
    // The same titles again keep what the user made of them.
    void setColumns (const std::vector<HeaderInfo>&);

    // What the user made of them, from the left, and back. That of a page with other columns is left alone.
    std::vector<GeneralPreferences::HeaderProp> getLayout() const;
    void restoreLayout (const std::vector<GeneralPreferences::HeaderProp>&);

    juce::StringArray getShownColumns() const;                       // from the left
    juce::Rectangle<int> getPlaceOf (const juce::String& title) const;    // empty while it is hidden

    struct Order { juce::String column; bool forwards = true; };
    Order getCurrentlySortedColumn() const;                          // no title: none

    std::function<int (const juce::String& title)> getTextWidth;     // the widest of a column; 0: it has none

    void fit (int columnId);

    void addMenuItems (juce::PopupMenu&, int columnIdClicked) override;
    void reactToMenuItem (int menuId, int columnIdClicked) override;

private:
    juce::StringArray titles;        // of column id 1 and up
};
