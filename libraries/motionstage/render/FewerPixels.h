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
            isInTime = ! limit.hasEnded();

            if (std::exchange (isRefined, false) && ! isInTime)
                quickMs = clearlyLess * tookMs;    // so long took the one before. It mustn't go round in circles
            else if (isInTime && step == 1)
                quickMs = usuallyQuickMs;

            tookMs = juce::Time::getMillisecondCounterHiRes() - started;

            if (isInTime || step >= most)
                return;
        }
    }

    // True: the next drawing gets more pixels than the last one.
    bool refine()
    {
        isRefined = isInTime && step > 1 && tookMs < quickMs;
        step = isRefined ? step / 2 : step;
        return isRefined;
    }

    void reset()    { *this = {}; }

private:
    static constexpr int longestMs = 1000;
    static constexpr double usuallyQuickMs = longestMs / 4.0, clearlyLess = 0.8;    // the next one has four times the pixels

    int step = 1;
    double tookMs = 0, quickMs = usuallyQuickMs;
    bool isInTime = false, isRefined = false;
};
