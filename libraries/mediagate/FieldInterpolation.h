// Makes a whole picture of one field of an interlaced frame: the other rows become the average of their neighbours.
#pragma once

class Canvas;

void UpperFieldedInterpolate (Canvas&);     // keeps rows 0, 2, 4 ...
void LowerFieldedInterpolate (Canvas&);     // keeps rows 1, 3, 5 ...
