#include <korvane3/batch/EditedSettings.h>
#include <korvane3/batch/BatchPanel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/frame/CardPanels.h>
#include <widgetry/text/TypedText.h>

static const KvStateManager& state()    { return *KvStateManager::getInstance(); }

bool hasSettingsCard()    { return state().unbindSettingsPanels != nullptr; }

void takeEditedSettings()
{
    if (auto* panel = KvBatchComponent::getPanel())
        TypedText::takeIn (*panel);    // a new name

    if (state().getActiveWindowState() == kSettingsCard && state().storeSettingsPanels != nullptr)
        state().storeSettingsPanels();
}

static std::unique_ptr<KvBatchItemDS> copyItemBehindTrial()
{
    const auto trial = state().getTrial != nullptr ? state().getTrial() : KvStateManager::ItemTrial();
    auto copy = trial.isWorkedOn ? trial.before->createCopy() : nullptr;

    if (copy != nullptr)
        copy->edited = copy->imageChanged = true;

    return copy;
}

static void endTrial (KvStateManager::PageLeft how)
{
    if (state().getActiveWindowState() == kSettingsCard && state().leaveSettingsPage != nullptr)
        state().leaveSettingsPage (how);
}

void endTrial()    { endTrial (KvStateManager::PageLeft::whenSaved); }

std::unique_ptr<KvBatchItemDS> takeLastSettings()
{
    endTrial (KvStateManager::PageLeft::atTheEnd);
    auto behind = copyItemBehindTrial();
    takeEditedSettings();
    return behind;
}

bool isItemBeingTyped()
{
    const auto* cards = KvGuiManager::getInstance()->cards.getComponent();
    const auto* panel = KvBatchComponent::getPanel();
    return (panel != nullptr && TypedText::isIn (*panel))
        || (cards != nullptr && state().getActiveWindowState() == kSettingsCard && TypedText::isIn (*cards));
}
