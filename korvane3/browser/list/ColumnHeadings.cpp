/*
 * Manages the columns of a list: which there are, their order, widths and sorting. A column's id
 * is its place in titles plus one, so 0 stands for no column, and looking up its title gives empty
 * text. setColumns() builds them anew and applies a stored layout, which refers to columns by name
 * because ids differ between lists; writeLayout() is the way back. The last shown column is
 * stretched to fill the list, and its own width is remembered so that the stretching is not
 * stored.
 */
#include <korvane3/browser/list/ColumnHeadings.h>

static bool holdsIcons (const juce::String& title)    { return title == "Speed" || title == "Icons"; }    // such a column shows no title

// A column that was declared hideable may go even if it is listed as needed here. Relies on
// isOfLibrary and hideable, which setColumns() sets before it asks.
bool KvDBListHeader::canColBeRemoved (const juce::String& title) const
{
    const auto needed = isOfLibrary ? juce::StringArray { "", "Chordleaf", "Speed", "Icons" }
                                    : juce::StringArray { "", "Description", "Noisewell", "Song Name", "Chordleaf", "Speed" };
    return hideable.contains (title) || ! needed.contains (title);
}

static std::vector<HeaderInfo> withAllColumns (std::vector<HeaderInfo> columns)
{
    static const HeaderInfo known[] { { "Description", 125 }, { "Song Name", 100 }, { "Name", 95 }, { "Class", 65 }, { "Category", 85 },
                                      { "File Name", 100 }, { "Disc ID", 80 }, { "Content Type", 100 },
                                      { "Duration", 75 }, { "Source Resolution", 125 }, { "Volume", 65 }, { "Keywords", 125 },
                                      { "Artist(s)", 100 },
                                      { "Composer(s)", 100 }, { "Lyricist(s)", 100 }, { "Publisher", 100 }, { "Copyright Info", 100 },
                                      { "Tempo/Meter", 100 }, { "Original Frame rate", 100 } };

    // Missing columns are added hidden at the end, so that the menu can offer them; those that the
    // list brings keep their place and width.
    for (const auto& column : known)
        if (std::none_of (columns.begin(), columns.end(), [&] (auto& own) { return own.title == column.title; }))
            columns.push_back ({ column.title, column.width, false });

    return columns;
}

void KvDBListHeader::setColumns (std::vector<HeaderInfo> columns, const Layout& layout, int width, bool ofLibrary)
{
    // Read before the columns and titles are cleared, since the sorting is carried over by title.
    const auto sortedBefore = getCurrentlySortedColumn();
    isOfLibrary = ofLibrary;

    if (isOfLibrary)
        columns = withAllColumns (std::move (columns));

    removeAllColumns();
    titles.clear();
    hideable.clear();
    // The remembered id belongs to the old columns and could now mean another one.
    stretched = {};

    for (const auto& [title, least, isShown, canBeHidden] : columns)
    {
        if (canBeHidden)
            hideable.add (title);

        // A column without a title gets no flag but visibility, so it cannot be dragged, resized,
        // sorted or hidden. One that is needed is merely kept off the menu.
        const int flags = title.isEmpty() ? visible : canColBeRemoved (title) ? defaultFlags : defaultFlags & ~appearsOnColumnMenu;
        titles.add (title);
        constexpr int widestIcons = 125;
        // Least and most are the same for a column without a title, which fixes its width; -1
        // means no limit.
        const int most = title.isEmpty() ? least : isOfLibrary && holdsIcons (title) ? widestIcons : -1;
        // The title was added just before, so the size of titles is the new id, beginning with 1.
        addColumn (holdsIcons (title) ? juce::String() : title, titles.size(), least, least, most,
                   isShown ? flags : flags & ~visible);
    }

    // Without a stored layout the former sorting is kept and the width is shared out. The steps
    // below then leave the columns in the order they were given.
    if (layout.empty())
    {
        setCurrentlySortedColumn (sortedBefore);
        shareWidth (width);
    }

    restoreLayout (layout);
    fill (width);
}

