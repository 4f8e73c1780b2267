// Which layers a composition has, and in which order.
#include <korvane3/remixer/layers/KvLayerComponent.h>
#include <korvane3/remixer/layers/KvVideoCompositionComponent.h>
#include <korvane3/remixer/layers/LayerMattes.h>
#include <motionstage/scene/Project.h>

static bool isAnyVisible (const std::vector<KvLayerComponent*>& panels)
{
    return std::any_of (panels.begin(), panels.end(), [] (auto* panel) { return panel->getLayer().visible; });
}

void KvVideoCompositionComponent::AddLayerComponent (std::unique_ptr<Layer> newLayer)
{
    if (composition == nullptr || ! newLayer->createUI)
        return;

    auto& layer = *newLayer;
    const auto selected = GetSelectedLayerComps();
    const int position = selected.empty() ? 0 : panels.indexOf (selected.front());
    composition->InsertLayerAt (std::move (newLayer), selected.empty() ? 0 : selected.front()->getLayer().index);
    addPanel (layer, position);
    selectOnly (layer);

    auto id = layer.uniqueId;
    tell (SettingsMessage::layerSelected, &id);
    resized();
}

// A colour belongs to its layer alone; all other media are shared.
static int sourceForCopyOf (const Layer& layer)
{
    auto& project = Project::GetInstance();
    const auto* source = project.GetSourceWithId (layer.GetSourceId());
    return source != nullptr && source->type == SOURCE_TYPE::solid ? project.AddSource (std::make_unique<Source> (*source))->id : layer.GetSourceId();
}

void KvVideoCompositionComponent::DuplicateLayer()
{
    const auto selected = GetSelectedLayerComps();

    if (selected.empty())
        return;

    std::vector<Layer*> copies;

    for (auto* panel : selected)
    {
        auto copy = std::make_unique<Layer> (panel->getLayer());
        copy->SetSourceId (sourceForCopyOf (panel->getLayer()));

        if (panel->getLayer().isSourceOpen())       // a preview shows the composition
            copy->initImporter();

        copies.push_back (copy.get());
        selectOnly (panel->getLayer());
        AddLayerComponent (std::move (copy));
    }

    composition->DeselectAllLayers();

    for (auto* copy : copies)
        copy->selected = true;

    for (auto* panel : panels)
        panel->Refresh();

    RefreshBlendAndTrackModes (*composition, true);
    tell (SettingsMessage::duplicateLayers);
    tell (SettingsMessage::panelHeightChanged);

    if (isAnyVisible (selected))
        tell (SettingsMessage::effectChanged);

    auto id = copies.front()->uniqueId;             // those who show the layers know the copies only now
    tell (SettingsMessage::layerSelected, &id);
}

void KvVideoCompositionComponent::DeleteLayerComponent()
{
    const auto selected = GetSelectedLayerComps();
    const bool changesPicture = isAnyVisible (selected);

    // The panel that asks for it is still at work.
    for (auto* panel : selected)
    {
        std::shared_ptr<Layer> layer = composition->TakeLayer (panel->getLayer().index);
        leavingPanels.add (std::unique_ptr<juce::Component> (panels.removeAndReturn (panels.indexOf (panel))), layer);
    }

    if (selected.empty())
        return;

    RefreshBlendAndTrackModes (*composition, true);
    resized();

    if (changesPicture)
    {
        tell (SettingsMessage::deleteLayers);
        tell (SettingsMessage::effectChanged);
    }

    tell (SettingsMessage::panelHeightChanged);
}

// What comes from above lands below the layer at that position, what comes from below above it; together, in their order.
void KvVideoCompositionComponent::ReArrangeLayersDroppedOn (int target)
{
    const auto selected = GetSelectedLayerComps();

    if (selected.empty() || ! juce::isPositiveAndBelow (target, panels.size()))
        return;

    const auto move = [this] (int from, int to)
    {
        composition->MoveLayer (panels[from]->getLayer().index, panels[to]->getLayer().index);
        panels.move (from, to);
    };

    move (panels.indexOf (selected.front()), target);

    for (int next = target + 1, i = 1; i < (int) selected.size(); ++i)
    {
        const int from = panels.indexOf (selected[(size_t) i]);
        move (from, from < target ? target : next++);
    }

    resized();
    RefreshBlendAndTrackModes (*composition, true);

    if (isAnyVisible (selected))
        tell (SettingsMessage::effectChanged);
}

void KvVideoCompositionComponent::UpdateMatteBelow (const KvLayerComponent& panel)
{
    if (auto* next = panels[panels.indexOf (&panel) + 1])
        setMatteFrom (panel.getLayer(), next->getLayer());
}
