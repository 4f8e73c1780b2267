// Layers that are alternatives to each other: they share a panel, which shows one of them.
#include <korvane3/remixer/layers/LayerPanel.h>
#include <korvane3/remixer/layers/LayerPanelList.h>
#include <motionstage/scene/Composition.h>

// Joins layers into sets of alternatives, switches which one of a set is shown, and splits sets up
// again. While this runs, the panels hold the truth about the sets; the list in alternateSets is
// rebuilt from them by updateAlternateSets, so panels must be up to date before it is called. The
// layers of a set lie next to each other in the composition, and insertLayers brings them there. A
// panel isn't changed to show another layer but replaced by a new one in the same place.
void KvVideoCompositionComponent::SetAlternateSets (AlternateSets* sets)    { alternateSets = sets; }

void KvVideoCompositionComponent::updateAlternateSets()
{
    if (alternateSets == nullptr)
        return;

    alternateSets->alternateSets.clear();

    // A set is stored as its first index, its size and the offset of the shown layer, which works
    // only while its layers are neighbours. Layers 4, 5 and 6 with 5 shown give 4, 3 and 1.
    for (const auto* panel : panels)
        if (const auto& [layers, name, id] = panel->getAlternates(); layers.size() > 1)
            alternateSets->alternateSets.push_back ({ name, id, layers.front()->index, (int) layers.size(),
                                                      panel->getLayer().index - layers.front()->index });
}

//---- Panels

void KvVideoCompositionComponent::retire (KvLayerComponent& panel, std::shared_ptr<void> shown)
{
    // The panel is taken out of the list without being deleted; leavingPanels owns it from here.
    leavingPanels.add (std::unique_ptr<juce::Component> (panels.removeAndReturn (panels.indexOf (&panel))), std::move (shown));
}

KvLayerComponent& KvVideoCompositionComponent::replacePanel (KvLayerComponent& old, Layer& shown, Layers layers)
{
    // Place, name and id are read before the old panel leaves the list, after which indexOf
    // wouldn't find it.
    const int position = panels.indexOf (&old);
    const auto [before, name, id] = old.getAlternates();
    retire (old);

    for (auto* layer : layers)
        layer->createUI = layer == layers.front();          // by which the list finds the set again

    auto& panel = *addPanel (shown, position);
    panel.setAlternates ({ std::move (layers), name, id });
    return panel;
}

// Puts the layers in front of the one at position, in their given order.
void KvVideoCompositionComponent::insertLayers (const Layers& moved, int position)
{
    for (auto* layer : moved)
    {
        // Taking a layer from above moves the target up by one, so the position stays; one from
        // below pushes it down. In A B C D E, moving A and E to 2 gives B A C D E, then B A E C D.
        // The index is read anew for each layer because earlier moves shift it.
        const bool comesFromAbove = layer->index < position;
        composition->MoveLayer (layer->index, comesFromAbove ? position - 1 : position);
        position += comesFromAbove ? 0 : 1;
    }
}

void KvVideoCompositionComponent::ShowAlternate (KvLayerComponent& panel, Layer& chosen)
{
    // A copy, as the panel is replaced further down.
    const auto layers = panel.getAlternates().layers;

    if (&chosen == &panel.getLayer() || std::find (layers.begin(), layers.end(), &chosen) == layers.end())
        return;

    const auto cutBefore = getCutLayers();
    // Read before the loop overwrites it. A hidden set stays hidden when another layer is chosen,
    // and then the picture hasn't changed either.
    const bool isVisible = panel.getLayer().visible;

    for (auto* layer : layers)
        layer->visible = isVisible && layer == &chosen;

    replacePanel (panel, chosen, layers);
    selectOnly (chosen);
    refreshMattes (cutBefore);
    updateAlternateSets();
    resized();
    notifyTarget (SettingsMessage::panelHeightChanged);

    if (isVisible)
        notifyTarget (SettingsMessage::effectChanged);
}

//---- Groups

KvVideoCompositionComponent::Layers KvVideoCompositionComponent::takeAlternatesFor (KvLayerComponent& target, bool& changesPicture)
{
    // Empties the other selected panels into one list, from the top. Their layers are hidden and
    // take blend mode and opacity from the target's shown layer. The caller has to move them and
    // give them a panel.
    Layers taken;
    const auto& shown = target.getLayer();
    changesPicture = shown.visible;

    for (auto* panel : GetSelectedLayerComps())
    {
        if (panel == &target)
            continue;

        for (auto* layer : panel->getAlternates().layers)
        {
            // Must come before the next line, which hides the layer.
            changesPicture = changesPicture || layer->visible;
            layer->selected = layer->visible = false;
            layer->DeSelectAllEffects();
            layer->blendMode = shown.blendMode;
            layer->transformation.opacity.value = shown.transformation.opacity.value;
            taken.push_back (layer);
        }

        retire (*panel);
    }

    return taken;
}

