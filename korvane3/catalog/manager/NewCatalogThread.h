// Maintains the catalog as a whole, under a progress window: moves all installed previews to a new place, or finds installed volumes
// again that the catalog has forgotten. One object does it once.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

class NewCatalogThread : public KvThread
{
public:
    enum CatalogOptions { moveInstalled, repair };

    enum Status { nothingToMove, noSpace, stopped, failed, done };

    // The new place of the previews, or the folder that holds those of the volumes to find.
    NewCatalogThread (CatalogOptions toDo, const juce::File& folder) : KvThread ("Catalog"), option (toDo), chosenFolder (folder) {}

    void setProgressBarHandler (TzThreadWithProgressWindow* newWindow)      { window = newWindow; }    // not owned
    void SetListOfVolumesToSkip (const juce::StringArray& previewDiscIds)   { volumesToSkip = previewDiscIds; }

    void run() override;
    void setProgress (double fractionOfFolder) override;

    // Afterwards. A move that didn't end has changed nothing.
    Status getProcedureStatus() const                   { return status; }

    using RestoredProducts = std::map<juce::String, juce::StringArray>;    // volumes by product
    const RestoredProducts& GetRestoredProducts() const { return restored; }

private:
    struct Move
    {
        juce::File from, to;
        std::vector<MyProductData> volumes;    // none for what volumes share
        bool existed = false;
    };

    std::vector<Move> findMoves() const;
    Status moveUserCatalogs();
    Status copy (std::vector<Move>&);
    void repairUserCatalog();
    void restore (const juce::File& folder);
    void show (double progress)    { if (window != nullptr) window->setProgress (progress, 0); }

    const CatalogOptions option;
    const juce::File chosenFolder;
    juce::StringArray volumesToSkip;
    TzThreadWithProgressWindow* window = nullptr;

    int current = 0, count = 0;                // folders of a move
    Status status = failed;
    RestoredProducts restored;
};
