// Brings a volume into the catalog: reads the catalog document that it carries, and the tree of its filters when it has one, then
// stores what they say. The same volume is stored again and again: ask first whether the catalog has it.
#pragma once

#include <korvane3/catalog/import/CatalogDocument.h>
#include <markupscan/XMLParser.h>

class CatalogImport
{
public:
    // Refuses what is damaged, or names files outside its disc. The calling thread may be told to end.
    ProcedureStatus read (const juce::File& document, const juce::File& filterDocument = {});

    // Packs of a volume share some items, which came with the first one: sounds in a folder of their own.
    void leaveOutShared();

    // Where it was found. The document needn't say so, but the catalog knows volumes by their discs.
    void setDisc (const juce::String& previewDiscId)    { document.volume.previewDiscId = previewDiscId; }

    // All of it is in the catalog afterwards, or nothing. Inside the calling thread's open transaction it is a part of that one.
    ProcedureStatus store (const std::function<void (double)>& progress = {});

    // Of fonts that the catalog knows: in which files they are. Another volume may have used their names since.
    bool storeFiles();

    // Of sounds that the catalog knows: animations for which they were made, and of which no other volume of the user's has taken hold.
    bool attachAgain();

    const CatalogDocument& getDocument() const    { return document; }
    bool hasDamagedFilters() const                { return filtersAreDamaged; }    // then the volume comes without

private:
    bool attachSoundsTo (int firstItem) const;

    CatalogDocument document;
    std::unique_ptr<juce::XmlElement> filters;
    bool filtersAreDamaged = false;
};

// Both in one go.
ProcedureStatus importCatalogDocument (const juce::File& document, const juce::File& filterDocument = {},
                                       const std::function<void (double)>& progress = {});

// Of volumes that the user has, with sounds made for animations: their preview discs.
juce::StringArray findDiscsOfSounds();

// For a volume that the user takes up again, inside the transaction that does it: the files of its fonts, and what its sounds belong to.
// Nothing happens when its document can't be read. False: the catalog can't be written.
bool storeWhatOthersCanTake (const struct ProductLine&, const juce::File& document);
