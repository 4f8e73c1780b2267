// Carries a message about an edited item from one panel to others, at once and in the order in which they asked for it. Who both
// receives and sends passes on what concerns those above. Message thread.
#pragma once

#include <korvane3/remixer/SettingsMessage.h>
#include <kit/KvEventHandler.h>

class KvSettingsTarget
{
public:
    virtual ~KvSettingsTarget() = default;

    // The data is lent for the call. Those that come later don't hear of a message for which `goOn` is cleared.
    virtual void handleNotification (VIDEOSETTINGS_MSG, EventData, bool& goOn) = 0;
};

class KvSettingsNotifier
{
public:
    virtual ~KvSettingsNotifier() = default;

    void addTarget (KvSettingsTarget*);         // one that is there stays where it is
    void addTargets (std::initializer_list<KvSettingsTarget*>);
    void removeTarget (KvSettingsTarget*);

    bool notifyTarget (VIDEOSETTINGS_MSG, EventData = {});    // false: a target ended it

private:
    std::vector<KvSettingsTarget*> targets;
};
