/*
 * Hops from header to header through a film and lists at most 1000 parts, reading only their sizes
 * and names.
 */
#include <platform/media/MovieParts.h>

std::vector<media::MoviePart> media::partsOf (juce::InputStream& movie)
{
    constexpr size_t mostParts = 1000;
    constexpr int shortHead = 8, longHead = 16;
    const auto length = movie.getTotalLength();
    std::vector<MoviePart> parts;

    for (juce::int64 start = 0; parts.size() < mostParts && length - start >= shortHead && movie.setPosition (start);)
    {
        const auto told = (juce::uint32) movie.readIntBigEndian();
        const bool isMedia = movie.readIntBigEndian() == 'mdat';
        // 0 reaches to the end of the file; 1 announces 64 bits behind the name.
        const auto size = told == 0 ? length - start : told == 1 ? movie.readInt64BigEndian() : (juce::int64) told;

        // Also keeps start + size from overflowing.
        if (size < shortHead || size > std::numeric_limits<juce::int64>::max() - start)
            break;

        parts.push_back ({ start, start + (told == 1 ? longHead : shortHead), start + size, isMedia });
        start += size;
    }

    return parts;
}
