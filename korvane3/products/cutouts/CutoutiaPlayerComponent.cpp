/*
 * Adapts the video player to a still whose layers move together. setItem decides whether the
 * canvas can be worked on, only looked at, or is dimmed, and shows which text a texture belongs
 * to. Changes of a layer arrive by two ways, as messages from the canvas and as notifications from
 * the settings; either way the layer's transformation is copied to the others before the base
 * class handles the event.
 */
#include <korvane3/products/cutouts/CutoutiaPlayerComponent.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/StillValues.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/remixer/SettingsMessage.h>
#include <widgetry/skin/SkinSelector.h>

CutoutiaPlayerComponent::CutoutiaPlayerComponent()
{
    const juce::StringArray unused { "RemixerTabButton", "MaskModeTabButton", "Name :" };

    // This finds the children that the base constructor has added, by their component names; a
    // renamed one would stay visible.
    for (auto* child : getChildren())
        if (unused.contains (child->getName()))
            child->setVisible (false);

    // Added without being made visible; setItem decides when it shows.
    addChildComponent (owner);
}

// Otherwise its artwork or document is copied as it is, whatever was done to the picture.
bool isRenderedAsPicture (const KvBatchItemDS& item)
{
    const auto* output = dynamic_cast<const StillOutputValues*> (item.outputSettings.get());
    // Output settings of another type, or none, count as a picture.
    return output == nullptr || output->getWhatToRender() == kRenderPicture;
}

// Without its preview there is nothing to work on.
bool CutoutiaPlayerComponent::setItem (KvBatchItemDS* item)
{
    constexpr int isShown = 1;
    const bool hasItem = KvVideoPlayerComponent::setItem (item);
    const bool hasPreview = hasItem && videoSettings != nullptr && videoSettings->previewState == isShown;
    const bool canBeEdited = hasPreview && isRenderedAsPicture (*item);
    // With no item the player stays enabled and opaque. With an item but no preview it is disabled
    // and drawn at 0.4. With a preview of an item that is copied as a document, it is opaque but
    // can't be edited.
    setEnabled (canBeEdited || ! hasItem);
    setInterceptsMouseClicks (canBeEdited, canBeEdited);    // its canvas would take them all the same
    setAlpha (hasPreview || ! hasItem ? 1.0f : 0.4f);
    bottomToolBar.setVisible (canBeEdited);

    if (const auto around = SkinSelector::getSkinInstance().getPlayerBackgroundColour(); hasPreview && transformCanvas != nullptr)
    {
        transformCanvas->SetOnScreenClearColour (around);
        previewRenderer->SetOnScreenClearColour (around);
    }

    const auto* panel = KvBatchComponent::getPanel();
    const auto* text = panel != nullptr && KvStateManager::getInstance()->childEdit ? panel->editedItem : nullptr;
    // Only while a child is edited is there a text to name. The visible flag set here also guards
    // the next step, where text is used without another null test.
    owner.setVisible (text != nullptr && text->outputSettings != nullptr);

    if (owner.isVisible())
        owner.setValue (text->outputSettings->saveName);

    return hasItem;
}

static constexpr int stripHeight = 25;

void CutoutiaPlayerComponent::resized()
{
    constexpr int toolWidth = 180, toolHeight = 23;
    // The base class lays out its parts first, and the positions below then replace its own. At a
    // width of 400 the lower tool bar starts at 400 - 2 - 180 = 218.
    KvVideoPlayerComponent::resized();
    topToolBar.setTopLeftPosition (2, getHeight() - topToolBar.getHeight());
    bottomToolBar.setBounds (getWidth() - 2 - toolWidth, topToolBar.getY(), toolWidth, toolHeight);
    owner.setBounds (getLocalBounds().withHeight (stripHeight).reduced (10, 0));
}

void CutoutiaPlayerComponent::paint (juce::Graphics& g)
{
    auto& skin = SkinSelector::getSkinInstance();
    g.fillAll (skin.getPlayerBackgroundColour());

    // The lower strip ends one pixel above the edge: at a height of 300 it covers rows 274 to 298.
    for (const int y : { 0, getHeight() - stripHeight - 1 })
    {
        const juce::Rectangle<int> strip (0, y, getWidth(), stripHeight);
        g.setColour (skin.getRemixer_ToolbarBg());
        g.fillRect (strip);
        g.setColour (skin.getVideoPlayerInBorderColour());
        g.drawRect (strip);
    }
}

// Each keeps its own opacity.
void CutoutiaPlayerComponent::CopyTransformationValuesToAll (const juce::Uuid& id)
{
    const auto* moved = videoSettings != nullptr ? videoSettings->composition->GetLayerWithUniqueID (id) : nullptr;

    // Without settings, or with an id that belongs to no layer of this composition, nothing is
    // changed.
    if (moved == nullptr)
        return;

    for (auto* layer : videoSettings->composition->GetAllLayers())
        if (layer != moved)
        {
            // The transformation is assigned whole and the opacity put back afterwards, so a layer
            // at 0.8 stays at 0.8 when the moved one has 0.5, while the other values follow.
            const auto opacity = layer->transformation.opacity;
            layer->transformation = moved->transformation;
            layer->transformation.opacity = opacity;
        }
}

void CutoutiaPlayerComponent::changeListenerCallback (const TCanvasMsg& message)
{
    // Done before the base class gets the message, so that it finds the layers already alike.
    if (message.code == TCanvasMsg::layerTransformed || message.code == TCanvasMsg::layerDragged)
        CopyTransformationValuesToAll (message.layerId);

    KvVideoPlayerComponent::changeListenerCallback (message);
}

void CutoutiaPlayerComponent::handleNotification (VIDEOSETTINGS_MSG message, EventData data, bool& goOn)
{
    using namespace SettingsMessage;

    // The data is read as a layer id only for these messages, and a null result copies nothing.
    // Another edit that changes a transformation has to be added to this list.
    for (const auto fromPanel : { transformationEdited, rotationChanged, horizontalScaleChanged, verticalScaleChanged, positionChanged,
                                  transformationPreset })
        if (const auto* layer = message == fromPanel ? data.as<juce::Uuid>() : nullptr)
            CopyTransformationValuesToAll (*layer);

    KvVideoPlayerComponent::handleNotification (message, data, goOn);
}
