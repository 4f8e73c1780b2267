/*
 * Checks which source frames, and how much of each, a composition position shows at different
 * speeds, with and without blending and with frames or fields counted. Small builders make a
 * FrameTiming from a kind of source and its settings, and the tests ask it for mixAt or
 * framesForOutput. The general tests compare a mix with the moment reckoned from the speed, taking
 * centreOf as the place where a blend stands. Tables of fixed numbers pin down exact shares and
 * lengths, so a change of rounding shows up there.
 */
#include <mediagate/FrameTiming.h>
#include <testkit/TestKit.h>

namespace
{
    using Shares = std::vector<std::pair<long, int>>;

    // The order counts: a kind is the index into kindNames and into the rows of the expected
    // lengths.
    enum Kind { thirty, sixty, fields, emulated };

    const char* const kindNames[] { "30 fps", "60 fps", "interlaced", "30 fps for 60" };

    // From slowest to fastest, as the columns of the rate and length tables below are ordered.
    constexpr MovieSpeed speeds[] { MovieSpeedVerySlow, MovieSpeedSlow, MovieSpeedNormal, MovieSpeedFast, MovieSpeedVeryFast };

    MediaAttribute source (Kind kind, int duration = 1000)
    {
        MediaAttribute attribute;
        attribute.duration = duration;
        attribute.fps = kind == sixty || kind == emulated ? 60.0f : 29.97f;
        attribute.fieldSeparation = kind == fields ? LowerField : NoField;
        return attribute;
    }

    FrameTiming timing (Kind kind, MovieSpeed speed, bool blending, bool countsFields, int duration = 1000)
    {
        return { source (kind, duration), kind == emulated, { .speed = speed, .frameBlending = blending }, false, countsFields };
    }

    FrameTiming stretched (float fps, float stretch, bool custom, bool blending = false, bool countsFields = false, int duration = 1000)
    {
        auto attribute = source (thirty, duration);
        attribute.fps = fps;
        return { attribute, false, { .stretch = stretch, .frameBlending = blending }, custom, countsFields };
    }

    Shares sharesOf (const FrameMix& mix)
    {
        Shares shares;
        for (auto& share : mix)
            shares.push_back ({ share.index, share.percent });
        return shares;
    }
}

static double centreOf (const FrameMix& mix)
{
    // The mean index, weighted by the shares: 71 percent of frame 3 and 29 percent of frame 4
    // stand at 2.13 + 1.16 = 3.29.
    double centre = 0;

    for (auto& share : mix)
        centre += (double) share.index * share.percent / 100.0;

    return centre;
}

// What is shown at second t is what the source shows at t x speed, whatever the frame rates and whether fields are counted.
TEST (FrameTiming, EachSpeedShowsTheRightMoment)
{
    // Source frames for each frame of a composition at 30; "very slow" is a third for sources of 30 and a quarter for finer ones. Of an
    // interlaced source twice as many fields go by.
    const double ofThirty[] { 1 / 3.0, 0.5, 1, 2, 3 }, ofSixty[] { 0.5, 1, 2, 3, 4 };

    for (const auto kind : { thirty, sixty, fields, emulated })
        for (const bool countsFields : { false, true })
            for (int s = 0; s < 5; ++s)
                for (long position = 0; position < 60; ++position)
                {
                    // Sixty at normal speed moves 2 source frames for each position, and 1 when
                    // fields are counted, as two positions then make a frame. The furthest moment
                    // is 3 x 2 x 59 = 354, well inside the 1000 frames, so neither the end nor a
                    // loop comes into it.
                    const auto rate = (kind == thirty || kind == fields ? ofThirty : ofSixty)[s]
                                    * (kind == fields ? 2 : kind == emulated ? 0.5 : 1) / (countsFields ? 2 : 1);
                    const auto mix = timing (kind, speeds[s], false, countsFields).mixAt (position);

                    ASSERT_EQ (mix.size(), 1u);
                    EXPECT_LE (std::abs ((double) mix[0].index - rate * (double) position), 1.0)
                        << kindNames[kind] << (countsFields ? ", fields" : "") << ", speed " << speeds[s] << " at " << position;
                }
}

