#include <motionstage/render/AggDrawer.h>
#include <motionstage/importers/CompositionImporter.h>
#include <motionstage/render/GraphicsRender.h>
#include <toolkit/WorkPool.h>

// A layer's picture in its place in the frame.
struct AggDrawer::Drawing
{
    Drawing (LayerPicture p, const WarpedPicture::Corners& corners, FREE_IMAGE_FILTER filter, int frameWidth, int frameHeight)
        : picture (std::move (p)),
          warped (picture.canvas.getFrameBuffer(), picture.canvas.getWidth(), picture.canvas.getHeight(), corners, filter),
          bounds (warped.boundsIn (frameWidth, frameHeight)),
          opacity (picture.layer->getOpacityForFrame (picture.frame))
    {
        CanvasFunctions::SetBlendMode_32_LE (picture.layer->blendMode, blend);
    }

    // Of the bounds, cut by the matte.
    const uint32_t* draw (juce::Rectangle<int> area) const
    {
        static thread_local std::vector<uint32_t> pixels, mattePixels;
        pixels.resize ((size_t) (area.getWidth() * area.getHeight()));
        warped.draw (pixels.data(), area);

        if (matte != nullptr)
        {
            mattePixels.resize (pixels.size());
            matte->warped.draw (mattePixels.data(), area);
            CanvasFunctions::TrackMatte_32_LE (pixels.data(), area.getWidth(), area.getHeight(), mattePixels.data(), picture.layer->trackMatte, matte->opacity);
        }

        return pixels.data();
    }

    const LayerPicture picture;
    const WarpedPicture warped;
    const juce::Rectangle<int> bounds;
    const int opacity;
    blendFunction blend = nullptr;
    std::unique_ptr<Drawing> matte;
};

// Few enough pictures for the memory, and enough to keep all cores at work.
static int numPicturesFor (const Composition& composition)
{
    constexpr double pixelsInUse = 32 << 20;
    return juce::jlimit (1, 8, (int) (pixelsInUse / std::max (1.0, (double) composition.width * composition.height)));
}

AggDrawer::AggDrawer (Composition& c, const Settings& s)
    : composition (c), settings (s), width (std::max (1, juce::roundToInt (c.width / s.divisor))), height (std::max (1, juce::roundToInt (c.height / s.divisor))),
      picturesAtOnce (numPicturesFor (c)), nextFrame (s.firstFrame),
      pool (std::min (picturesAtOnce, WorkPool::numThreads()), picturesAtOnce,
            { [this] (LayerPicture& picture) { read (picture); }, [this] (LayerPicture& picture) { finish (picture); } })
{
}

void AggDrawer::submit (int frame)
{
    const auto layers = GraphicsRender::organiseRenderOrder (composition, frame);

    // A layer before its matte, and the bottom first
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
        pool.SubmitWork (**layer, frame);

    submitted.push_back (layers.size());
}

void AggDrawer::submitAhead()
{
    while (nextFrame < settings.endFrame && pool.isShortOfWork())
        submit (nextFrame++);
}

void AggDrawer::draw (int frame, Canvas& out)
{
    if (! out.setFrameSize (width, height))
        throw std::bad_alloc();

    submitAhead();

    if (submitted.empty())
        submit (frame);

    const auto total = submitted.front();
    submitted.pop_front();
    bool isFirst = true;

    for (size_t done = 0; done < total;)
    {
        std::vector<std::unique_ptr<Drawing>> drawings;

        while (done < total && (int) drawings.size() < picturesAtOnce)
        {
            auto drawing = takeDrawing();
            const bool hasMatte = ++done < total && drawing->picture.layer->isTrackMatte;

            if (hasMatte)
            {
                drawing->matte = takeDrawing();
                ++done;
            }

            if (! drawing->bounds.isEmpty() && (! hasMatte || drawing->matte->picture.canvas.getWidth() > 0))
                drawings.push_back (std::move (drawing));

            submitAhead();
        }

        layOver (out, drawings, isFirst);
        isFirst = false;

        if (settings.progress != nullptr && ! settings.progress ((float) done / (float) total))
            return;
    }

    if (isFirst)
        out.Fill (0);
}

