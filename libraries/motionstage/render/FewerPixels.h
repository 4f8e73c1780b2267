// Draws for a window that mustn't stand still: what takes too long gets fewer pixels, until there is time for more. Message thread.
#pragma once

#include <motionstage/render/DrawingLimit.h>

class FewerPixels
{
public:
    // `drawAt` draws with every n-th pixel of a row. It is called again with a larger n when there was no time for all.
    template <typename DrawAt>
    void draw (DrawAt&& drawAt)
    {
        constexpr int most = 16;

        for (;; step *= 4)
        {
            const auto started = juce::Time::getMillisecondCounterHiRes();
            const DrawingLimit limit (longestMs);
            drawAt (step);
            tookMs = juce::Time::getMillisecondCounterHiRes() - started;
            isInTime = ! limit.hasEnded();

            if (std::exchange (isRefined, false) && ! isInTime)
                expectedFactor *= timesPixels;

            if (isInTime || step >= most)
                break;
        }

        if (isInTime && step == 1)
            expectedFactor = timesPixels;
    }

    // True: the next drawing gets more pixels than the last one.
    bool refine()
    {
        isRefined = isInTime && step > 1 && tookMs * expectedFactor < longestMs;
        step = isRefined ? step / 2 : step;
        return isRefined;
    }

    void reset()    { *this = {}; }

private:
    static constexpr int longestMs = 1000, timesPixels = 4;

    int step = 1;
    double tookMs = 0, expectedFactor = timesPixels;    // more once that was too little: it mustn't go round in circles
    bool isInTime = false, isRefined = false;
};
