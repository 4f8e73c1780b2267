// The card of the main window on which the user edits an item of the batch list: its settings, its preview, and the list side by side.
#pragma once

#include <korvane3/remixer/PreviewPanel.h>
#include <korvane3/remixer/SettingsPanel.h>
#include <widgetry/layout/KvCardLayout.h>
#include <widgetry/layout/KvStretchableLayoutResizerBar.h>
#include <widgetry/lists/KeyboardKeepingDragContainer.h>

class KvRemixerCard : public KvCard, public KeyboardKeepingDragContainer
{
public:
    KvRemixerCard();
    ~KvRemixerCard() override;

    void cardShown() override;
    void cardUnload() override;                     // what was edited stays in the item
    void cardLoad (KvBatchItemDS*) override;
    void eventOccurred (int event) override;

    void resized() override;

private:
    void releaseItem();
    void storeSettings();

    KvSettingsView settingsView;
    KvRemixerPreview preview;
    KvStretchableLayoutResizerBar settingsResizerBar, batchResizerBar;
};
