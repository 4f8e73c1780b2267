/*
 * Insists on the exact column names, then gives each row as many cells as there are columns, so
 * that callers can index cells by column without checking.
 */
#include <makeskin/Table.h>

std::vector<TableRow> readTable (const juce::File& file, const juce::StringArray& columns)
{
    juce::StringArray lines;
    file.readLines (lines);

    if (lines.isEmpty() || juce::StringArray::fromTokens (lines[0], "\t", "") != columns)
        throw std::runtime_error ((file.getFullPathName() + " doesn't begin with the columns "
                                   + columns.joinIntoString (", ")).toStdString());

    std::vector<TableRow> rows;

    for (int i = 1; i < lines.size(); ++i)
    {
        if (lines[i].isEmpty())
            continue;

        TableRow row { file.getFileName() + ":" + juce::String (i + 1), juce::StringArray::fromTokens (lines[i], "\t", "") };

        if (row.cells.size() > columns.size())
            row.fail ("more cells than columns");

        while (row.cells.size() < columns.size())
            row.cells.add ({});

        rows.push_back (std::move (row));
    }

    return rows;
}
