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

        for (;; step *= 4)
        {
            const auto started = juce::Time::getMillisecondCounterHiRes();
            const DrawingLimit limit (longestMs);
            drawAt (step);

            if (! limit.hasEnded() || step >= most)
            {
                isQuick = ! limit.hasEnded() && (juce::Time::getMillisecondCounterHiRes() - started) * margin < longestMs;
                margin = step == 1 ? usual : margin;
                return;
            }

            margin *= 2;
        }
    }

    // True: the next drawing gets more pixels than the last one.
    bool refine()
    {
        const bool isFiner = isQuick && step > 1;
        step = isFiner ? step / 2 : step;
        return isFiner;
    }

    void reset()    { step = 1; margin = usual; }

private:
    // How much longer the next drawing may take, which has four times the pixels. It grows each time that there was no time, as whoever
    // is slower than that would go round for ever.
    static constexpr double usual = 2;

    int step = 1;
    double margin = usual;
    bool isQuick = false;
};
