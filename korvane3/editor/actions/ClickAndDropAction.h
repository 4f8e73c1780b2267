// What a click on a row selects, and what a drop does: layers and effects are reordered, and effects that are dropped on another layer
// are copied there. Effects are selected within one layer, which is selected with them.
#pragma once

#include <korvane3/editor/actions/RowAction.h>

class LayerSelectionAction : public NotificationAction
{
public:
    using NotificationAction::NotificationAction;

    Result PerformAction (const K4TimeLineUIMessage&) override;

private:
    void PerformSelectionAction (const CombinationInfo&, const LayerEffectInfo&);
    void dropEffects (Layer& from, const LayerEffectInfo& target, bool isOnLayerRow);

    template <typename Item>
    void click (const std::vector<Item*>& siblings, Item&, CombinationInfo::ClickMode);

    // Layers or effects, only compared: what clicks have selected, the last one last, and where a range began that can be changed.
    std::vector<const void*> order;
    const void* anchor = nullptr;
};
