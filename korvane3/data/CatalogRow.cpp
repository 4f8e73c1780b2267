#include <korvane3/data/CatalogRow.h>

static bool equalsIgnoringCase (std::string_view a, std::string_view b)
{
    return std::equal (a.begin(), a.end(), b.begin(), b.end(), [] (char x, char y)
                       { return x == y || (std::isalpha ((unsigned char) x) && (x ^ y) == 0x20); });
}

CatalogRow::CatalogRow (std::shared_ptr<const Names> columnNames, std::vector<std::string> valuesInTheirOrder)
    : names (std::move (columnNames)), values (std::move (valuesInTheirOrder))
{
}

const std::string& CatalogRow::value (std::string_view key) const
{
    static const std::string none;
    const auto columns = names != nullptr ? std::min (names->size(), values.size()) : 0;

    for (size_t tried = 0, column = next; tried < columns; ++tried, ++column)
    {
        if (column >= columns)
            column = 0;

        if (equalsIgnoringCase ((*names)[column], key))
        {
            next = column + 1;
            return values[column];
        }
    }

    return none;
}

juce::String CatalogRow::text (std::string_view key) const
{
    const auto& found = value (key);
    return juce::String::fromUTF8 (found.data(), (int) found.size());
}

template <typename Number>
static Number leadingNumber (const std::string& text)
{
    return juce::CharacterFunctions::getIntValue<Number> (juce::CharPointer_UTF8 (text.c_str()));
}

int         CatalogRow::integer (std::string_view key) const        { return leadingNumber<int> (value (key)); }
juce::int64 CatalogRow::longInteger (std::string_view key) const    { return leadingNumber<juce::int64> (value (key)); }
double      CatalogRow::decimal (std::string_view key) const        { return text (key).getDoubleValue(); }
