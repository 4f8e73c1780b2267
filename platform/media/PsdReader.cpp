/*
 * Reads the flattened picture of a Photoshop file into 32-bit pixels and ignores the layers,
 * except for their number and its sign. It walks through the file in order: header, palette,
 * resources, layers, then the channels, which are unpacked one behind the other and put together
 * pixel by pixel at the end. Sizes from the file are compared with what is left of it before they
 * are used. Where the flattened colours are mixed with white, the mixing is undone with the alpha.
 */
#include <platform/media/PackBits.h>
#include <platform/media/StillFormats.h>

namespace media
{
    namespace
    {
        enum Mode { grey = 1, indexed = 2, rgb = 3, cmyk = 4, duotone = 8 };

        // The resources stand between the table of colours and the layers.
        juce::MemoryBlock readResource (juce::MemoryInputStream& in, juce::int64 start, juce::int64 end, int wanted)
        {
            // Starts from the front, so that two searches in the same resources don't depend on
            // each other's order.
            in.setPosition (start);

            while (in.getPosition() < end && in.readInt() == (int) juce::ByteOrder::makeInt ('8', 'B', 'I', 'M'))
            {
                const int number = in.readShortBigEndian();
                // Length 0 skips 1 byte, 3 skips 3 and 4 skips 5: together with the length byte
                // that is even.
                in.skipNextBytes ((juce::uint8) in.readByte() | 1);      // the name, padded to an even number with its length
                const auto size = in.readIntBigEndian();

                if (size < 0 || size > end - in.getPosition())
                    break;

                if (number == wanted)
                {
                    juce::MemoryBlock data;
                    in.readIntoMemoryBlock (data, size);
                    return data;
                }

                // The padding isn't counted in the size: data of 5 bytes takes 6.
                in.skipNextBytes (size + (size & 1));
            }

            return {};
        }

        // Negative when the flattened picture is transparent. Layers of 16 bits stand in a block of their own, behind an empty list.
        int countLayers (std::string_view section)
        {
            // The key and the length of that block take 8 + 4 bytes, then comes the number.
            // Otherwise it follows the 4 bytes of the list's length. The explicit 4 is needed
            // because the literal would end at its first zero.
            const auto own = section.starts_with (std::string_view ("\0\0\0\0", 4)) ? section.find ("8BIMLr16") : std::string_view::npos;
            const auto at = own != std::string_view::npos ? own + 12 : 4;
            // The cast brings the sign back: 0xffff is -1, not 65535. A section too short for a
            // number has no layers.
            return at + 2 <= section.size() ? (juce::int16) juce::ByteOrder::bigEndianShort (section.data() + at) : 0;
        }

        juce::uint32 withoutWhite (juce::uint32 value, juce::uint32 alpha)
        {
            // The inverse of mixing with white: a stored 177 at alpha 128 gives (78 * 255 + 64) /
            // 128 = 155, so 100. The limit of 255 keeps the unsigned subtraction from wrapping
            // when a value is darker than its alpha allows.
            return alpha == 0 ? 0 : 255 - std::min (255u, ((255 - value) * 255 + alpha / 2) / alpha);
        }
    }

