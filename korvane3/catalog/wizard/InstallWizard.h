// Asks what of a volume, or of each volume of a collection, to install, and where. Message thread.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

// Whether what is there already is to stay; nothing when the user cancels. The choices stand in the description afterwards, and the
// place is where he installs from now on.
struct InstallAnswer { bool keepExistingFiles; };
std::optional<InstallAnswer> ShowInstallationOptionDialog (ProductDetail&);

// "Tz Fonts - Installation Wizard"; some lines go by the name of their group.
juce::String getInstallWizardTitle (const juce::String& shownName, int productGroupId);
