// Makes the action of each kind of row. The editors of cut-outs, typefaces and custom fonts differ in their menus.
#pragma once

#include <korvane3/editor/actions/RowAction.h>

enum class ActionType
{
    moreOptions = 0,
    compositeLayer = 1,
    layer = 3,
    effect = 5,
    selection = 6,
    plain = 8,              // it does what its widgets are given to do
    mainRow = 13,
    keys
};

namespace ActionInterface
{
    std::shared_ptr<NotificationAction> GetActionWithType (ActionType, Combination&, K4CompositionModel&);

    // The same, as the action of the row itself. It lives as long as the row is in the tree.
    NotificationAction& bind (ActionType, Combination&, K4CompositionModel&);
}
