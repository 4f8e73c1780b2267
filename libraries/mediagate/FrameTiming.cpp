#include <mediagate/FrameTiming.h>

// Percentages of the frames around an index: at the source's start (from the index on), inside it, and near its end.
struct FrameTiming::Kernel
{
    int reach;                                      // frames before the index
    std::array<int, 4> atStart;
    std::array<int, 7> inside, nearEnd;
};

namespace
{
    void add (FrameMix& mix, long index, int percent)
    {
        for (auto& share : mix)
            if (share.index == index)
            {
                share.percent += percent;
                return;
            }

        mix.push_back ({ index, percent });
    }

    FrameMix mixOf (std::initializer_list<FrameShare> shares)
    {
        FrameMix mix;

        for (auto& share : shares)
            add (mix, share.index, share.percent);

        return mix;
    }
}

FrameTiming::FrameTiming (const MediaAttribute& source, bool isEmulated, const PlaybackSettings& settings, bool c, bool f)
    : duration ((long) source.duration * source.loop), fps (source.fps), interlaced (source.fieldSeparation != NoField),
      isFine (fps == 60.0f), emulation (isEmulated ? 2 : 1),
      speed (settings.speed), stretch (std::max (0.01f, settings.stretch)), custom (c), blending (settings.frameBlending),
      loops (settings.loopable), countsFields (f)
{
}

// A stretch without a speed of its own, or a source so fast that no speed is made for it.
bool FrameTiming::isStretched() const
{
    return custom || fps > 60.0f || (speed == MovieSpeedNormal && std::abs (stretch - 100.0f) >= 0.01f);
}

// How many frames or fields of the source pass during a frame of the composition at 100 percent. Custom stretch is for compositions
// that run at the source's own rate.
int FrameTiming::sharesOfFrame() const
{
    return (interlaced ? 2 : 1) * (isFine && ! custom ? 2 : 1);
}

long FrameTiming::framesForOutput() const
{
    const auto n = interlaced ? duration / 2 : duration;

    if (isStretched())
        return (long) ((float) (isFine && ! custom ? (n + 1) / 2 : n) * stretch / 100.0f);

    switch (speed)
    {
        case MovieSpeedVerySlow:    return isFine ? 2 * n : 3 * n;
        case MovieSpeedSlow:        return isFine ? n : 2 * n;
        case MovieSpeedNormal:      return isFine ? (n + 1) / 2 : n;
        case MovieSpeedFast:        return isFine ? (n + 2) / 3 : (n + 1) / 2;
        case MovieSpeedVeryFast:    return isFine ? (n + 3) / 4 : (n + 2) / 3;
    }

    return 0;
}

// Behind the last frame of a loop comes the first. Any other clip stays at its last one: the output may end half a frame later.
FrameMix FrameTiming::mixAt (long position) const
{
    const auto mix = endlessMixAt (position);

    if (loops)
        return mix;

    const auto last = std::max (0L, duration / emulation - 1);
    FrameMix ending;

    for (auto& share : mix)
        add (ending, std::min (share.index, last), share.percent);

    return ending;
}

FrameMix FrameTiming::endlessMixAt (long position) const
{
    static constexpr Kernel twoFrames   { 2, { 64, 32, 4 },     { 3, 23, 48, 23, 3 },         { 3, 24, 48, 25 } };
    static constexpr Kernel threeFrames { 3, { 48, 35, 14, 3 }, { 2, 9, 23, 31, 23, 10, 2 },  { 2, 9, 23, 31, 23, 12 } };
    static constexpr Kernel fourFrames  { 3, { 39, 32, 20, 9 }, { 5, 12, 20, 26, 20, 12, 5 }, { 5, 12, 20, 26, 20, 12, 5 } };

    if (isStretched())
        return stretched (position);

    // The fields of an interlaced source follow each other as the frames of another one do, for the fields of the output.
    if (interlaced && ! countsFields)
        position *= 2;

    // Both fields of a frame show the same picture, unless the source has one for each.
    const bool sharesFrames = countsFields && ! interlaced;
    const auto frame = sharesFrames ? position / 2 : position;
    const auto times = [&] (long factor) { return sharesFrames ? position * factor / 2 : position * factor; };
    const auto m = emulation;

    switch (speed)
    {
        case MovieSpeedVerySlow:
            if (isFine)
                return slow (frame / (2 * m), (frame - 1) / (2 * m), (frame + 1) / (2 * m), 2 * (frame % (2 * m)) >= 2 * m ? 50 : 0);

            return slow (frame / 3, frame / 3 - 1, frame / 3 + 1, std::array { 0, 29, 71 } [(size_t) std::abs (frame % 3)]);

        case MovieSpeedSlow:
            if (isFine)
                return slow (frame / m, (frame - 1) / m, (frame + 1) / m, frame % m != 0 ? 50 : 0);

            return slow (frame / 2, frame / 2 - 1, frame / 2 + 1, frame % 2 != 0 ? 50 : 0);

        case MovieSpeedNormal:      return { { isFine ? times (2) / m : frame, 100 } };
        case MovieSpeedFast:        return isFine ? around (times (3), threeFrames) : around (times (2), twoFrames);
        case MovieSpeedVeryFast:    return isFine ? around (times (4), fourFrames) : around (times (3), threeFrames);
    }

    return {};
}

