// Finds what can be installed without asking the user where it is. Message thread: it tells him which discs this program can't use, and the
// caller that it did.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

namespace KvAutomaticInstall
{
    // The volumes, collections and packages on the mounted discs, with what the user has of them.
    std::vector<ProductDetail> installFromDisc (bool* isTold = nullptr);

    // A folder that is laid out like a disc. Nothing: it can't be installed.
    std::optional<ProductDetail> InstallFromDownldCnts (const juce::File& folder, bool* isTold = nullptr);

    // A package of templates, unless the catalog doesn't know its line.
    std::optional<ProductDetail> GetQuickdeck (const juce::File& package);
}
