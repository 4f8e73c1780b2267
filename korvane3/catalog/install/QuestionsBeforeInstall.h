// What the user is asked and told around an install. Message thread.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>

bool ShowLicenceDialog (const ProductDetail&);         // true: he accepts the terms
bool isInstalledAsDownload (const ProductDetail&);     // then it can't be installed from a disc too, and the user is told
juce::String sayInstalledAsDownload (const juce::String& volume, const juce::String& version);
bool isRefused (const ProductDetail&);                 // its disc can't take the place of what he has, and he is told
bool ConfirmReInstallation (const ProductDetail&);     // of a volume that is there already

// Saved work would take it for another one of that name, which the user has or had before. True: there is none, or he wants it all the
// same.
bool mayChangeSavedWork (const ProductDetail&);
juce::String tellUsedInPlaceOf (const juce::String& others);    // of uninstalled ones

// From which the user has a volume of this name. Empty: from the same one, or he has none.
juce::String findOtherDisc (const ProductDetail&);

// The volume's own, or that of its collection; without a path when neither is mounted.
juce::File findDiscOf (const ProductDetail&);

// Asks for the volume's disc until it is mounted, and where to install it if that is wanted. False: given up.
bool SortLEDChoosePath (const ProductDetail&, bool askForLocation);

juce::String getInstallPath();                         // where he installed last

// A volume that comes in packs lies in one folder, wherever the user has moved it. None: he chooses.
juce::File findPlaceOfPacks (const ProductDetail&);

// It adds items to a downloaded volume that the catalog has.
bool isFurtherPack (const ProductDetail&);
bool isSecondPart (const ProductDetail&);    // of a volume in two packs: it brings the files of items that the first one has
