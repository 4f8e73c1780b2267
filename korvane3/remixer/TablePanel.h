// A panel of the settings card that is a table of rows. One that edits loops in a few lines:
//
//     LoopPanel::LoopPanel()
//     {
//         table.addRow ("Reverse", { reverse });
//         reverse.onClick = edits ([this] { loop->isReversed = reverse.getToggleState(); });
//     }
//
//     void LoopPanel::setItemBatchData (KvBatchItemDS* newItem)
//     {
//         if (take (newItem, loop))
//             reverse.setToggleState (loop->isReversed, juce::dontSendNotification);
//     }
#pragma once

#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/frame/SettingsPanels.h>
#include <korvane3/remixer/PanelMessages.h>
#include <korvane3/remixer/SettingsTable.h>

class TablePanel : public KvSettingsComponent, public KvSettingsTarget, public KvSettingsNotifier
{
public:
    TablePanel();

    void updateSettingsFromUI() override                                      { table.endEdit(); }
    int getSettingsComponentHeight() override                                 { return table.getNeededHeight(); }
    void handleNotification (VIDEOSETTINGS_MSG, EventData, bool&) override    {}
    void resized() override                                                   { table.setBounds (getLocalBounds()); }

protected:
    // Finds what the panel edits of an item: its settings, output settings or record, each by its class. All are there, or all are
    // null, and the panel's item with them.
    template <class... Parts>
    bool take (KvBatchItemDS* newItem, Parts*&... parts)
    {
        const bool isWhole = newItem != nullptr && (((parts = find<Parts> (*newItem)) != nullptr) && ...);
        item = isWhole ? newItem : nullptr;

        if (! isWhole)
            ((parts = nullptr), ...);

        return isWhole;
    }

    // For the controls: they tell of a change later, when the item may be gone.
    template <class Act>
    auto whileEditing (Act act)    { return [this, act] (auto... values) { if (item != nullptr) act (values...); }; }

    template <class Act>
    auto edits (Act act)           { return whileEditing ([act] { act(); batchChanged(); }); }

    static void batchChanged();
    void pictureChanged();         // the item looks different now

    KvBatchItemDS* item = nullptr; // null: nothing is edited
    SettingsTable table;

private:
    template <class Part>
    static Part* find (KvBatchItemDS& item)
    {
        if constexpr (std::is_base_of_v<KvProductData, Part>)
            return dynamic_cast<Part*> (item.productData.get());
        else if constexpr (std::is_base_of_v<KvOutputSettings, Part>)
            return dynamic_cast<Part*> (item.outputSettings.get());
        else
            return dynamic_cast<Part*> (item.itemSettings.get());
    }
};