// Equally, but for the columns that need more.
void KvDBListHeader::shareWidth (int width)
{
    std::vector<int> open;

    for (int i = 0; i < getNumColumns (true); ++i)
    {
        const int id = getColumnIdOfIndex (i, true);

        // Columns of fixed width take theirs off first and have no part in the sharing.
        if (titles[id - 1].isEmpty())
            width -= getColumnWidth (id);
        else
            open.push_back (id);
    }

    // The most demanding come first, so that the others share what is really left. Of 600 pixels
    // with leasts of 300, 100 and 100, the first keeps 300 and the others get 150 each; beginning
    // with the small ones would give 200, 200 and 300, which is too wide.
    std::sort (open.begin(), open.end(), [this] (int a, int b) { return getColumnWidth (a) > getColumnWidth (b); });    // now the least

    for (int left = (int) open.size(); const int id : open)
    {
        setColumnWidth (id, juce::jmax (getColumnWidth (id), width / left--));
        width -= getColumnWidth (id);
    }
}

//---- Layout

enum StoredState { isHidden, isShown, isAscending, isDescending };

// As the preferences have it: "Copyright Info" is "CopyrightInfo".
juce::String KvDBListHeader::getNameOf (int id) const
{
    const auto& title = titles[id - 1];

    if (holdsIcons (title))
        return "Icon";

    // Told apart by width alone, as both have an empty title.
    if (title.isEmpty())
        return getColumnWidth (id) == foldingWidth ? "LEDWithFolder" : "LED";

    // "Artist(s)" becomes "Artists" and "Tempo/Meter" becomes "TempoMeter".
    const auto name = title.upToFirstOccurrenceOf ("(", false, false).removeCharacters (" /");
    return title.endsWith ("(s)") ? name + "s" : name;
}

// Another list of the line may have further columns, which stay behind the same neighbour.
void KvDBListHeader::writeLayout (Layout& layout) const
{
    Layout own, merged;
    const auto find = [] (const Layout& list, const juce::String& name)
    {
        return std::find_if (list.begin(), list.end(), [&] (auto& c) { return c.columnName == name; });
    };

    for (int i = 0; i < getNumColumns (false); ++i)
    {
        const int id = getColumnIdOfIndex (i, false);
        const auto state = id != getSortColumnId() ? isShown : isSortedForwards() ? isAscending : isDescending;
        // A hidden column is stored as hidden even if the list is sorted by it. The width is the
        // one before stretching.
        own.push_back ({ getNameOf (id), isColumnVisible (id) ? state : isHidden, getOwnWidth (id) });
    }

    // Copies stored columns that this list lacks, up to the next one that it has.
    const auto addOthers = [&] (auto from)
    {
        for (; from != layout.cend() && find (own, from->columnName) == own.end(); ++from)
            merged.push_back (*from);
    };
    // Those that stood before any column of this list stay in front.
    addOthers (layout.cbegin());

    // If Name, X, Duration were stored and this list has Duration, Name, the result is Duration,
    // Name, X: X follows Name as before. The old layout is read until the end, so it is replaced
    // only after the loop.
    for (const auto& column : own)
    {
        merged.push_back (column);

        if (const auto before = find (layout, column.columnName); before != layout.end())
            addOthers (before + 1);
    }

    layout = std::move (merged);
}

