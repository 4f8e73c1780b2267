#include <qdfcore/DocumentBytes.h>
#include <qdfcore/QDFFormat.h>
#include <qdfcore/QDFImage.h>
#include <platform/Still.h>
#include <zlib.h>

struct QDFImage::PixelBlock
{
    int kind;
    DocumentBytes data, alpha;      // only JPEG files have their alpha apart
};

namespace
{
    // Even a run of one value takes a thousandth of its length, so that a small file can't ask for much memory.
    constexpr size_t mostExpansion = 1032;

    bool inflate (DocumentBytes packed, uint8_t* to, size_t size)
    {
        auto length = (uLongf) size;
        return uncompress (to, &length, packed.data(), packed.size()) == Z_OK && length == size;
    }

    struct AdjustmentReader
    {
        void version()                        { in.int16(); }
        void flag (bool& value)               { value = in.int16() > 0; }
        void int32 (int& value)               { value = in.int32(); }
        void colour (uint8_t& value)          { value = (uint8_t) in.int32(); }

        void hundredths (float& value)
        {
            const auto whole = in.int16();
            value = (float) (whole + in.int16() / 100.0);
        }

        DocumentBytes& in;
    };

    LayerData::LayerKind kindOf (std::string_view key)
    {
        const auto found = std::find_if (std::begin (qdf::kindKeys), std::end (qdf::kindKeys), [=] (auto& k) { return key == k.text; });
        return found != std::end (qdf::kindKeys) ? found->kind : LayerData::LAYER_NORMAL;
    }

    void readExtraBlock (DocumentBytes& in, LayerData& layer)
    {
        const auto size = in.int32();

        if (size <= 0)
            return;

        auto block = in.take ((size_t) size);
        layer.kind = kindOf (block.text (4));
        AdjustmentReader reader { block };
        qdf::adjustment (layer, reader);
        layer.userData = block.rest();
    }

    // The whole file is XORed with one byte, which its first character tells.
    std::vector<uint8_t> unscramble (DocumentBytes scrambled)
    {
        const auto key = scrambled.size() > 0 ? (uint8_t) (scrambled.data()[0] ^ qdf::magic[0]) : 0;
        std::vector<uint8_t> bytes (scrambled.data(), scrambled.data() + scrambled.size());

        for (auto& b : bytes)
            b ^= key;

        return bytes;
    }
}

void QDFImage::readHeader (DocumentBytes& in)
{
    if (in.text (4) != qdf::magic)
        throw DamagedDocument();

    const auto version = in.uint16();
    depth = in.uint16();
    const auto newWidth = in.uint32(), newHeight = in.uint32();
    setSize (newWidth, newHeight);

    if (version != qdf::version)
        throw DamagedDocument { -2 };
}

void QDFImage::readPreview (DocumentBytes scrambled)
{
    const auto bytes = unscramble (scrambled);
    DocumentBytes in (bytes.data(), bytes.size());

    try
    {
        readHeader (in);
    }
    catch (const DamagedDocument& damage)
    {
        if (damage.result != -2)      // previews of newer documents can be shown
            throw;
    }

    in.take (2 + qdf::reservedInHeader);
    previewImage = in.take (in.uint32()).rest();
}

void QDFImage::read (DocumentBytes scrambled, const Progress& progress)
{
    const auto bytes = unscramble (scrambled);
    DocumentBytes in (bytes.data(), bytes.size());
    readHeader (in);
    const int layerCount = in.uint16();
    in.take (qdf::reservedInHeader);
    previewImage = in.take (in.uint32()).rest();

    std::vector<PixelBlock> blocks;

    for (int i = 0; i < layerCount; ++i)
    {
        LayerData layer;
        readRecord (in, layer, blocks);
        readExtraBlock (in, layer);
        readMaskBlock (in, layer);

        if (const int children = in.uint16(); children > 0)
            readChildLayers (in, layer, children, 1, blocks);

        layers.push_back (std::move (layer));
    }

    // The blocks belong to the layers and their children in the order of the file.
    std::vector<LayerData*> owners;
    const std::function<void (std::vector<LayerData>&)> collect = [&] (auto& list)
    {
        for (auto& layer : list)
        {
            owners.push_back (&layer);
            collect (layer.children);
        }
    };
    collect (layers);

    inPieces ((int) blocks.size(), 0.1f, progress, [&] (int i)
    {
        auto& layer = *owners[(size_t) i];
        layer.setImageData (unpack (blocks[(size_t) i], layer.bounds));
    });
}

