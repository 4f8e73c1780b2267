// Runs install jobs while the user watches. An install from many discs can be interrupted: it is paused, to go on another day, or taken
// back. Message thread.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>

enum class InstallResult
{
    complete,
    partial,      // the user has skipped some jobs
    failed,       // or cancelled; the user knows why
    paused,
    aborted       // the user wants nothing of it to stay
};

struct InstallRun
{
    bool keepExistingFiles = false;
    bool goesOn = false;                   // with what was copied before a pause
    juce::Range<double> ofBar { 0, 1 };    // the rest belongs to other runs of the same install

    // After each job of an install that can be paused: the program may be killed while the user looks for the next disc.
    std::function<void (const std::vector<CatalogManagerData>& soFar)> noteRest;

    static bool canBePaused (const CatalogManagerData&);

    // The jobs know afterwards which of them were completed.
    InstallResult run (std::vector<CatalogManagerData>& jobs) const;
};

// What the program notes of jobs that were completed.
void noteCompletedJobs (const std::vector<CatalogManagerData>&);

// From the menu, by its place in the list of paused installs, from 1.
void ResumeInstallation (int place);

// Removes what was copied of the job's volume, and its paused install.
void AbortInstallation (CatalogManagerData);
juce::String completeGivenUpInstalls();    // while the program starts, after a crash. What the user should know; mostly empty
