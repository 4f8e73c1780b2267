/*
 * Builds a column of panels from the layers of a composition and stacks them by the heights they
 * ask for. A fill makes the panels anew, and addPanel gives each one the stored options, so it
 * doesn't matter whether an option is set before or after the fill. The selection isn't kept here:
 * it is read from the layers' own flags at each use, and the panels are refreshed when the list
 * changes it. Messages of the panels arrive in handleNotification, which acts on those about
 * layers and passes the rest on. An index of a panel isn't an index of a layer, as alternates
 * share one panel and a layer without createUI gets none.
 */
#include <korvane3/remixer/layers/LayerPanelList.h>
#include <korvane3/remixer/layers/AddEffectMenu.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <motionstage/scene/Composition.h>

KvVideoCompositionComponent::KvVideoCompositionComponent() : sections (KvLayerComponent::allSections),
    effectOffer (AddEffectMenu::authorsEffects) {}
KvVideoCompositionComponent::~KvVideoCompositionComponent() = default;

//---- Panels

void KvVideoCompositionComponent::setItemBatchData (Composition* newComposition)
{
    composition = newComposition;
    panels.clear();

    const int number = composition != nullptr ? composition->GetAllLayers().size() : 0;

    for (int i = 0; i < number;)
    {
        const auto& layers = composition->GetAllLayers();
        // Cut to the layers that are left, so that a set can't reach past the end. 0 or 1 means an
        // ordinary layer; the loop still moves on by one then.
        const int inSet = alternateSets != nullptr && layers[i]->createUI
                              ? std::min (alternateSets->GetNumOfAlternateLayerFor (i), number - i) : 0;

        if (inSet > 1)
        {
            // The active place counts from the start of the set and is forced into it. With i = 2,
            // three layers in the set and place 1, the panel shows layer 3, holds layers 2 to 4 as
            // its alternates, and the loop goes on at 5.
            const int shown = i + juce::jlimit (0, inSet - 1, alternateSets->GetActiveLayerPosFor (i));
            addPanel (*layers[shown], panels.size())->setAlternates ({ { layers.begin() + i, layers.begin() + i + inSet },
                                                                       alternateSets->GetGroupNameFor (i),
                                                                       alternateSets->GetGroupIdFor (i) });
        }
        else if (layers[i]->createUI)
            addPanel (*layers[i], panels.size());

        i += std::max (1, inSet);
    }

    resized();
}

void KvVideoCompositionComponent::setUIStateMap (UIStateInfoMap* map)    { uiStates = map; }

KvLayerComponent* KvVideoCompositionComponent::addPanel (Layer& layer, int position)
{
    // The array owns the panel from here on, which is why the pointer from makePanel is released.
    auto* panel = panels.insert (position, makePanel != nullptr ? makePanel (*composition, layer).release()
                                                                : new KvLayerComponent (*composition, layer));
    panel->SetEffectOffer (effectOffer);
    panel->SetRequiredComponent (sections);
    panel->SetLayerDraggable (draggable);
    panel->SetShowBlendAndOpacity (showsBlendAndOpacity);
    panel->SetRightClickOption (hasCommands);

    if (uiStates != nullptr)
    {
        // The record is found by the composition's address, and [] adds an empty entry for a new
        // one. It is filled here, so that a panel's state has a place to be kept from its first
        // showing.
        auto& ofComposition = (*uiStates)[composition];

        if (ofComposition == nullptr)
            ofComposition = std::make_unique<K4UIStateInfo>();

        panel->setUIStateInfo (ofComposition->of (&layer));
    }

    panel->addTarget (this);
    addAndMakeVisible (panel);
    return panel;
}

// The setters store their value before they call this: the member serves the panels that addPanel
// makes later, the function those that stand now. The layout is redone because an option can
// change the height of a panel.
template <typename Function>
void KvVideoCompositionComponent::configure (Function&& change)
{
    for (auto* panel : panels)
        change (*panel);

    resized();
}

void KvVideoCompositionComponent::SetRequiredComponentsForLayerComponents (int s)
{
    sections = s;
    configure ([s] (auto& panel) { panel.SetRequiredComponent (s); });
}

void KvVideoCompositionComponent::SetLayerComponentsDraggable (bool can)
{
    draggable = can;
    configure ([can] (auto& panel) { panel.SetLayerDraggable (can); });
}

void KvVideoCompositionComponent::SetLayersToShowBlendAndOpacity (bool show)
{
    showsBlendAndOpacity = show;
    configure ([show] (auto& panel) { panel.SetShowBlendAndOpacity (show); });
}

