/*
 * Turns column names into places and the text of fields into numbers, and fills a set from ready
 * lists. A row passes a name to find(), which comes to search() here when it isn't the question
 * expected next. Fields lie row after row in one text, so setColumns() goes before addField(), and
 * each row adds one field per column.
 */
#include <kit/database/RowSet.h>
#include <charconv>

bool equalsIgnoringCase (std::string_view a, std::string_view b)
{
    return std::equal (a.begin(), a.end(), b.begin(), b.end(), [] (char x, char y)
                       { return x == y || ((x ^ y) == 0x20 && isLetter (x)); });
}

ColumnNames::ColumnNames (std::vector<std::string> n) : names (std::move (n)) {}

int ColumnNames::search (std::string_view name) const
{
    const auto asked = std::find_if (questions.begin(), questions.end(), [&] (const Question& q) { return q.name == name; });
    // The first question of the next row comes here after the last one of a row, and sets this
    // back to 0.
    next = (size_t) (asked - questions.begin());

    if (asked == questions.end())
    {
        int column = (int) names.size();

        // From the back, so the last of several equal names wins; none leaves -1, which is
        // remembered too.
        while (--column >= 0 && ! equalsIgnoringCase (names[(size_t) column], name)) {}

        questions.push_back ({ std::string (name), column });
    }

    return questions[next++].column;
}

static std::string_view startOfNumber (std::string_view text)
{
    while (! text.empty() && std::isspace ((unsigned char) text.front()))
        text.remove_prefix (1);

    // "+5" reads as 5, but "+-5" keeps its plus and so reads as 0.
    if (text.size() > 1 && text.front() == '+' && text[1] != '-')
        text.remove_prefix (1);

    return text;
}

std::int64_t sqlfield::valueLong() const
{
    auto text = startOfNumber (value);
    const bool isNegative = ! text.empty() && text.front() == '-';
    // Unsigned, so that too many digits wrap round instead of overflowing.
    std::uint64_t number = 0;

    if (isNegative)
        text.remove_prefix (1);

    for (const char c : text)
    {
        if (c < '0' || c > '9')
            break;

        number = number * 10 + (std::uint64_t) (c - '0');
    }

    return (std::int64_t) (isNegative ? 0 - number : number);
}

double sqlfield::valueDouble() const
{
    const auto text = startOfNumber (value);
    double number = 0;
    // "1.5 GB" gives 1.5; without a leading number it stays 0.
    std::from_chars (text.data(), text.data() + text.size(), number);
    return std::isfinite (number) ? number : 0.0;    // "inf" is a word here
}

SqlRow::SqlRow (const RowSet& set, size_t i) : rows (&set), names (set.names.get()), index (i) {}

RowSet::RowSet (std::vector<std::string> columnNames, const std::vector<std::vector<std::string>>& rows)
{
    setColumns (std::move (columnNames));

    for (const auto& row : rows)
        for (size_t i = 0; i < columns; ++i)
            addField (i < row.size() ? row[i] : std::string());
}

bool RowSet::setColumns (std::vector<std::string> columnNames)
{
    if (! isEmpty())
        return columnNames.size() == columns;

    columns = columnNames.size();
    names = std::make_shared<const ColumnNames> (std::move (columnNames));
    return true;
}
