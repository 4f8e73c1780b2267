// Does what the panels of a text ask for: opens pages over the tabs and comes back from them, and has presets saved.
#pragma once

#include <korvane3/products/type/tabs/TextTabs.h>
#include <korvane3/remixer/tabs/KvSettingsTabController.h>

class LettrifyPlayerComponent;

class KvLettrifySettingsTabController : public KvSettingsTabController, LYLayerHolderModel::Listener
{
public:
    KvLettrifySettingsTabController (KvLettrifySettingsTabModel&, LettrifyPlayerComponent&);

    void SetCurrentBatchItem (KvBatchItemDS*) override;
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) override;
    bool leaveOpenPage (PageLeft) override;
    std::unique_ptr<KvBatchItemDS> copyWithoutTrial() override;

private:
    // Of the pages. They speak of effects that the layer editor doesn't show meanwhile.
    struct PageTarget : KvSettingsTarget
    {
        explicit PageTarget (KvLettrifySettingsTabController& c) : controller (c) {}

        void handleNotification (VIDEOSETTINGS_MSG code, EventData data, bool& goOn) override
        {
            controller.pageTells (code, data, goOn);
        }

        KvLettrifySettingsTabController& controller;
    };

    void openPage (VIDEOSETTINGS_MSG, const EffectLibraryRequest&);
    void closePage();
    void pageTells (VIDEOSETTINGS_MSG, EventData, bool& goOn);
    bool tellEditor (bool isDone);        // true: there is a step

    void itemWillBeReleased() override    { tabs.ResetBatchItemData(); }
    void lookReplaced() override;

    KvLettrifySettingsTabModel& tabs;
    LettrifyPlayerComponent& player;
    PageTarget pageTarget { *this };

    std::vector<SettingsPage*> openPages;
    juce::Time visitBegan;                // of the first of them
    bool isClosedByUser = false;          // by "Apply" or "Cancel". Else what the page shows stays, though nobody has said so
    bool undoesVisit = false;             // by "Cancel"
    Layer* visitingLayer = nullptr;       // whose effect the first of them was opened for
};