void KvVideoCompositionComponent::SetRightClickOptionEnabled (bool on)
{
    hasCommands = on;
    configure ([on] (auto& panel) { panel.SetRightClickOption (on); });
}

void KvVideoCompositionComponent::SetEffectOffer (int offer)
{
    effectOffer = offer;
    configure ([offer] (auto& panel) { panel.SetEffectOffer (offer); });
}

int KvVideoCompositionComponent::getEffectsComponentHeight() const
{
    int height = 0;

    for (auto* panel : panels)
        height += panel->calculateHeight();

    return height;
}

// Also called directly whenever a height may have changed, since the places depend on the panels
// and not just on the size of the list. Heights of 40 and 60 put the panels at y = 0 and y = 40.
void KvVideoCompositionComponent::resized()
{
    for (int y = 0; auto* panel : panels)
    {
        const int height = panel->calculateHeight();
        panel->setBounds (0, y, getWidth(), height);
        y += height;
    }
}

void KvVideoCompositionComponent::paint (juce::Graphics& g)
{
    if (isDropAtEnd && ! panels.isEmpty())
    {
        g.setColour (juce::Colours::white);
        g.fillRect (0, panels.getLast()->getBottom() + 1, getWidth(), 2);
    }
}

//---- Selection

std::vector<KvLayerComponent*> KvVideoCompositionComponent::GetSelectedLayerComps() const
{
    std::vector<KvLayerComponent*> selected;
    // Keeps the order of the panels, so front() is the topmost selected one and back() the lowest.
    // The code for keys, masks and dragging relies on that.
    std::copy_if (panels.begin(), panels.end(), std::back_inserter (selected), [] (auto* panel) { return panel->getLayer().selected; });
    return selected;
}

// Needs a composition. All panels are refreshed, since the one that loses the selection has to
// change as well as the one that gains it.
void KvVideoCompositionComponent::selectOnly (Layer& layer)
{
    composition->DeselectAllLayers();
    layer.selected = true;

    for (auto* panel : panels)
        panel->Refresh();
}

void KvVideoCompositionComponent::SelecteLayerWithID (const juce::Uuid& id)
{
    if (auto* layer = composition != nullptr ? composition->GetLayerWithUniqueID (id) : nullptr)
        selectOnly (*layer);
}

void KvVideoCompositionComponent::DeselectAllLayers()
{
    if (composition == nullptr)
        return;

    composition->DeselectAllLayers();

    for (auto* panel : panels)
        panel->Refresh();
}

bool KvVideoCompositionComponent::IsAnyLayerDraggedIsAbove (const KvLayerComponent* panel) const
{
    const auto selected = GetSelectedLayerComps();
    // Only the topmost selected panel is compared. A panel that isn't in this list has index -1,
    // so the answer is false, as it is for the topmost selected panel itself.
    return panel != nullptr && ! selected.empty() && panels.indexOf (selected.front()) < panels.indexOf (panel);
}

//---- What others changed

void KvVideoCompositionComponent::updateFromLayerSettings (const juce::Uuid* id, bool showCustom)
{
    for (auto* panel : panels)
        if (id == nullptr || panel->getLayerId() == *id)
            panel->updateLayerSettings (showCustom);
}

void KvVideoCompositionComponent::reCreateMaskUI()
{
    for (auto* panel : panels)
        panel->masks.reCreateMaskUI();
}

// Until a layer is chosen the canvas edits the first one.
KvLayerComponent* KvVideoCompositionComponent::getPanelWithMasks() const
{
    const auto selected = GetSelectedLayerComps();
    // An empty list gives null here, so callers have to test the result.
    return selected.empty() ? panels.getFirst() : selected.front();
}

void KvVideoCompositionComponent::updateMask (int index)
{
    if (auto* panel = getPanelWithMasks())
        panel->masks.updateMask (index);
}

void KvVideoCompositionComponent::deleteMask (int index)
{
    // Any negative index stands for the mask that is selected in the panel.
    if (auto* panel = getPanelWithMasks())
        panel->masks.deleteMask (index >= 0 ? index : panel->masks.getSelectedMask());
}

void KvVideoCompositionComponent::setMaskMode (bool on)
{
    for (auto* panel : panels)
        panel->setMaskMode (on);
}

void KvVideoCompositionComponent::setControlsEnabled (bool enabled)
{
    for (auto* panel : panels)
        panel->setControlsEnabled (enabled);
}

//---- Messages of the panels

