// What the program asks about downloaded packages and their volumes. Types are masks of the package's download type: 1 free,
// 2 exclusive, 4 free plug-in, 8 exclusive plug-in. Any thread; what isn't found is empty or false.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

namespace KorvaneDB
{
    // Installed packages: file name and the folder that it lies in.
    juce::StringPairArray GetTzItemsOnDownloadType (int types);
    juce::StringPairArray GetTzExclusiveItems (bool fontsOfTheCatalog);
    juce::StringPairArray getTemplatePackages();                                // of any line, also one that this version doesn't know
    juce::String GetWatchFolderPathOnQFF (const juce::String& packageFile);
    juce::File findPackage (const juce::String& packageFile);                   // no path: it isn't installed, whatever a list calls it

    // The volume, or a package, belongs to a product of the catalog. An empty version stands for any.
    bool IsTzDVolume (const juce::String& volume, const juce::String& version, juce::String* productCategory = nullptr);
    bool IsTzDVolume (const juce::String& packageFile);
    bool GetProductInfo (const juce::String& packageFile);                      // the catalog has its volume, in some state but 0

    std::vector<VolumeInfo> getTzDVolumes (const juce::String& contentType);    // their catalog folder is the package

    juce::StringArray findPackagesWith (const juce::String& volume, const juce::String& itemId);    // any can name a volume and its items

    // The additional files of an item or volume. Another package may use the same ids.
    juce::StringArray getFilesOfDownload (const juce::String& itemId, const juce::String& packageFile);
    juce::StringArray GetAdditionalContents (const juce::String& itemId, double version = 0);    // from a disc. Version 0: any
}
