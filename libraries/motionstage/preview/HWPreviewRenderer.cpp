/*
 * Swaps the inherited preview's drawer for a GlDrawer, which takes over the opened device; without
 * one, setDrawer gets null.
 */
#include <motionstage/preview/HWPreviewRenderer.h>
#include <motionstage/render/GlDrawer.h>

std::unique_ptr<FrameDrawer> HWPreviewRenderer::makeDrawer (const LayerDrawer::Settings& settings)
{
    auto device = GlDrawer::openDevice (*composition, GlDrawer::Use::preview, settings.divisor);
    return device == nullptr ? nullptr : std::make_unique<GlDrawer> (*composition, settings, GlDrawer::Use::preview, std::move (device));
}