void KvDBListHeader::restoreLayout (const Layout& layout)
{
    constexpr int widest = 2000;
    std::vector<int> order;

    // Stored columns that this list lacks match no id and are passed over.
    for (const auto& column : layout)
        for (int id = 1; id <= titles.size(); ++id)
            if (getNameOf (id) == column.columnName)
            {
                order.push_back (id);
                setColumnWidth (id, juce::jmin (widest, column.width));

                // A needed column stays in view whatever was stored.
                if (canColBeRemoved (titles[id - 1]))
                    setColumnVisible (id, column.visibility != isHidden);

                // The two sorted states come last in StoredState, so this comparison covers both.
                if (column.visibility >= isAscending)
                    setSortColumnId (id, column.visibility == isAscending);
            }

    // A column that the layout does not know goes behind the one with the id before it, which is
    // already placed because ids are taken in rising order. With 3, 1 stored out of four, 2 goes
    // behind 1 and 4 behind 3, giving 3, 4, 1, 2.
    for (int id = 1; id <= titles.size(); ++id)
        if (std::find (order.begin(), order.end(), id) == order.end())
            order.insert (id == 1 ? order.begin() : std::find (order.begin(), order.end(), id - 1) + 1, id);

    // The toolkit counts the places of shown columns only, so all are shown for the while.
    std::vector<int> hidden;

    for (const int id : order)
        if (! isColumnVisible (id))
            setColumnVisible (hidden.emplace_back (id), true);

    // Places are filled from the left, so a later move does not disturb a column that is already
    // in place.
    for (int place = 0; const int id : order)
        moveColumn (id, place++);

    for (const int id : hidden)
        setColumnVisible (id, false);
}

juce::StringArray KvDBListHeader::getShownColumns() const
{
    juce::StringArray shown;

    // Gives the titles from the list, not the headings, which are blank for columns of icons.
    for (int i = 0; i < getNumColumns (true); ++i)
        shown.add (titles[getColumnIdOfIndex (i, true) - 1]);

    return shown;
}

juce::Rectangle<int> KvDBListHeader::getPlaceOf (const juce::String& title) const
{
    // An unknown title becomes id 0, which has no index, and a hidden column has none among the
    // shown; both give an empty rectangle.
    const int index = getIndexOfColumnId (titles.indexOf (title) + 1, true);
    return index >= 0 ? getColumnPosition (index) : juce::Rectangle<int>();
}

//---- Order

KvDBListHeader::Order KvDBListHeader::getCurrentlySortedColumn() const
{
    return { titles[getSortColumnId() - 1], isSortedForwards() };
}

void KvDBListHeader::setCurrentlySortedColumn (const Order& order)
{
    // An empty name leaves the sorting as it is, while a title that is no longer there becomes id
    // 0 and ends it.
    if (order.column.isNotEmpty())
        setSortColumnId (titles.indexOf (order.column) + 1, order.forwards);
}

void KvDBListHeader::columnClicked (int columnId, const juce::ModifierKeys& mods)
{
    // Without a canBeSorted function, sorting is allowed.
    if (canBeSorted == nullptr || canBeSorted())
        TableHeader::columnClicked (columnId, mods);
}

//---- Widths

int KvDBListHeader::getOwnWidth (int id) const
{
    // If the width is no longer the one that fill() gave, the user or another call has changed it,
    // and the present width counts as the column's own.
    return id == stretched.id && getColumnWidth (id) == stretched.width ? stretched.ownWidth : getColumnWidth (id);
}

void KvDBListHeader::fill (int width)
{
    const int last = getColumnIdOfIndex (getNumColumns (true) - 1, true), own = getOwnWidth (last);

    // Another column was last before; it must shrink back first, since the total width below
    // includes it.
    if (stretched.id != last)
        setColumnWidth (stretched.id, getOwnWidth (stretched.id));

    // With 800 to fill, a total of 700 and a last column of 100, that one becomes 200. At 750 the
    // next call still starts from its own 100 and makes it 150, so it can shrink again, though not
    // below its own width.
    setColumnWidth (last, juce::jmax (own, width - getTotalWidth() + getColumnWidth (last)));
    // The width is read back, since limits may have changed it and getOwnWidth() compares with the
    // real one.
    stretched = { last, own, getColumnWidth (last) };
}

void KvDBListHeader::fit (int columnId)
{
    constexpr int margin = 12;
    const int width = getTextWidth != nullptr ? getTextWidth (titles[columnId - 1]) : 0;

    // Zero, from a missing function or a column without text, leaves the width alone.
    if (width > 0)
        setColumnWidth (columnId, width + margin);
}

// Far above the column ids, which the toolkit uses for its own entries in this menu.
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

    // The menu may have hidden the column that sorts the list; sorting by something out of view is
    // ended.
    if (! isColumnVisible (getSortColumnId()))
        setSortColumnId (0, true);
}
