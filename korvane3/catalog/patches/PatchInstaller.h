// Takes the patches and the packages of songs and transitions that the user opens: unpacks them while he watches, and hands on what they
// hold. Message thread.
#pragma once

#include <korvane3/data/queries/InstallRecords.h>

namespace PatchInstaller
{
    void InstallPatch (const juce::File& package);      // starts its programs, if the maker has signed it
    void InstallTzMusic (const juce::File& package);

    // After an install: two collections of fonts have a patch for their volumes, once an update has brought it.
    void ApplyTzFontPatch (const std::vector<CatalogManagerData>& jobs);
}
