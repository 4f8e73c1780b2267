// What a query found. A row is a view into its set and ends with it; a set serves one thread at a time.
#pragma once

#include <toolkit/toolkit.h>

// Letters of ASCII only, as the engine compares texts.
inline bool isLetter (char c)    { return (unsigned char) ((c | 0x20) - 'a') < 26; }
bool equalsIgnoringCase (std::string_view, std::string_view);

// Names of columns, compared without regard to case. Rows that share them are usually asked for the same columns in the same
// order, so each question remembers the next one: row after row, that costs no search.
class ColumnNames
{
public:
    explicit ColumnNames (std::vector<std::string>);

    size_t size() const                             { return names.size(); }
    const std::string& operator[] (size_t i) const  { return names[i]; }

    // -1: none. Of several columns with one name the last one counts.
    int find (std::string_view name) const
    {
        return next < questions.size() && questions[next].name == name ? questions[next++].column : search (name);
    }

private:
    struct Question { std::string name; int column; };
    int search (std::string_view name) const;

    std::vector<std::string> names;
    mutable std::vector<Question> questions;
    mutable size_t next = 0;
};

// A column's value as text, and read as a number: the text's leading one, else 0.
class sqlfield
{
public:
    sqlfield() = default;
    explicit sqlfield (std::string_view text) : value (text) {}

    juce::String text() const       { return juce::String::fromUTF8 (value.data(), (int) value.size()); }
    std::int64_t valueLong() const;
    double valueDouble() const;

    std::string_view value;         // NULL is empty
};

class RowSet;

class SqlRow
{
public:
    SqlRow() = default;             // as if every column were empty
    SqlRow (const RowSet&, size_t index);

    // A column that the row lacks reads as an empty one. Numbers count from 0.
    sqlfield operator[] (std::string_view column) const    { return field (names != nullptr ? names->find (column) : -1); }
    sqlfield operator[] (const char* column) const         { return (*this)[std::string_view (column)]; }
    sqlfield operator[] (int column) const                 { return field (column); }

    template <typename Column> std::string_view value (Column c) const    { return (*this)[c].value; }
    template <typename Column> juce::String text (Column c) const         { return (*this)[c].text(); }
    template <typename Column> int integer (Column c) const               { return (int) (*this)[c].valueLong(); }
    template <typename Column> std::int64_t longInteger (Column c) const  { return (*this)[c].valueLong(); }
    template <typename Column> double decimal (Column c) const            { return (*this)[c].valueDouble(); }
    template <typename Column> bool flag (Column c) const                 { return longInteger (c) != 0; }

    const ColumnNames* getNames() const                    { return names; }

private:
    sqlfield field (int column) const;

    const RowSet* rows = nullptr;
    const ColumnNames* names = nullptr;
    size_t index = 0;
};

class RowSet
{
public:
    RowSet() = default;
    RowSet (std::vector<std::string> names, const std::vector<std::vector<std::string>>& rows);

    size_t size() const                        { return columns > 0 ? ends.size() / columns : 0; }
    bool isEmpty() const                       { return ends.empty(); }
    bool failed() const                        { return hasFailed; }    // no rows, because the query couldn't run
    SqlRow operator[] (size_t i) const         { return { *this, i }; }
    SqlRow last() const                        { return isEmpty() ? SqlRow() : SqlRow (*this, size() - 1); }

    struct Iterator
    {
        const RowSet* rows;
        size_t index;

        SqlRow operator*() const                       { return { *rows, index }; }
        Iterator& operator++()                         { ++index; return *this; }
        bool operator!= (const Iterator& other) const  { return index != other.index; }
    };

    Iterator begin() const    { return { this, 0 }; }
    Iterator end() const      { return { this, size() }; }

    // For whoever fills the set: names first, then the fields row after row. False: there are other rows with other columns.
    bool setColumns (std::vector<std::string> names);
    void addField (std::string_view text)      { texts += text; ends.push_back ((std::uint32_t) texts.size()); }
    static RowSet failure()                    { RowSet none; none.hasFailed = true; return none; }

private:
    friend class SqlRow;

    std::shared_ptr<const ColumnNames> names;
    size_t columns = 0;
    std::string texts;                // of all fields, one after the other
    std::vector<std::uint32_t> ends;
    bool hasFailed = false;
};

inline sqlfield SqlRow::field (int column) const
{
    if (rows == nullptr || column < 0 || (size_t) column >= rows->columns)
        return {};

    const auto i = index * rows->columns + (size_t) column;
    const auto start = i > 0 ? rows->ends[i - 1] : 0;
    return sqlfield ({ rows->texts.data() + start, rows->ends[i] - start });
}
