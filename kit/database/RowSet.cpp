#include <kit/database/RowSet.h>
#include <charconv>

bool equalsIgnoringCase (std::string_view a, std::string_view b)
{
    return std::equal (a.begin(), a.end(), b.begin(), b.end(), [] (char x, char y)
                       { return x == y || ((x ^ y) == 0x20 && isLetter (x)); });
}

ColumnNames::ColumnNames (std::vector<std::string> n) : names (std::move (n)) {}

int ColumnNames::find (std::string_view name) const
{
    auto asked = next;

    if (asked >= questions.size() || questions[asked].name != name)
        asked = (size_t) (std::find_if (questions.begin(), questions.end(), [&] (const Question& q) { return q.name == name; }) - questions.begin());

    if (asked == questions.size())
    {
        int column = (int) names.size();

        while (--column >= 0 && ! equalsIgnoringCase (names[(size_t) column], name)) {}

        questions.push_back ({ std::string (name), column });
    }

    next = asked + 1 < questions.size() ? asked + 1 : 0;
    return questions[asked].column;
}

static std::string_view startOfNumber (std::string_view text)
{
    while (! text.empty() && std::isspace ((unsigned char) text.front()))
        text.remove_prefix (1);

    if (text.size() > 1 && text.front() == '+' && text[1] != '-')
        text.remove_prefix (1);

    return text;
}

std::int64_t sqlfield::valueLong() const
{
    auto text = startOfNumber (value);
    const bool isNegative = ! text.empty() && text.front() == '-';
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
    std::from_chars (text.data(), text.data() + text.size(), number);
    return std::isfinite (number) ? number : 0.0;    // "inf" is a word here
}

SqlRow::SqlRow (const RowSet& set, size_t i) : rows (&set), names (set.names.get()), index (i) {}

sqlfield SqlRow::field (int column) const
{
    if (rows == nullptr || column < 0 || (size_t) column >= rows->columns)
        return {};

    const auto i = index * rows->columns + (size_t) column;
    const auto start = i > 0 ? rows->ends[i - 1] : 0;
    return sqlfield (std::string_view (rows->texts).substr (start, rows->ends[i] - start));
}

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
