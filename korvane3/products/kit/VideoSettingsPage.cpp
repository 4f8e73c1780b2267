/*
 * Links the panels once, when the page is built. A link goes one way, from a notifier to its
 * targets, so two panels that hear each other need an entry in both lists.
 */
#include <korvane3/products/kit/VideoSettingsPage.h>

VideoSettingsPage::VideoSettingsPage (std::unique_ptr<KvVideoPlayerComponent> ownPlayer) : preview (std::move (ownPlayer))
{
    auto& player = *preview.getPlayer();
    settings.addTargets ({ &presets, &player, &output, &effects });
    player.addTargets ({ &effects, &settings, &presets });
    effects.addTargets ({ &player, &settings });
    output.addTargets ({ &presets, &player, &settings });
    presets.addTargets ({ &settings, &output, &player, &effects });
}

// The base has already linked its own panels. The sounds hear four of them, but not the output,
// although the output hears the sounds.
SettingsPageWithSounds::SettingsPageWithSounds (std::unique_ptr<KvVideoPlayerComponent> ownPlayer)
    : VideoSettingsPage (std::move (ownPlayer))
{
    auto& player = *preview.getPlayer();

    for (auto* notifier : std::initializer_list<KvSettingsNotifier*> { &presets, &settings, &player, &effects })
        notifier->addTarget (&sounds);

    sounds.addTargets ({ &player, &settings, &output });
}
