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

int         CatalogRow::integer (std::string_view key) const        { return juce::CharacterFunctions::getIntValue<int> (juce::CharPointer_ASCII (value (key).c_str())); }
juce::int64 CatalogRow::longInteger (std::string_view key) const    { return juce::CharacterFunctions::getIntValue<juce::int64> (juce::CharPointer_ASCII (value (key).c_str())); }
double      CatalogRow::decimal (std::string_view key) const        { return text (key).getDoubleValue(); }
