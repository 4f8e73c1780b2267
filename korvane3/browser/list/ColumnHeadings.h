// The column headings of a list of items: click to sort, drag to move or widen, double-click an edge to fit the column to its texts;
// the menu hides and shows columns. Columns go by their titles. The last one takes the width that is left.
#pragma once

#include <korvane3/preferences/GeneralPreferences.h>
#include <toolkit/TableHeader.h>

struct HeaderInfo
{
    juce::String title;              // empty: the first column, with the row's state
    int  width = 100;                // at first, and the least
    bool isVisible = true;
    bool canBeHidden = false;        // although lists can't do without a column of this title as a rule

    bool operator== (const HeaderInfo&) const = default;
};

class KvDBListHeader : public TableHeader
{
public:
    using Layout = std::vector<GeneralPreferences::HeaderProp>;    // what the user made of the columns, from the left

    static constexpr int foldingWidth = 50;                          // of the first column, where rows can be folded

    // A column that the layout doesn't have is as the page says, behind its neighbour. Without a layout they share the width. A library's
    // list can also show the columns of other lists, and hide nearly all.
    void setColumns (std::vector<HeaderInfo>, const Layout&, int width, bool ofLibrary);
    void writeLayout (Layout&) const;                                // what it has of other columns stays

    juce::StringArray getShownColumns() const;                       // from the left
    juce::Rectangle<int> getPlaceOf (const juce::String& title) const;    // empty while it is hidden

    struct Order { juce::String column; bool forwards = true; };
    Order getCurrentlySortedColumn() const;                          // no title: none
    void setCurrentlySortedColumn (const Order&);

    std::function<int (const juce::String& title)> getTextWidth;     // the widest of a column; 0: it has none
    std::function<bool()> canBeSorted;                               // unset: yes

    void fit (int columnId);
    void fill (int width);

    void columnClicked (int columnId, const juce::ModifierKeys&) override;
    void addMenuItems (juce::PopupMenu&, int columnIdClicked) override;
    void reactToMenuItem (int menuId, int columnIdClicked) override;

private:
    bool canColBeRemoved (const juce::String& title) const;
    void shareWidth (int);
    void restoreLayout (const Layout&);
    int getOwnWidth (int columnId) const;
    juce::String getNameOf (int columnId) const;

    juce::StringArray titles;        // of column id 1 and up
    juce::StringArray hideable;      // by their page's will
    bool isOfLibrary = false;
    struct { int id = 0, ownWidth = 0, width = 0; } stretched;
};
