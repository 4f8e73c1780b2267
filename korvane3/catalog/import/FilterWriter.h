// Stores by which filters the items of a volume can be found. Most lines have a plain list of filters; some have a tree, which
// comes with the volume in a document of its own.
#pragma once

#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/catalog/import/FilterTreeWriter.h>
#include <korvane3/data/state/ProductLine.h>

class FilterWriter
{
public:
    explicit FilterWriter (const CatalogDocument& imported) : document (imported), updater (imported.product.id, imported.volume.name) {}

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
    void take (const juce::String& name, int id);
    Identifiers findFolders (const CatalogItem&) const;

    struct Node
    {
        int id;
        size_t end;    // behind those that stand beside and below it
    };

    const CatalogDocument& document;
    CTAFilterTableUpdater updater;
    Identifiers filters;
    std::vector<Node> tree;                                    // each before those below it
    std::map<juce::String, std::vector<size_t>> places;        // there, by name in lower case
};
