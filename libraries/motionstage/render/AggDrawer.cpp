/*
 * Lays the warped pictures of layers over a frame on the processor, in bands of 32 rows. layOver
 * first prepares a Drawing for each layer, with its picture, matte, bounds and blend function; the
 * bands share these and each writes only its own rows of the frame. The place, blend mode and
 * ground come from virtual methods, so that a derived drawer can change them and keep the loop.
 */
#include <motionstage/render/AggDrawer.h>
#include <toolkit/WorkPool.h>

struct AggDrawer::Drawing
{
    // An area of the frame as the layer alone shows it, cut by the matte.
    void draw (uint32_t* pixels, juce::Rectangle<int> area, uint32_t ground = 0) const
    {
        picture->draw (pixels, area, ground);

        if (matte == nullptr)
            return;

        // One buffer for each thread, as bands may be drawn at the same time. It can't be the one
        // in layOver, which holds the layer's own pixels at this moment.
        static thread_local std::vector<uint32_t> mattePixels;
        mattePixels.resize ((size_t) (area.getWidth() * area.getHeight()));
        matte->draw (mattePixels.data(), area);
        CanvasFunctions::TrackMatte_32_LE (pixels, area.getWidth(), area.getHeight(), mattePixels.data(), layer.picture.layer->trackMatte,
                                           layer.matte->opacity);
    }

    // Refers into the vector that layOver holds, which mustn't change its size while drawings
    // exist.
    const ShownLayer& layer;
    std::unique_ptr<WarpedPicture> picture, matte;
    juce::Rectangle<int> bounds;
    blendFunction blend = nullptr;
};

std::unique_ptr<WarpedPicture> AggDrawer::warp (LayerPicture& picture)
{
    const auto& canvas = picture.canvas;
    return std::make_unique<WarpedPicture> (canvas.getFrameBuffer(), canvas.getWidth(), canvas.getHeight(),
                                            cornersOf (picture).value_or (WarpedPicture::Corners()), settings.filter);
}

// Scales the alpha in the top byte and leaves the colour bits alone. The 50 rounds to the nearest:
// an alpha of 255 at 50 percent gives 12800 / 100 = 128.
static void fade (uint32_t* pixels, size_t count, int percent)
{
    if (percent < 100)
        for (size_t i = 0; i < count; ++i)
            pixels[i] = (pixels[i] & 0xffffff) | ((pixels[i] >> 24) * (uint32_t) percent + 50) / 100 << 24;
}

// Band by band through all layers, so that the frame stays in the cache.
void AggDrawer::layOver (Canvas& frame, std::vector<ShownLayer> layers, bool isFirst)
{
    constexpr int rowsInBand = 32;
    std::vector<Drawing> drawings;

    for (auto& layer : layers)
    {
        auto& drawing = drawings.emplace_back (Drawing { layer, warp (layer.picture),
                                                         layer.matte != nullptr ? warp (layer.matte->picture) : nullptr, {} });
        drawing.bounds = drawing.picture->boundsIn (width, height);
        CanvasFunctions::SetBlendMode_32_LE (getBlendMode (*layer.picture.layer), drawing.blend);
    }

    // Blending a whole layer over nothing gives the same.
    const auto isWhole = [this] (auto& layer) { return layer.matte == nullptr && layer.opacity == 100
                                                 && getBlendMode (*layer.picture.layer) == BlendNormal; };
    // The lowest layer goes straight into the frame if its mode doesn't count, or if it has no
    // matte, full opacity and normal mode. Any other has to be blended with the ground.
    const bool copiesFirst = isFirst && ! layers.empty() && (bottom == Bottom::copied || isWhole (layers.front()));
    const auto ground = getGround();

    inBands (height, rowsInBand, [&] (long first, long end)
    {
        static thread_local std::vector<uint32_t> drawn;
        const juce::Rectangle<int> band (0, (int) first, width, (int) (end - first));
        const auto count = (size_t) (band.getWidth() * band.getHeight());
        // At a width of 1920, the band that begins at row 64 starts at pixel 122880.
        auto* pixels = frame.getFrameBuffer() + first * width;
        auto drawing = drawings.begin();

        if (copiesFirst)
        {
            // Drawn over the whole band instead of the layer's bounds, because nothing else
            // replaces the old pixels here: beside the layer the ground is needed.
            drawing->draw (pixels, band, ground);
            // The increment makes the loop below begin with the second layer, or the first would
            // be laid on twice.
            fade (pixels, count, (drawing++)->layer.opacity);
        }
        else if (isFirst)
            std::fill_n (pixels, count, ground);

        for (; drawing != drawings.end(); ++drawing)
            if (const auto area = drawing->bounds.getIntersection (band); ! area.isEmpty())
            {
                // Room for a whole band is enough for any area within it. The area's rows lie in
                // it without gaps, so the blend gets the area's own width and height beside its
                // position in the frame.
                drawn.resize (count);
                drawing->draw (drawn.data(), area);
                drawing->blend (frame.getFrameBuffer(), width, height, drawn.data(), drawing->layer.opacity,
                                area.getWidth(), area.getHeight(), area.getX(), area.getY(), nullptr);
            }
    });
}
