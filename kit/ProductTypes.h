// The product lines: number, display name and folder name. Stored files, the catalog and the web services use them, so
// none may change. Numbers from 43 on stand with their lines, the others in ProductNumbers.h.
#pragma once

#include <toolkit/toolkit.h>

enum ProductTypes : int {};

inline constexpr ProductTypes kNoProductType { 0 };

// Places in the program that are no products
inline constexpr ProductTypes kMyLists     { 15 };
inline constexpr ProductTypes kTzDownloads { 19 };
inline constexpr ProductTypes kTzTraining  { 20 };
inline constexpr ProductTypes kPlugIns     { 27 };

struct ProductNames
{
    // The catalog's product category and the product id in catalog XML; empty for a value without a line.
    static juce::String getProductNameOnProductType (ProductTypes);

    // kNoProductType when no line has exactly this display name.
    static ProductTypes getProductTypeOnProductName (const juce::String& displayName);

    // Names the line's folder below Utilities::getProductSpecificFolder() and in a skin; empty for an unknown name.
    static juce::String getProductSpecificFolderNameOnProduct (const juce::String& displayName);

    static std::vector<ProductTypes> all();    // every line, by number

    // For a line that is not in the table, before main(). Its folder is called like it.
    static void add (ProductTypes, const juce::String& displayName);
};
