// What the service tells of the presets that users share, and of the filters for them.
#pragma once

#include <toolkit/toolkit.h>

struct FontPresetData
{
    juce::String uniqueId, presetId, productId, customerId;
    juce::String presetName, creatorName, keywords, updated, fileType, extraInfo;
    juce::String presetUrl, thumbnailUrl, imageUrl, secondPreviewUrl, commentsUrl;    // whole addresses; empty: none
    juce::String presetPath;                    // the end of presetUrl, without the list's base
    juce::String dependencyList;                // "T", or the volumes that the customer lacks for it
    double rating = 0, myRating = 0;            // his own: 0 for what he shared himself, below 0 while he hasn't rated
    int ratingCount = 0, views = 0, downloads = 0, commentCount = 0;
    juce::int64 fileSize = 0, totalSize = 0;    // in KiB

    bool isDownloadable() const    { return dependencyList.equalsIgnoreCase ("T"); }

    static std::vector<FontPresetData> parseList (const juce::String& reply);
};

// A filter, or a group of which only one can be chosen.
struct FilterStructure
{
    juce::String name;
    int value = -1;                             // of a group: of its first member that has one
    bool isExclusive = false, isAdminType = false;
    std::vector<FilterStructure> members;

    static std::vector<FilterStructure> parseList (const juce::String& reply);
};
