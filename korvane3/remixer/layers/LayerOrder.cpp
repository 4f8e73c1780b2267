// Which layers a composition has, and in which order.
#include <korvane3/remixer/layers/LayerMattes.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <korvane3/remixer/layers/LayerPanelList.h>
#include <motionstage/scene/Project.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>

// Goes by the layer that each panel shows, not by its other alternates; false for an empty list.
static bool isAnyVisible (const std::vector<KvLayerComponent*>& panels)
{
    return std::any_of (panels.begin(), panels.end(), [] (auto* panel) { return panel->getLayer().visible; });
}

// Without a composition, or for a layer that wants no panel, the layer is destroyed on return,
// since this function owns it. Otherwise it goes in as a set of one.
void KvVideoCompositionComponent::AddLayerComponent (std::unique_ptr<Layer> newLayer)
{
    if (composition == nullptr || ! newLayer->createUI)
        return;

    NewLayers one;
    one.push_back (std::move (newLayer));
    AddLayerComponent (std::move (one), 0);
}

// Needs a composition, at least one layer, and in shown the place within added of the layer that
// the panel shows. The new panel goes right above the first selected one, or to the top when none
// is.
void KvVideoCompositionComponent::AddLayerComponent (NewLayers added, int shown)
{
    const auto selected = GetSelectedLayerComps();
    const int position = selected.empty() ? 0 : panels.indexOf (selected.front());
    int index = selected.empty() ? 0 : selected.front()->getAlternates().layers.front()->index;
    Layers layers;

    for (auto& layer : added)
    {
        layers.push_back (layer.get());
        composition->InsertLayerAt (std::move (layer), index++);
    }

    auto& layer = *layers[(size_t) shown];
    addPanel (layer, position)->setAlternates ({ std::move (layers), {}, -1 });
    selectOnly (layer);

    auto id = layer.uniqueId;
    notifyTarget (SettingsMessage::layerSelected, &id);
    updateAlternateSets();
    resized();
}

// A colour belongs to its layer alone; all other media are shared.
static int sourceForCopyOf (const Layer& layer)
{
    auto& project = Project::GetInstance();
    const auto* source = project.GetSourceWithId (layer.GetSourceId());
    return source != nullptr && source->type == SOURCE_TYPE::solid ? project.AddSource (std::make_unique<Source> (*source))->id
                                                                   : layer.GetSourceId();
}

static std::unique_ptr<Layer> copyOf (const Layer& layer)
{
    auto copy = std::make_unique<Layer> (layer);
    copy->SetSourceId (sourceForCopyOf (layer));

    if (layer.isSourceOpen())       // a preview shows the composition
        copy->initImporter();

    return copy;
}

void KvVideoCompositionComponent::DuplicateLayer (bool activeOnly)
{
    const auto selected = GetSelectedLayerComps();

    if (selected.empty())
        return;

    for (auto* layer : getCutLayers())      // the copies begin without
        setCut (*layer, false);

    Layers copies;
    std::map<const Layer*, Layer*> copiesOfSets;

    for (auto* panel : selected)
    {
        const auto& alternates = panel->getAlternates().layers;
        NewLayers added;
        int shown = 0;

        // activeOnly counts only when one panel is selected; with several, their sets are copied
        // whole all the same.
        if (alternates.size() > 1 && ! (activeOnly && selected.size() == 1))
        {
            shown = (int) (std::find (alternates.begin(), alternates.end(), &panel->getLayer()) - alternates.begin());

            for (const auto* layer : alternates)
                copiesOfSets[layer] = added.emplace_back (copyOf (*layer)).get();
        }
        else
        {
            // The name loses a number above 0 at its end if the layer came from a set: "Title 2"
            // becomes "Title", while "Title 0" stays.
            auto& copy = *added.emplace_back (copyOf (panel->getLayer()));
            copy.createUI = true;

            // One of several stands for itself now.
            if (const auto name = copy.name.trimEnd(); alternates.size() > 1
                 && name.fromLastOccurrenceOf (" ", false, false).getIntValue() > 0)
                copy.name = name.upToLastOccurrenceOf (" ", false, false);
        }

        copies.push_back (added[(size_t) shown].get());
        // AddLayerComponent inserts at the selection, so with the original selected the copy lands
        // right above it.
        selectOnly (panel->getLayer());
        AddLayerComponent (std::move (added), shown);
    }

    composition->DeselectAllLayers();

    for (auto* copy : copies)
        copy->selected = true;

    for (auto* panel : panels)
        panel->Refresh();

    // Nothing to take back: the cuts were lifted before copying, so only the present ones are set.
    refreshMattes ({});
    notifyTarget (SettingsMessage::duplicateLayers, &copiesOfSets);
    notifyTarget (SettingsMessage::panelHeightChanged);

    if (isAnyVisible (selected))
        notifyTarget (SettingsMessage::effectChanged);

    auto id = copies.front()->uniqueId;             // those who show the layers know the copies only now
    notifyTarget (SettingsMessage::layerSelected, &id);
}

