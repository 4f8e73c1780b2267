/*
 * Works out the four corners of a layer from its stored transformation and leaves the drawing and
 * blending to AggDrawer, whose layOver calls warp for each layer.
 */
#include <motionstage/render/FlatDrawer.h>
#include <motionstage/scene/Project.h>

std::unique_ptr<WarpedPicture> FlatDrawer::warp (LayerPicture& picture)
{
    const auto& stored = picture.layer->transformation;
    const auto* source = Project::GetInstance().GetSourceWithId (picture.layer->GetSourceId());
    // A layer whose source isn't in the project keeps its width, with a factor of 1.
    const auto sourceAspect = source != nullptr ? source->aspectRatio : 1.0;
    const auto w = (int) picture.canvas.getWidth(), h = (int) picture.canvas.getHeight();

    // Whole halves keep a picture of odd size on whole pixels.
    const auto placement = juce::AffineTransform::translation ((float) -(w / 2), (float) -(h / 2))
        .scaled ((float) (sourceAspect * stored.scale.value.x) * picture.scale.x, (float) stored.scale.value.y * picture.scale.y)
        .rotated ((float) stored.rotationZ.value)
        .scaled ((float) (1 / composition.pixelAspect), 1)
        .translated ((float) (stored.position.value.x + width / 2), (float) (height / 2 - stored.position.value.y));

    // The picture's middle lands at the stored position, counted from the frame's middle with y
    // upwards: in 1920 x 1080, a position of 100, 50 gives 1060, 490.
    const auto at = [&] (int x, int y) { return juce::Point<double> (x, y).transformedBy (placement); };
    return std::make_unique<WarpedPicture> (picture.canvas.getFrameBuffer(), w, h,
                                            WarpedPicture::Corners { at (0, 0), at (w, 0), at (w, h), at (0, h) });
}
