#include <korvane3/products/kit/VideoSettingsPage.h>

VideoSettingsPage::VideoSettingsPage()
{
    auto& player = *preview.getPlayer();
    settings.addTargets ({ &presets, &player, &output, &effects });
    player.addTargets ({ &effects, &settings, &presets });
    effects.addTargets ({ &player, &settings });
    output.addTargets ({ &presets, &player, &settings });
    presets.addTargets ({ &settings, &output, &player, &effects });
}
