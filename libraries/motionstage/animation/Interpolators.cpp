/*
 * Finds the value of a quantity at a frame from the keyframes on either side of it. The three
 * entry points share one search for that pair, which names the same keyframe twice when there is
 * nothing to blend. Numbers and colours are blended evenly and choices keep the earlier value.
 * Positions need two cubics: one is the way through space, the other says how much of that way is
 * covered at a given time. One bisection reads both backwards, from time to curve parameter and
 * from distance to place. The list must be sorted by time and hold at least one keyframe.
 */
#include <motionstage/animation/Interpolators.h>

namespace
{
    // The keyframes around a frame: the same one twice on a keyframe and outside the list.
    struct Segment
    {
        const CGKeyFrame& from;
        const CGKeyFrame& to;
    };

    // With keyframes at 10 and 20, frame 15 gives both of them, frame 20 the second twice, frame 5
    // the first twice and frame 25 the last twice. The references point into `keys`, so the list
    // must outlive the segment.
    Segment segmentAt (const KeyFrames& keys, int frame)
    {
        jassert (! keys.empty());
        const auto next = std::lower_bound (keys.begin(), keys.end(), frame, [] (auto& key, int time) { return key.time < time; });

        if (next == keys.end())
            return { keys.back(), keys.back() };

        return { next->time == frame || next == keys.begin() ? *next : *std::prev (next), *next };
    }

    // Where `value (t)` passes `target` between t = 0 and 1. It starts at or below the target and ends at or above it.
    template <typename Function>
    double solve (Function&& value, double target)
    {
        double low = 0, high = 1;

        // Fifty halvings narrow the interval to about 1e-15, close to the precision of a double
        // near 1.
        for (int i = 0; i < 50; ++i)
        {
            const auto middle = (low + high) / 2;
            (value (middle) < target ? low : high) = middle;
        }

        return (low + high) / 2;
    }

    template <typename Point>
    struct Cubic
    {
        Point p0, p1, p2, p3;

        Point at (double t) const
        {
            const auto u = 1 - t;
            return p0 * (u * u * u) + p1 * (3 * u * u * t) + p2 * (3 * u * t * t) + p3 * (t * t * t);
        }

        Point speedAt (double t) const
        {
            const auto u = 1 - t;
            return (p1 - p0) * (3 * u * u) + (p2 - p1) * (6 * u * t) + (p3 - p2) * (3 * t * t);
        }
    };

    // A cubic curve that is walked by the length of the way.
    class Path
    {
    public:
        explicit Path (const Cubic<Vector3<double>>& c) : curve (c)
        {
            // Entry i is the length before piece i, so the one past the last piece is the whole
            // length.
            for (int i = 0; i < pieces; ++i)
                lengthTo[i + 1] = lengthTo[i] + lengthWithin (i, 1);
        }

        double length() const { return lengthTo[pieces]; }

        Vector3<double> atDistance (double distance) const
        {
            if (distance <= 0 || length() <= 0)
                return curve.p0;

            if (distance >= length())
                return curve.p3;

            // The distance is now above 0 and below the whole length, so the search ends after the
            // first entry and before the end of the array, which keeps the piece within 0 to 15.
            const auto piece = (int) (std::upper_bound (std::begin (lengthTo), std::end (lengthTo), distance) - lengthTo) - 1;
            const auto part = solve ([&] (double t) { return lengthWithin (piece, t); }, distance - lengthTo[piece]);
            // Piece 4 and part 0.5 stand for 4.5 / 16 = 0.28125 on the whole curve.
            return curve.at ((piece + part) / pieces);
        }

    private:
        static constexpr int pieces = 16;

