// What browsers of presets tell those who show or keep the presets, without knowing them. Sent through a MessageBroadcaster.
#pragma once

#include <toolkit/MessageBroadcaster.h>

struct RUiBroadcastMessage
{
    enum ID : int
    {
        none               = -1,
        browserLeft        = 254,    // userData: the tab to show again
        ratingSet          = 260,    // userData: the new rating
        ratingChanged      = 272,    // the same, after everybody knows it
        presetDownloaded   = 285,    // text: path of the package
        presetUploadStatus = 286,    // source: the preset's record
        numberOfItems      = 288,    // userData: as the status bar shows it
        playPreset         = 403     // text: what to play
    };

    int          id = none;
    const void*  source = nullptr;   // good during the call only
    juce::var    userData;
    juce::String text;
};
