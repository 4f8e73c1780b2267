// Hands the editor's keys to the row of what is selected, as the commands of its menu.
#pragma once

#include <korvane3/editor/actions/RowAction.h>

class KeyPressAction : public NotificationAction
{
public:
    using NotificationAction::NotificationAction;

    Result PerformAction (const K4TimeLineUIMessage&) override;     // none for a key that isn't the editor's

    static juce::String describe (MessageType, bool forEffects);    // for menus; empty without a key

private:
    Combination* findSelectedEffect() const;
};
