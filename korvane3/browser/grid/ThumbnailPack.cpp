/*
 * Reads the requested pictures from a pack in two passes, first all offsets and then the bytes at
 * each, and has the loader make images of them. An entry that fails keeps its place in the result
 * as an empty block.
 */
#include <korvane3/browser/grid/ThumbnailPack.h>
#include <platform/media/ForeignPicture.h>

using juce::int64;

// The table first: a server's file is read in order.
static std::vector<juce::MemoryBlock> findPictures (juce::InputStream& pack, std::span<const int> entries)
{
    constexpr int64 tableStart = 4, lengthSize = 4;
    const auto size = pack.getTotalLength();
    auto left = media::largestThumbnail;
    std::vector<int64> offsets;
    std::vector<juce::MemoryBlock> pictures (entries.size());

    // Entry 3 has its offset at byte 4 + 8 * 3 = 28. A negative entry, or one that can't be
    // reached, gets 0, which the second pass skips.
    for (const auto entry : entries)
        offsets.push_back (entry >= 0 && pack.setPosition (tableStart + (int64) sizeof (int64) * entry) ? pack.readInt64() : 0);

    for (size_t i = 0; i < entries.size(); ++i)
    {
        if (offsets[i] <= 0 || offsets[i] > size - lengthSize || ! pack.setPosition (offsets[i]))
            continue;

        const int64 length = pack.readInt();

        // The length must fit both the rest of the file and what earlier pictures left of the
        // allowance that the whole request shares.
        if (length <= 0 || length > std::min (left, size - offsets[i] - lengthSize))
            continue;

        if (pack.readIntoMemoryBlock (pictures[i], (ssize_t) length) != (size_t) length)
            pictures[i].reset();

        left -= length;
    }

    return pictures;
}

juce::Image ThumbnailPack::getImage (int entry) const    { return getImages ({ entry })[0]; }

std::vector<juce::Image> ThumbnailPack::getImages (const std::vector<int>& entries) const
{
    return media::loadThumbnails (file, entries, findPictures);
}
