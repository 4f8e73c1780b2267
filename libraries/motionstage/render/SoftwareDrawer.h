// Draws layers as Mesa's software device does with one sample, and blends them with the kernels. Our own sampler gives the device's
// pixels in a fraction of its time, and for pictures of any size; the device itself is needed only to cut off what lies behind the camera.
#pragma once

#include <motionstage/render/AggDrawer.h>

namespace media { class OffscreenGl; }

class SoftwareDrawer : public AggDrawer
{
public:
    SoftwareDrawer (Composition&, const Settings&);
    ~SoftwareDrawer() override;

private:
    std::unique_ptr<WarpedPicture> warp (LayerPicture&) override;
    uint32_t getGround() const override                 { return getBackground(); }
    void drawOnDevice (LayerPicture&);

    std::unique_ptr<media::OffscreenGl> device;
};
