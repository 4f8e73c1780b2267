// What the settings of pictures that come with a layered document have beside those of all video items.
#pragma once

struct LayeredImageValues
{
    int  dpi = 300;
    bool copyPSD = true;                   // the layered document is the output, as it is
    bool renderInternalMatte = true;
};