void KvVideoCompositionComponent::DeleteLayerComponent()
{
    const auto selected = GetSelectedLayerComps();
    // Some of these layers leave the composition below; refreshMattes only compares the pointers.
    const auto cutBefore = getCutLayers();
    const bool changesPicture = isAnyVisible (selected);

    LYGlyphCache::GetInstance().ShouldHaltRendering (true);

    for (auto* panel : selected)
    {
        // The panel refers to its layers, so they are handed to retire with it instead of being
        // freed here.
        const auto layers = std::make_shared<NewLayers>();

        // The index is read only when its layer's turn comes, as taking out one can shift those
        // that follow.
        for (const auto* layer : panel->getAlternates().layers)
            layers->push_back (composition->TakeLayer (layer->index));

        retire (*panel, layers);
    }

    // Stands before the early return, so that the halt ends even when nothing was selected.
    LYGlyphCache::GetInstance().ShouldHaltRendering (false);

    if (selected.empty())
        return;

    refreshMattes (cutBefore);
    updateAlternateSets();
    resized();

    if (changesPicture)
    {
        notifyTarget (SettingsMessage::deleteLayers);
        notifyTarget (SettingsMessage::effectChanged);
    }

    notifyTarget (SettingsMessage::panelHeightChanged);
}

// What comes from above lands below the layer at that position, what comes from below above it; together, in their order.
void KvVideoCompositionComponent::ReArrangeLayersDroppedOn (int target)
{
    const auto selected = GetSelectedLayerComps();

    if (selected.empty() || ! juce::isPositiveAndBelow (target, panels.size()))
        return;

    const auto cutBefore = getCutLayers();
    // The layers go first, while panels still gives the old places. Moved down, they go behind the
    // last layer of the target's set; moved up, before its first.
    const auto move = [this] (int from, int to)
    {
        const auto& there = panels[to]->getAlternates().layers;
        insertLayers (panels[from]->getAlternates().layers, from < to ? there.back()->index + 1 : there.front()->index);
        panels.move (from, to);
    };

    move (panels.indexOf (selected.front()), target);

    // Of A B C D E, with A and E dropped on C: A moves to 2, giving B C A D E, then E moves from 4
    // to 3, giving B C A E D. Another one from above would go to the target again, since its
    // removal moves the earlier ones up.
    for (int next = target + 1, i = 1; i < (int) selected.size(); ++i)
    {
        const int from = panels.indexOf (selected[(size_t) i]);
        move (from, from < target ? target : next++);
    }

    resized();
    updateAlternateSets();
    refreshMattes (cutBefore);

    if (isAnyVisible (selected))
        notifyTarget (SettingsMessage::effectChanged);
}

// Call it after the change, as the shown layer is judged as it is now. All alternates below get
// the same matte; below the last panel the array gives null.
void KvVideoCompositionComponent::UpdateMatteBelow (const KvLayerComponent& panel)
{
    if (auto* next = panels[panels.indexOf (&panel) + 1])
        for (auto* layer : next->getAlternates().layers)
            setMatteFrom (panel.getLayer(), *layer);
}

// Only neighbours count: of panels A B C with A and B cutting, the layers of B and C are listed.
KvVideoCompositionComponent::Layers KvVideoCompositionComponent::getCutLayers() const
{
    Layers cut;

    for (const KvLayerComponent* above = nullptr; const auto* panel : panels)
        if (const auto* last = std::exchange (above, panel); last != nullptr && cutsBelow (last->getLayer()))
            cut.insert (cut.end(), panel->getAlternates().layers.begin(), panel->getAlternates().layers.end());

    return cut;
}

// Both passes are needed for a layer that stays below a cut. setCut on one that still has its
// matte from the cut would note it as the layer's own, and it would remain when the cut ends.
void KvVideoCompositionComponent::refreshMattes (const Layers& cutBefore)
{
    for (auto* layer : composition->GetAllLayers())
        if (std::find (cutBefore.begin(), cutBefore.end(), layer) != cutBefore.end())
            setCut (*layer, false);

    for (auto* layer : getCutLayers())
        setCut (*layer, true);
}

//---- Names and sources

void KvVideoCompositionComponent::CreateLayerNameFor (Layer& layer, bool keepName)
{
    if (composition == nullptr)
        return;

    if (const auto* source = Project::GetInstance().GetSourceWithId (layer.GetSourceId()); source != nullptr && ! keepName)
        layer.name = source->sourceName;

    // With others named "Clip" and "Clip 3" a new "Clip" becomes "Clip 4"; with "Clip" alone,
    // whose number reads as 0, it becomes "Clip 1". At -1 no other name contains this one, and it
    // stays.
    int highest = -1;

    for (const auto* other : composition->GetAllLayers())
        if (other != &layer && other->name.contains (layer.name))
            highest = std::max (highest, other->name.trim().fromLastOccurrenceOf (" ", false, false).getIntValue());

    if (highest >= 0)
        layer.name << " " << highest + 1;
}

void KvVideoCompositionComponent::ChangeSourcesForTheLayers (int sourceId)
{
    const auto selected = GetSelectedLayerComps();

    if (selected.empty())
        return;

    // Only the shown layer of the first selected panel gets the source; an unknown id leaves its
    // name as it was.
    auto& layer = selected.front()->getLayer();
    layer.SetSourceId (sourceId);

    if (const auto* source = Project::GetInstance().GetSourceWithId (sourceId))
        layer.name = source->sourceName;

    selected.front()->Refresh();

    if (layer.visible)
        notifyTarget (SettingsMessage::effectChanged);
}

void KvVideoCompositionComponent::SetRemixerStateForAllLayers (Composition* edited)
{
    if (edited != nullptr)
        for (auto* layer : edited->GetAllLayers())
            layer->createRemixerUI = layer->index == 0;
}
