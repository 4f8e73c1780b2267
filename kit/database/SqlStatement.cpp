#include <kit/database/SqlStatement.h>

std::string SqlValue::asText() const
{
    if (auto* text = std::get_if<std::string> (&held))          return *text;
    if (auto* number = std::get_if<std::int64_t> (&held))       return std::to_string (*number);
    if (auto* decimal = std::get_if<double> (&held))            return juce::String (*decimal).toStdString();

    return {};
}

SqlStatement& SqlStatement::value (SqlValue v)
{
    sql += '?';
    bound.push_back (std::move (v));
    return *this;
}

SqlStatement& SqlStatement::name (std::string_view identifier)
{
    // Not in double quotes: there the engine would take a column that it doesn't know for a text.
    valid = valid && identifier.find (']') == std::string_view::npos;
    sql.append ("[").append (identifier).append ("]");
    return *this;
}

SqlStatement& SqlStatement::add (const SqlStatement& other)
{
    sql += other.sql;
    bound.insert (bound.end(), other.bound.begin(), other.bound.end());
    valid = valid && other.valid;
    return *this;
}

SqlStatement& SqlStatement::addList (std::vector<SqlValue> list)
{
    constexpr size_t longestList = 1000;    // the engine limits the values of a statement

    if (list.size() > longestList)
    {
        // As texts: these equal the values of every column, whatever its type.
        juce::Array<juce::var> texts;

        for (const auto& v : list)
            texts.add (juce::String (v.asText()));

        return text ("(SELECT value FROM json_each (").value (juce::JSON::toString (texts, true)).text ("))");
    }

    sql += '(';

    for (auto& v : list)
    {
        if (&v != list.data())
            sql += ',';

        value (std::move (v));
    }

    sql += ')';
    return *this;
}
