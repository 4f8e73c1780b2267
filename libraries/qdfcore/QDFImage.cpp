/*
 * Reads a document from bytes that are first unscrambled as a whole. `read` works in two passes:
 * it walks through header, preview and layers, noting only the packed pixels, and then unpacks
 * these and hands them to their layers. The two passes are tied together by order alone, so each
 * record must add exactly one block, a parent before its children. Structural damage found by the
 * checks here ends the reading with an exception, whereas lost pixels or masks cost only
 * themselves. `readPreview` stops after the preview and also accepts documents of another version.
 */
#include <platform/media/ForeignPicture.h>
#include <platform/media/Still.h>
#include <qdfcore/DocumentBytes.h>
#include <qdfcore/QDFFormat.h>
#include <qdfcore/QDFImage.h>
#include <zlib.h>

struct QDFImage::PixelBlock
{
    // The number as it stands in the file, which may be none of the known kinds; `unpackInto` then
    // refuses the block.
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
        // `uncompress` takes the room in `length` and returns what it wrote there. Data that ends
        // too early would leave part of the target unfilled, so it counts as damaged.
        return uncompress (to, &length, packed.data(), packed.size()) == Z_OK && length == size;
    }

    bool join (const juce::Image& colours, const std::vector<uint8_t>& alpha, media::Pixels to)
    {
        // The picture brings its own size, but the alpha and the target are laid out for the
        // bounds of the layer. The loops below rely on all three being equal.
        if (colours.getWidth() != to.width || colours.getHeight() != to.height)
            return false;

        const juce::Image::BitmapData rows (colours, juce::Image::BitmapData::readOnly);
        auto a = alpha.begin();

        for (int y = 0; y < to.height; ++y)
            for (int x = 0; x < to.width; ++x)
                *to.data++ = (uint32_t) *a++ << 24 | (rows.getPixelColour (x, y).getARGB() & 0xffffff);

        return true;
    }

    struct AdjustmentReader
    {
        void version()                        { in.int16(); }
        void flag (bool& value)               { value = in.int16() > 0; }
        void int32 (int& value)               { value = in.int32(); }
        void colour (uint8_t& value)          { value = (uint8_t) in.int32(); }

        void hundredths (float& value)
        {
            // Read in a statement of its own, because the order of two reads within one sum isn't
            // fixed. 1 and 25 give 1.25.
            const auto whole = in.int16();
            value = (float) (whole + in.int16() / 100.0);
        }

        DocumentBytes& in;
    };

    LayerData::LayerKind kindOf (std::string_view key)
    {
        const auto found = std::find_if (std::begin (qdf::kindKeys), std::end (qdf::kindKeys), [=] (auto& k) { return key == k.text; });
        // An unknown key isn't an error: the layer counts as a normal one.
        return found != std::end (qdf::kindKeys) ? found->kind : LayerData::LAYER_NORMAL;
    }

    void readExtraBlock (DocumentBytes& in, LayerData& layer)
    {
        const auto size = in.int32();

        if (size <= 0)
            return;

        // The block is cut out by its stated size, so values that are not understood can't shift
        // what follows. They end up in `userData`.
        auto block = in.take ((size_t) size);
        layer.kind = kindOf (block.text (4));
        AdjustmentReader reader { block };
        qdf::adjustment (layer, reader);
        layer.userData = block.rest();
    }

    // The whole file is XORed with one byte, which its first character tells.
    std::vector<uint8_t> unscramble (DocumentBytes scrambled)
    {
        // A first byte of 0x5B gives 0x5B ^ 0x51 = 0x0A, since 'Q' is 0x51. The first character
        // thus comes out right for any file, and only the other three really test the magic.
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

    // Checked only after the size has been read, so that `readPreview` can catch the -2 and carry
    // on from the right place.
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

    // The 2 bytes are the number of layers, which the preview doesn't need.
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
    // Visits each layer before its children, just as the records were read. It may run only once
    // `layers` is complete, because a growing vector would move the layers away from these
    // pointers.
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
    constexpr size_t mostLayers = 100000;    // with the effects. Each takes ten times more memory than in the file

    // Counts children too, which the 16 bits of the layer count in the header don't limit.
    if (blocks.size() >= mostLayers)
        throw DamagedDocument();

    // Top comes before left here, while masks store left first.
    const auto top = in.int32(), left = in.int32(), right = in.int32(), bottom = in.int32();
    layer.bounds = makeBounds (left, top, right, bottom);
    layer.blendMode = LayerData::getBlendMode (in.text (4));
    layer.opacity = in.byte();
    layer.flags = in.byte();
    in.take (qdf::reservedInRecord);

    // The braces guarantee evaluation from left to right, so the kind is read before the length
    // and the data.
    PixelBlock block { in.uint16(), in.take (in.uint32()), { nullptr, 0 } };

    // For empty bounds the file has no alpha block, and reading one would swallow the start of the
    // next part.
    if (block.kind == LayerData::JPEG && ! layer.bounds.isEmpty())
        block.alpha = in.take (in.uint32());

    if (block.kind >= LayerData::LZW && block.kind <= LayerData::JPEG2000)
        layer.compression = (LayerData::CompressionKind) block.kind;

    blocks.push_back (block);
}

