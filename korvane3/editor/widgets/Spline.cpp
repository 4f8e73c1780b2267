/*
 * Joins points by cubic Hermite pieces, one for each chord. GetCurve() drops repeated neighbours
 * and measures the chords, findTangents() solves for the tangents at the points, and the pieces
 * are then sampled into a list of points. The equations make the second derivative, measured along
 * chord length, agree where two pieces meet and vanish at both ends.
 */
#include <korvane3/editor/widgets/Spline.h>

// Three diagonals, by a fixed number of iterations.
static Spline::Points findTangents (const Spline::Points& chords, const std::vector<double>& ratio)
{
    const auto last = chords.size();
    std::vector<double> diagonal (last + 1, 2), above (last + 1, 0);
    Spline::Points sides { chords.front() * 3.0 }, tangents;
    // The first and last rows are the conditions for the free ends. With a single chord both
    // tangents come out near the chord itself, which gives a straight line.
    above[0] = ratio[0];

    for (size_t i = 1; i < last; ++i)
    {
        const auto k = ratio[i - 1];
        diagonal[i] = 2 * k * (1 + k);
        above[i] = k * k * ratio[i];
        sides.push_back ((chords[i - 1] + chords[i] * (k * k)) * 3.0);
    }

    sides.push_back (chords.back() * 3.0);
    tangents.resize (last + 1);

    for (int round = 0; round <= 10; ++round)
    {
        // A round reads the values of the previous one, starting from zero. The factor below the
        // diagonal is 1, so it isn't stored.
        const auto old = tangents;

        for (size_t i = 0; i <= last; ++i)
            tangents[i] = (sides[i] - (i > 0 ? old[i - 1] : juce::Point<double>()) - old[std::min (i + 1, last)] * above[i]) / diagonal[i];
    }

    return tangents;
}

Spline::Points Spline::GetCurve (Points through)
{
    // Equal neighbours would give a chord of length zero and a division by it below. A point that
    // returns later is kept: A, A, B, A becomes A, B, A.
    through.erase (std::unique (through.begin(), through.end()), through.end());

    if (through.size() < 2)
        return through;

    Points chords, curve { through.front() };
    std::vector<double> ratio (through.size() - 1, 1);

    for (size_t i = 1; i < through.size(); ++i)
        chords.push_back (through[i] - through[i - 1]);

    // The last ratio keeps its 1, as no chord follows it.
    for (size_t i = 0; i + 1 < chords.size(); ++i)
        ratio[i] = chords[i].getDistanceFromOrigin() / chords[i + 1].getDistanceFromOrigin();

    const auto tangents = findTangents (chords, ratio);

    // A chord of 10 pixels gets 2 steps; short ones get at least 1, long ones at most 256. Steps
    // begin at 1 because the start point is already in the curve, and at t = 1 the formula gives
    // the next point.
    for (size_t i = 0; i < chords.size(); ++i)
        for (int steps = juce::jlimit (1, 256, (int) (chords[i].getDistanceFromOrigin() / 4)), step = 1; step <= steps; ++step)
        {
            const auto t = step / (double) steps;
            curve.push_back (through[i] + chords[i] * ((3 - 2 * t) * t * t) + tangents[i] * (t * (t - 1) * (t - 1))
                             + tangents[i + 1] * (ratio[i] * t * t * (t - 1)));
        }

    return curve;
}
