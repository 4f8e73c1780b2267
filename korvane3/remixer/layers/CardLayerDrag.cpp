// Layers that are dragged by their titles, and effects that are dropped on another layer's.
#include <korvane3/remixer/effects/EffectDrag.h>
#include <korvane3/remixer/layers/LayerPanel.h>
#include <korvane3/remixer/layers/LayerPanelList.h>
#include <widgetry/lists/DragImage.h>

// Starts the drag of a layer by its title, marks where a drop would go and passes the drop on. The
// drag's description tells layers from effects. Dropped layers are only reported to the target
// with this panel, while dropped effects go straight from the other panel's list into this one's.
static constexpr const char* layerDrag = "From Layer";

void KvLayerComponent::mouseDrag (const juce::MouseEvent& e)
{
    auto* container = juce::DragAndDropContainer::findParentDragContainerFor (this);

    // Mouse drags keep coming while a drag is under way, so a second start is refused.
    if (! layerDraggable || e.getMouseDownY() >= getGrabHeight() || ! e.mouseWasDraggedSinceMouseDown()
         || container == nullptr || container->isDragAndDropActive())
        return;

    int number = 1;
    // The receiver can raise the number when several layers go along; otherwise it stays 1 and the
    // title strip is the image.
    notifyTarget (SettingsMessage::layerDragStarted, &number);
    container->startDragging (layerDrag, this, number > 1 ? DragImage::ofNumber ("Tz_download_icon_verysml_star.png"_skin, number)
                                                          : DragImage::ofStrip (*this, getLocalBounds().withHeight (getGrabHeight())));
}

bool KvLayerComponent::isInterestedInDragSource (const SourceDetails& drag)
{
    return drag.description == layerDrag ? layerDraggable : EffectDrag::isIt (drag) && controlsEnabled && ! isMaskMode();
}

void KvLayerComponent::itemDragMove (const SourceDetails& drag)
{
    const auto* list = getCompositionComponent();

    // Effects are added at the end, hence the mark below.
    if (drag.description != layerDrag)
        dropMark = below;
    else if (drag.sourceComponent == this)
        dropMark = nowhere;
    else
        dropMark = list != nullptr && list->IsAnyLayerDraggedIsAbove (this) ? below : above;

    repaint();
}

void KvLayerComponent::itemDragExit (const SourceDetails&)
{
    dropMark = nowhere;
    repaint();
}

void KvLayerComponent::itemDropped (const SourceDetails& drag)
{
    itemDragExit (drag);

    if (drag.description == layerDrag)
    {
        // The source may have been deleted during the drag; for effects its parent must be a layer
        // panel other than this one.
        if (drag.sourceComponent != this)
            notifyTarget (SettingsMessage::layersDropped, this);
    }
    else if (auto* from = drag.sourceComponent != nullptr
                 ? dynamic_cast<KvLayerComponent*> (drag.sourceComponent->getParentComponent()) : nullptr;
             from != nullptr && from != this)
    {
        effects.effectsDropped (from->effects, EffectDrag::atTheEnd);
    }
}

void KvLayerComponent::paintOverChildren (juce::Graphics& g)
{
    if (dropMark != nowhere)
    {
        g.setColour (SkinSelector::getSkinInstance().getHighLightEffectLineColour());
        // At a height of 60 the lower mark starts at 58.
        g.fillRect (0, dropMark == above ? 0 : getHeight() - 2, getWidth(), 2);
    }
}
