// What the catalog folder keeps of every volume, so that a catalog that is made anew gets it back: its documents, and what the user had of
// it.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>
#include <platform/SharedFile.h>

// The catalog document of a volume, called after its preview disc, with what its first two elements say. Any thread.
struct SavedDocument
{
    // One that doesn't tell at its beginning is read as a whole; of those that others may have written no more than they are allowed.
    explicit SavedDocument (const juce::File&, desktop::AllowanceForOthers* = nullptr);

    // In the order in which they can be imported: older versions first, and sounds behind the animations that they attach to.
    static std::vector<SavedDocument> findIn (const std::vector<juce::File>& catalogFolders);

    // In the catalog folder that the user has chosen, or in that of his home. The start reads both.
    static juce::File placeOf (const juce::String& previewDiscId);
    static juce::File filtersOf (const juce::File& kept);

    // Before one is written there. In a catalog that came from elsewhere the folder, or that of the filters, can be a link to the user's own
    // documents: such a one goes to the trash. False: it can't.
    static bool makeWay (const juce::File& kept);

    // With its filters, if there are any. False, with the reason in the log: it could not be copied.
    static bool keep (const juce::String& previewDiscId, const juce::File& document, const juce::File& filterDocument);

    // The disc from which files were copied last can be a newer pressing than the one that the catalog has read.
    static void noteInstalled (const juce::String& previewDiscId, const juce::File& document);
    static juce::File findInstalled (const juce::String& previewDiscId);

    juce::String getDiscId() const    { return file.getFileNameWithoutExtension(); }

    bool isUsable() const;            // one that needs a later program waits for that
    bool isToBeImported() const;      // and the catalog lacks it
    bool isOnlyUsers() const          { return desktop::SharedFile (file).isOnlyUsers(); }

    juce::File file;
    juce::String product, volume, version, baseVersion;
    int groupId = -1;                 // -1: it names none
};

// Whether a volume is the user's, and where its previews are.
struct SavedOwnership
{
    VolumeState state;
    PlayOption option;
    juce::String catalogFolder;
    int previewsType;
    bool isCarried = false;    // only the list in the catalog folder says so, which others may have written

    // That list can name no place outside of the folder. Only who goes there asks: the drive needs its time for each.
    bool isCredible() const;

    static std::map<juce::String, SavedOwnership> read();    // by preview disc

    // As the catalog has it now; of volumes that it lacks, what was known stays. Message thread.
    static void save();
};