        // Gauss's rule with five points, over the first `part` of a piece.
        double lengthWithin (int piece, double part) const
        {
            static constexpr double places[] = { -0.9061798459386640, -0.5384693101056831, 0, 0.5384693101056831, 0.9061798459386640 };
            static constexpr double weights[] = { 0.2369268850561891, 0.4786286704993665, 0.5688888888888889, 0.4786286704993665,
                                                  0.2369268850561891 };
            // The places lie between -1 and 1, so `half * (1 + place)` stays within the wanted
            // stretch: 0.25 to 0.3125 for piece 4 and part 1. The weights add up to 2, hence the
            // final factor `half`.
            const auto half = part / pieces / 2;
            double sum = 0;

            for (int i = 0; i < 5; ++i)
                sum += weights[i] * curve.speedAt ((double) piece / pieces + half * (1 + places[i])).length();

            return sum * half;
        }

        Cubic<Vector3<double>> curve;
        double lengthTo[pieces + 1] {};
    };

    Vector3<double> pointOf (const KeyValueObj& value) { return { value.x, value.y, value.z }; }
}

KeyValueObj LinearInterpolator::GetKeyframeAt (const KeyFrames& keys, int frame)
{
    const auto [from, to] = segmentAt (keys, frame);
    // The copy carries over what isn't blended: flag, colorize and text.
    auto value = from.value;

    if (&from != &to)
    {
        // Two different keyframes have the frame strictly between them, so `all` is above 0.
        const auto between = [frames = (double) frame - from.time, all = (double) to.time - from.time] (double a, double b)
        {
            return a + frames * ((b - a) / all);
        };

        // The cast drops the fraction: halfway from 0 to 255 is 127.5 and becomes 127.
        const auto byteBetween = [&] (uint8_t a, uint8_t b) { return (uint8_t) between (a, b); };

        value.x = between (from.value.x, to.value.x);
        value.y = between (from.value.y, to.value.y);
        value.z = between (from.value.z, to.value.z);
        value.colour = { byteBetween (from.value.colour.red, to.value.colour.red),
                         byteBetween (from.value.colour.green, to.value.colour.green),
                         byteBetween (from.value.colour.blue, to.value.colour.blue),
                         byteBetween (from.value.colour.alpha, to.value.colour.alpha) };
    }

    return value;
}

KeyValueObj BezierInterpolator::GetKeyframeAt (const KeyFrames& keys, int frame)
{
    const auto [from, to] = segmentAt (keys, frame);

    if (&from == &to)
        return from.value;

    const auto start = pointOf (from.value), end = pointOf (to.value);
    // The incoming handle counts only if the first keyframe has tangents too. Without any, the
    // points are start, start, end, end: a straight line.
    const Path path ({ start, from.spatial ? from.spatial->out : start, from.spatial && to.spatial ? to.spatial->in : end, end });
    const auto length = path.length();

    // The pace: a second curve, of the distance travelled over time. Its handles reach as far as the influences say and are as
    // steep as the speeds, but never longer than the path.
    const double frames = (double) to.time - from.time;
    const auto handle = [&] (double influence, double speed) -> Vector3<double>
    {
        const auto time = frames * std::max (0.0, influence) / 100;

        if (speed <= 0)
            return { time, 0, 0 };

        // A handle that would pass the path's length is shortened in time as well, which keeps its
        // slope. With 10 frames, influence 50, speed 4 and length 10, it would be 5 frames and 20
        // units; it becomes 2.5 frames and 10 units.
        const auto distance = std::min (length, time * speed);
        return { distance / speed, distance, 0 };
    };

    const Vector3<double> whole { frames, length, 0 };
    const Cubic<Vector3<double>> pace { {}, handle (from.outInfluence, from.outSpeed), whole - handle (to.inInfluence, to.inSpeed), whole };
    const auto t = solve ([&] (double s) { return pace.at (s).x; }, (double) frame - from.time);
    const auto [x, y, z] = path.atDistance (pace.at (t).y);
    return { x, y, z };
}

KeyValueObj HoldInterpolator::GetKeyframeAt (const KeyFrames& keys, int frame)
{
    return segmentAt (keys, frame).from.value;
}
