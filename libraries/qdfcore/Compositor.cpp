/*
 * Blends the visible layers of a document, from the lowest up, into one new picture. The calling
 * thread first gathers them as pieces, with their pixels, blend function and adjustment; then
 * bands of rows are painted in parallel, and the pieces are only read. Each band has its own
 * painter, which takes a row through all pieces and keeps two spare rows that its steps overwrite
 * in a fixed order. One shared flag ends the work in all bands, and the half-made picture is then
 * thrown away.
 */
#include <qdfcore/Adjustments.h>
#include <qdfcore/Compositor.h>
#include <qdfcore/QDBlendFunctions.h>
#include <toolkit/Pixels.h>

using namespace pixel;

namespace
{
    using Row = std::vector<uint32_t>;

    // A layer, ready to be shown.
    struct Piece
    {
        // An adjustment is made only for a layer without bounds. One that has bounds is painted
        // from its pixels, whatever its kind.
        Piece (const LayerData& l, LayerPixels p)
            : layer (l), pixels (std::move (p)), blend (QDBlendFunctions::forMode (l.blendMode)),
            adjust (l.bounds.isEmpty() ? makeAdjustment (l) : Adjustment())
        {}

        // The pixels may come from beforeBlend, so their number is checked against the bounds
        // before a row is looked up in them.
        bool hasPixels() const
        {
            return ! layer.bounds.isEmpty() && pixels != nullptr
                && pixels->size() >= (size_t) layer.bounds.getWidth() * (size_t) layer.bounds.getHeight();
        }

        // Only a reference: the document's layers must stay where they are until the painting is
        // over.
        const LayerData& layer;
        LayerPixels pixels;
        QDBlendFunctions::BlendRow blend;
        Adjustment adjust;
        std::vector<Piece> children;
    };

    // Relies on the order of the enumeration: a kind put between BEVEL_EMBOSS and PATTERN_OVERLAY
    // becomes an inner effect, too.
    constexpr bool isInnerEffect (LayerData::LayerKind kind)
    {
        return kind == LayerData::INNER_SHADOW || kind == LayerData::INNER_GLOW
            || (kind >= LayerData::BEVEL_EMBOSS && kind <= LayerData::PATTERN_OVERLAY);
    }

    void setAlpha (uint32_t* pixels, int count, uint32_t alpha)
    {
        for (int i = 0; i < count; ++i)
            pixels[i] = (pixels[i] & 0xffffff) | alpha << 24;
    }

    //==============================================================================
    // Has the rows that are needed beside the one in work; each thread has its own.
    class RowPainter
    {
    public:
        // A document can have any number of adjustments, effects and masks, which take no room in it.
        RowPainter (int rowWidth, const std::function<bool()>& mayGoOn)
            : goesOn (mayGoOn), width (rowWidth), changed ((size_t) rowWidth), before ((size_t) rowWidth)
        {}

        // The row holds what lies below and is changed in place by each piece. Children are asked
        // for first, because a layer that has them is painted through them alone. Stopping halfway
        // does no harm, since composite then returns null.
        void paint (const std::vector<Piece>& pieces, int y, uint32_t* row)
        {
            for (auto& piece : pieces)
                if (! goesOn())
                    return;
                else if (! piece.children.empty())
                    paintEffects (piece, y, row);
                else if (piece.adjust != nullptr)
                    paintAdjustment (piece, y, row);
                else
                    paintPixels (piece, y, row);
        }

    private:
        // The masks of a layer, on pixels of row y from x on. What a mask lets through never gains by it.
        void applyMasks (const LayerData& layer, int x, int y, uint32_t* pixels, int count) const
        {
            constexpr int disabled = 2;

            // Each mask multiplies the alpha that the one before it left, so their order hardly
            // matters. Alpha 200 under a mask value of 128 gives (25600 + 127) / 255 = 100, and
            // 255 leaves the alpha as it is.
            for (auto& mask : layer.masks)
                if (! goesOn())
                    return;
                else if ((mask.flags & disabled) == 0)
                    for (int i = 0; i < count; ++i)
                        pixels[i] = (pixels[i] & 0xffffff) | ((pixels[i] >> 24) * (uint32_t) mask.at (x + i, y) + 127) / 255 << 24;
        }

