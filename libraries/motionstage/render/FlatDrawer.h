// The simplest drawer: a layer lies flat where its stored values put it, whatever its keyframes say, and is laid normally over
// those below. Mattes cut nothing.
#pragma once

#include <motionstage/render/AggDrawer.h>

class FlatDrawer : public AggDrawer
{
public:
    FlatDrawer (Composition& c, const Settings& s) : AggDrawer (c, s) {}

private:
    std::unique_ptr<WarpedPicture> warp (LayerPicture&) override;
    BlendMode getBlendMode (const Layer&) const override    { return BlendNormal; }
    bool appliesMattes() const override                     { return false; }
};
