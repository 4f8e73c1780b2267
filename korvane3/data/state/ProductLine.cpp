/*
 * Keeps two tables of rows: those that lines register before main(), and the copies put in use for
 * the factory. A lookup tries the rows in use first, then the registered ones, then falls back to
 * a plain row, and remembers the answer by number. Registering a row or asking for the table in
 * use empties that memory.
 */
#include <korvane3/data/state/ProductLine.h>

// A function's own: lines register before main().
static std::map<ProductTypes, ProductLine>& registered()
{
    static std::map<ProductTypes, ProductLine> rows;
    return rows;
}

// Lists ask for the row of each item. Where it was found once, the line's number leads straight to it.
static std::array<std::atomic<const ProductLine*>, 64> found;

static std::map<ProductTypes, ProductLine>& rowsInUse()
{
    static std::map<ProductTypes, ProductLine> rows;
    return rows;
}

static void forgetFound()
{
    for (auto& row : found)
        row = nullptr;
}

// Whoever asks for all may change them.
std::map<ProductTypes, ProductLine>& ProductLine::inUse()
{
    forgetFound();
    return rowsInUse();
}

ProductLine::Registration::Registration (const ProductLine& row)
{
    const bool isNew = registered().emplace (row.type, row).second;
    // An earlier lookup may have stored the plain row for this number, which would hide the new
    // one.
    forgetFound();
    jassert (isNew);
    juce::ignoreUnused (isNew);

    if (row.name != nullptr)
        ProductNames::add (row.type, row.name);
}

static const ProductLine& search (ProductTypes type)
{
    static const ProductLine plain;

    for (const auto* rows : { &rowsInUse(), &registered() })
        if (const auto row = rows->find (type); row != rows->end())
            return row->second;

    return plain;
}

const ProductLine& ProductLine::of (ProductTypes type)
{
    // A negative number turns into a huge one, so -1 fails the range check just as 64 does, and
    // both are searched for each time.
    const auto place = (size_t) (int) type;

    if (place >= found.size())
        return search (type);

    if (const auto* row = found[place].load())
        return *row;

    const auto& row = search (type);
    // The plain row is remembered too. Map entries don't move when others are added, so the
    // address holds until the row itself is erased.
    found[place] = &row;
    return row;
}

const ProductLine& ProductLine::named (const juce::String& displayName)
{
    return of (ProductNames::getProductTypeOnProductName (displayName));
}

// Copies of the registered rows, whether in use or not; the map's order makes them ascend by
// number.
std::vector<ProductLine> ProductLine::all()
{
    std::vector<ProductLine> rows;

    for (const auto& [type, row] : registered())
        rows.push_back (row);

    return rows;
}
