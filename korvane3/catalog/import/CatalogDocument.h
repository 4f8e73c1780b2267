// What the catalog document of a volume says, in the words of the catalog's tables. XMLReader fills it, CatalogWriter stores it.
#pragma once

#include <kit/ProductTypes.h>

// More than any volume has. Names are cut where they are read: whoever shows one may have to look at each letter.
namespace CatalogLimits
{
    constexpr size_t items = 50'000, categories = 10'000, tracksOfItem = 1000, filesOfItem = 100, filters = 20'000;
    constexpr size_t parts = 5000;    // volumes of a collection, or folders of preview discs

    // What stands above a category or an item is stored with each. A larger document may bring twenty times what it says.
    constexpr size_t repeatedLetters = 200'000;

    constexpr int lettersOfName = 300, lettersOfText = 20'000, entriesOfList = 1000;

    // Messages and dialogs name what is installed: a name with line breaks could add sentences of its own to theirs.
    inline juce::String asName (const juce::String& text)
    {
        return text.trim().substring (0, lettersOfName).replaceCharacters ("\r\n\t", "   ");
    }

    // An item's keywords may come one by one, without an end.
    inline void addKeywords (juce::String& all, const juce::String& more)
    {
        if (all.getNumBytesAsUTF8() < size_t (lettersOfText))
            all << more.substring (0, lettersOfText);
    }
}

// The product line
struct ProductSchemaTable
{
    juce::String id, name;
    ProductTypes type = kNoProductType;      // none for a line that the program doesn't know
    bool         singleContent = true;       // the same keys for all its items
    bool         downloadable = false;
};

// The volume. Sizes in megabytes
struct AllProducts
{
    juce::String name, displayName, version, type, renderPlatform, sourceAlphaType, previewDiscId, newProductName;
    juce::String masterDiscId, masterLabelName;    // of the collection that it belongs to
    int          number = 0, groupId = 0;
    double       totalPreviewSize = 0, totalSourceSize = 0;
};

// Items that lie together: their source disc and folder, their category in up to three levels, and where their previews are
struct categoryInfo
{
    juce::String parentId, parentName, parentPeerId;
    juce::String peerSource { "false" };           // "true": documents that other items refer to, which no list shows
    juce::String discId;
    int          discNumber = 0;
    juce::String id, name, subId, subName, subSubId, subSubName;
    juce::String sourceFileType;
    juce::String previewPrefix, previewSuffix, previewInstallDir, previewPathOnDisc, peerPreviewPathOnDisc, previewThumbnailSuffix;
    int          imageSize = 0, imageAndMovieSize = 0, layeredPreviewsSize = 0, mergedPreviewsSize = 0;
    juce::String previewDiscId;
    int          previewDiscNumber = 0;
};

struct TracksInfo
{
    int          trackId = -1;                     // -1: none
    juce::String name, defaultTrack, links;
    bool         state = true;
    juce::String duration {};                      // downloaded songs only
};

// A folder of a preview disc
struct PreviewDiscInfo
{
    juce::String discId;
    int          discNumber = 0;
    juce::String folderId;
    double       previewSize = 0;
    bool         makePreview = false;
    int          resX = 0, resY = 0;
};

struct CatalogItem
{
    juce::String id() const    { return values[0]; }

    size_t                  category = 0;          // its place in the document's list
    juce::StringArray       keys, values;          // as many as there are columns, the id first
    juce::String            keywords;              // separated by commas
    double                  sourceFileSize = 0;
    std::vector<TracksInfo> tracks;
    std::vector<std::pair<juce::String, juce::String>> filters;    // names and their relevance
    std::vector<int>        references;            // places of values that name another item
    juce::String            matchingAnimation, palOffset;      // a sound that belongs to an item of another volume

    static constexpr int notInTree = -2, belowVolume = -1;
    int                     parent = notInTree;    // the place of the item whose part this one is
    bool                    isFolder = false;
    juce::StringArray       vectors, additionalFiles;
};

struct CatalogDocument
{
    ProductSchemaTable           product;
    AllProducts                  volume;
    std::vector<categoryInfo>    categories;
    std::vector<CatalogItem>     items;
    std::vector<PreviewDiscInfo> previewFolders;

    // The font line
    std::vector<std::pair<juce::String, juce::String>> folderContents;    // ids of a folder and of what lies in it
    juce::StringArray additionalFiles, relatedVolumes;
};

ProductTypes lineOfDocument (const juce::String& productId);    // documents don't agree on the case
