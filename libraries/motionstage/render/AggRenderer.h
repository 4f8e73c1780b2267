// Writes movies and picture sequences without any graphics card.
#pragma once

#include <motionstage/render/OutputRenderer.h>

class AggRenderer : public OutputRenderer
{
public:
    ~AggRenderer() override                             { StopRendering(); }

    // Opens the sources of all layers that can be seen; false when one can't be read.
    bool LoadComposition (Composition*) override;
    bool UnloadComposition() override;

private:
    std::unique_ptr<FrameDrawer> makeDrawer (int firstFrame, int endFrame) override;
};
