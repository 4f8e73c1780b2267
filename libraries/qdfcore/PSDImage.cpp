/*
 * Turns the bytes of a Photoshop document into layers. One view moves through the file in order:
 * header, resources, the records of the layers, then their channels. As the channels come after
 * the last record, readRecord() notes just their ids and sizes, and readPictures() cuts out and
 * unpacks the bytes later, pairing layers and channels by index. Documents without layers, or of
 * another mode or depth than RGB with 8 bits, become a single layer through readFlattened().
 * Broken structure ends in a DamagedDocument exception.
 */
#include <platform/media/PackBits.h>
#include <platform/media/Still.h>
#include <qdfcore/DocumentBytes.h>
#include <qdfcore/NamedLayers.h>
#include <qdfcore/PSDImage.h>

// One channel of a layer as the file has it. Any row can be read by itself.
struct PSDImage::Channel
{
    // The ids 0, 1 and 2 are red, green and blue, so id + 1 is the number of the plane in
    // readPictures().
    static constexpr int alpha = -1, mask = -2;

    // Has to run once before readRow(). It takes the number of the compression and the lengths off
    // data, which then begins with the first row.
    void locateRows (juce::Rectangle<int> area)
    {
        bounds = area;
        const auto rowLength = (size_t) area.getWidth(), rows = (size_t) area.getHeight();
        const auto compression = area.isEmpty() ? 0 : data.uint16();
        isPacked = compression == 1;

        // 0 is raw and 1 is packed; others are refused. A raw area of 10 by 20 has to find 200
        // bytes.
        if (compression > 1 || (! isPacked && rowLength * rows > data.size()))
            throw DamagedDocument();

        if (! isPacked)
            return;

        auto lengths = data.take (2 * rows);
        // Row y lies between ends[y] and ends[y + 1]: the lengths 5, 3 and 7 give 0, 5, 8, 15.
        ends.reserve (rows + 1);
        ends.push_back (0);

        for (size_t y = 0; y < rows; ++y)
        {
            const size_t length = lengths.uint16();
            ends.push_back (ends.back() + length);

            // So few bytes can't unpack to a whole row. Found out here, before the memory for the
            // picture is set aside.
            if (length * media::mostBytesOfPackedByte < rowLength)
                throw DamagedDocument();
        }

        // The ends only grow, so this one test keeps the pointers of readRow() inside the data.
        if (ends.back() > data.size())
            throw DamagedDocument();
    }

    // Counts y from the top of the bounds, not of the document, and fills one byte for each pixel
    // of the width. It changes nothing in the channel, so rows can be read in whatever order.
    void readRow (int y, uint8_t* to) const
    {
        const auto row = (size_t) y, length = (size_t) bounds.getWidth();

        if (! isPacked)
            std::copy_n (data.data() + row * length, length, to);
        else if (! media::unpackRow (data.data() + ends[row], data.data() + ends[row + 1], to, to + length))
            throw DamagedDocument();
    }

    int id;
    size_t size;                          // in the file, with the number of its compression
    DocumentBytes data { nullptr, 0 };
    juce::Rectangle<int> bounds;
    bool isPacked = false;
    std::vector<size_t> ends;             // of the packed rows, after a 0
};

void PSDImage::read (DocumentBytes file, const Progress& progress)
{
    // A second view moves, so that readFlattened() still gets the file from its beginning.
    auto in = file;

    if (in.size() < 4 || in.text (4) != "8BPS")
        throw DamagedDocument { FILE_NOT_PSD };

    if (in.uint16() != 1)
        throw DamagedDocument { INVALID_PSD_VERSION };

    if (in.text (6) != std::string_view ("\0\0\0\0\0\0", 6))
        throw DamagedDocument { INVALID_PSD_HEADER };

    constexpr int rgb = 3;
    in.take (2);                          // the channels of the flattened picture
    // The file has the height first, so the order of these two reads matters.
    const auto newHeight = in.uint32(), newWidth = in.uint32();
    setSize (newWidth, newHeight);
    depth = in.uint16();
    const int mode = in.uint16();
    in.take (in.uint32());                // the table of colours
    readResources (in.take (in.uint32()));

    // The first length is that of the whole section, the second that of the layers in it. The
    // second is read only when the first isn't zero.
    const bool hasLayers = in.uint32() > 0 && in.uint32() > 0;
    const int layerCount = hasLayers ? std::abs (in.int16()) : 0;      // negative: the flattened picture is transparent

    if (layerCount == 0 || mode != rgb || depth != 8)
        return readFlattened (file);

    std::vector<std::vector<Channel>> channels ((size_t) layerCount);

    for (auto& own : channels)
        layers.push_back (readRecord (in, own));

    readPictures (in, channels, progress);
    // Comes after readPictures(), which still needs each layer at the index of its channels, and
    // which empties the bounds of layers without colours: describeAdjustment() accepts a target by
    // its empty bounds.
    resolveAdjustmentMarkers (layers);
    resolveEffectGroups (layers);
}

