// A text table: a line of column names, then one row a line, its cells parted by tabs.
#pragma once

#include <toolkit/toolkit.h>

struct TableRow
{
    juce::String place;        // file and line, for messages
    juce::StringArray cells;

    [[noreturn]] void fail (const juce::String& what) const    { throw std::runtime_error ((place + ": " + what).toStdString()); }
};

std::vector<TableRow> readTable (const juce::File&, const juce::StringArray& columns);
