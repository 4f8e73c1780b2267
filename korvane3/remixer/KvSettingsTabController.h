// Drives the settings of a line that shows them in tabs: it hears what their panels tell, and tells the tabs in a word what to do.
#pragma once

#include <korvane3/remixer/KvSettingsNotifier.h>
#include <toolkit/MessageBroadcaster.h>

class KvBatchItemDS;
class KvSettingsTabModel;

class KvSettingsTabController : public MessageBroadcaster<juce::String>, public KvSettingsNotifier, public KvSettingsTarget
{
public:
    virtual void SetCurrentBatchItem (KvBatchItemDS* item)         { currentBatchItem = item; }    // null: the editing ended
    virtual void SetCurrentTabModel (KvSettingsTabModel* model)    { currentTabModel = model; }

    KvBatchItemDS* currentBatchItem = nullptr;
    KvSettingsTabModel* currentTabModel = nullptr;
};
