// The panels with which a text is edited, and who of them hears whom.
#pragma once

#include <korvane3/products/type/LettrifyPlayerComponent.h>
#include <korvane3/products/type/tabs/KvLettrifySettingsTabController.h>
#include <korvane3/remixer/tabs/KvSettingsTabComponent.h>
#include <korvane3/remixer/tabs/SettingsHeaderComp.h>

class LettrifySettingsUI : public KvVideoSettingsUI
{
public:
    LettrifySettingsUI()
    {
        auto& player = *preview.getPlayer();
        tabs.canvas.addTarget (&player);
        tabs.fontEditor.addTargets ({ &controller, &player });
        player.addTarget (&tabs.output);
        header.SetImage ("TzFont.png"_skin.in ("TzFonts").get(), false);
    }

    KvSettingsComponent* getSettingsComponent() override            { return &tabs.canvas; }
    KvOutputComponent* getOutputComponent() override                { return &tabs.output; }
    KvEffectsComponent* getEffectsComponent() override              { return &tabs.fontEditor; }
    KvPreviewComponent* getPreviewComponent() override              { return &preview; }
    KvSettingsTabController* getSettingsTabController() override    { return &controller; }

    LettrifyPreview preview;
    KvLettrifySettingsTabModel tabs;
    KvLettrifySettingsTabController controller { tabs, *preview.getPlayer() };
    KvSettingsTabComponent frame { controller };
    SettingsHeaderComp header;
};
