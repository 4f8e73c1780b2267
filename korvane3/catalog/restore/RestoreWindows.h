// The windows around the search for volumes that the catalog has forgotten: where to look and for which, and what was found.
#pragma once

#include <korvane3/catalog/restore/ForgottenVolumes.h>

class RestoreProducts
{
public:
    bool ShowOptionWindow();    // false: the user has cancelled

    juce::File GetSelectedCatalogPath() const    { return catalogFolder; }
    juce::StringArray volumesToSkip;             // by the discs of their previews

    static void ShowRestoreLogWindow (const NewCatalogThread::RestoredProducts&);

private:
    juce::File catalogFolder;
};
