/*
 * Builds a panel of switches from a table that pairs a caption with a boolean member of
 * GeneralPreferences, placed below the alert sounds. The constructor reads the members through the
 * table, and its height follows from the table's size, so a new option needs only a new entry. On
 * update() the alerts and switches are taken over first, then the tooltip setting goes to the
 * running program and the batch images are made again if their gloss was changed.
 */
#include <korvane3/shell/preferences/KvPrefOptionsComponent.h>
#include <korvane3/batch/BatchPanel.h>
#include <widgetry/ProgramState.h>

static constexpr std::pair<const char*, bool GeneralPreferences::*> options[]
{
    { "Auto Update Browser On Selecting Product",      &GeneralPreferences::autoUpdateBrowser },
    { "Save the Search History",                       &GeneralPreferences::maintainSearchHistory },
    { "Display Tooltip",                               &GeneralPreferences::showTooltip },
    { "Enable gloss for batch list thumbnails",        &GeneralPreferences::applyGlassEffectToBatchImage },
    { "Reflect settings changes in batch list thumbnails", &GeneralPreferences::applySettingsOnBatchIcon }
};

KvPrefOptionsComponent::KvPrefOptionsComponent()
    : PreferencePanel (KvPrefOptionsAlertComp::height + (int) std::size (options) * rowHeight + 5)
{
    addAndMakeVisible (alerts);
    arrowsGoRound = true;
    int y = alerts.getHeightNeeded();

    for (const auto& [caption, setting] : options)
    {
        auto& box = addSwitch (caption, preferences().*setting, y);

        if (setting == &GeneralPreferences::autoUpdateBrowser)
            box.setTooltip ("A click always lists a volume. With this on, the arrow keys do so too.");

        y += rowHeight;
    }
}

void KvPrefOptionsComponent::update()
{
    // Must be read before updateSwitches(): the comparison below needs the old value beside the
    // newly stored one, so that an unchanged setting leaves the images alone.
    const bool hadGloss = preferences().applyGlassEffectToBatchImage;
    alerts.update();
    updateSwitches();
    ProgramState::get().showTooltips = preferences().showTooltip;

    // In a long list that takes a while.
    if (auto* panel = KvBatchComponent::getPanel(); panel != nullptr && preferences().applyGlassEffectToBatchImage != hadGloss)
    {
        for (auto* item : panel->getBatchListItems())
            item->changeBatchListItemImage (item->batchListImage.getWidth(), item->batchListImage.getHeight(), true);

        panel->repaint();
    }
}
