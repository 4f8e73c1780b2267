// Shorthand for the queries of KorvaneDB and its relatives: a statement's text with its values, run on the calling thread's
// connection.
#pragma once

#include <kit/database/CatalogDatabase.h>

namespace KorvaneDB
{
    inline RowSet select (const SqlStatement& statement)     { return Databasefunc::Instance()->Select (statement); }
    inline bool execute (const SqlStatement& statement)      { return Databasefunc::Instance()->InsertExec (statement); }

    template <size_t size, typename First, typename... Others>
    RowSet select (const char (&text)[size], const First& first, const Others&... others)
    {
        return select (SqlStatement (text, first, others...));
    }

    template <size_t size, typename First, typename... Others>
    bool execute (const char (&text)[size], const First& first, const Others&... others)
    {
        return execute (SqlStatement (text, first, others...));
    }

    // Of several rows the last one counts.
    template <typename... Arguments> juce::String textOf (const Arguments&... query)         { return select (query...).last().text (0); }
    template <typename... Arguments> int integerOf (const Arguments&... query)
    {
        return select (query...).last().integer (0);
    }

    template <typename... Arguments> bool exists (const Arguments&... query)                 { return ! select (query...).isEmpty(); }

    inline juce::StringPairArray filledColumns (const SqlRow& row)
    {
        juce::StringPairArray columns;

        if (const auto* names = row.getNames())
            for (int i = 0; i < (int) names->size(); ++i)
                if (! row.value (i).empty())
                    columns.set (juce::String ((*names)[(size_t) i]), row.text (i));

        return columns;
    }

    // A condition on every table that has a volumeIdentifier. A stranger's disc may bring a volume of the same name and version: the one
    // that the user has is meant.
    inline SqlStatement ofVolume (const juce::String& name, const juce::String& version)
    {
        return SqlStatement ("volumeIdentifier = (SELECT volumeIdentifier FROM All_Products_Table WHERE volumeName = ? AND version = ? "
                             "ORDER BY productInfo IN (1, 3) DESC, rowid DESC LIMIT 1)", name, version);
    }

    // The same for tables that have a contentIdentifier.
    inline SqlStatement inContentsOf (const SqlStatement& volumes)
    {
        return SqlStatement ("contentIdentifier IN (SELECT contentIdentifier FROM Category_Info_Table WHERE ").add (volumes).text (")");
    }

    template <typename... Arguments> juce::StringArray textsOf (const Arguments&... query)
    {
        juce::StringArray texts;

        for (const auto row : select (query...))
            texts.add (row.text (0));

        return texts;
    }
}
