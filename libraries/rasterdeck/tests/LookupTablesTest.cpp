/*
 * Compares tables and fast divisions with the plain arithmetic they replace, over their whole
 * input ranges, and pins the sequence of the random generator, since saved layouts depend on it.
 */
#include <rasterdeck/CgRandom.h>
#include <rasterdeck/LookupTables.h>
#include <testkit/TestKit.h>

TEST (LookupTables, equalTheirFormsWithoutATable)
{
    for (int i = 0; i < 256; ++i)
    {
        EXPECT_EQ (REDTABLE[(size_t) i], luminance::redOf (i));
        EXPECT_EQ (GREENTABLE[(size_t) i], luminance::greenOf (i));
        EXPECT_EQ (BLUETABLE[(size_t) i], luminance::blueOf (i));
        EXPECT_EQ ((int) (luminance::exact (pixel::word (0, i, i, i)) + 0.5f), i);
    }
    // Float sums can end just below a whole number: grey 103 is cut to 102, yet 104 stays 104.
    // Callers that need the grey itself must round.
    EXPECT_EQ ((int) luminance::exact (0x676767), 102);
    EXPECT_EQ ((int) luminance::exact (0x686868), 104);
}

TEST (LookupTables, fractionsAreExact)
{
    for (int r = 0; r < 256; ++r)
        for (int g = 0; g < 256; ++g)
            for (int b = 0; b < 256; ++b)
                if (luminance::whole (pixel::word (0, r, g, b)) != (299 * r + 587 * g + 114 * b) / 1000)
                    FAIL() << r << ' ' << g << ' ' << b;

    // 25550 is 255 * 100 + 50, the largest sum of a rounded percentage mix.
    for (int n = 0; n <= 25550; ++n)
        ASSERT_EQ (over100 (n), n / 100);
    for (int n = 0; n < 65280; ++n)
        ASSERT_EQ (pixel::over255 (n), n / 255);
    for (int d = 1; d < 256; ++d)
        for (int n = 0; n <= 130050; ++n)
            if (pixel::quotient (n, 1.0f / (float) d) != n / d)
                FAIL() << n << " / " << d;
}

TEST (CgRandom, deliversTheNumbersOfSavedLayouts)
{
    const auto draw = [] (CgRandom& random) { return random.uniform (0, 0xffffffff); };
    CgRandom one, standard, seven, layout;
    one.seedgen (1);
    EXPECT_EQ (draw (one), 4194448u);               // 4194449 of 2^32, scaled to one less

    standard.seedgen (5489);
    for (int i = 0; i < 624; ++i)
        draw (standard);
    // 3499211612 is the first output of the standard Mersenne Twister with this seed; here it
    // comes after 624 other numbers, scaled to one less.
    EXPECT_EQ (draw (standard), 3499211611u);

    seven.seedgen (7);
    for (unsigned wanted : { 0, 75, 89 })
        EXPECT_EQ (seven.uniform (0, 100), wanted);

    layout.seedgen (125748);
    for (int i = 0; i < 20; ++i)
        layout.uniform (0, 9);
    std::string order;
    // Repeated digits are dropped but still use up a draw, so one call more or less would change
    // the order.
    while (order.size() < 9)
        if (const auto digit = (char) ('1' + layout.uniform (0, 9)); order.find (digit) == std::string::npos)
            order += digit;
    EXPECT_EQ (order, "325794618");
}
