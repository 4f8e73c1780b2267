// The action of the root row: it passes on what the host must hear, and has the thumbnails that are out of date drawn anew.
#pragma once

#include <korvane3/editor/actions/RowAction.h>

class MainCombinationAction : public NotificationAction, juce::Timer
{
public:
    using NotificationAction::NotificationAction;

    Result PerformAction (const K4TimeLineUIMessage&) override;

private:
    void timerCallback() override;
};
