// The preview that draws on the graphics card. Loading fails when the card can't take a composition: the software preview can.
#pragma once

#include <motionstage/preview/PreviewRenderer.h>

class HWPreviewRenderer : public PreviewRenderer
{
    std::unique_ptr<FrameDrawer> makeDrawer (const LayerDrawer::Settings&) override;
};