void QDFImage::readChildLayers (DocumentBytes& in, LayerData& parent, int count, int depthOfChildren, std::vector<PixelBlock>& blocks)
{
    constexpr int deepest = 8;

    // Limits the recursion: direct children are at depth 1, so a ninth level throws.
    if (depthOfChildren > deepest)
        throw DamagedDocument();

    parent.kind = LayerData::LAYER_EFFECT;

    for (int i = 0; i < count; ++i)
    {
        LayerData child;
        readRecord (in, child, blocks);
        in.take (4);                                            // the length of the key

        // The four bytes after the key are skipped only for an effect. Any other key leaves the
        // kind of the child as it was.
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
    constexpr uint32_t mostMasks = 100;
    auto count = in.uint32();

    if (count > mostMasks)
        throw DamagedDocument();

    for (; count > 0; --count)
    {
        LayerMask mask;
        const auto left = in.int32(), top = in.int32(), right = in.int32(), bottom = in.int32();
        mask.bounds = makeBounds (left, top, right, bottom);
        mask.defaultColour = in.byte();
        mask.flags = in.byte();

        const auto packed = in.take (in.uint32());
        // Multiplied as size_t, since a mask of 65536 by 65536 would already overflow an int.
        const auto size = (size_t) mask.bounds.getWidth() * (size_t) mask.bounds.getHeight();

        // One whose values are lost hides nothing.
        if (size > packed.size() * mostExpansion)
            continue;

        mask.values = newMask (mask.bounds);

        // An empty mask is kept without unpacking, for its default colour and flags may still
        // count.
        if (size == 0 || inflate (packed, mask.values.data(), size))
            layer.masks.push_back (std::move (mask));
        else
            juce::Logger::writeToLog ("A mask of a layer is damaged");
    }
}

// A layer whose pixels are lost is transparent.
FrameMemory QDFImage::unpack (const PixelBlock& block, juce::Rectangle<int> bounds)
{
    const auto number = (size_t) bounds.getWidth() * (size_t) bounds.getHeight();

    if (number == 0 || block.data.size() == 0)
        return {};

    // A JPEG picture can't be measured this way, but its alpha can, at one byte per pixel. 1000
    // packed bytes allow 1,032,000 pixels there, and 258,000 where each takes four.
    const auto& smallest = block.kind == LayerData::JPEG ? block.alpha : block.data;
    const auto bytesOfPixel = block.kind == LayerData::JPEG ? 1 : sizeof (uint32_t);

    // What a JPEG 2000 file holds is compared with the size before anything is unpacked.
    if (block.kind == LayerData::JPEG2000 || number * bytesOfPixel <= smallest.size() * mostExpansion)
        if (auto pixels = newPixels (bounds); unpackInto ({ pixels.data(), bounds.getWidth(), bounds.getHeight() }, block))
            return pixels;

    juce::Logger::writeToLog ("The pixels of a layer are damaged");
    return {};
}

bool QDFImage::unpackInto (media::Pixels to, const PixelBlock& block)
{
    const auto number = (size_t) to.width * (size_t) to.height;

    // Whatever the name says, these are zlib data, unpacked straight into the pixels.
    if (block.kind == LayerData::LZW)
        return inflate (block.data, (uint8_t*) to.data, number * sizeof (uint32_t));

    if (block.kind == LayerData::JPEG)
    {
        std::vector<uint8_t> alpha (number);
        // The alpha comes first, so the picture isn't even decoded when its alpha is damaged.
        return inflate (block.alpha, alpha.data(), number) && join (media::loadForeignPicture (block.data.data(), block.data.size()), alpha, to);
    }

    if (block.kind != LayerData::JPEG2000)
        return false;

    // Meanwhile the codec needs several times the memory of the picture, and it keeps all cores busy with one.
    constexpr size_t smallPicture = 1 << 18;
    // Shared by all calls, so large pictures wait for each other. One of 512 by 512 is just small
    // enough to go ahead without the lock.
    static std::mutex oneLargePicture;
    std::unique_lock turn (oneLargePicture, std::defer_lock);

    if (number > smallPicture)
        turn.lock();

    try
    {
        media::decodeJp2 (block.data.data(), block.data.size(), to);
        return true;
    }
    catch (const media::Error&)
    {
        // Turned into a result, so that `unpack` logs it and leaves this one layer transparent.
        return false;
    }
}
