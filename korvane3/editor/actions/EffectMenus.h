// The menus of an effect's row.
#pragma once

#include <korvane3/editor/actions/RowAction.h>

class EffectSubHeaderAction : public NotificationAction
{
public:
    using NotificationAction::NotificationAction;

    EditorCommands getCommands() override;      // for all selected effects
    EditorCommands getPresetCommands();         // for this one
};