void KvVideoCompositionComponent::combined (KvLayerComponent& panel, const Layers& cutBefore)
{
    // Both callers have made sure that alternateSets isn't null. An existing name is kept, but the
    // id is the one that AddGroup returns, and it has to be in the panel before the list is
    // rebuilt.
    auto group = panel.getAlternates();

    if (group.groupName.isEmpty())
        group.groupName = group.layers.front()->name;

    group.groupId = alternateSets->AddGroup (group.layers, group.groupName);
    panel.setAlternates (std::move (group));
    refreshMattes (cutBefore);
    updateAlternateSets();
    resized();
}

void KvVideoCompositionComponent::CreateAlternateLayerFromSelection()
{
    const auto selected = GetSelectedLayerComps();

    if (alternateSets == nullptr || selected.empty())
        return;

    const auto cutBefore = getCutLayers();
    // The topmost selected panel takes in the others, and its layer stays the shown one. With
    // layers 1, 3 and 5 selected, 3 and 5 move to 2 and 3.
    auto& target = *selected.front();
    auto layers = target.getAlternates().layers;
    bool changesPicture = false;
    const auto added = takeAlternatesFor (target, changesPicture);
    insertLayers (added, layers.back()->index + 1);
    layers.insert (layers.end(), added.begin(), added.end());
    combined (replacePanel (target, target.getLayer(), std::move (layers)), cutBefore);

    if (changesPicture)
    {
        notifyTarget (SettingsMessage::alternateFromSelection);
        notifyTarget (SettingsMessage::effectChanged);
    }

    notifyTarget (SettingsMessage::panelHeightChanged);
    notifyTarget (SettingsMessage::layerSelected);
}

bool KvVideoCompositionComponent::AddSelectedItemsAsAlternateGroupTo (KvLayerComponent* target)
{
    if (alternateSets == nullptr || target == nullptr)
        return false;

    const auto cutBefore = getCutLayers();
    auto& before = target->getLayer();
    const bool isVisible = before.visible;
    bool changesPicture = false;
    auto layers = takeAlternatesFor (*target, changesPicture);

    // Nothing but the target was selected, so nothing has been touched. That still counts as
    // handled.
    if (layers.empty())
        return true;

    const auto& old = target->getAlternates().layers;
    // Unlike in CreateAlternateLayerFromSelection, the newcomers go in front, and the first of
    // them takes over the target's visibility.
    insertLayers (layers, old.front()->index);
    layers.insert (layers.end(), old.begin(), old.end());

    auto& shown = *layers.front();
    before.visible = false;
    shown.visible = isVisible;
    auto& panel = replacePanel (*target, shown, std::move (layers));
    selectOnly (shown);
    combined (panel, cutBefore);

    notifyTarget (SettingsMessage::layerSelected);
    notifyTarget (SettingsMessage::panelHeightChanged);

    if (changesPicture)
        notifyTarget (SettingsMessage::effectChanged);

    return true;
}

void KvVideoCompositionComponent::UngroupAltrenateLayers()
{
    // Searches from the bottom, so with several sets selected the lowest is split and the others
    // stay.
    const auto selected = GetSelectedLayerComps();
    const auto group = std::find_if (selected.rbegin(), selected.rend(),
                                     [] (auto* panel) { return panel->getAlternates().layers.size() > 1; });

    if (alternateSets == nullptr || group == selected.rend())
        return;

    const auto cutBefore = getCutLayers();
    const auto layers = (*group)->getAlternates().layers;
    int position = panels.indexOf (*group);
    retire (**group);

    // A set at panel 2 with three layers becomes panels 2, 3 and 4. No layer moves or changes its
    // visibility, so effectChanged isn't sent.
    for (auto* layer : layers)
    {
        layer->createUI = true;
        addPanel (*layer, position++);
    }

    selectOnly (*layers.front());
    refreshMattes (cutBefore);
    updateAlternateSets();
    resized();
    notifyTarget (SettingsMessage::panelHeightChanged);
}
