// Reads the description of what a downloaded package holds: a tree of folders and items with their files, tracks, keywords and
// filters. It becomes a list of rows for the catalog.
#pragma once

#include <korvane3/catalog/import/CatalogDocument.h>
#include <markupscan/XMLParser.h>

// A folder or an item.
struct TzDownloadParserContent
{
    static constexpr const char* root = "$$TzD$ROOT$$";    // holds what lies in no folder, and is no row itself

    juce::String      id, title;                           // only a training video has a title
    juce::StringPairArray columns;                         // of the table of downloaded content, by name
    juce::StringArray childIds, additionalFiles;
    juce::String      keywords;                            // separated by commas
    std::vector<TracksInfo> tracks;
    std::vector<std::pair<juce::String, juce::String>> filters;    // names and their relevance
    bool              isItem = false;
};

class TzDPreferenceParser : public XMLParser
{
public:
    explicit TzDPreferenceParser (juce::XmlDocument* description) : XMLParser (description) {}

    static std::vector<TzDownloadParserContent> read (const juce::String& description);    // empty when it doesn't parse

    // The root first, then each folder and item when it ends: all items of a folder come before it.
    const std::vector<TzDownloadParserContent>& getContents() const    { return contents; }

private:
    using Content = TzDownloadParserContent;

    ProcedureStatus ProcessElement (const juce::String& parentTag, const juce::String& tag, int numAttributes, ElementType) override;
    void ExitElement (const juce::String& parentTag, const juce::String& tag) override;
    void ParsingDone() override;
    void ParseAttributes (Content&, int numAttributes) const;
    void addPart (const juce::String& tag);
    TracksInfo readTrack() const;
    void close (Content);

    std::vector<Content> contents;
    std::vector<Content> openFolders;                      // innermost last
    std::optional<Content> openItem;
};
