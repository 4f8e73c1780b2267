// "Options": alert sounds, and how the browser, the search and the batch list behave.
#pragma once

#include <korvane3/shell/preferences/AlertSounds.h>

class KvPrefOptionsComponent : public PreferencePanel
{
public:
    KvPrefOptionsComponent();

    void update() override;
    void cancel() override     { alerts.cancel(); }
    void resized() override    { alerts.setBounds (0, 2, getWidth(), alerts.getHeightNeeded()); }

private:
    KvPrefOptionsAlertComp alerts;
};
