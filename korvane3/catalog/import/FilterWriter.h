// Stores by which filters the items of a volume can be found. Most lines have a plain list of filters; some have a tree, which
// comes with the volume in a document of its own.
#pragma once

#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/data/state/ProductLine.h>

class FilterWriter
{
public:
    explicit FilterWriter (const CatalogDocument& imported) : document (imported) {}

    // Inside the calling thread's transaction; false when a statement failed.
    bool write (const juce::XmlElement* filterTree, int volumeIdentifier, int firstItem);

    // Template projects are items of downloaded packages. The document only says by which filters these can be found.
    bool writeForTemplates (const juce::XmlElement* filterTree);

private:
    using Identifiers = std::map<juce::String, int>;    // by name; those of a tree in lower case

    const CatalogTraits& rules() const;
    bool usesTree() const;
    bool addPlainFilters (int volumeIdentifier);
    void loadTree();
    Identifiers findFolders (const CatalogItem&) const;

    struct Node
    {
        juce::String name;
        int id;
        std::vector<Node> children;
    };

    static const Node* find (std::span<const Node> siblings, const juce::String& name, std::span<const Node>& foundAmong);

    const CatalogDocument& document;
    Identifiers filters;
    std::vector<Node> tree;
};
