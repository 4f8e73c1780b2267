// SQL text with "?" in place of its values. The text comes from the program's own source; values come from anywhere, are
// bound, and never become part of the text:
//
//   SqlStatement ("SELECT volumeName FROM All_Products_Table WHERE previewDiscId = ? AND option IN ", id).values (options)
#pragma once

#include <toolkit/toolkit.h>
#include <variant>

// A text (UTF-8), a whole number, a decimal number, or NULL.
class SqlValue
{
public:
    SqlValue() = default;
    SqlValue (std::string text) : held (std::move (text)) {}
    SqlValue (std::string_view text) : held (std::string (text)) {}
    SqlValue (const char* text) : held (std::string (text)) {}
    SqlValue (const juce::String& text) : held (std::string (text.toRawUTF8(), text.getNumBytesAsUTF8())) {}
    SqlValue (double number) : held (number) {}

    template <typename Number, std::enable_if_t<std::is_integral_v<Number> || std::is_enum_v<Number>, int> = 0>
    SqlValue (Number number) : held ((std::int64_t) number) {}

    std::string asText() const;

    std::variant<std::monostate, std::int64_t, double, std::string> held;
};

class SqlStatement
{
public:
    SqlStatement() = default;

    template <size_t size, typename... Values>
    SqlStatement (const char (&fixedText)[size], Values&&... inTheirOrder) : sql (fixedText), bound { SqlValue (inTheirOrder)... } {}

    template <size_t size, typename... Values>
    SqlStatement (char (&notFixed)[size], Values&&...) = delete;

    template <size_t size, typename... Values>
    SqlStatement& text (const char (&fixedText)[size], Values&&... inTheirOrder)
    {
        sql += fixedText;
        (bound.emplace_back (inTheirOrder), ...);
        return *this;
    }

    SqlStatement& value (SqlValue);                          // appends "?"
    SqlStatement& name (std::string_view columnOrTable);     // appends an identifier; one that holds "]" makes the statement fail
    SqlStatement& add (const SqlStatement&);

    // Appends a list in parentheses, for IN. An empty one matches nothing.
    template <typename List>
    SqlStatement& values (const List& list)    { return addList ({ std::begin (list), std::end (list) }); }

    bool isEmpty() const                                { return sql.empty(); }
    const std::string& getText() const                  { return sql; }        // with placeholders, for the log
    const std::vector<SqlValue>& getValues() const      { return bound; }
    bool isValid() const                                { return valid; }

private:
    friend class Databasefunc;    // runs script files
    static SqlStatement ofScript (const std::string& text)    { SqlStatement s; s.sql = text; return s; }

    SqlStatement& addList (std::vector<SqlValue>);

    std::string sql;
    std::vector<SqlValue> bound;
    bool valid = true;
};
