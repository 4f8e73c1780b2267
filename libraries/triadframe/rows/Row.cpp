/*
 * Keeps the tree of rows and the columns of each, and works out heights and widths from them. A
 * row owns its children through shared pointers, while each child points back to its parent with a
 * bare pointer that the list functions set and clear. Column widths are computed by layOutColumns
 * and stay in the row until the next call.
 */
#include <triadframe/rows/Row.h>

// A child held elsewhere may outlive the row, so its parent pointer is cleared.
Combination::~Combination()    { SetCombinationList ({}); }

// Rows and widgets are keys of the same table. Rows that reach the widgets' numbers take theirs from among those.
juce::int64 Combination::nextUniqueId (bool ofWidget)
{
    constexpr juce::int64 lastOfRows = 500000;
    static juce::int64 row = 1, widget = lastOfRows;
    return ofWidget || row == lastOfRows ? ++widget : ++row;
}

//---- The rows below it

Combination& Combination::InsertNewCombination (Ptr child, int index)
{
    child->parent = this;
    return **children.insert (children.begin() + juce::jlimit (0, GetCombinationCount(), index), std::move (child));
}

void Combination::SetCombinationList (std::vector<Ptr> list)
{
    // The old children are cut off first, so a row that is in both lists ends up with this one as
    // its parent.
    for (auto& child : children)
        child->parent = nullptr;

    children = std::move (list);

    for (auto& child : children)
        child->parent = this;
}

Combination* Combination::GetCombinationAtIndex (int index) const
{
    return juce::isPositiveAndBelow (index, GetCombinationCount()) ? children[(size_t) index].get() : nullptr;
}

void Combination::visit (const std::function<void (Combination&)>& visitor)
{
    // The visitor comes before the loop, so it may replace the row's own list, as follow does.
    visitor (*this);

    for (auto& child : children)
        child->visit (visitor);
}

void Combination::followAll()
{
    visit ([] (Combination& row) { juce::NullCheckedInvocation::invoke (row.follow); });
}

int Combination::GetTotalHeight() const
{
    int total = 0;

    for (auto& child : children)
        total += child->GetHeight() + (child->showsChildren() ? child->GetTotalHeight() : 0);

    return total;
}

int Combination::GetTotalNumberOfSelectedCombinations() const
{
    return (int) std::count_if (children.begin(), children.end(), [] (auto& child) { return child->selected; });
}

//---- Columns

const Combination::Column& Combination::columnAt (int column) const
{
    static const Column none;
    return juce::isPositiveAndBelow (column, GetNumberOfColumns()) ? columns[(size_t) column] : none;
}

Combination::Column& Combination::makeColumn (int column)
{
    // This only grows the list. Widgets are held by pointer, so references from AddWidget survive
    // when the columns move.
    columns.resize ((size_t) std::max (GetNumberOfColumns(), column + 1));
    return columns[(size_t) column];
}

WidgetProperties& Combination::AddWidget (int column, WidgetKind kind, const juce::String& name)
{
    return *makeColumn (column).widgets.emplace_back (std::make_unique<WidgetProperties> (kind, name));
}

WidgetProperties* Combination::GetWidgetPropertyWithId (juce::int64 id) const
{
    for (auto& column : columns)
        for (auto& widget : column.widgets)
            if (widget->GetWidgetUniqueId() == id)
                return widget.get();

    return nullptr;
}

void Combination::SetColumnLayout (int column, double minimum, double maximum, double preferred)
{
    auto& changed = makeColumn (column);
    std::tie (changed.minimum, changed.maximum, changed.preferred) = std::tuple (minimum, maximum, preferred);
}

// Each column gets what it prefers, as far as its limits allow; the last one ends with the row if it may.
void Combination::layOutColumns (int rowWidth)
{
    const auto pixels = [rowWidth] (double size) { return (int) (size < 0 ? -size * rowWidth : size); };
    int left = rowWidth;

    for (auto& column : columns)
    {
        const int least = pixels (column.minimum), most = std::max (least, pixels (column.maximum));
        // Cut-off fractions may leave a few pixels, so the last column may pass its maximum by one
        // per column. In a row of 300, a first column with limits 50 and 100 that prefers -0.5
        // wants 150 and gets 100; a last one with the default sizes then takes the remaining 200.
        const bool endsTheRow = &column == &columns.back() && left <= most + GetNumberOfColumns();
        column.width = std::max (0, endsTheRow ? left : std::min (left, juce::jlimit (least, most, pixels (column.preferred))));
        left -= column.width;
    }
}
