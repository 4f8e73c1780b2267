// Plays the user's alert sound, over and over if he wants, as long as the object lives: around the dialogs that a render ends
// with, as he may have left the room.
#pragma once

#include <platform/media/MoviePlayer.h>

class AlertPlayer : juce::Timer
{
public:
    enum AlertType { kRenderCompleteAlert, kInsertDiscAlert };
    explicit AlertPlayer (AlertType);    // silent when that alert is switched off

private:
    void timerCallback() override;

    media::MoviePlayer sound;
};
