/*
 * Turns a frame number into a drawn canvas. submit hands the frame's layers to the pool, whose
 * threads run read and finish on each picture; draw takes the pictures back through takeLayer,
 * pairs them with their mattes and passes them in batches to layOver. The queue of counts tells
 * where one frame's pictures end, so they must be taken in the order in which they were submitted.
 * The perspective functions at the end place a picture's corners for drawing in software and on a
 * device alike.
 */
#include <mediagate/ImportManager.h>
#include <motionstage/render/LayerDrawer.h>
#include <motionstage/importers/CompositionImporter.h>
#include <motionstage/render/GraphicsRender.h>
#include <motionstage/scene/Project.h>
#include <platform/media/OpenedMovie.h>
#include <toolkit/WorkPool.h>

// Few enough pictures for the memory, and enough to keep all cores at work.
static int numPicturesFor (const Composition& composition)
{
    // At 3840 × 2160 this gives 33554432 / 8294400 = 4 pictures, at 1920 × 1080 it gives 16, cut
    // to 12. The lower bound of 1.0 keeps an empty composition from dividing by zero.
    constexpr double pixelsInUse = 32 << 20;
    return juce::jlimit (1, 12, (int) (pixelsInUse / std::max (1.0, (double) composition.width * composition.height)));
}

// The others lay pictures over each other and encode.
static int numThreadsForPictures()    { return std::max (2, WorkPool::numThreads() - 2); }

juce::Point<int> LayerDrawer::getFrameSize (const Composition& c, float divisor)
{
    return { std::max (1, juce::roundToInt ((float) c.width / divisor)), std::max (1, juce::roundToInt ((float) c.height / divisor)) };
}

// The pool is the last member, so it is built after everything that read and finish use, and
// destroyed before it.
LayerDrawer::LayerDrawer (Composition& c, const Settings& s)
    : composition (c), settings (s), width (getFrameSize (c, s.divisor).x), height (getFrameSize (c, s.divisor).y),
      picturesAtOnce (s.drawsOneAtATime ? 1 : numPicturesFor (c)), nextFrame (s.firstFrame),
      pool (std::min (picturesAtOnce, numThreadsForPictures()), picturesAtOnce,
            { [this] (LayerPicture& picture) { read (picture); }, [this] (LayerPicture& picture) { finish (picture); } })
{
}

void LayerDrawer::submit (int frame)
{
    const auto layers = GraphicsRender::organiseRenderOrder (composition, frame);

    // A layer before its matte, and the bottom first
    for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer)
        pool.SubmitWork (**layer, frame);

    // A frame without layers adds its 0 too, which keeps the queue in step with the frames.
    submitted.push_back (layers.size());
}

void LayerDrawer::submitAhead()
{
    while (nextFrame < settings.endFrame && pool.isShortOfWork())
        submit (nextFrame++);
}

void LayerDrawer::draw (int frame, Canvas& out)
{
    if (! out.setFrameSize (width, height))
        throw std::bad_alloc();

    waitsUntil = media::Patience::getEnd();

    if (submitted.empty())    // the work threads are idle
        endsWhen = media::readersEndWhen;

    submitAhead();

    // The number asked for counts only here. Within a range the front of the queue is drawn,
    // whatever the number, so frames must be asked for one by one from firstFrame.
    if (submitted.empty())
        submit (frame);

    const auto total = submitted.front();
    submitted.pop_front();
    size_t done = 0;

    // Runs once even for a frame without layers, as layOver has to replace what the canvas held
    // before.
    do
    {
        const bool isFirst = done == 0;
        std::vector<ShownLayer> layers;

        while (done < total && (int) layers.size() < picturesAtOnce)
        {
            auto layer = takeLayer();

            // submit put the matte right after its layer, so the next picture is the matte. The
            // count is raised first: a topmost layer with nothing above it must not take a picture
            // of the next frame.
            if (++done < total && layer.picture.layer->isTrackMatte && appliesMattes())
            {
                layer.matte = std::make_unique<ShownLayer> (takeLayer());
                ++done;
            }

            // read leaves the canvas empty when it gives up. A layer with an empty matte is
            // dropped too, and not shown uncut.
            if (layer.picture.canvas.getWidth() > 0 && (layer.matte == nullptr || layer.matte->picture.canvas.getWidth() > 0))
                layers.push_back (std::move (layer));

            submitAhead();
        }

        layOver (out, std::move (layers), isFirst);

        if (total > 0 && settings.progress != nullptr && ! settings.progress ((float) done / (float) total))
            return;
    }
    while (done < total);

    completeFrame (out);
}

