// Puts the volumes back that a new catalog lacks, from what the catalog folder has kept of them. Each comes whole or not at all: after a
// stop the finished ones stay, and the next start does the rest.
#pragma once

#include <korvane3/catalog/refill/SavedVolumes.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class ProductRestoreThread : public KvThread
{
public:
    explicit ProductRestoreThread (std::vector<SavedDocument> toImport);

    void setProgressBarHandler (TzThreadWithProgressWindow* newWindow)    { window = newWindow; }    // not owned; two bars
    void run() override;

    juce::StringArray failedVolumes, volumesWithoutFilters;    // afterwards
    int numLeftOut = 0;                                        // of others, as the catalog is full of theirs

    // Then it takes no more documents that others can have written. Tests have smaller ones.
    static bool isFull();
    static inline double mostMegabytes = 1000;

    // One large file of theirs can have the names of the filters of thousands of volumes, and to read it takes seconds.
    desktop::AllowanceForOthers filtersOfOthers;

private:
    bool restore (const SavedDocument&);
    bool own (const SavedDocument&);
    bool arePreviewsIn (const juce::File& folder, const juce::String& previewDiscId);

    std::optional<std::set<juce::File>> ofPackages;    // to read their notes takes a while
    const std::vector<SavedDocument> documents;
    const std::map<juce::String, SavedOwnership> ownership = SavedOwnership::read();
    TzThreadWithProgressWindow* window = nullptr;
};

// At the start, before the tree is made. Only a volume that is missing brings up a window.
void checkAndUpdateIfProductNeedToRestore();
