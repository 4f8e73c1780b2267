/*
 * Builds the table of places and the pictures in two streams and joins them, as a place depends
 * only on the highest index and the pictures before it.
 */
#include <makemedia/ThumbnailPack.h>

void ThumbnailPack::set (int index, juce::MemoryBlock picture)    { pictures[index] = std::move (picture); }

juce::MemoryBlock ThumbnailPack::data() const
{
    const int last = pictures.empty() ? 0 : pictures.rbegin()->first;
    juce::MemoryOutputStream places, contents;
    places.writeInt (0);

    for (int i = 1; i <= last; ++i)
    {
        const auto picture = pictures.find (i);

        if (picture == pictures.end())
        {
            places.writeInt64 (0);
            continue;
        }

        // With a single picture at 2 the table holds 0 and 4 + 8 * 2 = 20, where the picture's
        // size stands.
        places.writeInt64 (4 + 8 * last + (juce::int64) contents.getDataSize());
        contents.writeInt ((int) picture->second.getSize());
        contents << picture->second;
    }

    places << contents.getMemoryBlock();
    return places.getMemoryBlock();
}