LayerDrawer::ShownLayer LayerDrawer::takeLayer()
{
    auto picture = pool.GetPicture();
    const auto& layer = *picture.layer;

    // A matte that has a matte itself ends with its own range.
    if (layer.isTrackMatte && (picture.frame < layer.inPoint || picture.frame > layer.outPoint))
        picture.canvas.Fill (0);

    const auto opacity = juce::jlimit (0, 100, picture.layer->getOpacityForFrame (picture.frame));
    return { std::move (picture), opacity, nullptr };
}

uint32_t LayerDrawer::getBackground() const    { return composition.bgColor.getARGB() & 0xffffff; }

//---- On the work threads

static void enlarge (RemixerModel::Points& points, float wider, float higher)
{
    // The corners are built anew from the centre and the middles of two sides, which stay as they
    // are. A picture grown from 100 to 150 pixels has wider = 1.5, and a right side 50 from the
    // centre moves to 75.
    const auto at = [&] (RemixerModel::GridPoint p) { return Vector3<float> { points[p].x, points[p].y, points[p].z }; };
    const auto centre = at (RemixerModel::centre), right = (at (RemixerModel::right) - centre) * wider,
        up = (at (RemixerModel::top) - centre) * higher;

    for (auto [corner, place] : { std::pair { RemixerModel::topLeft, centre - right + up }, { RemixerModel::topRight, centre + right + up },
                                  { RemixerModel::bottomLeft, centre - right - up }, { RemixerModel::bottomRight, centre + right - up } })
        points[corner] = { place.x, place.y, place.z, 1 };
}

// A power of two, so that it seldom changes while a layer grows.
int LayerDrawer::getReduction (const LayerPicture& picture) const
{
    auto& layer = *picture.layer;
    const auto corners = seenFrom (getFocus (juce::MathConstants<double>::pi), picture.place);

    if (! settings.readsAtShownSize || ! corners)
        return 1;

    const auto longer = [&c = *corners] (size_t a, size_t b, size_t d, size_t e)
    {
        return std::max (c[a].getDistanceFrom (c[b]), c[d].getDistanceFrom (c[e]));
    };

    // The larger of the two scales counts, so neither direction loses detail. A layer of 1920 ×
    // 1080 seen at 480 × 270 gives 0.25, and the loop ends at 4; 1.001 lets 0.25 × 4 pass in spite
    // of rounding. A short side of 100 can't go beyond 4 either, as 8 would leave fewer than 16
    // pixels.
    const auto shown = std::max (longer (0, 1, 3, 2) / layer.getWidth(), longer (0, 3, 1, 2) / layer.getHeight());
    constexpr int most = 16, shortestSide = 16;
    int reduction = 1;

    while (reduction < most && shown * reduction * 2 < 1.001
            && std::min (layer.getWidth(), layer.getHeight()) >= reduction * 2 * shortestSide)
        reduction *= 2;

    return reduction;
}

void LayerDrawer::read (LayerPicture& picture) const
{
    const media::Patience patience (waitsUntil);
    media::readersEndWhen = endsWhen;
    auto& layer = *picture.layer;

    if (media::shouldReadersEnd())
        return;

    if (settings.closesSources && ! GraphicsRender::openSource (layer) && ! CompositionImporter::isBeingOpened (layer.GetSourceId()))
        throw std::runtime_error (ImportManager::GetInstance().GetProblem (layer.GetSourceId()).toStdString());

    // One that couldn't be read at first isn't tried again: it may show the composition that is being drawn.
    if (! layer.isSourceOpen())
        return;

    const auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId());
    const auto isOfType = [&] (auto... types) { return source != nullptr && ((source->type == types) || ...); };
    const bool isText = isOfType (SOURCE_TYPE::fontText, SOURCE_TYPE::glyphText);

    const auto place = [&]
    {
        layer.setTransformationForFrame (picture.frame, 1 / settings.divisor);
        picture.place = layer.remixerModel.getPointList();
    };

    // Text is drawn at the size that it is asked for.
    if (settings.readsAtShownSize && isOfType (SOURCE_TYPE::fontText) && source->width > 0)
        layer.GetInputChannel()->GetImporter()->SetDownSamplingFactor (settings.divisor);

    // getReduction reads the corners, so they have to be in place before it is called.
    place();
    const juce::Point whole (layer.getWidth(), layer.getHeight());
    const auto reduced = whole / (isText ? 1 : getReduction (picture));

    // The importer's own size stays: thumbnails and other previews may read it too. Mattes and fields need every row.
    const bool comesReduced = isOfType (SOURCE_TYPE::movie, SOURCE_TYPE::solid) && source->matteSource == nullptr
                           && source->fielding == NoField;

    if (const auto size = comesReduced ? reduced : whole; ! picture.canvas.setFrameSize (size.x, size.y))
        throw std::bad_alloc();

    picture.scale = layer.ReadFrame (picture.canvas, picture.frame, &composition);

    if (reduced != whole && (comesReduced || layer.GetNumberOfEffects() > 0))
    {
        if (! comesReduced)
            picture.canvas.resample (reduced.x, reduced.y, FILTER_BILINEAR);

        // Taken from the sizes and not from the reduction, because the division of whole numbers
        // cuts off: a width of 1921 halved is 960, and the scale about 2.001.
        picture.scale *= whole.toFloat() / reduced.toFloat();
    }

    if (isText)
        place();        // its size is known only now

    if (settings.closesSources)
    {
        const auto layers = GraphicsRender::organiseRenderOrder (composition, picture.frame);
        const auto next = std::find (layers.rbegin(), layers.rend(), &layer) + 1;

        // The search runs bottom first like submit, so next is the layer submitted after this one.
        // If it has the same source, that stays open for it: with sources 7, 7, 9 the first layer
        // closes nothing and the second closes 7.
        if (next >= layers.rend() || (*next)->GetSourceId() != layer.GetSourceId())
            GraphicsRender::closeSource (layer);
    }
}

