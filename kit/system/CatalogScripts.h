// An update may bring a script that changes the catalog. It waits in the catalog's folder, where others may have laid one of their own: so
// the updates manager keeps the digest of each that the maker signed among the user's settings, and only these are run.
#pragma once

#include <toolkit/toolkit.h>

namespace CatalogScripts
{
    inline constexpr const char* fileName = "productCatalog.sql";

    // All have one name, and several can come before the next start: call this before one is put there. `more` are the digests of those
    // that are being brought, and not yet expected.
    void makeRoom (const juce::File& folder, const juce::StringArray& more);

    juce::File privateFolder();    // for one that the catalog's folder doesn't take

    // By desktop::digestOf. A new version or patch may never be there, or not for long: what came with it waits until it is, or a newer one.
    void expect (const juce::StringArray& digests, const juce::String& version = {}, int patch = 0);
    void run (std::set<juce::File> folders);              // those that are expected, once, and there or in the private folder
}