        void paintPixels (const Piece& piece, int y, uint32_t* row)
        {
            const auto& bounds = piece.layer.bounds;
            // Cuts the layer to the picture. With a left edge of -10, a right edge of 50 and a
            // width of 40, painting starts at 0 with 40 pixels, and the first 10 of the layer's
            // row are skipped below.
            const int left = std::max (0, bounds.getX()), count = std::min (width, bounds.getRight()) - left;

            if (! piece.hasPixels() || count <= 0 || y < bounds.getY() || y >= bounds.getBottom())
                return;

            const auto* pixels = piece.pixels->data() + (size_t) (y - bounds.getY()) * (size_t) bounds.getWidth()
                               + (size_t) (left - bounds.getX());

            if (! piece.layer.masks.empty())
            {
                // Masks work on a copy: the layer's pixels are shared with the other bands and the
                // document.
                std::copy_n (pixels, count, changed.data());
                applyMasks (piece.layer, left, y, changed.data(), count);
                pixels = changed.data();
            }

            piece.blend (row + left, pixels, count, piece.layer.opacity);
        }

        void paintAdjustment (const Piece& piece, int y, uint32_t* row)
        {
            const auto& layer = piece.layer;

            // With nothing to mix, the row can be adjusted in place, without the spare rows.
            if (layer.masks.empty() && layer.opacity == 255 && layer.blendMode == LayerData::MODE_NORMAL)
                return piece.adjust (row, width);

            std::copy_n (row, width, changed.data());
            piece.adjust (changed.data(), width);

            // A solid colour also fills what is transparent, so it is blended with its own alpha
            // like a picture, and the row's alpha may grow.
            if (layer.kind == LayerData::LAYER_SOLIDCOLOR)
            {
                applyMasks (layer, 0, y, changed.data(), width);
                return piece.blend (row, changed.data(), width, layer.opacity);
            }

            // Only the colours are mixed: what is transparent doesn't become less so.
            std::copy_n (row, width, before.data());
            setAlpha (row, width, 255);
            setAlpha (changed.data(), width, 255);
            // Must follow setAlpha, which would wipe out what the masks did. The alpha is now the
            // masks' alone and tells how much of the adjustment shows.
            applyMasks (layer, 0, y, changed.data(), width);
            piece.blend (row, changed.data(), width, layer.opacity);

            restoreAlpha (row);
        }

        // The layer's own pixels are one of the children. Effects inside it show only where it has pixels itself.
        void paintEffects (const Piece& piece, int y, uint32_t* row)
        {
            // Set once the layer's own pixels are painted. Until then an inner effect has no shape
            // to show in and is skipped, while other effects are painted below the layer.
            const Piece* own = nullptr;

            for (auto& child : piece.children)
            {
                const bool isInner = isInnerEffect (child.layer.kind);

                if (! goesOn())
                    return;

                if (isInner && own == nullptr)
                    continue;

                // Only the colours are mixed, so that soft edges stay as soft as they are.
                if (isInner)
                    setAlpha (row, width, 255);

                // May overwrite `changed`, if the child has masks, but leaves `before` alone,
                // which the steps below still need.
                paintPixels (child, y, row);

                if (isInner)
                {
                    // The row now has the effect's colours, and confine gives it the layer's share
                    // as alpha. Blended over an opaque copy of `before`, the effect counts just
                    // that much; then the old alpha returns. The last copy lets the next inner
                    // effect build on this one.
                    confine (*own, y, row);
                    std::copy_n (before.data(), width, changed.data());
                    setAlpha (changed.data(), width, 255);
                    QDBlendFunctions::Normal (changed.data(), row, width, 255);
                    std::copy_n (changed.data(), width, row);
                    restoreAlpha (row);
                    std::copy_n (row, width, before.data());
                }
                else if (child.layer.kind == LayerData::LAYER_NORMAL)
                {
                    std::copy_n (row, width, before.data());
                    own = &child;
                }
            }
        }

        // Needs `before` filled from the same row, before its alpha was changed.
        void restoreAlpha (uint32_t* row) const
        {
            for (int x = 0; x < width; ++x)
                row[x] = (row[x] & 0xffffff) | (before[(size_t) x] & 0xff000000);
        }

