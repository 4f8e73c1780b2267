// Takes over the volumes of an older installation: one thread finds them, the other makes them the user's. Their previews lie in one
// folder for each, called after its disc. The older catalog is only read.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

enum MigrateOption { kMigrateFromApplication = 1, kMigrateFromFolder = 2 };

struct OldKorvaneProductData
{
    juce::String volumeName, version, previewDiscId, folder;
    juce::String size;    // as it is shown
};

class MigrateInfoThread : public KvThread
{
public:
    MigrateInfoThread (const MigrateCatalogInfo&, TzThreadWithProgressWindow&);

    void run() override;

    bool getInfoStatus() const    { return hasEnded; }    // false: it was stopped
    std::vector<OldKorvaneProductData> found;             // that aren't installed here

private:
    const juce::File catalog;
    TzThreadWithProgressWindow& window;
    bool hasEnded = false;
};

void settleMigrations();    // at the start: copies that a crash cut off

class MigrateThread : public KvThread
{
public:
    // Without a folder to copy to, the volumes are used where they are. The window has two bars.
    MigrateThread (std::vector<OldKorvaneProductData> toMigrate, const juce::File& copyTo, TzThreadWithProgressWindow& shownIn)
        : KvThread (" "), volumes (std::move (toMigrate)), target (copyTo), window (shownIn) {}

    void run() override;
    void skipToNext() override                     { ++current; }
    void setProgress (double fraction) override    { window.setProgress (fraction, 1); }

    int migrated = 0;                              // afterwards
    juce::StringArray refused;                     // why some can't be added, however often he tries
    juce::StringArray lacking;                     // what the copies lack, for him
    juce::String leftBehind;                       // what else only the older catalog has

private:
    void importDocuments();
    juce::String findRefusal (const OldKorvaneProductData&) const;
    juce::String migrate (const OldKorvaneProductData&);    // what went wrong
    void findLeftBehind();

    const std::vector<OldKorvaneProductData> volumes;
    std::set<juce::String> namesOfFormer;    // that other volumes had, which he has uninstalled
    const juce::File target;
    TzThreadWithProgressWindow& window;
    std::size_t current = 0;
    std::set<juce::File> copied;    // folders of the older catalog
    bool isFromCatalog = false;    // else the folders may hold clips of the user's that are called like those of a disc
};