TEST (FrameTiming, BlendedPicturesAreWholeAndCentred)
{
    for (const auto kind : { thirty, sixty, fields, emulated })
        for (const bool countsFields : { false, true })
            for (const auto speed : speeds)
                for (long position = 0; position < 300; ++position)
                {
                    // Positions up to 299 run past the end of the faster clips: 200 frames at
                    // three times the speed last 67 positions. So the unblended frame is the
                    // measure here, not a rate.
                    const auto plain = timing (kind, speed, false, countsFields, 200).mixAt (position);
                    const auto mix = timing (kind, speed, true, countsFields, 200).mixAt (position);
                    int total = 0;

                    for (auto& share : mix)
                        total += share.percent;

                    // Rounded shares need not add up by themselves: 2, 9, 23, 31, 23, 9, 2 make
                    // 99, and the list below has 10 in place of the second 9.
                    EXPECT_EQ (total, 100) << kindNames[kind] << ", speed " << speed << " at " << position;
                    EXPECT_NEAR (centreOf (mix), (double) plain[0].index, 1.1)
                        << kindNames[kind] << ", speed " << speed << " at " << position;
                }
}

// They do so where a loop begins again, too.
TEST (FrameTiming, SlowPicturesMoveEvenly)
{
    constexpr int duration = 20;

    for (const auto kind : { thirty, sixty, fields, emulated })
        for (const auto speed : { MovieSpeedVerySlow, MovieSpeedSlow })
        {
            const bool countsFields = kind == fields;
            const auto shown = timing (kind, speed, true, countsFields, duration);
            const auto positions = shown.framesForOutput() * (countsFields ? 2 : 1);
            // Slow speed at 30 fps gives 40 positions for 20 frames, a step of 0.5.
            const auto step = (kind == emulated ? 0.5 : 1) * (double) duration / (double) positions;

            for (long position = 0; position < positions; ++position)
            {
                // After the last position comes the first of the next round, so a whole run of 20
                // frames, or 10 emulated ones, is added to its centre. Without it the step would
                // be a jump backwards.
                const auto next = position + 1 < positions ? centreOf (shown.mixAt (position + 1))
                                                           : centreOf (shown.mixAt (0)) + duration / (kind == emulated ? 2.0 : 1.0);
                EXPECT_NEAR (next - centreOf (shown.mixAt (position)), step, kind == emulated ? 0.5 : 0.13)
                    << kindNames[kind] << ", speed " << speed << " at " << position;
            }
        }

    const FrameTiming ending { source (thirty, duration), false,
                               { .speed = MovieSpeedSlow, .frameBlending = true, .loopable = false }, false, false };
    // Position 39 at half speed stands at 19.5. A clip that doesn't loop has no frame 20 to blend
    // in, so frame 19 gets the whole.
    EXPECT_EQ (sharesOf (ending.mixAt (2 * duration - 1)), (Shares { { duration - 1, 100 } }));
}

TEST (FrameTiming, BlendLists)
{
    // Shares follow the distance from the moment meant. At very slow, position 10 stands at 3.33,
    // so frame 3 gets 71 and frame 4 gets 29. Faster speeds spread over more frames: position 5 at
    // fast stands at 10, which gets 48. At position 0 no frame lies before, and frame 0 gets 64
    // instead.
    const struct
    {
        Kind kind;
        MovieSpeed speed;
        long position;
        Shares shares;
    }
    cases[]
    {
        { thirty, MovieSpeedVerySlow, 0,   { { 0, 94 }, { 1, 6 } } },
        { thirty, MovieSpeedVerySlow, 10,  { { 3, 71 }, { 4, 29 } } },
        { thirty, MovieSpeedVerySlow, 11,  { { 3, 29 }, { 4, 71 } } },
        { thirty, MovieSpeedVerySlow, 12,  { { 3, 6 }, { 4, 88 }, { 5, 6 } } },
        { thirty, MovieSpeedVerySlow, 297, { { 98, 6 }, { 99, 94 } } },
        { thirty, MovieSpeedSlow,     7,   { { 3, 50 }, { 4, 50 } } },
        { thirty, MovieSpeedNormal,   7,   { { 7, 100 } } },
        { thirty, MovieSpeedFast,     0,   { { 0, 64 }, { 1, 32 }, { 2, 4 } } },
        { thirty, MovieSpeedFast,     5,   { { 8, 3 }, { 9, 23 }, { 10, 48 }, { 11, 23 }, { 12, 3 } } },
        { thirty, MovieSpeedFast,     49,  { { 96, 3 }, { 97, 24 }, { 98, 48 }, { 99, 25 } } },
        { thirty, MovieSpeedVeryFast, 4,   { { 9, 2 }, { 10, 9 }, { 11, 23 }, { 12, 31 }, { 13, 23 }, { 14, 10 }, { 15, 2 } } },
        { sixty,  MovieSpeedVeryFast, 2,   { { 5, 5 }, { 6, 12 }, { 7, 20 }, { 8, 26 }, { 9, 20 }, { 10, 12 }, { 11, 5 } } },
        { emulated, MovieSpeedFast,   2,   { { 1, 2 }, { 2, 32 }, { 3, 54 }, { 4, 12 } } }
    };

    for (auto& c : cases)
        EXPECT_EQ (sharesOf (timing (c.kind, c.speed, true, false, 100).mixAt (c.position)), c.shares)
            << kindNames[c.kind] << ", speed " << c.speed << " at " << c.position;
}

