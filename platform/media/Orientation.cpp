/*
 * Finds out how a photograph or a movie's picture has to be turned or mirrored, and does it. The
 * number, 1 to 8 as in Exif, comes either from the Exif block of a PNG or JPEG file or from the
 * signs in a display matrix. apply() then walks through the stored pixels from another corner and
 * in other steps.
 */
#include <platform/media/Orientation.h>
#include <toolkit/WorkPool.h>

namespace media
{
    namespace
    {
        using Bytes = std::string_view;

        // 0 beyond the end
        size_t numberAt (Bytes data, size_t at, size_t length, bool bigEndian = true)
        {
            // The bytes 01 12 give 0x112 when the big end comes first, otherwise 0x1201.
            size_t number = 0;

            for (size_t i = 0; i < length && at + length <= data.size(); ++i)
                number = number << 8 | (juce::uint8) data[at + (bigEndian ? i : length - 1 - i)];

            return number;
        }

        Bytes findExif (Bytes file)
        {
            if (file.starts_with ("\x89PNG"))
            {
                // After a signature of 8 bytes, each chunk has 4 bytes of length, 4 of type, the
                // data and 4 of checksum. The length counts the data alone, hence the 12.
                for (size_t at = 8; at + 12 <= file.size(); at += 12 + numberAt (file, at, 4))
                    if (file.substr (at + 4, 4) == "eXIf")
                        return file.substr (at + 8, numberAt (file, at, 4));
            }
            else if (file.starts_with ("\xff\xd8"))
            {
                constexpr size_t exif = 0xffe1, picture = 0xffda;

                // A segment's length includes its own two bytes but not the marker's. The search
                // ends where the compressed picture begins, as no more headers are expected there.
                for (size_t at = 2; at + 10 <= file.size() && file[at] == '\xff'
                      && numberAt (file, at, 2) != picture; at += 2 + numberAt (file, at + 2, 2))
                    if (numberAt (file, at, 2) == exif && file.substr (at + 4, 4) == "Exif")
                        return file.substr (at + 10, numberAt (file, at + 2, 2));
            }

            return {};
        }
    }

    Orientation Orientation::ofPhotograph (const juce::MemoryBlock& file)
    {
        constexpr size_t orientationTag = 0x112, entrySize = 12;
        const auto exif = findExif ({ file.begin(), file.getSize() });
        const auto number = [&] (size_t at, size_t length) { return numberAt (exif, at, length, exif.starts_with ("MM")); };
        const auto table = number (4, 4);

        // A table starts with its number of entries in 2 bytes. With the table at 8, the second
        // entry lies at 22 and its value at 30. Without Exif data every number is 0, so the loop
        // doesn't run.
        for (size_t i = 0; i < number (table, 2); ++i)
            if (const auto entry = table + 2 + i * entrySize; number (entry, 2) == orientationTag)
                return { (int) number (entry + 8, 2) };

        return {};
    }

    Orientation Orientation::ofDisplayMatrix (const int32_t* m)
    {
        // In 64 bits, since the absolute value of the smallest 32-bit number wouldn't fit into 32.
        const int64_t a = m[0], b = m[1], c = m[3], d = m[4];

        // Where b outweighs a, rows become columns. A clockwise quarter turn has a = 0, b = 65536,
        // c = -65536, d = 0 and gives 6.
        if (std::abs (b) > std::abs (a))
            return { b > 0 ? (c > 0 ? 5 : 6) : (c < 0 ? 7 : 8) };

        return { a >= 0 ? (d >= 0 ? 1 : 4) : (d >= 0 ? 2 : 3) };
    }

    void Orientation::apply (const Pixels& stored, const Pixels& shown) const
    {
        const bool fromRight = number == 2 || number == 3 || number == 7 || number == 8,
            fromBottom = number == 3 || number == 4 || number == 6 || number == 7;
        const long across = fromRight ? -1 : 1, down = fromBottom ? -stored.width : stored.width;
        // The stored pixel that is shown at the top left. For number 6 and 4 x 3 stored pixels it
        // is 8, at the bottom left; a step to the right is then -4 and a step down 1.
        const auto* origin = stored.data + (fromRight ? stored.width - 1 : 0)
                           + (fromBottom ? (long) (stored.height - 1) * stored.width : 0);
        const auto xStep = swapsSides() ? down : across, yStep = swapsSides() ? across : down;

        inBands (shown.height, 32, [&] (long first, long end)
        {
            for (long y = first; y < end; ++y)
                for (long x = 0; x < shown.width; ++x)
                    shown.data[y * shown.width + x] = origin[x * xStep + y * yStep];
        });
    }

    void Orientation::apply (Still& still) const
    {
        if (isUpright())
            return;

        // The pixels can't be rearranged in place, so they are read from a copy. `stored` keeps
        // the old width and height, and so must be made before the swap.
        auto pixels = still.pixels;
        const Pixels stored { pixels.data(), still.width, still.height };

        if (swapsSides())
            std::swap (still.width, still.height);

        apply (stored, still.view());
    }
}
