#include <korvane3/batch/EditedSettings.h>
#include <korvane3/data/state/KvStateManager.h>

static const KvStateManager& state()    { return *KvStateManager::getInstance(); }

bool hasSettingsCard()    { return state().unbindSettingsPanels != nullptr; }

void takeEditedSettings()
{
    if (state().getActiveWindowState() == kSettingsCard && state().storeSettingsPanels != nullptr)
        state().storeSettingsPanels();
}
