/*
 * Draws a composition of the project into frames for a source, by loading a private copy into an
 * offscreen renderer. initWithMedia makes the first such drawing, SetCanvasState replaces it after
 * edits, and getFrameAtIndex uses the one that is current when it begins. Loading can open further
 * sources of the same kind, so two thread-local records steer it: the list of sources being opened
 * stops a composition from containing itself, and the set of those taken over keeps one pass of
 * edits from loading a source repeatedly.
 */
#include <motionstage/importers/CompositionImporter.h>
#include <motionstage/render/OffscreenRenderer.h>
#include <motionstage/scene/Project.h>
#include <platform/media/InTime.h>
#include <platform/media/OpenedMovie.h>

// Must be set before a source is opened: initWithMedia returns false while it is null.
std::unique_ptr<OffscreenRenderer> (*OffscreenRenderer::create)() = nullptr;

// The renderer is given a plain pointer to the composition. Members are destroyed in reverse
// order, so the composition has to stay declared before it.
struct CompositionImporter::Drawing
{
    std::unique_ptr<Composition> composition;       // our own, so that its layers are free for other renderers
    std::unique_ptr<OffscreenRenderer> renderer;
    bool isComplete = false;
    std::timed_mutex inUse;
};

CompositionImporter::CompositionImporter() = default;
CompositionImporter::~CompositionImporter() = default;

// Loading a composition opens the sources of its layers, on the same thread.
static thread_local std::vector<int> sourcesBeingOpened;

bool CompositionImporter::isBeingOpened (int sourceId)
{
    return std::find (sourcesBeingOpened.begin(), sourcesBeingOpened.end(), sourceId) != sourcesBeingOpened.end();
}

static thread_local std::set<int>* takenOver = nullptr;

// Only the outermost one on a thread publishes its set. Those made while it lives leave the
// pointer alone, both here and when they end.
CompositionImporter::EachOnce::EachOnce() : isFirst (takenOver == nullptr)
{
    if (isFirst)
        takenOver = &taken;
}

CompositionImporter::EachOnce::~EachOnce()
{
    if (isFirst)
        takenOver = nullptr;
}

// A copy has only pictures. A layer that is a composition itself is drawn through its source, like them.
static std::unique_ptr<Composition> copyToDraw (const Composition& original)
{
    auto copy = original.CreateCopy();
    int position = 0;

    for (auto* layer : original.GetAllNormalLayers())
    {
        // The position counts layers in the copy, not in the original. For plain, composition,
        // video the copy starts as plain, video: the new layer goes in at 1, between them, and the
        // count ends at 3. Layers of other kinds aren't in the copy and don't count.
        if (layer->layerType == Layer::compositionLayer && layer->GetSourceId() != -1)
        {
            auto picture = std::make_unique<Layer> (*layer);
            picture->layerType = Layer::plainLayer;
            picture->SetSourceId (layer->GetSourceId());
            copy->InsertLayerAt (std::move (picture), position++);
        }
        else if (layer->layerType == Layer::plainLayer || layer->layerType == Layer::videoLayer)
            ++position;
    }

    return copy;
}

std::shared_ptr<CompositionImporter::Drawing> CompositionImporter::load (const Composition& original)
{
    const auto next = std::make_shared<Drawing>();
    next->composition = copyToDraw (original);
    next->renderer = OffscreenRenderer::create();

    if (takenOver != nullptr)
        takenOver->insert (_mediaAttribute.sourceId);

    // Listed just for the length of the load: a layer inside that shows the same source finds the
    // id, and its initWithMedia returns false instead of recursing without end.
    sourcesBeingOpened.push_back (_mediaAttribute.sourceId);
    next->isComplete = next->renderer->LoadComposition (next->composition.get());
    sourcesBeingOpened.pop_back();

    auto before = next;    // goes without the lock
    const std::scoped_lock lock (mutex);
    // A thread in the middle of a frame holds its own pointer to the old drawing, which lives
    // until that frame is done.
    std::swap (drawing, before);
    return next;
}

