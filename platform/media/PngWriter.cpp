/*
 * Filters and deflates a picture in bands of rows that run in parallel, then joins them into the
 * one zlib stream of a PNG. Each band yields raw deflate data, its own Adler-32 checksum and its
 * unpacked size. The loop at the end takes them in order, puts the zlib header before the first
 * and the combined checksum behind the last. The colour profile and the resolution have to be
 * appended before the pixels.
 */
#include <platform/media/PngWriter.h>
#include <toolkit/WorkPool.h>
#include <zlib.h>

namespace media
{
    namespace
    {
        using Bytes = std::vector<juce::uint8>;

        void append (Bytes& to, juce::uint32 number)
        {
            for (int shift = 24; shift >= 0; shift -= 8)
                to.push_back ((juce::uint8) (number >> shift));
        }

        void appendChunk (Bytes& file, FourCC name, const Bytes& contents)
        {
            // The length counts the contents alone, while the checksum also covers the name, so
            // the start is taken between the two.
            append (file, (juce::uint32) contents.size());
            const auto start = file.size();
            append (file, name);
            file.insert (file.end(), contents.begin(), contents.end());
            append (file, (juce::uint32) crc32_z (0, file.data() + start, file.size() - start));
        }

        // Rows as the differences to the row above, which compress best for their price.
        Bytes filteredRows (const Pixels& pixels, int first, int end, int bytesPerPixel)
        {
            constexpr juce::uint8 filterUp = 2;
            Bytes rows ((size_t) (end - first) * ((size_t) (pixels.width * bytesPerPixel) + 1));
            auto* to = rows.data();
            // Stands in for the row above the top of the picture. A later band reads the real row
            // above it from the unfiltered pixels, so bands don't wait for each other.
            const std::vector<juce::uint32> black ((size_t) pixels.width);

            for (int y = first; y < end; ++y)
            {
                const auto* row = pixels.data + (size_t) y * (size_t) pixels.width;
                const auto* above = y > 0 ? row - pixels.width : black.data();
                *to++ = filterUp;

                for (int x = 0; x < pixels.width; ++x, to += bytesPerPixel)
                {
                    // The cast keeps the lowest 8 bits, so differences wrap: a 5 under a 10 gives
                    // 251, and 10 + 251 is 5 again in 8 bits. It also drops the higher channels
                    // that the shift leaves.
                    const auto difference = [&] (int shift) { return (juce::uint8) ((row[x] >> shift) - (above[x] >> shift)); };
                    to[0] = difference (16);
                    to[1] = difference (8);
                    to[2] = difference (0);

                    if (bytesPerPixel == 4)
                        to[3] = difference (24);
                }
            }

            return rows;
        }

        // A piece of one compressed stream: all but the last end on a whole byte without closing it.
        Bytes compress (const Bytes& rows, bool last)
        {
            constexpr int withoutHeader = -15, mostMemory = 9;
            z_stream stream {};

            if (deflateInit2 (&stream, Z_BEST_SPEED, Z_DEFLATED, withoutHeader, mostMemory, Z_DEFAULT_STRATEGY) != Z_OK)
                throw Error (Error::noMemory, "There is not enough memory for the picture.");

            // The bound is meant for a stream finished in one go. A sync flush adds an empty
            // block, for which there are the 16 bytes more.
            Bytes packed (deflateBound (&stream, rows.size()) + 16);
            stream.next_in = const_cast<juce::uint8*> (rows.data());
            stream.avail_in = (uInt) rows.size();
            stream.next_out = packed.data();
            stream.avail_out = (uInt) packed.size();
            deflate (&stream, last ? Z_FINISH : Z_SYNC_FLUSH);
            packed.resize (stream.total_out);
            deflateEnd (&stream);
            return packed;
        }
    }

    juce::MemoryBlock encodePng (const Pixels& pixels, int depth, int dpi, const juce::MemoryBlock& iccProfile)
    {
        constexpr int rowsPerBand = 64;

        struct Band
        {
            Bytes packed;
            uLong checksum;
            size_t size;
        };

        // Rounds up: 130 rows make (130 + 63) / 64 = 3 bands, the last with 2 rows.
        std::vector<Band> bands ((size_t) ((pixels.height + rowsPerBand - 1) / rowsPerBand));

        // Each call writes to its own element, so no lock is needed. The checksums start at 1, the
        // Adler-32 of no data, as combining them requires.
        WorkPool::run ((int) bands.size(), [&] (int i)
        {
            const auto rows = filteredRows (pixels, i * rowsPerBand, std::min (pixels.height, (i + 1) * rowsPerBand), depth / 8);
            bands[(size_t) i] = { compress (rows, i + 1 == (int) bands.size()), adler32_z (1, rows.data(), rows.size()), rows.size() };
        });

        Bytes file { 0x89, 'P', 'N', 'G', '\r', '\n', 0x1a, '\n' };

        Bytes header;
        append (header, (juce::uint32) pixels.width);
        append (header, (juce::uint32) pixels.height);
        const juce::uint8 colourType = depth == 32 ? 6 : 2;
        header.insert (header.end(), { 8, colourType, 0, 0, 0 });
        appendChunk (file, 'IHDR', header);

        if (! iccProfile.isEmpty())
        {
            Bytes profile { 'I', 'C', 'C', 0, 0 };
            auto size = compressBound (iccProfile.getSize());
            profile.resize (5 + size);
            // Takes the room from size and leaves the used length there.
            compress2 (profile.data() + 5, &size, (const Bytef*) iccProfile.getData(), iccProfile.getSize(), Z_BEST_COMPRESSION);
            profile.resize (5 + size);
            appendChunk (file, 'iCCP', profile);
        }

        Bytes resolution;
        // 300 dpi are 300 / 0.0254, rounded 11811 dots per metre.
        const auto dotsPerMetre = (juce::uint32) juce::roundToInt (dpi / 0.0254);
        append (resolution, dotsPerMetre);
        append (resolution, dotsPerMetre);
        resolution.push_back (1);
        appendChunk (file, 'pHYs', resolution);

        uLong checksum = adler32 (0, nullptr, 0);

        for (size_t i = 0; i < bands.size(); ++i)
        {
            auto& band = bands[i];
            // Needs the unpacked length of the band that is added, not the packed one.
            checksum = adler32_combine (checksum, band.checksum, (z_off_t) band.size);

            if (i == 0)
                band.packed.insert (band.packed.begin(), { 0x78, 0x01 });

            if (i + 1 == bands.size())
                append (band.packed, (juce::uint32) checksum);

            appendChunk (file, 'IDAT', band.packed);
        }

        appendChunk (file, 'IEND', {});
        return { file.data(), file.size() };
    }
}
