// Draws the frames of a composition on the processor alone: layers with soft edges and a choice of filters, on a transparent ground.
#pragma once

#include <motionstage/render/LayerDrawer.h>

class AggDrawer : public LayerDrawer
{
public:
    enum class Bottom { blended, copied };              // copied: the lowest layer's mode doesn't count

    AggDrawer (Composition& c, const Settings& s, Bottom b = Bottom::blended) : LayerDrawer (c, s), bottom (b) {}

protected:
    // The picture in its place in the frame. It may be exchanged for another.
    virtual std::unique_ptr<WarpedPicture> warp (LayerPicture&);

    virtual BlendMode getBlendMode (const Layer& layer) const   { return layer.blendMode; }
    virtual uint32_t getGround() const                          { return 0; }       // beside the bottom layer

private:
    struct Drawing;

    void layOver (Canvas&, std::vector<ShownLayer>, bool isFirst) override;

    const Bottom bottom;
};
