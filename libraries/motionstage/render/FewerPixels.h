// Draws for a window that mustn't stand still: what takes too long gets fewer pixels, until it is quick enough for more. Message thread.
#pragma once

#include <motionstage/render/DrawingLimit.h>

class FewerPixels
{
public:
    // `drawAt` draws with every n-th pixel of a row. It is called again with a larger n when there was no time for all.
    template <typename DrawAt>
    void draw (DrawAt&& drawAt)
    {
        constexpr int longestMs = 1000, most = 16;
        constexpr double quickMs = longestMs / 16.0;

        for (;; step *= 4)
        {
            const auto started = juce::Time::getMillisecondCounterHiRes();
            const DrawingLimit limit (longestMs);
            drawAt (step);

            if (! limit.hasEnded() || step >= most)
            {
                isQuick = ! limit.hasEnded() && juce::Time::getMillisecondCounterHiRes() - started < quickMs;
                return;
            }
        }
    }

    // True: the next drawing gets more pixels than the last one.
    bool refine()
    {
        const bool isFiner = isQuick && step > 1;
        step = isFiner ? step / 2 : step;
        return isFiner;
    }

    void reset()    { step = 1; }

private:
    int step = 1;
    bool isQuick = false;
};
