#include <korvane3/products/kit/VideoSettingsPage.h>

VideoSettingsPage::VideoSettingsPage()
{
    auto& player = *preview.getPlayer();
    connect (settings, { &player, &output, &effects });
    connect (player,   { &effects, &settings });
    connect (effects,  { &player, &settings });
    connect (output,   { &player, &settings });
}

void VideoSettingsPage::connect (KvSettingsNotifier& from, std::initializer_list<KvSettingsTarget*> to)
{
    for (auto* target : to)
        from.addTarget (target);
}