FrameMix FrameTiming::slow (long index, long before, long after, int percentOfAfter) const
{
    const auto last = duration / emulation - 1;

    if (! blending)
        return { { index, 100 } };

    if (percentOfAfter > 0)
        return { { index, 100 - percentOfAfter }, { index + 1, percentOfAfter } };

    if (index == 0)       return mixOf ({ { 0, 94 }, { after, 6 } });
    if (index == last)    return mixOf ({ { before, 6 }, { index, 94 } });

    return mixOf ({ { before, 6 }, { index, 88 }, { after, 6 } });
}

FrameMix FrameTiming::around (long base, const Kernel& kernel) const
{
    const auto index = base / emulation;

    if (! blending)
        return { { index, 100 } };

    FrameMix mix;

    const auto addAll = [&] (auto& percentages, long first)
    {
        for (size_t i = 0; i < percentages.size(); ++i)
            if (percentages[i] > 0)
                add (mix, (first + (long) i) / emulation, percentages[i]);
    };

    if (index == 0)
        addAll (kernel.atStart, base);
    else
        addAll (index < duration / emulation - kernel.reach ? kernel.inside : kernel.nearEnd, base - kernel.reach);

    return mix;
}

FrameMix FrameTiming::stretched (long position) const
{
    const auto atSourceRate = [&] (double frame)
    {
        return std::lrint (frame * sharesOfFrame() * 100.0 / (double) stretch / (double) emulation);
    };

    if (sharesOfFrame() > 1)
        return { { atSourceRate (countsFields ? (double) position / 2 : (double) position), 100 } };

    // Both fields show one frame at 100 percent; otherwise each has a moment of its own.
    const auto frame = countsFields ? position / 2 : position;
    const auto cadence = (int) (stretch + 0.5f);

    if (fps != 30.0f || ! blending || cadence < 80 || cadence > 83)
        return { { atSourceRate (countsFields && std::abs (stretch - 100.0f) >= 0.01f ? (double) position / 2 : (double) frame), 100 } };

    if (cadence > 80)
        return pulledDown (frame);

    // 30 to 24: where a source frame is skipped, it is mixed into the one beside it.
    const auto index = atSourceRate ((double) frame);

    if (frame > 0 && frame < duration - 1)
    {
        if (atSourceRate ((double) frame + 1) - index > 1)    return { { index, 50 }, { index + 1, 50 } };
        if (index - atSourceRate ((double) frame - 1) > 1)    return { { index - 1, 50 }, { index, 50 } };
    }

    return { { index, 100 } };
}

// 30 to 25: six source frames for every five.
FrameMix FrameTiming::pulledDown (long frame) const
{
    switch (frame)
    {
        case 0: return { { 0, 87 }, { 1, 13 } };
        case 1: return { { 0, 5 }, { 1, 72 }, { 2, 23 } };
        case 2: return { { 1, 2 }, { 2, 58 }, { 3, 40 } };
    }

    if (frame < 0)
        return { { frame, 100 } };

    static constexpr int percentages[5][3] { { 40, 58, 2 }, { 23, 72, 5 }, { 11, 78, 11 }, { 5, 72, 23 }, { 2, 58, 40 } };
    const auto first = frame + (frame - 3) / 5;
    const auto& p = percentages[(frame - 3) % 5];
    return { { first, p[0] }, { first + 1, p[1] }, { first + 2, p[2] } };
}
