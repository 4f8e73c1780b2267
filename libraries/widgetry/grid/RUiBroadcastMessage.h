// What a browser of shared presets tells those who keep records of them, without knowing them. Sent through a MessageBroadcaster.
#pragma once

#include <toolkit/MessageBroadcaster.h>

struct RUiBroadcastMessage
{
    enum ID : int
    {
        none               = -1,
        presetDownloaded   = 285,    // text: path of the package
        presetUploadStatus = 286,    // preset: what is known of it; isDone: it is shared now
        numberOfItems      = 288     // number: as the status bar shows it
    };

    int          id = none;
    int          number = 0;
    bool         isDone = false;
    juce::String text;
    juce::StringPairArray preset;    // by the columns of its record: "UID", "name", "Desc", "keys", "type2"
};
