/*
 * Finds the layer that an attribute points to and renders its source frame at the scale of the
 * effect's picture.
 */
#include <motionstage/effects/layers/OtherLayer.h>

Layer* OtherLayer::chosenBy (const Attribute& position, const FrameContext& frame)
{
    // Positions count from 1 and indices from 0: position 3 asks for index 2.
    return frame.composition == nullptr ? nullptr : frame.composition->GetLayerWithIndex (position.choice (frame) - 1);
}

bool OtherLayer::read (Layer& layer, const FrameContext& frame, Canvas& out)
{
    if (! layer.openSource() || ! out.setFrameSize (layer.getWidth(), layer.getHeight()))
        return false;

    layer.getCanvasForFrame (out, layer.countsFields ? 2 * frame.frame : frame.frame);

    const auto zoom = layer.CalcPseudoScale().x / frame.scale;
    // At least one pixel remains: 4 pixels at a zoom of 0.1 round to 0 and become 1.
    const auto fitted = [=] (long length) { return std::max (1L, std::lround ((float) length * zoom)); };

    if (fitted (out.getWidth()) != out.getWidth() || fitted (out.getHeight()) != out.getHeight())
        out.resample (fitted (out.getWidth()), fitted (out.getHeight()), FILTER_BILINEAR);

    return true;
}
