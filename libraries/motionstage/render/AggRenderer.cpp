/*
 * Opens sources when a composition is loaded and closes them when it is unloaded, so that the
 * drawers from makeDrawer find them open for all frames. Rendering stops before any source is
 * closed.
 */
#include <motionstage/render/AggDrawer.h>
#include <motionstage/render/AggRenderer.h>

bool AggRenderer::LoadComposition (Composition* newComposition)
{
    StopRendering();
    composition = newComposition;

    return composition != nullptr && openSources (*composition);
}

bool AggRenderer::UnloadComposition()
{
    StopRendering();

    if (composition != nullptr)
        for (auto* layer : composition->GetAllLayers())
            closeSource (*layer);

    composition = nullptr;
    return true;
}

std::unique_ptr<FrameDrawer> AggRenderer::makeDrawer (int firstFrame, int endFrame)
{
    // The share that is done isn't used here; the answer only tells the drawer whether to go on.
    return std::make_unique<AggDrawer> (*composition, AggDrawer::Settings { .firstFrame = firstFrame, .endFrame = endFrame, .fov = fov, .filter = scalingType,
                                                                            .progress = [this] (float) { return ! shouldEnd(); } });
}
