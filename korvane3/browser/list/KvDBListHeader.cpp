/*
 * Keeps a table header's columns by title, while the base class knows them by id. A column's id is
 * its index in `titles` plus one, so id 0 means no column and each lookup subtracts one again.
 * `setColumns` builds the columns, `getLayout` and `restoreLayout` turn their order, width,
 * visibility and sorting into stored records and back, and the menu methods add fitting to the
 * base class's entries.
 */
#include <korvane3/browser/list/KvDBListHeader.h>

void KvDBListHeader::setColumns (const std::vector<HeaderInfo>& columns)
{
    juce::StringArray newTitles;

    for (const auto& column : columns)
        newTitles.add (column.title);

    // Only titles are compared: other widths or visibility under the same titles change nothing.
    if (newTitles == titles)
        return;

    // Read before `titles` is replaced, as the sorted id is looked up in it.
    const auto [sortedColumn, forwards] = getCurrentlySortedColumn();
    removeAllColumns();
    titles = newTitles;

    for (int id = 1; const auto& column : columns)
    {
        // The untitled column has one width as its least and greatest, and no flag but `visible`.
        const bool isState = column.title.isEmpty();
        addColumn (column.title, id++, column.width, column.width, isState ? column.width : -1,
                   isState ? visible : column.isVisible ? defaultFlags : defaultFlags & ~visible);
    }

    // A sorted column that is gone gives -1 + 1 = 0, so nothing is sorted.
    if (sortedColumn.isNotEmpty())
        setSortColumnId (titles.indexOf (sortedColumn) + 1, forwards);
}

//---- Layout

enum StoredState { isHidden, isShown, isAscending, isDescending };

// As the preferences have it: "Copyright Info" is "CopyrightInfo".
static juce::String nameOf (const juce::String& title)
{
    // "Artist(s)" becomes "Artists"; of other titles with a bracket only the part before it is
    // left.
    const auto name = title.upToFirstOccurrenceOf ("(", false, false).removeCharacters (" /");
    return title.isEmpty() ? juce::String ("LED") : title.endsWith ("(s)") ? name + "s" : name;
}

std::vector<GeneralPreferences::HeaderProp> KvDBListHeader::getLayout() const
{
    std::vector<GeneralPreferences::HeaderProp> columns;

    for (int i = 0; i < getNumColumns (false); ++i)
    {
        const int id = getColumnIdOfIndex (i, false);
        // A sorted column that is hidden is stored as `isHidden`, so its sorting is lost.
        const auto state = id != getSortColumnId() ? isShown : isSortedForwards() ? isAscending : isDescending;
        columns.push_back ({ nameOf (titles[id - 1]), isColumnVisible (id) ? state : isHidden, getColumnWidth (id) });
    }

    return columns;
}

void KvDBListHeader::restoreLayout (const std::vector<GeneralPreferences::HeaderProp>& columns)
{
    // One title without a record rejects the whole layout before anything has moved. Records
    // without a title are skipped below.
    for (const auto& title : titles)
        if (std::none_of (columns.begin(), columns.end(), [&] (auto& column) { return column.columnName == nameOf (title); }))
            return;

    for (int place = 0; const auto& column : columns)
        for (int id = 1; id <= titles.size(); ++id)
            if (nameOf (titles[id - 1]) == column.columnName)
            {
                // Filled from the left; only records that match a column use up a place.
                moveColumn (id, place++);
                setColumnVisible (id, column.visibility != isHidden);
                setColumnWidth (id, column.width);

                // Relies on the two sorted states being last in `StoredState`.
                if (column.visibility >= isAscending)
                    setSortColumnId (id, column.visibility == isAscending);
            }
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
    // Without sorting the index is -1, for which `StringArray` returns an empty string.
    return { titles[getSortColumnId() - 1], isSortedForwards() };
}

//---- Widths

void KvDBListHeader::fit (int columnId)
{
    constexpr int margin = 12;
    const int width = getTextWidth != nullptr ? getTextWidth (titles[columnId - 1]) : 0;

    // A widest text of 88 makes 100; 0 leaves the width as it is.
    if (width > 0)
        setColumnWidth (columnId, width + margin);
}

// These must differ from the ids of the base class's entries, which gets all others.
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