// Only the resolution is wanted, so a damaged list does no harm.
void PSDImage::readResources (DocumentBytes in)
{
    constexpr int resolution = 1005;

    // Twelve bytes are the smallest entry: sign 4, number 2, empty name 2, size 4.
    while (in.size() >= 12 && in.text (4) == "8BIM")
    {
        const auto number = in.uint16();
        // A length of 4 becomes 5 and 5 stays 5, so that with the byte of the length itself the
        // name takes 6.
        const size_t nameLength = in.byte() | 1;      // padded to an even number with its length

        if (in.size() < nameLength + 4)
            return;

        in.take (nameLength);
        const auto size = in.uint32();

        if (size > in.size())
            return;

        auto data = in.take (size);

        // The resolution is a fixed-point number of 32 bits, and its first two bytes are the whole
        // part.
        if (number == resolution && size >= 2)
            dpi = data.uint16();

        // Data of odd size is followed by one more byte, which the last entry may lack.
        in.take (std::min<size_t> (size & 1, in.size()));
    }
}

// Documents of other kinds of colours, and those without layers, are one layer.
void PSDImage::readFlattened (DocumentBytes file)
{
    try
    {
        // The stream reads the file's bytes in place, without a copy of its own.
        juce::MemoryInputStream stream (file.data(), file.size(), false);
        const auto still = media::readStill (stream);
        LayerData layer;
        layer.bounds = { still.width, still.height };
        layer.setImageData (FrameMemory::copy (still.pixels.data(), still.pixels.size()));
        layers.push_back (std::move (layer));
        // The layer now holds 8 bits a channel, whatever the file had.
        depth = 8;
    }
    catch (const media::Error& error)
    {
        // The details go to the log, as the caller gets the general error.
        juce::Logger::writeToLog (error.text());
        throw DamagedDocument();
    }
}

// Newer programs write the name a second time, behind the data that is older.
static juce::String findUnicodeName (DocumentBytes blocks)
{
    while (blocks.size() >= 12 && blocks.text (4) == "8BIM")
    {
        const bool isName = blocks.text (4) == "luni";
        const auto size = blocks.uint32();

        if (size > blocks.size())
            break;

        auto block = blocks.take (size);
        std::vector<juce::juce_wchar> letters;

        // Stops at the end of the block even if the count claims more. Control characters, among
        // them a closing zero, and the halves of surrogate pairs are left out.
        if (isName && size >= 4)
            for (auto count = block.uint32(); count > 0 && block.size() >= 2; --count)
                if (const auto letter = (juce::juce_wchar) block.uint16(); letter >= ' ' && (letter < 0xd800 || letter > 0xdfff))
                    letters.push_back (letter);

        if (! letters.empty())
            return { juce::CharPointer_UTF32 (letters.data()), letters.size() };
    }

    return {};
}

// Moves `in` to the end of one record, so the next call finds the next layer there. The caller's
// list gets the channels without their bytes.
LayerData PSDImage::readRecord (DocumentBytes& in, std::vector<Channel>& channels)
{
    LayerData layer;
    const auto readBounds = [this] (DocumentBytes& from)
    {
        // The file's order is top, left, bottom, right; makeBounds() takes the left edge first.
        const auto top = from.int32(), left = from.int32(), bottom = from.int32(), right = from.int32();
        return makeBounds (left, top, std::max (left, right), std::max (top, bottom));    // reversed for a fill without pixels
    };

    layer.bounds = readBounds (in);

    constexpr int mostChannels = 100;    // other programs have 56. Each takes ten times more memory than here
    const int numChannels = in.uint16();

    if (numChannels > mostChannels)
        throw DamagedDocument();

    for (int i = numChannels; --i >= 0;)
    {
        const auto id = in.int16();
        channels.push_back ({ id, in.uint32() });
    }

    if (in.text (4) != "8BIM")
        throw DamagedDocument { INVALID_BLEND_SIGN };

    layer.blendMode = LayerData::getBlendMode (in.text (4));
    layer.opacity = in.byte();
    layer.clipping = in.byte();
    layer.flags = in.byte();
    in.take (1);

    // Has a view of its own, so `in` is already behind the record however much of this is left
    // unread.
    auto extra = in.take (in.uint32());

    // The values stay empty until readPictures() meets the mask's channel.
    if (auto block = extra.take (extra.uint32()); block.size() > 0)
    {
        LayerMask mask;
        mask.bounds = readBounds (block);
        mask.defaultColour = block.byte();
        mask.flags = block.byte();
        layer.masks.push_back (std::move (mask));
    }

    extra.take (extra.uint32());          // blending ranges

    // The length byte, the name and the padding fill a multiple of four: a name of 5 needs 2 more
    // bytes, one of 7 none.
    const size_t length = extra.byte(), padding = (4 - (length + 1) % 4) % 4;
    const auto name = extra.text (length);
    extra.take (std::min (padding, extra.size()));
    // Searches a copy of the view, so that userData in the next line still gets all the blocks,
    // the name included.
    layer.name = findUnicodeName (extra);
    layer.userData = extra.rest();

    if (layer.name.isEmpty())      // of an old program, in the letters of its system
        layer.name = juce::String::createStringFromData (name.data(), (int) name.size()).trimEnd();

    return layer;
}

