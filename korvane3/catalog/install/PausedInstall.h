// Remembers which discs a paused install still needs: in a file, so that it can go on after the program was started again, and in the
// data model's list, which the menu shows. Message thread. Letter case doesn't count in names, versions, ids and folders.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>

namespace InstallSessionInfo
{
    // Fills the empty list from the file. The other operations do it by themselves.
    void GetInstallSessionInfo();

    int  IsVolumeInstallationPaused (const juce::String& volume, const juce::String& version);    // its place in the list, from 1; -1: no
    void RemoveInstallSessionInfo (const juce::String& volume, const juce::String& version);

    // Adds what these jobs have left to do, and takes out what is done. Volumes that the catalog doesn't know can't go on later.
    void UpdateInstallSessionInfo (const std::vector<CatalogManagerData>&);

    // The jobs that go on with an install, by its place in the list; none when there is no such install. In megabytes: the previews
    // and sources that are left, and all of the volume.
    struct Remaining
    {
        std::vector<CatalogManagerData> jobs;
        double remaining = 0, total = 0;
    };

    Remaining GetCatalogManagerData (int place);
}
