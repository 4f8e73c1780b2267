/*
 * Makes the renderer for a render mode and gives each one its drawer. LoadComposition opens the
 * sources, the thread of the base class later calls makeDrawer, and make passes the renderer's
 * settings on to that drawer. Both loading and unloading stop the thread first, since it reads the
 * composition all the while.
 */
#include <motionstage/render/MovieRenderers.h>
#include <motionstage/render/FlatDrawer.h>
#include <motionstage/render/GlDrawer.h>
#include <motionstage/render/SoftwareDrawer.h>

std::unique_ptr<MovieRenderer> MovieRenderer::create (Mode mode)
{
    switch (mode)
    {
        case hardware:          return std::make_unique<HWOutputRenderer>();
        case software:          return std::make_unique<SWOutputRenderer>();
        case workerThread:      return std::make_unique<QTMovieRenderer>();
        default:                return std::make_unique<AggRenderer>();
    }
}

bool MovieRenderer::LoadComposition (Composition* newComposition)
{
    StopRendering();
    composition = newComposition;

    return composition != nullptr && openSources (*composition);
}

bool MovieRenderer::UnloadComposition()
{
    StopRendering();

    // A second call finds nothing to close and still succeeds.
    if (composition != nullptr)
        for (auto* layer : composition->GetAllLayers())
            closeSource (*layer);

    composition = nullptr;
    return true;
}

bool HWOutputRenderer::LoadComposition (Composition* newComposition)
{
    device = MovieRenderer::LoadComposition (newComposition) ? GlDrawer::openDevice (*composition, GlDrawer::Use::output) : nullptr;

    // Without a composition StartRendering refuses, so nothing can be rendered without a device.
    if (device == nullptr)
        composition = nullptr;

    return device != nullptr;
}

bool HWOutputRenderer::UnloadComposition()
{
    // This stops the thread, so no drawer is still at work when the device is let go.
    MovieRenderer::UnloadComposition();
    device = nullptr;
    return true;
}

template <typename Drawer, typename... Arguments>
std::unique_ptr<FrameDrawer> MovieRenderer::make (int firstFrame, int endFrame, Arguments&&... arguments)
{
    // The callback holds this renderer's address, so the drawer must not outlive it. The
    // composition is dereferenced below and must not be null.
    const LayerDrawer::Settings settings { .firstFrame = firstFrame, .endFrame = endFrame, .fov = fov, .filter = scalingType,
                                           .drawsOneAtATime = isShortOfMemory(), .progress = [this] (float) { return ! shouldEnd(); } };
    return std::make_unique<Drawer> (*composition, settings, std::forward<Arguments> (arguments)...);
}

std::unique_ptr<FrameDrawer> HWOutputRenderer::makeDrawer (int first, int end)
{
    return make<GlDrawer> (first, end, GlDrawer::Use::output, device);
}

std::unique_ptr<FrameDrawer> SWOutputRenderer::makeDrawer (int first, int end)      { return make<SoftwareDrawer> (first, end); }
std::unique_ptr<FrameDrawer> QTMovieRenderer::makeDrawer (int first, int end)       { return make<FlatDrawer> (first, end); }
std::unique_ptr<FrameDrawer> AggRenderer::makeDrawer (int first, int end)           { return make<AggDrawer> (first, end); }
