// Reads the catalog document that each volume carries. What an element says holds for the items behind it, until another element
// of its kind says otherwise.
#pragma once

#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/data/state/ProductLine.h>
#include <markupscan/XMLParser.h>

class XMLReader : public XMLParser
{
public:
    explicit XMLReader (juce::XmlDocument* documentToWalk) : XMLParser (documentToWalk) {}

    CatalogDocument catalog;      // after a walk that succeeded

protected:
    ProcedureStatus ProcessElement (const juce::String& parentTag, const juce::String& tag, int numAttributes, ElementType) override;
    void ExitElement (const juce::String& parentTag, const juce::String& tag) override;

private:
    template <typename Record> Record& record();
    bool readFields (const juce::String& tag);
    ProcedureStatus refuse (const juce::String& reason) const;
    void readProduct();

    void openItem (const juce::String& parentTag);
    void readItem (int numAttributes);
    void readItemWithFixedKeys();
    void readPartOfItem (const juce::String& tag);
    void closeItem();

    void readFontElement (const juce::String& parentTag, const juce::String& tag);
    void closeFontElement (const juce::String& tag);

    juce::String textOf (const char* attribute) const;
    const CatalogTraits& rules() const;
    bool hasForm (CatalogTraits::Form) const;
    bool isMotionDesigner() const        { return hasForm (CatalogTraits::Form::sets); }
    bool hasTrackRecords() const;
    bool refersToItems() const;
    CatalogItem& item()                  { return catalog.items[openItems.back().place]; }

    categoryInfo category;               // as the elements so far say; items take a copy
    bool categoryIsStored = false;
    std::size_t lettersRead = 0, lettersRepeated = 0;
    PreviewDiscInfo previewDisc;
    juce::StringArray trackNames;

    struct OpenItem
    {
        std::size_t place;
        std::set<juce::String> filters {}, vectors {};    // those that it has already
    };

    std::vector<OpenItem> openItems;
    std::vector<CatalogItem> openFontNodes;
};
