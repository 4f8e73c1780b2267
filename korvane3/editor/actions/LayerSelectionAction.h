// What a click on a row selects, and what a drop does: layers and effects are reordered, and effects that are dropped on another layer
// are copied there. Effects are selected within one layer, which is selected with them.
#pragma once

#include <korvane3/editor/actions/NotificationAction.h>

class LayerSelectionAction : public NotificationAction
{
public:
    using NotificationAction::NotificationAction;

    Result PerformAction (const K4TimeLineUIMessage&) override;

private:
    void PerformSelectionAction (const CombinationInfo&, const LayerEffectInfo&);
    void dropEffects (Layer& from, const LayerEffectInfo& target);

    template <typename Item>
    void click (const std::vector<Item*>& siblings, Item&, CombinationInfo::ClickMode);

    const void* anchor = nullptr;       // where ranges begin; only compared
};
