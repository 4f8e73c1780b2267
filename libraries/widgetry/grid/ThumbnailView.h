// How the user wants the thumbnails of a browser.
#pragma once

struct ThumbnailView
{
    int  size = 120;          // of a cell, in pixels
    int  cells = 3;           // in a row
    bool sizeFixed = true;
    int  shownSize = 120;
    bool nameShown = true;
    bool iconsOnMouseOver = false;
    int  gap = 5;             // around each cell
};

enum CellRatioType : int
{
    eSD       = 1,    // 4:3
    eHD       = 2,    // 16:9
    eNormal   = 3,    // square
    eCTARatio = 4     // 3:4
};
