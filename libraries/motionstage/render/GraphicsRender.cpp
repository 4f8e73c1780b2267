/*
 * Picks the layers that a frame shows, opens and closes their sources, and runs the effects on the
 * finished frame. openSources goes through the composition and leaves the work on one layer to
 * openSource; closeSource takes one layer back. organiseRenderOrder changes nothing, and drawers
 * rely on its order to pair layers with their mattes.
 */
#include <mediagate/ImportManager.h>
#include <motionstage/importers/CompositionImporter.h>
#include <motionstage/render/GraphicsRender.h>
#include <motionstage/scene/Project.h>
#include <platform/media/OpenedMovie.h>

std::vector<Layer*> GraphicsRender::organiseRenderOrder (const Composition& composition, int frame)
{
    const auto layers = composition.GetAllNormalLayers();
    std::vector<Layer*> shown;

    // From the bottom up, as a layer takes the one above it for its matte.
    for (int i = (int) layers.size(); --i >= 0;)
    {
        auto* layer = layers[(size_t) i];
        const bool isShown = layer->visible && layer->inPoint <= frame && frame <= layer->outPoint;

        if (isShown)
            shown.push_back (layer);

        // The index moves on even when the layer is hidden, so its matte is skipped with it and
        // not drawn on its own. Layers A, M, B, of which B takes a matte, give B, M, A here and A,
        // M, B after the reversal.
        if (layer->isTrackMatte && --i >= 0 && isShown)
            shown.push_back (layers[(size_t) i]);
    }

    std::reverse (shown.begin(), shown.end());
    return shown;
}

void GraphicsRender::ApplyCompositeEffects (const Composition& composition, Canvas& frame, float scale)
{
    for (auto* effect : composition.GetAllCompositeEffects())
        if (effect->enabled && ! media::shouldReadersEnd())
            effect->render (frame, { .scale = scale, .sizeIsFixed = true });
}

bool GraphicsRender::openSources (Composition& composition)
{
    const CompositionImporter::EachOnce together;
    const auto layers = composition.GetAllNormalLayers();
    bool isComplete = true;

    for (size_t i = 0; i < layers.size(); ++i)
    {
        const bool isMatte = i + 1 < layers.size() && layers[i + 1]->isTrackMatte && layers[i + 1]->visible;

        // openSource stands before isComplete in the condition, so the remaining sources are
        // opened even after one has failed.
        if (layers[i]->visible || isMatte)
            isComplete = (openSource (*layers[i]) || CompositionImporter::isBeingOpened (layers[i]->GetSourceId())) && isComplete;
    }

    return isComplete;
}

bool GraphicsRender::openSource (Layer& layer)
{
    // A copy of a colour has no size yet.
    if (auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId()); source != nullptr
         && source->type == SOURCE_TYPE::solid)
    {
        source->actualWidth = source->width;
        source->actualHeight = source->height;
    }

    const bool isOpen = layer.initImporter();
    layer.SetResoultion (1);
    return isOpen;
}

void GraphicsRender::closeSource (Layer& layer)
{
    if (const auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId()))
    {
        ImportManager::GetInstance().DeleteImporter (source->id);

        if (source->matteSource != nullptr)
            ImportManager::GetInstance().DeleteImporter (source->matteSource->id);
    }

    // Done even when the source is gone from the project.
    layer.DeleteInputChannel();
}
