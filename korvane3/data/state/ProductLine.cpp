#include <korvane3/data/state/ProductLine.h>

// A function's own: lines register before main().
static std::map<ProductTypes, ProductLine>& registered()
{
    static std::map<ProductTypes, ProductLine> rows;
    return rows;
}

std::map<ProductTypes, ProductLine>& ProductLine::inUse()
{
    static std::map<ProductTypes, ProductLine> rows;
    return rows;
}

ProductLine::Registration::Registration (const ProductLine& row)
{
    const bool isNew = registered().emplace (row.type, row).second;
    jassert (isNew);
    juce::ignoreUnused (isNew);

    if (row.name != nullptr)
        ProductNames::add (row.type, row.name);
}

const ProductLine& ProductLine::of (ProductTypes type)
{
    static const ProductLine plain;

    for (const auto* rows : { &inUse(), &registered() })
        if (const auto found = rows->find (type); found != rows->end())
            return found->second;

    return plain;
}

const ProductLine& ProductLine::named (const juce::String& displayName)
{
    return of (ProductNames::getProductTypeOnProductName (displayName));
}

std::vector<ProductLine> ProductLine::all()
{
    std::vector<ProductLine> rows;

    for (const auto& [type, row] : registered())
        rows.push_back (row);

    return rows;
}
