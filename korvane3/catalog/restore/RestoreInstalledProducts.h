// What the user can do for his catalog as a whole. Message thread.
#pragma once

#include <korvane3/catalog/restore/ForgottenVolumes.h>

// Volumes whose previews lie in the folder are the user's again; preview disc ids can be left out. Answers what was found.
NewCatalogThread::RestoredProducts repairCatalog (const juce::File& catalogFolder, const juce::StringArray& volumesToSkip = {});

// Asks where they are, and tells what was found.
void RestoreInstalledProducts();
