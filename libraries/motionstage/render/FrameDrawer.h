// Draws the frames of a composition, in whatever way: what an output renderer writes, and previews show.
#pragma once

#include <rasterdeck/Canvas.h>

class FrameDrawer
{
public:
    virtual ~FrameDrawer() = default;

    // The layers on a transparent ground, in place of what the canvas held. Throws when there is no memory for them.
    virtual void draw (int frame, Canvas&) = 0;
};
