#include <korvane3/browser/list/KvDBListHeader.h>

void KvDBListHeader::setColumns (const std::vector<HeaderInfo>& columns)
{
    juce::StringArray newTitles;

    for (const auto& column : columns)
        newTitles.add (column.title);

    if (newTitles == titles)
        return;

    const auto [sortedColumn, forwards] = getCurrentlySortedColumn();
    removeAllColumns();
    titles = newTitles;

    for (int id = 1; const auto& column : columns)
    {
        const bool isState = column.title.isEmpty();
        addColumn (column.title, id++, column.width, column.width, isState ? column.width : -1,
                   isState ? visible : column.isVisible ? defaultFlags : defaultFlags & ~visible);
    }

    if (sortedColumn.isNotEmpty())
        setSortColumnId (titles.indexOf (sortedColumn) + 1, forwards);
}

juce::StringArray KvDBListHeader::getShownColumns() const
{
    juce::StringArray shown;

    for (int i = 0; i < getNumColumns (true); ++i)
        shown.add (titles[getColumnIdOfIndex (i, true) - 1]);

    return shown;
}

juce::Rectangle<int> KvDBListHeader::getPlaceOf (const juce::String& title) const
{
    const int index = getIndexOfColumnId (titles.indexOf (title) + 1, true);
    return index >= 0 ? getColumnPosition (index) : juce::Rectangle<int>();
}

//---- Order

KvDBListHeader::Order KvDBListHeader::getCurrentlySortedColumn() const
{
    return { titles[getSortColumnId() - 1], isSortedForwards() };
}

//---- Widths

void KvDBListHeader::fit (int columnId)
{
    constexpr int margin = 12;
    const int width = getTextWidth != nullptr ? getTextWidth (titles[columnId - 1]) : 0;

    if (width > 0)
        setColumnWidth (columnId, width + margin);
}

enum { fitThis = 0x7000, fitAll };

void KvDBListHeader::addMenuItems (juce::PopupMenu& menu, int columnIdClicked)
{
    if (titles[columnIdClicked - 1].isNotEmpty())
        menu.addItem (fitThis, "Auto Size Column");

    menu.addItem (fitAll, "Auto Size All Columns");
    menu.addSeparator();
    TableHeader::addMenuItems (menu, columnIdClicked);
}

void KvDBListHeader::reactToMenuItem (int menuId, int columnIdClicked)
{
    if (menuId == fitThis)
        fit (columnIdClicked);
    else if (menuId == fitAll)
        for (int id = 1; id <= titles.size(); ++id)
            fit (id);
    else
        TableHeader::reactToMenuItem (menuId, columnIdClicked);
}
