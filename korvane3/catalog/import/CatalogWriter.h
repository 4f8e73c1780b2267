// Stores what a catalog document says, on the calling thread's connection and inside its transaction. The first statement that
// fails ends the work: what was written until then must be undone.
#pragma once

#include <korvane3/catalog/import/CatalogDocument.h>
#include <korvane3/data/queries/ItemColumns.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/database/Criteria.h>

class CatalogWriter
{
public:
    explicit CatalogWriter (CatalogDocument& toStore) : document (toStore), rules (ProductLine::of (toStore.product.type).catalog) {}

    bool write (const std::function<void (double)>& progress);    // false: failed, or the thread shall end
    bool writeWithoutItems()           { return writeProduct() && writeVolume(); }
    bool writeFiles();                 // that fonts need
    bool attachAgain();                // sounds that are stored
    bool attachTo (juce::Range<int> newItems);    // the same, to these as far as they have none
    int getVolumeIdentifier() const    { return volumeIdentifier; }
    int getFirstItem() const           { return firstItem; }

private:
    bool insert (const char* table, const InsertItems&) const;

    bool writeProduct();
    bool writeVolume();
    bool supersedeOtherVersions (int& state);
    void takeOverSounds (int previousVolume);

    bool writeCategory (const categoryInfo&);
    bool addColumnsFor (const CatalogItem&);
    void replaceReferences();
    void addTakenOverSound (CatalogItem&) const;
    std::vector<SqlValue> fieldsOf (const CatalogItem&) const;
    bool writeItem (const CatalogItem&, int identifier);
    bool writeWhatBelongsTo (const CatalogItem&, int identifier);
    bool hasOwnSound (int item, const std::string& column) const;
    bool attachToItems (const CatalogItem& sound, int identifier);
    bool writeFontTree();

    CatalogDocument& document;
    const CatalogTraits& rules;
    int productIdentifier = 0, volumeIdentifier = 0, contentIdentifier = 0, firstItem = 0, thumbnailIndex = 1;
    std::optional<ItemColumns> columns;                     // of the category that is written
    juce::StringArray keysWithColumns;                      // those of the item before

    struct Sound { juce::String item, palOffset; };
    std::map<juce::String, Sound> soundsByItem;             // that an earlier version was given
    std::optional<juce::Range<int>> onlyTo;                 // animations to which sounds are attached; none: all
};
