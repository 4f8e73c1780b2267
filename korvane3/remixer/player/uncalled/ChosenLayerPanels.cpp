// Panels for the layer that is chosen on the canvas of the remix preview.
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/remixer/effects/uncalled/TransformationPanel.h>
#include <korvane3/remixer/player/RemixPreview.h>

using namespace SettingsMessage;

void KvVideoPlayerComponent::SetModel (MakeLayerOptions make)
{
    // Options made by the old function go before it is replaced, and new ones are made at once if
    // the old were visible. With null none are made, and the call below just lays out the player.
    const bool isShown = layerOptions != nullptr && layerOptions->isVisible();
    layerOptions = nullptr;
    makeLayerOptions = std::move (make);
    ShowTransformationPanel (isShown);
}

void KvVideoPlayerComponent::ShowTransformationPanel (bool show)
{
    // Made at the first showing and filled while still hidden; hiding keeps them for the next
    // time.
    if (show && layerOptions == nullptr && makeLayerOptions != nullptr)
    {
        layerOptions = makeLayerOptions();
        addChildComponent (*layerOptions);
        UpdateTransformationPanel();
    }

    if (layerOptions != nullptr)
        layerOptions->setVisible (show);

    resized();
}

void KvVideoPlayerComponent::attachTransformationPanel (TransformationPanel* panel)
{
    // The old panel is left first, so attaching the same one again doesn't register this target
    // twice.
    if (attachedTransformationPanel != nullptr)
        attachedTransformationPanel->removeTarget (&fromPanel);

    attachedTransformationPanel = panel;

    if (panel != nullptr)
        panel->addTarget (&fromPanel);
}

// As if it were done on the canvas: the settings and the other panels follow.
void KvVideoPlayerComponent::PanelTarget::handleNotification (VIDEOSETTINGS_MSG code, EventData layer, bool& goOn)
{
    if (! player.isLoaded())
        return;

    player.videoSettings->TransformationChanged();
    // Called directly, so the canvas follows before the other panels hear of it. They get
    // transformationEdited, whatever code the panel sent.
    player.handleNotification (code, layer, goOn);
    player.notifyTarget (transformationEdited, layer);
}

void KvVideoPlayerComponent::UpdateTransformationPanel()
{
    if (layerOptions == nullptr)
        return;

    // Without an item, or when the selected id has no layer, the options are disabled and keep
    // their last contents.
    auto* layer = isLoaded() ? videoSettings->composition->GetLayerWithUniqueID (transformCanvas->GetSelectedLayer()) : nullptr;
    layerOptions->setEnabled (layer != nullptr);

    if (layer != nullptr)
        layerOptions->CreateUI (*layer);
}

void KvVideoPlayerComponent::UpdateTransformationToPanel()
{
    if (attachedTransformationPanel != nullptr)
        attachedTransformationPanel->updateTransformation();
}
