// The panels with which a text is edited, and who of them hears whom.
#pragma once

#include <korvane3/products/type/TextCanvas.h>
#include <korvane3/products/type/tabs/TextPages.h>
#include <korvane3/remixer/tabs/KvSettingsTabComponent.h>
#include <korvane3/remixer/tabs/SettingsHeaderComp.h>
#include <kit/ProgramFolders.h>

// The declaration order of the members matters: controller is built from tabs and from the player
// in preview, and frame from controller, so each has to stand below what it takes.
class LettrifySettingsUI : public KvVideoSettingsUI
{
public:
    LettrifySettingsUI()
    {
        auto& player = *preview.getPlayer();
        // Canvas and player are targets of each other, so a change that starts on either side
        // reaches the other, while the font editor hears nothing back from the player here.
        tabs.canvas.addTargets ({ &player, &controller });
        tabs.fontEditor.addTargets ({ &controller, &player });
        player.addTargets ({ &tabs.canvas, &tabs.output });

        header.SetImage ("Logo_bg.png"_skin.get(), true);

        tabs.onShown = [this]
        {
            // Asked anew at each call, so the header goes by the tab that is open then.
            header.SetImage (tabs.isScalingCanvas() ? loadSkinPicture (
                                 juce::File (Utilities::getProductSpecificFolder()).getChildFile ("TzFonts/RerazUzovid.png"))
                                                    : "TzFont.png"_skin.in ("TzFonts").get(),
                             false);
        };
        // Run once by hand, so that the header has its picture before a tab is changed.
        tabs.onShown();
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
