/*
 * Brings what the user has typed or tried into the edited item before that is saved, copied or
 * rendered. The callbacks in KvStateManager may be null and are tested before use; those that
 * leave a page or store the panels run only while the settings card is active. The take functions
 * that leave the page do so before they store the panels, so that what was given up isn't stored.
 */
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

bool leaveSettingsPage (KvStateManager::PageLeft how)
{
    return state().getActiveWindowState() == kSettingsCard && state().leaveSettingsPage != nullptr && state().leaveSettingsPage (how);
}

void takeWithoutTrial()
{
    leaveSettingsPage (KvStateManager::PageLeft::beforeSaving);
    takeEditedSettings();
}

void takeWithoutPreview()
{
    leaveSettingsPage (KvStateManager::PageLeft::goingOn);
    takeEditedSettings();
}

std::unique_ptr<KvBatchItemDS> takeBeforeRendering()
{
    const auto* edited = state().getActiveWindowState() == kSettingsCard ? state().currentBatchItem : nullptr;
    // Copied before the page is left, as the item may afterwards lack what was only tried.
    auto seen = edited != nullptr ? edited->createCopy() : nullptr;
    const bool isOnlyTried = leaveSettingsPage (KvStateManager::PageLeft::goingOn);
    takeEditedSettings();
    return isOnlyTried ? std::move (seen) : nullptr;
}

bool isItemBeingTyped()
{
    const auto* cards = KvGuiManager::getInstance()->cards.getComponent();
    const auto* panel = KvBatchComponent::getPanel();
    // Text in the cards counts only while the settings card is active, text in the batch panel at
    // any time.
    return (panel != nullptr && TypedText::isIn (*panel))
        || (cards != nullptr && state().getActiveWindowState() == kSettingsCard && TypedText::isIn (*cards));
}