        // Gives the row as much alpha as the shape has in what was there before.
        void confine (const Piece& shape, int y, uint32_t* row) const
        {
            const auto& bounds = shape.layer.bounds;
            const bool crosses = shape.hasPixels() && y >= bounds.getY() && y < bounds.getBottom();
            // Where the shape doesn't cross this row, both edges are at the right end, so the
            // whole row gets alpha 0 and the loop has nothing to do.
            const int left = crosses ? std::clamp (bounds.getX(), 0, width) : width,
                right = crosses ? std::clamp (bounds.getRight(), left, width) : width;
            setAlpha (row, left, 0);
            setAlpha (row + right, width - right, 0);

            // Moved back by the left edge, so that x of the document is the index. Only x from
            // `left` on is read.
            const auto* pixels = crosses ? shape.pixels->data() + (ptrdiff_t) (y - bounds.getY()) * bounds.getWidth() - bounds.getX()
                                         : nullptr;

            for (int x = left; x < right; ++x)
            {
                const auto own = pixels[x] >> 24, all = before[(size_t) x] >> 24;
                // The layer's share of the alpha: 100 of 200 gives (25500 + 100) / 200 = 128. A
                // share of all or more is 255. The division can't meet a zero, since `own` is less
                // than `all` there.
                row[x] = (row[x] & 0xffffff) | (own < all ? (own * 255 + all / 2) / all : all > 0 ? 255 : 0) << 24;
            }
        }

        const std::function<bool()>& goesOn;
        const int width;
        Row changed, before;
    };

    // Calls beforeBlend on the calling thread, one layer after the other. Its index counts hidden
    // layers, too. Layers with effects and those without bounds aren't offered to it.
    std::vector<Piece> visiblePieces (const ImageReader& document, const CompositeOptions& options)
    {
        std::vector<Piece> pieces;

        for (int i = 0; i < document.getLayerCount(); ++i)
        {
            const auto& layer = *document.getLayerDataAtIndex (i);

            if (! layer.isVisible())
                continue;

            const bool isPicture = layer.children.empty() && ! layer.bounds.isEmpty();
            Piece piece (layer, isPicture && options.beforeBlend ? options.beforeBlend (i, layer) : layer.getImageData());

            for (auto& child : layer.children)
                if (child.isVisible())
                    piece.children.emplace_back (child, child.getImageData());

            // A layer whose children are all hidden is dropped. Kept without children, it would
            // pass for a plain picture and show its own pixels.
            if (layer.children.empty() || ! piece.children.empty())
                pieces.push_back (std::move (piece));
        }

        return pieces;
    }
}

LayerPixels composite (const ImageReader& document, const CompositeOptions& options)
{
    const auto pieces = visiblePieces (document, options);
    const int width = document.width, height = document.height;
    FrameMemory picture ((size_t) width * (size_t) height);
    std::atomic<bool> ended { false };
    const std::function<bool()> goesOn = [&]
    {
        // Once ended, it stays so, and goOn needn't be asked again.
        if (! ended && options.goOn && ! options.goOn())
            ended = true;

        return ! ended;
    };

    if (picture.data() == nullptr)
        return nullptr;

    // Bands are measured in pixels, not rows: at a width of 1000 the number is 65 rows, and it is
    // never less than one.
    inBands (height, std::max (1, 65536 / width), [&] (long first, long end)
    {
        RowPainter painter (width, goesOn);
        Row backdrop (options.checkerboard ? (size_t) width : 0);

        for (int y = (int) first; y < (int) end && goesOn(); ++y)
        {
            auto* row = picture.data() + (size_t) y * (size_t) width;
            painter.paint (pieces, y, row);

            // The squares come in after all layers, not before, so that blend modes and
            // adjustments work on the layers alone and give the same colours with or without them.
            if (options.checkerboard)
            {
                FillCheckerboard_Default (backdrop.data(), width, y);
                QDBlendFunctions::Normal (backdrop.data(), row, width, 255);
                std::copy_n (backdrop.data(), width, row);
            }
        }
    });

    return ended ? nullptr : std::make_shared<const FrameMemory> (std::move (picture));
}

void FillCheckerboard_Default (uint32_t* row, int width, int y)
{
    constexpr int side = 8;

    // Needs the row's real y, since bands begin anywhere. The first column is one pixel wide: at y
    // = 0, x = 0 is grey, 1 to 8 are white and 9 to 16 grey.
    for (int x = 0; x < width; ++x)
        row[x] = (y / side + (x + side - 1) / side) % 2 == 0 ? 0xffa0a0a0 : 0xffffffff;
}
