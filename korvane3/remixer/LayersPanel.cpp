/*
 * Binds the layer list to an item and carries messages between the list and the other panels.
 * handleNotification() takes those from outside and updates the list; layersTell() takes those of
 * the list, tells the item's settings what kind of change it was and passes them on. Both ignore
 * everything until setItemBatchData() has found video settings in the item. Changes end in
 * markEdited(), which flags the item and the batch.
 */
#include <korvane3/remixer/LayersPanel.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/remixer/SettingsPanel.h>
#include <korvane3/remixer/CopiedEffects.h>
#include <korvane3/remixer/layers/AddEffectMenu.h>

using namespace SettingsMessage;

KvVideoRemixerEffects::KvVideoRemixerEffects()
{
    // The list reports to a target of its own, because this class is already the target for
    // messages from outside: a single handler couldn't tell the two directions apart.
    layers.addTarget (&fromLayers);
    addAndMakeVisible (layers);
}

// The picture has to be taken before the layers lose their composition further down. A second null
// in a row leaves it as it is, since the item is null by then.
void KvVideoRemixerEffects::setItemBatchData (KvBatchItemDS* newItem)
{
    // As the other panels, which keep their values, so that nothing jumps when a render starts and ends.
    if (newItem != nullptr)
        pictureOfLayers = {};
    else if (item != nullptr)
        pictureOfLayers = layers.createComponentSnapshot (layers.getLocalBounds());

    item = newItem;
    // Null also for an item with settings of another kind. The list then gets no composition and
    // messages are ignored, although the item is set.
    videoSettings = item != nullptr ? dynamic_cast<KvVideoItemSettings*> (item->itemSettings.get()) : nullptr;
    const auto type = item != nullptr && item->productData != nullptr ? item->productData->productType : kNoProductType;
    layers.SetEffectOffer (AddEffectMenu::authorsEffects | ProductLine::of (type).settings.effects);
    layers.setUIStateMap (videoSettings != nullptr ? &videoSettings->getUIStateInfoMap() : nullptr);
    layers.setItemBatchData (videoSettings != nullptr ? videoSettings->composition.get() : nullptr);
    repaint();
}

int KvVideoRemixerEffects::getSettingsComponentHeight()
{
    // While the picture stands in for the layers, its height counts, so the panel stays as high as
    // it was.
    return pictureOfLayers.isValid() ? pictureOfLayers.getHeight() : layers.getEffectsComponentHeight();
}

void KvVideoRemixerEffects::paint (juce::Graphics& g)
{
    // With no picture there is an empty image here, for which JUCE draws nothing.
    g.setOpacity (0.5f);
    g.drawImageAt (pictureOfLayers, 0, 0);
}

void KvVideoRemixerEffects::resized()    { layers.setBounds (0, 0, getWidth(), getSettingsComponentHeight()); }

void KvVideoRemixerEffects::markEdited()
{
    // Needs an item. The callers have checked videoSettings, which is only set together with one.
    item->edited = item->imageChanged = true;
    KvStateManager::getInstance()->setBatchAltered (true);
}

//---- From the preview and the other panels

void KvVideoRemixerEffects::handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool&)
{
    if (videoSettings == nullptr)
        return;

    switch (code)
    {
        case transformationEdited:
            markEdited();
            // Without an id in the message this passes null, which stands for all layers.
            return layers.updateFromLayerSettings (data.as<juce::Uuid>(), true);

        case canvasSizeChanged:
        case videoFormatChanged:
        case pixelAspectChanged:
        case outputFormatChanged:
            markEdited();
            return layers.updateFromLayerSettings (nullptr, false);

        case maskTouched:
            markEdited();
            // An index of -1 stands for a message that carries none.
            return layers.updateMask (data.valueOr (-1));

        case maskRemoved:
            markEdited();
            return layers.deleteMask (data.valueOr (-1));

        case maskChanged:
            return markEdited();

        case maskModeStarted:
        case maskModeEnded:
            return layers.setMaskMode (code == maskModeStarted);

        // Giving up edits is not an edit, so nothing is marked.
        case masksRestored:
            return layers.reCreateMaskUI();

        case layerSelected:
            if (const auto* id = data.as<juce::Uuid>())
                layers.SelecteLayerWithID (*id);
            return;

        default:
            return;
    }
}

//---- From the layers

void KvVideoRemixerEffects::relay (VIDEOSETTINGS_MSG code, EventData data)
{
    // The targets run before the flags are set, and the item is marked even if one of them ends
    // the message.
    notifyTarget (code, data);
    markEdited();
}

void KvVideoRemixerEffects::layersTell (VIDEOSETTINGS_MSG code, EventData data)
{
    if (videoSettings == nullptr)
        return;

    auto& clipboard = *LYClipBoard::getInstance();

    switch (code)
    {
        case effectAdded:
        case effectChanged:
            // The settings are told first, so the targets run after EffectsChanged().
            videoSettings->EffectsChanged();
            return relay (code, data);

        case transformationEdited:
        case rotationChanged:
        case horizontalScaleChanged:
        case verticalScaleChanged:
        case positionChanged:
        case compositionReset:
        case opacityChanged:
            videoSettings->TransformationChanged();
            return relay (code, data);

        case transformationPreset:
            videoSettings->ScaleLayers();
            videoSettings->TransformationChanged();
            return relay (code, data);

        // Goes out twice: removing mask 2 sends maskRemoved with 2, then, after MasksChanged(),
        // opacityChanged without data. Targets that only follow the opacity hear of masks this
        // way.
        case maskAdded:
        case maskTouched:
        case maskRemoved:
        case maskChanged:
        case masksRestored:
        case allMasksRemoved:
            notifyTarget (code, data);
            videoSettings->MasksChanged();
            return relay (opacityChanged);

        // Marks the item but tells no target.
        case layerEdited:
            videoSettings->EffectsChanged();
            return markEdited();

        // These change nothing of the item.
        case layerSelected:
        case maskModeStarted:
        case maskModeEnded:
            notifyTarget (code, data);
            return;

        case panelHeightChanged:
            return KvSettingsView::layOutAround (*this);

        case copyEffects:
            if (const auto* effects = data.as<std::vector<Effect*>>())
                clipboard.CopyEffects (*effects);
            return;

        case getEffectsToPaste:
            // The sender lends its own vector, which is filled before the call returns.
            if (auto* effects = data.as<std::vector<std::unique_ptr<Effect>>>())
                *effects = clipboard.GetEffectsToPaste();
            return;

        case isEffectClipboardEmpty:
            if (auto* isEmpty = data.as<bool>())
                *isEmpty = clipboard.IsClipBoardEmpty();
            return;

        // A code without a case counts as an edit and goes on as it came, effectRemoved for one. A
        // new message that changes nothing in the item needs a case above.
        default:
            return relay (code, data);
    }
}
