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
        previewResolution   = 200001
    };

    Code code;
    juce::String control;                   // its component's name
};
