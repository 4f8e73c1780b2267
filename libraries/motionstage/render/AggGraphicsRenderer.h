// Writes one still picture of a composition, frame 0. Made for documents with many large layers: each source is open only as long
// as its layers are drawn.
#pragma once

#include <motionstage/render/OutputRenderer.h>

class AggGraphicsRenderer : public OutputRenderer
{
public:
    ~AggGraphicsRenderer() override                     { StopRendering(); }

    bool LoadComposition (Composition*) override;
    bool UnloadComposition() override;

private:
    std::unique_ptr<FrameDrawer> makeDrawer (int, int) override;
};
