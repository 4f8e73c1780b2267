/*
 * Builds a Photoshop document in memory: header, resolution, layers, and at the end the flattened
 * picture. The format puts a length before most blocks, so their contents are gathered in a stream
 * of their own, which writeBlock() then appends behind its size. The records of the layers and
 * their channels grow in two separate streams, since the file wants the last record before the
 * first channel. Adjustments and effects have become named layers by then, through
 * withNamedLayers().
 */
#include <platform/media/Media.h>
#include <platform/media/PackBits.h>
#include <platform/media/PsdWriter.h>
#include <qdfcore/Compositor.h>
#include <qdfcore/ImageWriter.h>
#include <qdfcore/NamedLayers.h>
#include <toolkit/WorkPool.h>

using juce::MemoryOutputStream;

namespace
{
    // Alpha, red, green and blue; packedRows is the number by which the file marks this
    // compression.
    constexpr int numChannels = 4, packedRows = 1;

    // One byte of each pixel, or a mask: the lengths of the rows, then the packed rows.
    class Plane
    {
    public:
        // getRow (y, row) fills in one byte for each pixel, and one buffer serves all rows.
        // Without width or height nothing is packed, and size() is 0.
        template <typename GetRow>
        Plane (int width, int height, GetRow getRow)
        {
            std::vector<uint8_t> row ((size_t) width);

            for (int y = 0; y < height && width > 0; ++y)
            {
                getRow (y, row.data());
                const auto before = rows.size();
                media::packRow (rows, row.data(), width);
                // The length of a packed row is what the buffer has grown by.
                lengths.push_back ((uint16_t) (rows.size() - before));
            }
        }

        size_t size() const    { return 2 * lengths.size() + rows.size(); }

        // Separate from the rows, because the flattened picture has the lengths of all its
        // channels before the first row.
        void writeLengths (MemoryOutputStream& out) const
        {
            for (auto length : lengths)
                out.writeShortBigEndian ((short) length);
        }

        void writeRows (MemoryOutputStream& out) const    { out.write (rows.data(), rows.size()); }

    private:
        std::vector<uint16_t> lengths;
        std::vector<uint8_t> rows;
    };

    // Of the order alpha, red, green, blue
    Plane planeOf (const uint32_t* pixels, int width, int height, int channel)
    {
        // Channel 0 is shifted by 24, which gives alpha, and channel 3 by 0, which gives blue. The
        // pixels may be null when the height is 0, as no row is asked for then.
        return Plane (width, height, [=, shift = 24 - 8 * channel] (int y, uint8_t* row)
        {
            const auto* from = pixels + (size_t) y * (size_t) width;
            std::transform (from, from + width, row, [=] (uint32_t p) { return (uint8_t) (p >> shift); });
        });
    }

    // These documents have one mask a layer, which does what all of them did.
    std::optional<LayerMask> joinedMask (const LayerData& layer)
    {
        // One mask is passed on unchanged, with its flags.
        if (layer.masks.size() < 2)
            return layer.masks.empty() ? std::nullopt : std::optional (layer.masks[0]);

        LayerMask joined = layer.masks[0];
        // 255 changes nothing in a product, so the loop can start with it: defaults of 128 and 128
        // give 64.
        joined.defaultColour = 255;

        for (auto& mask : layer.masks)
        {
            // The union covers what each mask has values for. Where one of them doesn't reach, its
            // at() gives its default.
            joined.bounds = joined.bounds.getUnion (mask.bounds);
            joined.defaultColour = (uint8_t) (joined.defaultColour * mask.defaultColour / 255);
        }

        // These belonged to the first mask's bounds; the new ones follow the union, row by row.
        joined.values.clear();

        for (int y = joined.bounds.getY(); y < joined.bounds.getBottom(); ++y)
            for (int x = joined.bounds.getX(); x < joined.bounds.getRight(); ++x)
            {
                // Adding 127 rounds to the nearest value: 128 times 127 gives 64 instead of 63.
                uint8_t value = 255;

                for (auto& mask : layer.masks)
                    value = (uint8_t) ((value * mask.at (x, y) + 127) / 255);

                joined.values.push_back (value);
            }

        return joined;
    }

    // The size doesn't include its own four bytes. An empty block is written as a plain 0.
    void writeBlock (MemoryOutputStream& out, const MemoryOutputStream& block)
    {
        out.writeIntBigEndian ((int) block.getDataSize());
        out << block;
    }

