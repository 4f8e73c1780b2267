#include <motionstage/effects/layers/OtherLayer.h>

Layer* OtherLayer::chosenBy (const Attribute& position, const FrameContext& frame)
{
    return frame.composition == nullptr ? nullptr : frame.composition->GetLayerAt (position.choice (frame) - 1);
}

bool OtherLayer::read (Layer& layer, const FrameContext& frame, Canvas& out)
{
    if (! layer.openSource() || ! out.setFrameSize (layer.getWidth(), layer.getHeight()))
        return false;

    layer.getCanvasForFrame (out, layer.countsFields ? 2 * frame.frame : frame.frame);
    return true;
}
