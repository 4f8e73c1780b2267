/*
 * Connects the panels of the layered picture's page and locks the layer controls while the
 * document is copied. Each panel has its own list of targets for its notifications, so a change in
 * one reaches the others without the page passing it on. The effects panel checks the lock when an
 * item is set and when the output format changes.
 */
#include <korvane3/products/layered/remixer/LayeredSettingsPage.h>
#include <korvane3/products/layered/Quillora.h>
#include <korvane3/products/layered/remixer/LayeredPreview.h>
#include <widgetry/ToolTips.h>

KvQuilloraSettingsUI::KvQuilloraSettingsUI() : preview (std::make_unique<KvQuilloraPlayerComponent>())
{
    auto& player = *preview.getPlayer();
    player.addTargets   ({ &effects, &settings, &presets });
    effects.addTargets  ({ &player, &settings });
    settings.addTargets ({ &player, &output, &effects, &presets });
    output.addTargets   ({ &player, &effects, &settings, &presets });
    presets.addTargets  ({ &settings, &output, &player, &effects });
}

//---- Layers

void KvQuilloraEffects::enableControls()
{
    if (const auto* settings = dynamic_cast<const KvQuilloraSettings*> (videoSettings))
    {
        layers.setControlsEnabled (! settings->copyPSD);
        ToolTips::explainDisabled (*this, settings->getWhatToDoFirst());
    }
}

void KvQuilloraEffects::setItemBatchData (KvBatchItemDS* item)
{
    // The base class goes first, because enableControls reads videoSettings and must find those of
    // the new item.
    KvVideoRemixerEffects::setItemBatchData (item);
    enableControls();
}

void KvQuilloraEffects::handleNotification (VIDEOSETTINGS_MSG message, EventData data, bool& goOn)
{
    KvVideoRemixerEffects::handleNotification (message, data, goOn);

    if (message == SettingsMessage::outputFormatChanged)
        enableControls();
}
