/*
 * Loads a composition without opening any source, and leaves the opening and closing to the drawer
 * that makeDrawer sets up for it. Loading and unloading both stop a render before they exchange
 * the composition, which the drawer holds by reference.
 */
#include <motionstage/render/AggDrawer.h>
#include <motionstage/render/AggGraphicsRenderer.h>

bool AggGraphicsRenderer::LoadComposition (Composition* newComposition)
{
    StopRendering();
    composition = newComposition;

    return composition != nullptr;
}

bool AggGraphicsRenderer::UnloadComposition()
{
    StopRendering();
    composition = nullptr;
    return true;
}

std::unique_ptr<FrameDrawer> AggGraphicsRenderer::makeDrawer (int firstFrame, int endFrame)
{
    // The drawer's progress is also its question whether to go on: false means that rendering
    // should end.
    const auto report = [this] (float done)
    {
        reportProgress (0, done);
        return ! shouldEnd();
    };

    return std::make_unique<AggDrawer> (*composition, AggDrawer::Settings { .firstFrame = firstFrame, .endFrame = endFrame, .fov = fov,
                                                                            .filter = scalingType,
                                                                            .closesSources = true, .drawsOneAtATime = isShortOfMemory(),
                                                                            .progress = report },
                                        AggDrawer::Bottom::copied);
}