    // Top, left, bottom, right, the order in which PSDImage reads them.
    void writeBounds (MemoryOutputStream& out, juce::Rectangle<int> bounds)
    {
        for (int edge : { bounds.getY(), bounds.getX(), bounds.getBottom(), bounds.getRight() })
            out.writeIntBigEndian (edge);
    }

    // In bytes, with the one for the length, so 43 are left for the text.
    constexpr size_t longestName = 44;

    // Readers take the spaces that fill it up for a part of the name.
    void writeName (MemoryOutputStream& out, const LayerData& layer)
    {
        constexpr size_t ofGroup = 16;
        const auto text = layer.name.toStdString();
        // A multiple of four that includes the length byte, so no padding has to follow: "Sky"
        // takes 4 bytes, a name of four letters 8.
        const auto size = layer.kind == LayerData::LAYER_STARTGROUP ? ofGroup : std::min (longestName, (text.size() + 4) / 4 * 4);
        const auto used = std::min (text.size(), size - 1);
        out.writeByte ((char) (size - 1));
        out.write (text.data(), used);
        out.writeRepeatedByte (' ', size - 1 - used);
    }

    // The name above is short, and every program reads the letters of other languages there in its own way.
    void writeUnicodeName (MemoryOutputStream& out, const juce::String& name)
    {
        // Not needed when the short name already holds everything: as many bytes as letters means
        // plain ASCII, and fewer than 44 fit uncut.
        if (const auto size = name.getNumBytesAsUTF8(); size < longestName && size == (size_t) name.length())
            return;

        MemoryOutputStream letters;

        // Goes by units of UTF-16, so a letter beyond 0xffff is written as two.
        for (const auto* unit = name.toUTF16().getAddress(); *unit != 0; ++unit)
            letters.writeShortBigEndian ((short) *unit);

        const auto count = (int) letters.getDataSize() / 2;
        // The size is even, so the remainder is 0 or 2, and that many zeros fill it up: 6 bytes
        // become 8. The count was taken before, so it leaves them out.
        letters.writeRepeatedByte (0, letters.getDataSize() % 4);
        out.write ("8BIMluni", 8);
        // The 4 is for the count that follows.
        out.writeIntBigEndian ((int) letters.getDataSize() + 4);
        out.writeIntBigEndian (count);
        out << letters;
    }

    // The record goes to `out`, what it announces to `pictures`.
    void writeLayer (MemoryOutputStream& out, MemoryOutputStream& pictures, const LayerData& layer)
    {
        const auto pixels = layer.getImageData();
        const auto area = (size_t) layer.bounds.getWidth() * (size_t) layer.bounds.getHeight();
        // With fewer pixels than its bounds need, a layer is written as empty, so planeOf() can't
        // read past their end.
        const auto bounds = pixels != nullptr && pixels->size() >= area ? layer.bounds : juce::Rectangle<int>();
        const auto mask = joinedMask (layer);

        const auto writeChannel = [&] (int id, const Plane& plane)
        {
            out.writeShortBigEndian ((short) id);
            // The 2 is for the number of the compression, which goes ahead of the data in
            // `pictures`.
            out.writeIntBigEndian ((int) (2 + plane.size()));
            pictures.writeShortBigEndian (plane.size() > 0 ? packedRows : 0);
            plane.writeLengths (pictures);
            plane.writeRows (pictures);
        };

        writeBounds (out, bounds);
        // Has to agree with the number of calls of writeChannel() below, or readers lose their
        // place in the record.
        out.writeShortBigEndian ((short) (numChannels + (mask ? 1 : 0)));

        // Optional because a Plane can't be made empty. Each task fills its own slot, and the
        // writing waits until they are done, since writeChannel() appends to shared streams in a
        // fixed order.
        std::array<std::optional<Plane>, numChannels> planes;
        WorkPool::run (numChannels,
                       [&] (int c) { planes[(size_t) c] = planeOf (pixels ? pixels->data() : nullptr, bounds.getWidth(),
                                                                   bounds.getHeight(), c); });

        // c - 1 turns the order alpha, red, green, blue into the ids -1, 0, 1, 2.
        for (int c = 0; c < numChannels; ++c)
            writeChannel (c - 1, *planes[(size_t) c]);

        if (mask)
            writeChannel (-2, Plane (mask->bounds.getWidth(), mask->bounds.getHeight(),
                                     [&, width = mask->bounds.getWidth()] (int y, uint8_t* row)
            {
                std::copy_n (mask->values.data() + (size_t) y * (size_t) width, width, row);
            }));

        out.write ("8BIM", 4);
        out.write (LayerData::getBlendString (layer.blendMode), 4);
        out.writeByte ((char) layer.opacity);
        out.writeByte (0);                      // clipping
        out.writeByte ((char) layer.flags);
        out.writeByte (0);

        MemoryOutputStream extra, maskBlock;

        if (mask)
        {
            // Twenty bytes: four edges, the colour, the flags and two to fill up.
            writeBounds (maskBlock, mask->bounds);
            maskBlock.writeByte ((char) mask->defaultColour);
            maskBlock.writeByte ((char) mask->flags);
            maskBlock.writeShort (0);
        }

        writeBlock (extra, maskBlock);
        extra.writeInt (0);                     // blending ranges
        writeName (extra, layer);

        // That of pixels would tell other programs to draw once more what is in them: text, effects.
        if (layer.kind != LayerData::LAYER_NORMAL || bounds.isEmpty())
            extra << layer.userData;
        else
            writeUnicodeName (extra, layer.name);

        writeBlock (out, extra);
    }