void KvVideoCompositionComponent::handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&)
{
    using namespace SettingsMessage;

    switch (code)
    {
        case layerSelected:
            if (const auto* choice = data.as<ComponentSelectionInfo>())
                if (auto* layer = composition->GetLayerAt (choice->index))
                {
                    selectOnly (*layer);
                    // The targets get an id where the panel sent an index. It is a local copy, so
                    // whoever wants it after the call has to copy it.
                    auto id = layer->uniqueId;
                    notifyTarget (layerSelected, &id);
                }
            break;

        case layersDropped:
            ReArrangeLayersDroppedOn (panels.indexOf (data.as<KvLayerComponent>()));
            break;

        case layerDragStarted:
            // The answer goes back through the message: the sender's own int receives the number
            // of selected panels.
            if (auto* number = data.as<int>())
                *number = (int) GetSelectedLayerComps().size();
            break;

        // Data of any kind means activeOnly; what it holds isn't looked at.
        case SettingsMessage::duplicateLayers:      DuplicateLayer (! data.isEmpty()); break;
        case SettingsMessage::deleteLayers:         DeleteLayerComponent(); break;
        case SettingsMessage::copyEffectsOfLayer:   copyEffects(); break;
        case SettingsMessage::pasteEffects:         pasteEffects(); break;

        case alternateFromSelection:                CreateAlternateLayerFromSelection(); break;
        case addToAlternates:                       AddSelectedItemsAsAlternateGroupTo (data.as<KvLayerComponent>()); break;
        case updateAlternates:                      updateAlternateSets(); break;
        case ungroupAlternates:                     UngroupAltrenateLayers(); break;

        case panelHeightChanged:
            // The panels are placed before the owner is told, so it finds the new layout when it
            // reacts.
            resized();
            notifyTarget (code);
            break;

        default:
            notifyTarget (code, data);
    }
}

void KvVideoCompositionComponent::copyEffects()
{
    const auto selected = GetSelectedLayerComps();

    // With none or several selected nothing is sent, so whatever was copied earlier isn't
    // replaced.
    if (selected.size() != 1)
        return;

    auto& effects = selected.front()->getLayer().GetAllEffects();
    // Plain pointers to the layer's effects, not clones, in a vector that ends with this call. The
    // receiver has to take what it needs before it returns.
    std::vector<Effect*> copied (effects.begin(), effects.end());
    notifyTarget (SettingsMessage::copyEffects, &copied);
}

void KvVideoCompositionComponent::pasteEffects()
{
    const auto selected = GetSelectedLayerComps();

    for (auto* panel : selected)
    {
        // Asked for once per panel, because addEffects takes the effects over: each layer needs
        // objects of its own.
        std::vector<std::unique_ptr<Effect>> pasted;
        notifyTarget (SettingsMessage::getEffectsToPaste, &pasted);
        panel->effects.addEffects (std::move (pasted));
    }

    // Sent once, after all the layers have their effects, and not for each panel.
    if (! selected.empty())
        notifyTarget (SettingsMessage::effectAdded);
}

//---- Keys and drops

bool KvVideoCompositionComponent::keyPressed (const juce::KeyPress& key)
{
    const auto selected = GetSelectedLayerComps();
    const bool isUp = key.getTextCharacter() == '}', isDown = key.getTextCharacter() == '{';

    if (! (isUp || isDown) || ! key.getModifiers().isShiftDown())
        return false;

    // The key counts as handled even though nothing moves, so it doesn't travel on to a parent.
    if (selected.empty())
        return true;

    // With Alt the selection goes to an end of the list, otherwise one place beyond its own edge.
    // If panels 1 and 2 of five are selected, up asks for 0 and down for 3.
    if (key.getModifiers().isAltDown())
        ReArrangeLayersDroppedOn (isUp ? 0 : panels.size() - 1);
    else
        ReArrangeLayersDroppedOn (isUp ? panels.indexOf (selected.front()) - 1 : panels.indexOf (selected.back()) + 1);

    return true;
}

bool KvVideoCompositionComponent::isInterestedInDragSource (const SourceDetails& drag)
{
    return draggable && drag.description == "From Layer";
}

void KvVideoCompositionComponent::itemDragEnter (const SourceDetails& drag)
{
    // The position is relative to this list, so it can be compared with the lower edge of the last
    // panel. The flag only controls the line that paint draws.
    isDropAtEnd = ! panels.isEmpty() && drag.localPosition.y >= panels.getLast()->getBottom();
    repaint();
}

void KvVideoCompositionComponent::itemDragExit (const SourceDetails&)
{
    isDropAtEnd = false;
    repaint();
}

void KvVideoCompositionComponent::itemDropped (const SourceDetails& drag)
{
    // JUCE needn't call itemDragExit after a drop, so the line is removed here, before the layers
    // move.
    itemDragExit (drag);
    ReArrangeLayersDroppedOn (panels.size() - 1);
}
