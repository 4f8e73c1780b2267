/*
 * Turns a document into the bytes of a .qdf file, built in memory. The header and a preview come
 * first, then for each layer its record with the pixels, its extra block, its masks and its
 * children. Numbers are big-endian and variable data goes through writeBlock() with its size in
 * front, so the order of the calls is the format itself. Scrambling comes last, over the finished
 * bytes.
 */
#include <platform/media/Still.h>
#include <qdfcore/ImageWriter.h>
#include <qdfcore/QDFFormat.h>
#include <zlib.h>

using juce::MemoryOutputStream;

namespace
{
    constexpr juce::uint8 scramblingKey = 0xa5;      // readers find out which one it is

    // An empty block is just its size, four zero bytes.
    void writeBlock (MemoryOutputStream& out, const juce::MemoryBlock& block)
    {
        out.writeIntBigEndian ((int) block.getSize());
        out << block;
    }

    juce::MemoryBlock deflate (const void* data, size_t size)
    {
        // compressBound() gives the largest size the result can have, and compress() replaces it
        // by the real one, to which the block is then cut.
        auto length = compressBound ((uLong) size);
        juce::MemoryBlock packed (length);

        if (compress ((Bytef*) packed.getData(), &length, (const Bytef*) data, (uLong) size) != Z_OK)
            throw media::Error (media::Error::noMemory, "A layer can't be compressed.");

        packed.setSize (length);
        return packed;
    }

    void writePixels (MemoryOutputStream& out, const LayerData& layer)
    {
        const auto pixels = layer.getImageData();
        // Widened before multiplying, so that large bounds don't overflow an int.
        const auto number = (size_t) layer.bounds.getWidth() * (size_t) layer.bounds.getHeight();

        // Too few pixels for the bounds count as none, or the encoders would read past their end.
        // The JPEG2000 form has a single block, so one size of zero completes it.
        if (number == 0 || pixels == nullptr || pixels->size() < number)
        {
            out.writeShortBigEndian (LayerData::JPEG2000);
            out.writeIntBigEndian (0);
            return;
        }

        const media::Pixels picture { pixels->data(), layer.bounds.getWidth(), layer.bounds.getHeight() };
        out.writeShortBigEndian ((short) layer.compression);

        // Despite the name, this is zlib's deflate over the pixels as they lie in memory, four
        // bytes each.
        if (layer.compression == LayerData::LZW)
            writeBlock (out, deflate (pixels->data(), number * sizeof (uint32_t)));
        else if (layer.compression == LayerData::JPEG2000)
            writeBlock (out, media::encodeJp2 (picture, layer.qualityLevel));
        else
        {
            // JPEG has no alpha, so a second block carries it, one byte per pixel: 0x80ff0000
            // leaves 0x80 there. The layer's own quality level isn't used in this form.
            constexpr int goodQuality = 75;
            std::vector<uint8_t> alpha (number);
            std::transform (pixels->data(), pixels->data() + number, alpha.begin(), [] (uint32_t p) { return (uint8_t) (p >> 24); });
            writeBlock (out, media::encodeJpeg (picture, goodQuality));
            writeBlock (out, deflate (alpha.data(), number));
        }
    }

    // What layers and the children of layers have in common.
    void writeRecord (MemoryOutputStream& out, const LayerData& layer)
    {
        // The order is top, left, right, bottom: a layer at (10, 20) of 30 by 40 gives 20, 10, 40,
        // 60. Masks begin with the left edge instead.
        for (int edge : { layer.bounds.getY(), layer.bounds.getX(), layer.bounds.getRight(), layer.bounds.getBottom() })
            out.writeIntBigEndian (edge);

        out.write (LayerData::getBlendString (layer.blendMode), 4);
        out.writeByte ((char) layer.opacity);
        out.writeByte ((char) layer.flags);
        out.writeRepeatedByte (0, qdf::reservedInRecord);
        writePixels (out, layer);
    }

    // Passed to qdf::adjustment(), which decides which fields a kind has and in what order; these
    // methods only give each value its form.
    struct AdjustmentWriter
    {
        void version()                        { out.writeShortBigEndian (1); }
        void flag (bool value)                { out.writeShortBigEndian (value ? 1 : 0); }
        void int32 (int value)                { out.writeIntBigEndian (value); }
        // Goes through a signed byte, so 250 is written as -6, or 0xfffffffa. The lowest byte
        // still holds the value.
        void colour (uint8_t value)           { out.writeIntBigEndian ((signed char) value); }