void QDFImage::readRecord (DocumentBytes& in, LayerData& layer, std::vector<PixelBlock>& blocks)
{
    const auto top = in.int32(), left = in.int32(), right = in.int32(), bottom = in.int32();
    layer.bounds = makeBounds (left, top, right, bottom);
    layer.blendMode = LayerData::getBlendMode (in.text (4));
    layer.opacity = in.byte();
    layer.flags = in.byte();
    in.take (qdf::reservedInRecord);

    PixelBlock block { in.uint16(), in.take (in.uint32()), { nullptr, 0 } };

    if (block.kind == LayerData::JPEG && ! layer.bounds.isEmpty())
        block.alpha = in.take (in.uint32());

    if (block.kind >= LayerData::LZW && block.kind <= LayerData::JPEG2000)
        layer.compression = (LayerData::CompressionKind) block.kind;

    blocks.push_back (block);
}

void QDFImage::readChildLayers (DocumentBytes& in, LayerData& parent, int count, int depthOfChildren, std::vector<PixelBlock>& blocks)
{
    constexpr int deepest = 8;

    if (depthOfChildren > deepest)
        throw DamagedDocument();

    parent.kind = LayerData::LAYER_EFFECT;

    for (int i = 0; i < count; ++i)
    {
        LayerData child;
        readRecord (in, child, blocks);
        in.take (4);                                            // the length of the key

        if (const auto kind = kindOf (in.text (4)); qdf::isEffect (kind))
        {
            child.kind = kind;
            in.take (4);
        }

        if (const auto grandchildren = in.int16(); grandchildren > 0)
            readChildLayers (in, child, grandchildren, depthOfChildren + 1, blocks);

        parent.children.push_back (std::move (child));
    }
}

void QDFImage::readMaskBlock (DocumentBytes& in, LayerData& layer)
{
    for (auto count = in.uint32(); count > 0; --count)
    {
        LayerMask mask;
        const auto left = in.int32(), top = in.int32(), right = in.int32(), bottom = in.int32();
        mask.bounds = makeBounds (left, top, right, bottom);
        mask.defaultColour = in.byte();
        mask.flags = in.byte();

        const auto packed = in.take (in.uint32());
        const auto size = (size_t) mask.bounds.getWidth() * (size_t) mask.bounds.getHeight();

        // One whose values are lost hides nothing.
        if (packed.size() == 0 && size > 0)
            continue;

        if (size > packed.size() * mostExpansion)
            throw DamagedDocument();

        mask.values.resize (size);

        if (size > 0 && ! inflate (packed, mask.values.data(), size))
            throw DamagedDocument();

        layer.masks.push_back (std::move (mask));
    }
}

// A layer whose pixels are lost is transparent.
FrameMemory QDFImage::unpack (const PixelBlock& block, juce::Rectangle<int> bounds)
{
    const auto number = (size_t) bounds.getWidth() * (size_t) bounds.getHeight();
    const auto canHold = [=] (DocumentBytes packed, size_t size) { return size <= packed.size() * mostExpansion; };

    if (number == 0 || block.data.size() == 0)
        return newPixels (bounds.withSize (0, 0));

    if (block.kind == LayerData::LZW && canHold (block.data, number * 4))
        if (auto pixels = newPixels (bounds); inflate (block.data, (uint8_t*) pixels.data(), number * 4))
            return pixels;

    if (block.kind == LayerData::JPEG && canHold (block.alpha, number))
    {
        std::vector<uint8_t> alpha (number);
        const auto colours = media::decodeJpeg (block.data.data(), block.data.size());

        if (colours.getBounds() == bounds.withZeroOrigin() && inflate (block.alpha, alpha.data(), number))
        {
            auto pixels = newPixels (bounds);
            const juce::Image::BitmapData rows (colours, juce::Image::BitmapData::readOnly);
            auto* pixel = pixels.data();
            const auto* a = alpha.data();

            for (int y = 0; y < rows.height; ++y)
                for (int x = 0; x < rows.width; ++x)
                {
                    const auto* colour = (const juce::PixelRGB*) rows.getPixelPointer (x, y);
                    *pixel++ = (uint32_t) *a++ << 24 | (uint32_t) colour->getRed() << 16 | (uint32_t) colour->getGreen() << 8 | colour->getBlue();
                }

            return pixels;
        }
    }

    if (block.kind == LayerData::JPEG2000)
    {
        try
        {
            auto pixels = newPixels (bounds);
            media::decodeJp2 (block.data.data(), block.data.size(), { pixels.data(), bounds.getWidth(), bounds.getHeight() });
            return pixels;
        }
        catch (const media::Error& error)
        {
            juce::Logger::writeToLog (error.text());
        }
    }

    return newPixels (bounds.withSize (0, 0));
}
