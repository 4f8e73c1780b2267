// Does what the panels of a text ask for: opens libraries and comes back from them, and has presets saved.
#pragma once

#include <korvane3/products/type/tabs/KvLettrifySettingsTabModel.h>
#include <korvane3/remixer/tabs/KvSettingsTabController.h>

class LettrifyPlayerComponent;

class KvLettrifySettingsTabController : public KvSettingsTabController, LYLayerHolderModel::Listener
{
public:
    KvLettrifySettingsTabController (KvLettrifySettingsTabModel&, LettrifyPlayerComponent&);

    void SetCurrentBatchItem (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;

private:
    void openLibrary (Effect&, GenericSettingsBrowserAction::Subject);
    void closeLibrary();
    void tellEditor (bool isDone);

    void itemWillBeReleased() override    { tabs.ResetBatchItemData(); }
    void lookReplaced() override;

    KvLettrifySettingsTabModel& tabs;
    LettrifyPlayerComponent& player;

    Layer* visitingLayer = nullptr;       // whose effect is in the library
};