    Still readPsd (const juce::MemoryBlock& file)
    {
        const auto damaged = [] { return damagedPicture ("the Photoshop file is cut off or damaged."); };
        const auto* data = (const juce::uint8*) file.getData();
        const auto* fileEnd = data + file.getSize();
        juce::MemoryInputStream in (file, false);

        const auto section = [&]
        {
            // Unsigned, so that a length with its highest bit set counts as too large and not as
            // negative. Afterwards the stream stands at the contents, and the caller gets their
            // end.
            const auto size = (juce::uint32) in.readIntBigEndian();

            if (size > (juce::uint64) in.getNumBytesRemaining())
                throw damaged();

            return in.getPosition() + size;
        };

        if (in.setPosition (4); in.readShortBigEndian() == 2)
            throw damagedPicture ("Photoshop's large document format is not supported.");

        in.setPosition (12);
        const int channels = in.readShortBigEndian();
        // The declarators are worked off from left to right, which has to match the file: height
        // first.
        const auto height = in.readIntBigEndian(), width = in.readIntBigEndian();
        // 8 bits give 1 and 16 give 2. Depths of 1 and 32 give 0 and 4, which are refused below.
        const int bytes = in.readShortBigEndian() / 8, mode = in.readShortBigEndian();
        const int colours = mode == rgb ? 3 : mode == cmyk ? 4 : 1;

        if (in.getNumBytesRemaining() < 16)
            throw damaged();

        if ((bytes != 1 && bytes != 2) || channels < colours
             || (mode != grey && mode != indexed && mode != rgb && mode != cmyk && mode != duotone))
            throw damagedPicture ("Photoshop files of this colour mode are not supported.");

        needCredibleSize (width, height);
        const auto paletteEnd = section();
        const auto* palette = data + in.getPosition();

        // Three tables of 256 bytes, first red, then green, then blue. An 8-bit index thus stays
        // inside them.
        if (mode == indexed && paletteEnd - in.getPosition() < 768)
            throw damaged();

        in.setPosition (paletteEnd);
        const auto resourcesEnd = section();
        const auto resources = in.getPosition();
        constexpr int profile = 1039, versionInfo = 1057, hasFlattenedAt = 4;
        auto iccProfile = readResource (in, resources, resourcesEnd, profile);
        const auto version = readResource (in, resources, resourcesEnd, versionInfo);

        in.setPosition (resourcesEnd);
        const auto layersEnd = section();
        const auto numLayers = countLayers ({ file.begin() + in.getPosition(), (size_t) (layersEnd - in.getPosition()) });
        in.setPosition (layersEnd);

        // Without layers the flattened picture is the whole document, so the flag doesn't matter
        // then.
        if (numLayers != 0 && version.getSize() > hasFlattenedAt && version[hasFlattenedAt] == 0)
            throw damagedPicture ("the Photoshop file holds only layers. Save it with \"Maximize Compatibility\".");

        // Each channel is a picture of its own. The first one behind the colours is the transparency.
        const int used = std::min (channels, colours + 1);
        const auto rowSize = (size_t) width * (size_t) bytes, numRows = (size_t) height * (size_t) used;
        const bool packed = in.readShortBigEndian() == 1;
        const auto* lengths = data + in.getPosition();
        // The table has a 2-byte length for each row of all channels in the file, also of those
        // that aren't used. So the rows begin behind the whole table.
        const auto* row = lengths + (packed ? (size_t) height * (size_t) channels * 2 : 0);

        if (const size_t most = packed ? mostBytesOfPackedByte : 1; rowSize * numRows > (size_t) in.getNumBytesRemaining() * most)
            throw damaged();    // before it gets memory: a few bytes can claim any size

        auto still = emptyStill (width, height);
        still.iccProfile = std::move (iccProfile);
        needMemoryFor (rowSize * numRows);
        std::vector<juce::uint8> planes (rowSize * numRows);

        // From here on the table is known to lie within the file, and the rest behind row can't be
        // negative when the loop casts it.
        if (row > fileEnd)
            throw damaged();

        for (size_t i = 0; i < numRows; ++i)
        {
            auto* to = planes.data() + i * rowSize;
            const size_t length = packed ? juce::ByteOrder::bigEndianShort (lengths + 2 * i) : rowSize;

            if (length > (size_t) (fileEnd - row) || (packed && ! unpackRow (row, row + length, to, to + rowSize)))
                throw damaged();

            if (! packed)
                std::copy_n (row, rowSize, to);

            row += length;
        }

        still.depth = used > colours ? 32 : 24;
        const auto number = still.pixels.size();
        const auto storedAt = [&] (int channel, size_t i)
        {
            // Channels lie one behind the other. Of 16 bits this takes the first byte, which is
            // the higher one: 0x80ff counts as 0x80.
            return (juce::uint32) planes[((size_t) channel * number + i) * (size_t) bytes];
        };

        // Mixed with white, a channel can't fall below 255 minus alpha, so both add up to 255 or
        // more; 250 leaves some room for rounding. At alpha 100 the darkest is 155, so a stored 20
        // shows plain colours. One such pixel decides for the whole picture.
        bool isOverWhite = numLayers < 0 && mode != indexed && used > colours;

        // Some programs announce colours mixed with white and write plain ones. Those are darker than white would let them be, but
        // for pixels that can't be seen, which others leave black.
        for (size_t i = 0; i < number && isOverWhite; ++i)
            for (int channel = 0; channel < colours; ++channel)
                isOverWhite = isOverWhite && (storedAt (colours, i) == 0 || storedAt (channel, i) + storedAt (colours, i) >= 250);

        for (size_t i = 0; i < number; ++i)
        {
            const auto stored = [&] (int channel) { return storedAt (channel, i); };
            const auto alpha = used > colours ? stored (colours) : 255u;
            const auto sample = [&] (int channel) { return isOverWhite && alpha < 255 ? withoutWhite (stored (channel), alpha)
                                                                                      : stored (channel); };
            const auto word = [] (juce::uint32 r, juce::uint32 g, juce::uint32 b) { return r << 16 | g << 8 | b; };
            juce::uint32 colour;

            // Ink and black are multiplied: 200 with a black of 128 gives 200 * 128 / 255 = 100.
            // Grey and duotone reach the last branch, where their one channel serves as all three
            // colours.
            if (mode == rgb)
                colour = word (sample (0), sample (1), sample (2));
            else if (mode == cmyk)                                       // 255 stands for no ink
                colour = word (sample (0) * sample (3) / 255, sample (1) * sample (3) / 255, sample (2) * sample (3) / 255);
            else if (mode == indexed)
                colour = word (palette[sample (0)], palette[256 + sample (0)], palette[512 + sample (0)]);
            else
                colour = word (sample (0), sample (0), sample (0));

            still.pixels[i] = alpha << 24 | colour;
        }

        return still;
    }
}
