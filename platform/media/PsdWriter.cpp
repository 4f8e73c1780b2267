/*
 * Writes a transparent picture twice into one Photoshop document: as a layer with its plain
 * colours, and as the flattened picture with the colours mixed with white. A Plane holds one
 * channel packed row by row, and both places use it. Blocks are built in memory first, since their
 * length stands before their contents, and the sections have to follow each other in the order of
 * the calls.
 */
#include <platform/media/PackBits.h>
#include <platform/media/PsdWriter.h>

namespace media
{
    using juce::MemoryOutputStream;

    namespace
    {
        constexpr int packedRows = 1;
        // The ids of the channels, and where a pixel has them.
        constexpr std::pair<short, int> channels[] { { 0, 16 }, { 1, 8 }, { 2, 0 }, { -1, 24 } };

        struct Plane
        {
            // Packs a channel once and keeps the lengths apart from the rows, because the file
            // wants the lengths first. The growth of rows during packRow is the length of a packed
            // row.
            Plane (const Pixels& pixels, int shift, bool overWhite)
            {
                std::vector<uint8_t> row ((size_t) pixels.width);

                for (const auto* from = pixels.data; from < pixels.data + (size_t) pixels.height * row.size(); from += row.size())
                {
                    std::transform (from, from + row.size(), row.begin(),
                                    [=] (auto p) { return (uint8_t) ((overWhite ? mixedWithWhite (p) : p) >> shift); });
                    const auto before = rows.size();
                    packRow (rows, row.data(), pixels.width);
                    lengths.writeShortBigEndian ((short) (rows.size() - before));
                }
            }

            MemoryOutputStream lengths;
            std::vector<uint8_t> rows;
        };

        void writeBlock (MemoryOutputStream& out, const MemoryOutputStream& block)
        {
            out.writeIntBigEndian ((int) block.getDataSize());
            out << block;
        }

        void writeResources (MemoryOutputStream& out, int dpi, const juce::MemoryBlock& profile)
        {
            MemoryOutputStream block;
            block.write ("8BIM\x03\xed\0\0\0\0\0\x10", 12);

            // The resolution has 16 bits behind the point: 300 dpi become 0x012c0000. Four numbers
            // of 4 bytes make the 16 announced by the 0x10 above.
            for (int number : { dpi << 16, 0x10001, dpi << 16, 0x10001 })      // across and down, in inches
                block.writeIntBigEndian (number);

            if (! profile.isEmpty())
            {
                block.write ("8BIM\x04\x0f\0\0", 8);
                block.writeIntBigEndian ((int) profile.getSize());
                block << profile;
                // Keeps the next resource at an even place. The size written above leaves this
                // byte out.
                block.writeRepeatedByte (0, profile.getSize() % 2);
            }

            writeBlock (out, block);
        }

        void writeLayer (MemoryOutputStream& out, const Pixels& pixels)
        {
            // The description of the layer holds the sizes of its channels and stands before their
            // data, so the two grow side by side and are joined at the end.
            MemoryOutputStream info, picture, section;
            info.writeShortBigEndian (-1);          // one layer; negative: the flattened picture is transparent

            for (int edge : { 0, 0, pixels.height, pixels.width })
                info.writeIntBigEndian (edge);

            info.writeShortBigEndian (std::size (channels));

            for (auto [id, shift] : channels)
            {
                const Plane plane (pixels, shift, false);
                const auto before = picture.getDataSize();
                picture.writeShortBigEndian (packedRows);
                picture << plane.lengths;
                picture.write (plane.rows.data(), plane.rows.size());
                info.writeShortBigEndian (id);
                // Counts the 2 bytes of the packing method and the table of lengths too, not just
                // the rows.
                info.writeIntBigEndian ((int) (picture.getDataSize() - before));
            }

            // Opaque and visible; of the rest only a name.
            info.write ("8BIMnorm\xff\0\0\0" "\0\0\0\x10" "\0\0\0\0" "\0\0\0\0" "\x07Layer 1", 32);
            info << picture;
            // Unlike the padding of the profile, this byte is added before the length is taken and
            // so is counted.
            info.writeRepeatedByte (0, info.getDataSize() % 2);
            writeBlock (section, info);
            section.writeInt (0);                   // no mask of the whole document
            writeBlock (out, section);
        }
    }

    juce::uint32 mixedWithWhite (juce::uint32 pixel)
    {
        // Adding 127 rounds to the nearest: black at alpha 128 gives 255 - (255 * 128 + 127) / 255
        // = 127. Alpha 0 gives white, and alpha 255 leaves the colour as it is.
        const auto channel = [=] (int shift) { return (255 - ((255 - (pixel >> shift & 255)) * (pixel >> 24) + 127) / 255) << shift; };
        return (pixel & 0xff000000) | channel (16) | channel (8) | channel (0);
    }

    juce::MemoryBlock encodeTransparentPsd (const Pixels& pixels, int dpi, const juce::MemoryBlock& iccProfile)
    {
        // The limit also keeps the length of a packed row within a short: with one more byte for
        // 128 plain ones, 30000 become 30235.
        if (std::max (pixels.width, pixels.height) > 30000)
            throw Error (Error::unsupported, "Photoshop documents have at most 30000 pixels a side.");

        MemoryOutputStream out;
        out.write ("8BPS\0\1\0\0\0\0\0\0\0\4", 14);
        out.writeIntBigEndian (pixels.height);
        out.writeIntBigEndian (pixels.width);
        out.write ("\0\x08\0\3\0\0\0\0", 8);        // 8 bits, RGB, no table of colours
        writeResources (out, dpi, iccProfile);
        writeLayer (out, pixels);

        // The lengths of all channels precede the first row, so the planes must be kept for a
        // second pass. A list builds them in place; their streams can't be copied.
        std::list<Plane> planes;
        out.writeShortBigEndian (packedRows);

        for (auto [id, shift] : channels)
            out << planes.emplace_back (pixels, shift, true).lengths;

        for (auto& plane : planes)
            out.write (plane.rows.data(), plane.rows.size());

        return out.getMemoryBlock();
    }
}