// Band by band through all layers, so that the frame stays in the cache.
void AggDrawer::layOver (Canvas& frame, const std::vector<std::unique_ptr<Drawing>>& drawings, bool isFirst) const
{
    constexpr int rowsInBand = 32;

    inBands (height, rowsInBand, [&] (long first, long end)
    {
        const juce::Rectangle<int> band (0, (int) first, width, (int) (end - first));
        auto* pixels = frame.getFrameBuffer() + first * width;
        auto drawing = drawings.begin();

        // The bottom layer needs no blending as long as it is whole.
        if (isFirst && drawing != drawings.end() && (*drawing)->matte == nullptr && (*drawing)->opacity == 100 && (*drawing)->picture.layer->blendMode == BlendNormal)
            (*drawing++)->warped.draw (pixels, band);
        else if (isFirst)
            std::fill_n (pixels, (size_t) (band.getWidth() * band.getHeight()), 0u);

        for (; drawing != drawings.end(); ++drawing)
            if (const auto area = (*drawing)->bounds.getIntersection (band); ! area.isEmpty())
                (*drawing)->blend (frame.getFrameBuffer(), width, height, (*drawing)->draw (area), (*drawing)->opacity,
                                   area.getWidth(), area.getHeight(), area.getX(), area.getY(), nullptr);
    });
}

//---- On the work threads

static void enlarge (RemixerModel::Points& points, float wider, float higher)
{
    const auto at = [&] (RemixerModel::GridPoint p) { return Vector3<float> { points[p].x, points[p].y, points[p].z }; };
    const auto centre = at (RemixerModel::centre), right = (at (RemixerModel::right) - centre) * wider, up = (at (RemixerModel::top) - centre) * higher;

    for (auto [corner, place] : { std::pair { RemixerModel::topLeft, centre - right + up }, { RemixerModel::topRight, centre + right + up },
                                  { RemixerModel::bottomLeft, centre - right - up }, { RemixerModel::bottomRight, centre + right - up } })
        points[corner] = { place.x, place.y, place.z, 1 };
}

void AggDrawer::read (LayerPicture& picture) const
{
    auto& layer = *picture.layer;

    if (settings.closesSources && ! GraphicsRender::openSource (layer) && ! CompositionImporter::isBeingOpened (layer.GetSourceId()))
        throw std::runtime_error ("a layer's source can't be read");

    // One that couldn't be read at first isn't tried again: it may show the composition that is being drawn.
    if (! layer.isSourceOpen())
        return;

    if (! picture.canvas.setFrameSize (layer.getWidth(), layer.getHeight()))
        throw std::bad_alloc();

    picture.scale = layer.ReadFrame (picture.canvas, picture.frame, &composition);
    layer.setTransformationForFrame (picture.frame, 1 / settings.divisor);
    picture.place = layer.remixerModel.getPointList();

    if (settings.closesSources)
    {
        const auto layers = GraphicsRender::organiseRenderOrder (composition, picture.frame);
        const auto next = std::find (layers.rbegin(), layers.rend(), &layer) + 1;

        if (next >= layers.rend() || (*next)->GetSourceId() != layer.GetSourceId())
            GraphicsRender::closeSource (layer);
    }
}

void AggDrawer::finish (LayerPicture& picture) const
{
    const auto width = picture.canvas.getWidth(), height = picture.canvas.getHeight();

    if (width == 0)
        return;

    picture.layer->FinishFrame (picture.canvas, picture.frame, &composition, picture.scale);

    // An effect may have enlarged the picture on all sides.
    if (picture.canvas.getWidth() != width || picture.canvas.getHeight() != height)
        enlarge (picture.place, (float) picture.canvas.getWidth() / (float) width, (float) picture.canvas.getHeight() / (float) height);
}

//---- Perspective

std::unique_ptr<AggDrawer::Drawing> AggDrawer::takeDrawing()
{
    auto picture = pool.GetPicture();
    const auto corners = cornersOf (picture);
    return std::make_unique<Drawing> (std::move (picture), corners, settings.filter, width, height);
}

WarpedPicture::Corners AggDrawer::cornersOf (const LayerPicture& picture) const
{
    const auto seenFrom = [&] (double pi)
    {
        // The plane of the frame appears at its own size.
        const auto halfAngle = settings.fov / 360.0;
        const auto distance = height / (2 * std::tan (halfAngle * pi)), focus = height / (2 * std::tan (halfAngle * juce::MathConstants<double>::pi));
        WarpedPicture::Corners corners;
        auto* corner = corners.data();

        for (auto point : { RemixerModel::bottomLeft, RemixerModel::bottomRight, RemixerModel::topRight, RemixerModel::topLeft })
        {
            const auto& p = picture.place[point];
            const auto depth = distance - p.z;

            if (depth < 1)
                return WarpedPicture::Corners();        // behind the camera

            *corner++ = { width / 2.0 + focus * p.x / depth / composition.pixelAspect, height / 2.0 + focus * p.y / depth };
        }

        return corners;
    };

    // All renderers place the camera with this number. It enlarges everything by 1.00007, which would soften an untouched layer.
    constexpr double sharedPi = 3.1418;
    const auto exact = seenFrom (juce::MathConstants<double>::pi);
    return WarpedPicture::isUnscaled (exact, picture.canvas.getWidth(), picture.canvas.getHeight()) ? exact : seenFrom (sharedPi);
}
