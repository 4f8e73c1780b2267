// What the type line lists: volumes and the folders in them, of the catalog and on this machine. A list is never null. Message thread.
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/products/type/FontRecord.h>

namespace FontLists
{
    inline constexpr auto showAll = "Show All";
    inline constexpr auto openTypeFonts = "Open Type Fonts";
    inline constexpr auto communityFonts = "Community Fonts";

    // Of a row of the tree: a font volume with the folders of the user's own, all volumes, or one of the libraries.
    std::unique_ptr<KvBatchItems> ofVolume (const juce::String& name, const juce::String& version);

    // Of a folder in any of these lists, without the way back.
    std::unique_ptr<KvBatchItems> GetChildItems (const LettrifyProductData& folder);

    // All that is no folder, there and in the folders below it.
    std::unique_ptr<KvBatchItems> GetItemsBelow (const LettrifyProductData& folder);

    // A font, a TrueType font and a folder lead a volume's list.
    void SortItems (KvBatchItems&);
}

// The way through these lists: from a row of the tree into its folders, and back.
class FontFolders
{
public:
    void show (const juce::String& volume, const juce::String& version);
    bool open (const LettrifyProductData&);                // a folder, or the way back. False for anything else
    juce::String getOpenFolderId() const                   { return folders.empty() ? juce::String() : folders.back().itemId; }

    std::unique_ptr<KvBatchItems> list() const;            // in a folder headed by the way back; null without a volume

private:
    juce::String volumeName, volumeVersion;
    std::vector<LettrifyProductData> folders;              // the last one is shown
};
