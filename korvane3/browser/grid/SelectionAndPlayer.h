// Connects the selection in the grid with the player of the page in view. There is one; KvGuiManager has it.
#pragma once

#include <korvane3/browser/ItemsForViews.h>
#include <korvane3/frame/KvPlayer.h>

class KvThumbnailViewController
{
public:
    void setDataForController (KvThumbnailViewDataSource&, KvPlayer*);    // the item selected first is shown, not started

    KvPlayer* getPlayer() const    { return player; }                     // null: none, or its page is gone
    void setCurrentItem (KvBatchItemDS*, bool force);                     // plays it when that is forced, or wanted for every selection

    void SetCommunityItem (const juce::File& picture)
    {
        if (player != nullptr) player->LoadTzPlayerForCommunityBrowser (picture);
    }

private:
    void show (KvBatchItemDS&, bool play);

    juce::Component::SafePointer<KvPlayer> player;
};