void PSDImage::readPictures (DocumentBytes& in, std::vector<std::vector<Channel>>& channels, const Progress& progress)
{
    constexpr int rowsOfPiece = 64;
    constexpr auto isSeen = [] (const Channel& channel) { return channel.id >= Channel::alpha && channel.id <= 2; };

    struct Piece
    {
        size_t layer;
        int first, end;                   // rows
    };

    std::vector<Piece> pieces;
    std::vector<FrameMemory> pictures;

    for (size_t i = 0; i < layers.size(); ++i)
    {
        auto& layer = layers[i];
        std::vector<uint8_t>* maskValues = nullptr;

        for (auto& channel : channels[i])
        {
            // Taken even for channels that nobody uses, because the bytes of the next channel
            // start behind them.
            channel.data = in.take (channel.size);

            if (isSeen (channel))
                channel.locateRows (layer.bounds);

            // The first mask channel counts, and only if the record has described a mask. Further
            // ones are passed over.
            if (channel.id != Channel::mask || layer.masks.empty() || maskValues != nullptr)
                continue;

            // A mask has its own bounds, which can differ from the layer's.
            const auto bounds = layer.masks[0].bounds;
            channel.locateRows (bounds);
            maskValues = &layer.masks[0].values;
            *maskValues = newMask (bounds);

            for (int y = 0; y < bounds.getHeight(); ++y)
                channel.readRow (y, maskValues->data() + (size_t) y * (size_t) bounds.getWidth());
        }

        // A mask that was announced but has no channel would have no values, and LayerMask::at()
        // would read outside them.
        if (maskValues == nullptr)
            layer.masks.clear();

        if (std::none_of (channels[i].begin(), channels[i].end(), isSeen))    // or an empty file could claim any size
            layer.bounds = layer.bounds.withSize (0, 0);

        // Added for empty layers too, so that index i means the same layer in pictures and in
        // layers.
        pictures.push_back (newPixels (layer.bounds));

        // 130 rows give the pieces 0 to 64, 64 to 128 and 128 to 130.
        for (int y = 0; y < layer.bounds.getHeight() && layer.bounds.getWidth() > 0; y += rowsOfPiece)
            pieces.push_back ({ i, y, std::min (y + rowsOfPiece, layer.bounds.getHeight()) });
    }

    // A piece writes its own rows and nothing else that is shared, so the pieces don't depend on
    // each other.
    inPieces ((int) pieces.size(), 0.1f, progress, [&] (int p)
    {
        const auto& piece = pieces[(size_t) p];
        const auto width = (size_t) layers[piece.layer].bounds.getWidth();
        // One buffer serves the whole piece. A plane without a channel is not written to and keeps
        // its 255 from row to row.
        std::vector<uint8_t> planes (4 * width, 255);          // alpha, red, green, blue; those that the file lacks are full

        for (int y = piece.first; y < piece.end; ++y)
        {
            for (auto& channel : channels[piece.layer])
                if (isSeen (channel))
                    channel.readRow (y, planes.data() + (size_t) (channel.id + 1) * width);

            const auto *a = planes.data(), *r = a + width, *g = r + width, *b = g + width;
            auto* pixel = pictures[piece.layer].data() + (size_t) y * width;

            for (size_t x = 0; x < width; ++x)
                pixel[x] = (uint32_t) a[x] << 24 | (uint32_t) r[x] << 16 | (uint32_t) g[x] << 8 | b[x];
        }
    });

    // Done after the last piece, because the pixels are constant once a layer has them.
    for (size_t i = 0; i < layers.size(); ++i)
        layers[i].setImageData (std::move (pictures[i]));
}