void CompositionImporter::SetCanvasState (bool isOutdated)
{
    const auto* original = Project::GetInstance().GetCompositionOfSource (_mediaAttribute.sourceId);

    const bool isTakenOver = takenOver != nullptr && takenOver->contains (_mediaAttribute.sourceId);

    // If the composition has gone from the project, the last drawing stays in use.
    if (isOutdated && original != nullptr && ! isTakenOver && ! isBeingOpened (_mediaAttribute.sourceId))
        load (*original);       // layers that can't be read any more stay empty
}

void CompositionImporter::followEdits (Composition& outer)
{
    // Three layers that show the same source would otherwise load its composition three times.
    const EachOnce together;

    for (auto* layer : outer.GetAllNormalLayers())
        if (auto* channel = layer->GetInputChannel())
            if (auto* nested = dynamic_cast<CompositionImporter*> (channel->GetImporter()))
                nested->SetCanvasState (true);
}

bool CompositionImporter::initWithMedia (const MediaAttribute& media)
{
    _mediaAttribute = media;
    const auto* original = Project::GetInstance().GetCompositionOfSource (media.sourceId);

    if (original == nullptr || isBeingOpened (media.sourceId) || OffscreenRenderer::create == nullptr)
        return false;

    const auto loaded = load (*original);
    const auto& composition = loaded->composition;
    // Only negative values count as unset: a width of -1 becomes the composition's 1920, while 640
    // or 0 is kept.
    const auto fill = [] (auto& value, auto found) { if (value < 0) value = (std::decay_t<decltype (value)>) found; };
    fill (_mediaAttribute.width, composition->width);
    fill (_mediaAttribute.height, composition->height);
    fill (_mediaAttribute.duration, composition->duration);
    fill (_mediaAttribute.fps, composition->fps);
    fill (_mediaAttribute.nativeRate, composition->fps);
    setOriginalSize (_mediaAttribute.width, _mediaAttribute.height);
    return loaded->isComplete;
}

void CompositionImporter::getFrameAtIndex (Canvas& out, const FrameRequest& request)
{
    const auto current = [this] { const std::scoped_lock lock (mutex); return drawing; }();
    // Declared after the pointer, so the mutex is released before the drawing it belongs to can be
    // destroyed.
    std::unique_lock lock (current->inUse, std::defer_lock);

    while (! lock.try_lock_for (std::chrono::milliseconds (20)))
        if (media::shouldReadersEnd())
        {
            ++media::timesLate;    // whoever shows it draws it again, and keeps no frame without it
            return out.Fill (0);
        }

    // How many composition pixels go into one of the source: 1920 shown at 640 gives 3. A width of
    // 0 counts as 1, to avoid dividing by zero.
    current->renderer->SetOffScreenResolution ((float) current->composition->width / (float) std::max (1, _mediaAttribute.width));
    const auto* frame = current->renderer->GetRenderedCanvas (request.index);

    if (frame == nullptr)
        return out.Fill (0);

    // The renderer's frame has square pixels and rounds its size down.
    const auto width = out.getWidth(), height = out.getHeight();

    if (frame->getWidth() == width && frame->getHeight() == height)
        std::copy_n (frame->getFrameBuffer(), (size_t) width * (size_t) height, out.getFrameBuffer());
    else if (const auto scaled = CanvasFunctions::Rescale (frame->getFrameBuffer(), (int) frame->getWidth(), (int) frame->getHeight(),
                                                           (int) width, (int) height, FILTER_BILINEAR, 4))
        std::copy_n (scaled.get(), (size_t) width * (size_t) height, out.getFrameBuffer());

    if (_mediaAttribute.alphaType == Ignored)
        out.setOpacity (255);
    else if (_mediaAttribute.alphaType == Premultiplied)
        out.removeColorMatting (_mediaAttribute.premulColor.getRed(), _mediaAttribute.premulColor.getGreen(),
                                _mediaAttribute.premulColor.getBlue());
}
