/*
 * Writes a trailer of big-endian 64-bit lengths, then their count and a mark, and reads it back
 * from its end, where the last eight bytes tell whether the lengths stand before them.
 */
#include <korvane3/data/records/ItemLengths.h>
#include <korvane3/data/records/PicturesOfDocument.h>

static constexpr int mark = 0x4b334c4e;

bool ItemLengths::write (juce::OutputStream& out, const List& lengths)
{
    juce::MemoryOutputStream all;

    for (const auto length : lengths)
        all.writeInt64BigEndian (length);

    all.writeIntBigEndian ((int) lengths.size());
    all.writeIntBigEndian (mark);
    return out.write (all.getData(), all.getDataSize());
}

static ItemLengths::List readAt (juce::InputStream& in, juce::int64 end, juce::int64 firstItem, int count)
{
    constexpr int tail = 2 * sizeof (int32_t), entry = sizeof (juce::int64);
    // With three items the lengths take 24 bytes and the tail 8, so they start 32 before the end.
    const auto start = end - tail - (juce::int64) count * entry;

    if (start < firstItem || ! in.setPosition (end - tail) || in.readIntBigEndian() != count || in.readIntBigEndian() != mark
         || ! in.setPosition (start))
        return {};

    ItemLengths::List lengths;
    auto room = start - firstItem;

    for (int i = 0; i < count; ++i)
    {
        lengths.push_back (in.readInt64BigEndian());

        // A length has to fit into what the earlier ones left: of 100 bytes, 60 leaves 40, so a
        // following 50 rejects the whole list.
        if (lengths.back() <= 0 || lengths.back() > room)
            return {};

        room -= lengths.back();
    }

    return lengths;
}

ItemLengths::List ItemLengths::read (juce::InputStream& in, juce::int64 firstItem, int count)
{
    const auto position = in.getPosition();
    auto lengths = readAt (in, PicturesOfDocument::whereEndBegins (in), firstItem, count);
    in.setPosition (position);
    return lengths;
}
