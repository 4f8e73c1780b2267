// Makes interlaced frames from rendered ones: a frame's rows come alternately from two moments.
#pragma once

#include <mediagate/OutputSettings.h>
#include <rasterdeck/Canvas.h>

class FieldWeaver
{
public:
    FieldWeaver (FieldOptions first, PullDownOption, int width, int height);

    // How many frames come out of so many rendered ones.
    static int framesFrom (int rendered, FieldOptions, PullDownOption);

    // Takes the next rendered frame and hands out each frame that is complete with it: every second time one, or with the
    // cadence four times in five frames whole, split, split, whole, whole. The canvas is used up.
    void add (Canvas&& rendered, const std::function<void (Canvas&&)>& write);

private:
    void weave (Canvas& earlier, const Canvas& later) const;

    const int firstRowOfLater;
    const bool cadence;
    int number = 0;
    Canvas kept;
};
