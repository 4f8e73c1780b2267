// What a search for keywords asks the catalog. <korvane3/catalog/ItemsOfSeveralLines.h> runs the one of the browser's search box. Any thread.
#pragma once

#include <kit/database/SqlStatement.h>

enum SearchInformation : int
{
    kCatalogKeywords = 0,
    kUserKeywords    = 1
};

namespace KorvaneDB
{
    // Searches for items by keywords. "+" separates words that must all be there; in double quotes a word is a whole keyword.
    // Without a category every product takes part, without a volume every installed one, or every one in use. Filters: the item
    // carries one of them. Columns: productIdentifier, contentId, itemIdentifier.
    SqlStatement getSQLForSearch (const juce::String& searchText, bool installedOnly, SearchInformation, const juce::String& category,
                                  const juce::String& volume, const juce::String& version, const std::vector<int>& filters = {},
                                  const SqlStatement& alsoTrue = "1");

    // Conditions on a list of keywords, in parentheses: it has all words of such a text, this one, or contains this text.
    SqlStatement sqlForKeys (const juce::String& searchText, std::string_view column = "keywords");
    SqlStatement sqlForQuotedKeys (const juce::String& word, std::string_view column = "keywords");
    SqlStatement sqlForUnQuotedKeys (const juce::String& word, std::string_view column = "keywords");
}