    void writeResolution (MemoryOutputStream& out, int dpi)
    {
        MemoryOutputStream block;
        // The length is given because the text contains zeros. 0x03ed is 1005, the number that
        // readResources() looks for; an empty name and the size 16 follow, for two directions of
        // eight bytes.
        block.write ("8BIM\x03\xed\0\0\0\0\0\x10", 12);

        for (int direction = 0; direction < 2; ++direction)
        {
            // Fixed point with 16 bits behind the point: 300 becomes 0x012c0000.
            block.writeIntBigEndian (dpi << 16);
            block.writeShortBigEndian (1);      // a pixel an inch
            block.writeShortBigEndian (1);
        }

        writeBlock (out, block);
    }
}

std::unique_ptr<MemoryOutputStream> PSDWriter::write (const ImageReader& document, const ImageReader::Progress& progress)
{
    // Tested before any work is done.
    constexpr int largestSide = 30000;

    if (std::max (document.width, document.height) > largestSide)
        throw media::Error (media::Error::unsupported, "Photoshop documents have at most 30000 pixels a side.");

    auto out = std::make_unique<MemoryOutputStream>();
    // The sign, version 1 and six bytes that have to be zero.
    out->write ("8BPS\0\1\0\0\0\0\0\0", 12);
    out->writeShortBigEndian (numChannels);
    out->writeIntBigEndian (document.height);
    out->writeIntBigEndian (document.width);
    out->writeShortBigEndian (8);               // bits
    out->writeShortBigEndian (3);               // RGB
    out->writeInt (0);                          // no table of colours
    writeResolution (*out, document.dpi);

    const auto layers = withNamedLayers (document.layers);
    MemoryOutputStream info, pictures, section;
    info.writeShortBigEndian ((short) -(int) layers.size());        // negative: the flattened picture is transparent

    for (size_t i = 0; i < layers.size(); ++i)
    {
        writeLayer (info, pictures, layers[i]);

        // The one more is for the flattened picture: after the last of 4 layers this reports 0.8.
        if (progress && ! progress ((float) (i + 1) / (float) (layers.size() + 1)))
            return nullptr;
    }

    // The channels follow the last record, in the same order of layers.
    info << pictures;
    // One zero if the size is odd, written before writeBlock() measures it, so the length counts
    // it.
    info.writeRepeatedByte (0, info.getDataSize() % 2);
    writeBlock (section, info);
    section.writeInt (0);                       // no mask of the whole document
    writeBlock (*out, section);

    // What programs show that don't know layers
    const auto flat = document.flatImage != nullptr ? document.flatImage : composite (document);
    // A copy, because the flat image is shared and constant. Without one it is empty, and the
    // width of 0 below keeps the planes from reading it.
    std::vector<uint32_t> overWhite (flat ? flat->data() : nullptr, flat ? flat->data() + flat->size() : nullptr);
    std::vector<Plane> planes;

    // Goes with the negative count above, which announces a transparent picture. Without layers
    // the count is 0 and the colours stay as they are.
    if (! layers.empty())
        std::ranges::transform (overWhite, overWhite.begin(), media::mixedWithWhite);

    // Here alpha comes last, unlike in the layers.
    for (int channel : { 1, 2, 3, 0 })
        planes.push_back (planeOf (overWhite.data(), flat ? document.width : 0, document.height, channel));

    // Stands once for all channels. The lengths of the four planes follow, then their rows, hence
    // two loops.
    out->writeShortBigEndian (packedRows);

    for (auto& plane : planes)
        plane.writeLengths (*out);

    for (auto& plane : planes)
        plane.writeRows (*out);

    return out;
}
