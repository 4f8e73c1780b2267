/*
 * Ties a table of settings to its surroundings: a new height asks for another layout, an edit
 * marks the batch as altered.
 */
#include <korvane3/remixer/TablePanel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/remixer/SettingsPanel.h>

TablePanel::TablePanel()
{
    table.onHeightChange = [this] { KvSettingsView::layOutAround (*this); };
    addAndMakeVisible (table);
}

void TablePanel::batchChanged()    { KvStateManager::getInstance()->setBatchAltered (true); }

void TablePanel::pictureChanged()
{
    // Needs an item, so take() must have succeeded before.
    item->edited = item->imageChanged = true;
    batchChanged();
}
