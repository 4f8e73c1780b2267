// Draws and blends the layers on the graphics card, or on Mesa's software device where there is none. The only drawer that knows
// "preserve transparency".
#pragma once

#include <motionstage/render/LayerDrawer.h>
#include <platform/graphics/OffscreenGl.h>

class GlDrawer : public LayerDrawer
{
public:
    enum class Use { output, preview };

    // A device for the composition, whose sources are open. Null when there is none, or when the frame or a layer is too large for it.
    static std::shared_ptr<media::OffscreenGl> openDevice (Composition&, Use, float divisor = 1);

    GlDrawer (Composition&, const Settings&, Use, std::shared_ptr<media::OffscreenGl>);

    static media::Pixels pixelsOf (const Canvas& c)     { return { c.getFrameBuffer(), (int) c.getWidth(), (int) c.getHeight() }; }
    static media::OffscreenGl::Corners quadOf (const LayerPicture&);

private:
    void layOver (Canvas&, std::vector<ShownLayer>, bool isFirst) override;
    void completeFrame (Canvas&) override;
    void drawLayer (media::OffscreenGl::Picture, const LayerPicture&, int opacity);
    bool blend (media::OffscreenGl::Picture background, media::OffscreenGl::Picture layer, BlendMode, int opacity,
                bool preserveTransparency);
    void blendWithKernel (Canvas& frame, BlendMode, int opacity);

    const Use use;
    const std::shared_ptr<media::OffscreenGl> device;
    Canvas drawnLayer;
};
