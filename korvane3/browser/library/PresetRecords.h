// Keeps the catalog's records of presets in step with the browser of shared presets: which were downloaded, and which are shared.
// Whoever shows that browser adds this to its listeners.
#pragma once

#include <widgetry/grid/RUiBroadcastMessage.h>

class PresetRecords : public MessageBroadcaster<RUiBroadcastMessage>::Listener
{
public:
    void changeListenerCallback (const RUiBroadcastMessage&) override;
};
