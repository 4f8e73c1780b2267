// What the user did on a tool bar of the remix preview.
#pragma once

#include <toolkit/MessageBroadcaster.h>

struct ToolBarMessage
{
    enum Code
    {
        buttonClicked       = 4,            // of the upper bar: undo, redo, scale, rotate
        controlUsed         = 5,            // pan, pixel aspect, or a zoom in percent
        panDoubleClicked    = 6,
        fitChosen           = 7,
        previewQuality      = 10,
        backgroundChosen    = 201,

        // Of transports outside the player
        playOrPause         = 401,
        stepFrames          = 601,          // `frames` on
        jump                = 701,          // to the first frame; with -1 to the last

        previewResolution   = 200001
    };

    Code code;
    juce::String control;                   // its component's name
    int frames = 0;
};
