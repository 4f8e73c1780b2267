// The catalog's product lines, and the names that each gives the columns of its items. Any thread; what isn't found is empty.
#pragma once

#include <korvane3/data/queries/CatalogRecords.h>

enum ProductState : int
{
    kNothingInstalled   = 0,
    kSomethingInstalled = 1
};

namespace KorvaneDB
{
    struct ProductNamePair
    {
        juce::String category, displayName;
    };

    int getProductIdentifierForName (const juce::String& category);       // -1: unknown
    ProductNamePair getProductNameForIdentifier (int productIdentifier);

    // Whether there can be volumes of it: the catalog has the line, or will learn it with its first volume.
    bool isKnownLine (const juce::String& category);

    ProductState getProductStateOnProductCategory (const juce::String& category);
    void setProductStateOnProductCategory (const juce::String& category, ProductState);

    // The keys of field1, field2 and so on. Lines whose keys depend on the category have them by category id; an empty id takes
    // those of any category.
    juce::StringArray PopulateKeysArray (int productIdentifier);
    juce::StringArray PopulateKeysArray (const juce::String& category);
    juce::StringArray PopulateKeysArray (const juce::String& category, const juce::String& categoryId);

    // Those of an item in this category. The next import may add some.
    juce::StringArray keysOf (const CategoryInformation&);

    // The column of a key, "field7"; empty when the line has no such key.
    std::string columnOfKey (int productIdentifier, const char* key);

    // For a line that has none yet. Imports add theirs through ItemColumns.
    void SetProductKeys (int productIdentifier, juce::StringArray keys);

    juce::String GetCurrentKorvaneBuildVersion();
    juce::StringArray getListOfKorvaneCacheFolderNames();    // those that exist in the default catalog folder
}
