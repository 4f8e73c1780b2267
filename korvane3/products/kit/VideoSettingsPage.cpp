#include <korvane3/products/kit/VideoSettingsPage.h>

VideoSettingsPage::VideoSettingsPage()
{
    auto& player = *preview.getPlayer();
    connect (settings, { &presets, &player, &output, &effects });
    connect (player,   { &effects, &settings, &presets });
    connect (effects,  { &player, &settings });
    connect (output,   { &presets, &player, &settings });
    connect (presets,  { &settings, &output, &player, &effects });
}

void VideoSettingsPage::connect (KvSettingsNotifier& from, std::initializer_list<KvSettingsTarget*> to)
{
    for (auto* target : to)
        from.addTarget (target);
}
