// The small layered documents in which the layers of a picture are looked at. They are installed apart from the other previews, or come
// from the web one by one.
#pragma once

#include <kit/ProductTypes.h>

class KvProductData;

namespace LayeredDocuments
{
    juce::File folderOf (ProductTypes line, const juce::String& volumeName);    // no file: the line has none
    juce::File of (const KvProductData&);                                       // where the item's is, or would be; no file likewise
    juce::String nameOf (const KvProductData&);                                 // that previews share, without a suffix
    juce::String nameOf (const juce::String& itemId);                           // of an item that is in no editing bundle
}

bool doesQDFExist (const KvProductData&);
