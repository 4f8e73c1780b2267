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

private:
    bool restore (const SavedDocument&);
    bool own (const SavedDocument&) const;

    const std::vector<SavedDocument> documents;
    const std::map<juce::String, SavedOwnership> ownership = SavedOwnership::read();
    TzThreadWithProgressWindow* window = nullptr;
};

// At the start, before the tree is made. Only a volume that is missing brings up a window.
void checkAndUpdateIfProductNeedToRestore();
