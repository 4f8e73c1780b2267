/*
 * Renders frame 0 from the lowest layer, which has the highest index, up to layer 0, and lays each
 * picture centred over the result. A matte is the layer directly above the one it cuts, and both
 * are taken in one step. Sources are opened when their layer's turn comes and kept while a layer
 * further up has the same one; UnloadComposition closes what is left.
 */
#include <motionstage/render/FontRenderer.h>
#include <motionstage/render/GraphicsRender.h>

void FontRenderer::LoadComposition (Composition* newComposition)
{
    // The set points to layers of the earlier composition, so they are closed while that one is
    // still there.
    UnloadComposition();
    composition = newComposition;
}

void FontRenderer::UnloadComposition()
{
    for (auto* layer : opened)
        GraphicsRender::closeSource (*layer);

    opened.clear();
    composition = nullptr;
}

bool FontRenderer::open (Layer& layer)
{
    // Opened by somebody else: it isn't recorded, and so it is never closed here.
    if (layer.isSourceOpen())
        return true;

    if (! GraphicsRender::openSource (layer))
        return false;

    opened.insert (&layer);
    return true;
}

// Documents with many layers would not fit into memory at once.
void FontRenderer::closeUnused (Layer& layer, int layersLeft)
{
    // Render counts down, so the layers still to come are those with an index below layersLeft.
    for (int i = 0; i < layersLeft; ++i)
        if (composition->GetLayerAt (i)->GetSourceId() == layer.GetSourceId())
            return;

    if (opened.erase (&layer) > 0)
        GraphicsRender::closeSource (layer);
}

bool FontRenderer::draw (Layer& layer, Canvas& out)
{
    if (! open (layer) || ! out.setFrameSize (layer.getWidth(), layer.getHeight()))
        return false;

    layer.RenderEffects (out, 0, composition, true);
    return true;
}

// An effect enlarges a picture on all sides.
static void blendCentred (Canvas& below, const Canvas& picture, const Layer& layer)
{
    blendFunction blend = nullptr;
    CanvasFunctions::SetBlendMode_32_LE (layer.blendMode, blend);
    // Over a result 100 pixels wide, a picture that an effect has enlarged to 120 starts at -10
    // and sticks out by 10 on both sides.
    blend (below.getFrameBuffer(), below.getWidth(), below.getHeight(), picture.getFrameBuffer(), layer.getOpacityForFrame (0),
           picture.getWidth(), picture.getHeight(), (below.getWidth() - picture.getWidth()) / 2,
           (below.getHeight() - picture.getHeight()) / 2, nullptr);
}

Canvas FontRenderer::Render (double& progress)
{
    progress = 0;

    if (composition == nullptr || composition->GetAllLayers().isEmpty())
        return {};

    const auto total = composition->GetAllLayers().size();
    juce::Point<int> size;
    Canvas result;

    for (int i = total; --i >= 0;)
    {
        auto& layer = *composition->GetLayerAt (i);
        // Taking the matte moves i on to it, so that it isn't drawn as a layer of its own as well.
        // If the layer is invisible, the one above is treated like any other.
        auto* above = layer.visible && layer.isTrackMatte && i > 0 ? composition->GetLayerAt (--i) : nullptr;

        if (layer.visible && open (layer))
        {
            const juce::Point layerSize (layer.getWidth(), layer.getHeight());

            // The first layer that can be opened settles the size. Later ones of another size are
            // left out.
            if (size.isOrigin() && result.setFrameSize (layerSize.x, layerSize.y))
            {
                size = layerSize;
                result.Fill (0);
            }

            if (layerSize == size && draw (layer, picture))
            {
                // Sizes are compared after the effects, as the matte is applied pixel by pixel. If
                // they differ, the layer is laid on uncut.
                if (above != nullptr && draw (*above, matte) && matte.getWidth() == picture.getWidth()
                     && matte.getHeight() == picture.getHeight())
                    picture.run (CanvasFunctions::TrackMatte_32_LE, matte.getFrameBuffer(), layer.trackMatte,
                                 above->getOpacityForFrame (0));

                blendCentred (result, picture, layer);
            }

            closeUnused (layer, i);
        }

        if (above != nullptr)
            closeUnused (*above, i);

        // With 5 layers and i at 2, three are done: 0.6.
        progress = (double) (total - i) / total;
    }

    return size.isOrigin() ? Canvas (4, 4) : result;
}