TEST (FrameTiming, Stretches)
{
    // A composition at the source's rate, and one at 30 whose source has 60 frames a second.
    EXPECT_EQ (stretched (60, 50, true).mixAt (10)[0].index, 20);
    // Position 30 is one second, or source frame 60, and a stretch to 150 percent makes that 60 /
    // 1.5 = 40.
    EXPECT_EQ (stretched (60, 150, false).mixAt (30)[0].index, 40);
    EXPECT_EQ (stretched (29.97f, 150, false).mixAt (30)[0].index, 20);
    // A source of 100 frames a second isn't counted as one of 60: each position moves one frame
    // on.
    EXPECT_EQ (stretched (100, 100, false).mixAt (30)[0].index, 30);

    EXPECT_EQ (stretched (29.97f, 150, true).framesForOutput(), 1500);
    // 1000 frames stretched to 1500 at 60 a second fill 750 at 30.
    EXPECT_EQ (stretched (60, 150, false).framesForOutput(), 750);

    // Both fields of a frame show one picture, unless the clip runs at another speed.
    for (long field = 0; field < 20; ++field)
    {
        EXPECT_EQ (stretched (30, 100, true, true, true).mixAt (field)[0].index, field / 2);
        EXPECT_EQ (stretched (30, 50, true, false, true).mixAt (field)[0].index, field);
    }

    // 30 to 24 and to 25 frames a second. Over a second the whole source must go by.
    EXPECT_EQ (sharesOf (stretched (30, 80, true, true).mixAt (2)), (Shares { { 2, 50 }, { 3, 50 } }));
    // Position 3 stands at 3 / 0.8 = 3.75, yet the expected shares are even halves, as they are
    // for position 2 at 2.5.
    EXPECT_EQ (sharesOf (stretched (30, 80, true, true).mixAt (3)), (Shares { { 3, 50 }, { 4, 50 } }));

    const auto toPal = stretched (30, 83.33f, true, true, false, 30);
    const long firstFrames[] { 0, 0, 1, 3, 4, 5, 6, 7, 9, 10 };

    // Only the first index of each mix is compared. Position 2 stands at 2.4 but its mix starts
    // from frame 1, so a step of two follows.
    for (long i = 0; i < 10; ++i)
        EXPECT_EQ (toPal.mixAt (i)[0].index, firstFrames[i]) << i;

    EXPECT_EQ (toPal.mixAt (27).size(), 3u);       // the last frames are no exception: the source may loop
}

TEST (FrameTiming, LengthInCompositionFrames)
{
    // Rows follow Kind, columns the speeds. A part of a frame counts as a whole one: 100 / 3 gives
    // 34, and an interlaced source that fills 50 at normal speed gives 17 at three times that.
    const long expected[][5] { { 300, 200, 100, 50, 34 }, { 200, 100, 50, 34, 25 }, { 150, 100, 50, 25, 17 }, { 200, 100, 50, 34, 25 } };

    for (const auto kind : { thirty, sixty, fields, emulated })
        for (int s = 0; s < 5; ++s)
            EXPECT_EQ (timing (kind, speeds[s], false, false, 100).framesForOutput(), expected[kind][s])
                << kindNames[kind] << ", speed " << speeds[s];
}