void LayerDrawer::finish (LayerPicture& picture) const
{
    const media::Patience patience (waitsUntil);
    media::readersEndWhen = endsWhen;
    // The picture's size before its effects. These names hide the members, which hold the frame's
    // size.
    const auto width = picture.canvas.getWidth(), height = picture.canvas.getHeight();

    if (width == 0)
        return;

    picture.layer->FinishFrame (picture.canvas, picture.frame, &composition, picture.scale);

    // An effect may have enlarged the picture on all sides.
    if (picture.canvas.getWidth() != width || picture.canvas.getHeight() != height)
        enlarge (picture.place, (float) picture.canvas.getWidth() / (float) width, (float) picture.canvas.getHeight() / (float) height);
}

//---- Perspective

// From this far the plane of the frame appears at its own size.
double LayerDrawer::getFocus (double pi) const    { return height / (2 * std::tan (settings.fov / 360.0 * pi)); }

std::optional<WarpedPicture::Corners> LayerDrawer::seenFrom (double distance, const RemixerModel::Points& place) const
{
    // A corner's distance from the middle of the frame is multiplied by focus / depth. With focus
    // and distance 2000 and square pixels, a point 100 to the right appears 100 away at z = 0 and
    // 200 away at z = 1000. A single corner at a depth below 1 gives up the whole picture, as the
    // division would fail or mirror it.
    const auto focus = getFocus (juce::MathConstants<double>::pi);
    WarpedPicture::Corners corners;
    auto* corner = corners.data();

    for (auto point : { RemixerModel::bottomLeft, RemixerModel::bottomRight, RemixerModel::topRight, RemixerModel::topLeft })
    {
        const auto& p = place[point];
        const auto depth = distance - p.z;

        if (depth < 1)
            return {};

        *corner++ = { width / 2.0 + focus * p.x / depth / composition.pixelAspect, height / 2.0 + focus * p.y / depth };
    }

    return corners;
}

double LayerDrawer::getCameraDistance (const LayerPicture& picture) const
{
    // All renderers place the camera with this number. It enlarges everything by 1.00007, which would soften an untouched layer.
    constexpr double sharedPi = 3.1418;
    const auto exact = getFocus (juce::MathConstants<double>::pi);
    // Measured against the canvas as it is now, so the answer holds only once finish is done with
    // the picture.
    const auto corners = seenFrom (exact, picture.place);
    return corners && WarpedPicture::isUnscaled (*corners, picture.canvas.getWidth(), picture.canvas.getHeight())
               ? exact : getFocus (sharedPi);
}

std::optional<WarpedPicture::Corners> LayerDrawer::cornersOf (const LayerPicture& picture) const
{
    return seenFrom (getCameraDistance (picture), picture.place);
}

std::array<float, 16> LayerDrawer::matrixFor (const LayerPicture& picture) const
{
    constexpr double nearest = 1, farthest = 100000, depthScale = (farthest + nearest) / (farthest - nearest);
    // The fourth row makes w = distance - z, the depth in seenFrom, so both views agree after the
    // division by w. Depth 1 lands at -1 and depth 100000 at 1, the ends of OpenGL's range.
    const auto focus = getFocus (juce::MathConstants<double>::pi), distance = getCameraDistance (picture);

    return { (float) (2 * focus / width / composition.pixelAspect), 0, 0, 0,
             0, (float) (2 * focus / height), 0, 0,
             0, 0, (float) -depthScale, -1,
             0, 0, (float) (depthScale * distance - 2 * farthest * nearest / (farthest - nearest)), (float) distance };
}
