// One item of the catalog under the names that its line gives the columns. Rows of one query share their names, and asking
// for the same keys in the same order, row after row, costs no search.
#pragma once

#include <toolkit/toolkit.h>

class CatalogRow
{
public:
    using Names = std::vector<std::string>;

    CatalogRow() = default;
    CatalogRow (std::shared_ptr<const Names> names, std::vector<std::string> valuesInTheirOrder);

    // Keys ignore case. A key that the row lacks reads as empty text, 0 and false.
    const std::string& value (std::string_view key) const;
    juce::String text (std::string_view key) const;
    int integer (std::string_view key) const;       // a leading decimal number
    juce::int64 longInteger (std::string_view key) const;
    double decimal (std::string_view key) const;
    bool flag (std::string_view key) const    { return integer (key) != 0; }

private:
    std::shared_ptr<const Names> names;
    std::vector<std::string> values;
    mutable size_t next = 0;    // the column behind the one found last
};
