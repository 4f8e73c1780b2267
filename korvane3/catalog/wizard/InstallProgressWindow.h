// Shows an install in the frame of the wizard, with a picture of the volume. One that takes many discs can be paused, to go on another
// day, or taken back.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>
#include <kit/dialogs/CatalogProgressWindow.h>

class TzFontsInstallProgressWindow : public KvCatalogProgressWindow
{
public:
    TzFontsInstallProgressWindow (const MyProductData&, bool isPausable);

    enum Wish { none, pause, abort };
    Wish getWish() const    { return wish; }    // why the user stopped it

    static bool isUsedFor (const CatalogManagerData&);

protected:
    std::unique_ptr<FakeWindow> createWindow (const ProgressReport&) override;
    bool isCancelMeant() override;

private:
    const juce::String title, volume;
    const bool isPausable, posterFillsPage;
    Wish wish = none;
};
