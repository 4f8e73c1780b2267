// What the controls around a preview tell its player: the toolbars, the timeline and the canvas each broadcast it.
#pragma once

#include <kit/KvEventHandler.h>
#include <toolkit/MessageBroadcaster.h>

struct KvChangeMessage
{
    enum Code : int
    {
        thumbMoved             = 2,        // on the timeline
        workAreaChanged        = 3,
        topToolClicked         = 4,        // which one says the toolbar
        bottomToolUsed         = 5,        // likewise
        fitToWindow            = 6,        // once
        zoomToFit              = 7,        // from now on
        previewQuality         = 10,
        canvasMessage          = 101,      // (TransformationCanvas::_TCanvasMsg)
        canvasBackground       = 201,      // (CurrentCanvasBgType)
        previewResolution      = 200001
    };

    Code code;
    EventData data;
};

using PlayerControl = MessageBroadcaster<KvChangeMessage>;