        void hundredths (float value)
        {
            // Rounded before it is split, and both parts have the same sign: 1.25 becomes 1 and
            // 25, -1.25 becomes -1 and -25.
            const auto all = juce::roundToInt (value * 100);
            out.writeShortBigEndian ((short) (all / 100));
            out.writeShortBigEndian ((short) (all % 100));
        }

        MemoryOutputStream& out;
    };

    // Callers copy four bytes from the result without testing it, so each kind they let through
    // needs an entry in qdf::kindKeys.
    const char* keyOf (LayerData::LayerKind kind)
    {
        const auto found = std::find_if (std::begin (qdf::kindKeys), std::end (qdf::kindKeys), [=] (auto& k) { return k.kind == kind; });
        return found != std::end (qdf::kindKeys) ? found->text : nullptr;
    }

    void writeExtraBlock (MemoryOutputStream& out, const LayerData& layer)
    {
        // Collected apart, since its size must be written before it. Ordinary layers leave it
        // empty.
        MemoryOutputStream block;

        if (layer.isAdjustment() || layer.kind == LayerData::LAYER_EFFECT)
        {
            block.write (keyOf (layer.kind), 4);
            AdjustmentWriter writer { block };
            qdf::adjustment (layer, writer);
            block << layer.userData;
        }

        writeBlock (out, block.getMemoryBlock());
    }

    void writeMaskBlock (MemoryOutputStream& out, const LayerData& layer)
    {
        out.writeIntBigEndian ((int) layer.masks.size());

        for (auto& mask : layer.masks)
        {
            // Left before top, unlike the edges in writeRecord().
            for (int edge : { mask.bounds.getX(), mask.bounds.getY(), mask.bounds.getRight(), mask.bounds.getBottom() })
                out.writeIntBigEndian (edge);

            out.writeByte ((char) mask.defaultColour);
            out.writeByte ((char) mask.flags);
            writeBlock (out, deflate (mask.values.data(), mask.values.size()));
        }
    }

    void writeChildLayers (MemoryOutputStream& out, const LayerData& layer)
    {
        out.writeShortBigEndian ((short) layer.children.size());

        for (auto& child : layer.children)
        {
            writeRecord (out, child);
            out.writeIntBigEndian (4);

            if (qdf::isEffect (child.kind))
                out.write (keyOf (child.kind), 4);

            out.writeIntBigEndian (0);
            out.writeShortBigEndian (0);      // no children of its own
        }
    }
}

std::unique_ptr<MemoryOutputStream> QDFWriter::write (const ImageReader& document, const ImageReader::Progress& progress)
{
    auto out = std::make_unique<MemoryOutputStream>();
    out->write (qdf::magic.data(), qdf::magic.size());
    out->writeShortBigEndian (qdf::version);
    out->writeShortBigEndian ((short) document.depth);
    out->writeIntBigEndian (document.width);
    out->writeIntBigEndian (document.height);
    out->writeShortBigEndian ((short) document.layers.size());
    out->writeRepeatedByte (0, qdf::reservedInHeader);

    // Without a preview the block is still written, but empty, so what follows keeps its place.
    const bool hasPreview = writesPreview && document.flatImage != nullptr;
    writeBlock (*out, hasPreview ? media::encodeJpeg ({ document.flatImage->data(), document.width, document.height }, 100)
                                 : juce::MemoryBlock());

    for (size_t i = 0; i < document.layers.size(); ++i)
    {
        auto& layer = document.layers[i];
        writeRecord (*out, layer);
        writeExtraBlock (*out, layer);
        writeMaskBlock (*out, layer);
        writeChildLayers (*out, layer);

        // Asked after each layer with the share that is done, 0.25 after the first of four. A
        // refusal returns null, even after the last one.
        if (progress && ! progress ((float) (i + 1) / (float) document.layers.size()))
            return nullptr;
    }

    // Changed in place in the stream's own buffer. XOR with the same byte undoes itself; a zero
    // byte becomes 0xa5.
    auto* bytes = (juce::uint8*) const_cast<void*> (out->getData());
    std::transform (bytes, bytes + out->getDataSize(), bytes, [] (juce::uint8 b) { return (juce::uint8) (b ^ scramblingKey); });
    return out;
}
