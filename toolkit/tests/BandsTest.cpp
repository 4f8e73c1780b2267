/*
 * Runs inBands from several threads and from inside its own bands, and checks by a sum and a
 * counter that no row is lost or repeated and that an exception comes back only when nothing runs
 * any more.
 */
#include <testkit/TestKit.h>
#include <toolkit/Bands.h>

TEST (Bands, coverEveryRowOnceFromSeveralThreadsAndFromWithin)
{
    const auto sumOfRows = [] (long rows, long rowsPerBand)
    {
        // The inner call covers 10 rows in bands of 3, 3, 3 and 1, so each row adds ten times its
        // number: 7 rows give 10 * 21 = 210.
        std::atomic<long> sum { 0 };
        inBands (rows, rowsPerBand, [&] (long first, long end)
        {
            EXPECT_LE (end - first, std::max (1L, rowsPerBand));
            for (auto row = first; row < end; ++row)
                inBands (10, 3, [&] (long a, long b) { sum += row * (b - a); });
        });
        return sum.load();
    };

    std::vector<std::thread> callers;
    for (int i = 0; i < 4; ++i)
        callers.emplace_back ([&]
        {
            for (long rows : { 0, 1, 7, 100, 1001 })
                for (long rowsPerBand : { 0, 1, 20, 2000 })
                    EXPECT_EQ (sumOfRows (rows, rowsPerBand), 10 * rows * (rows - 1) / 2);
        });

    for (auto& caller : callers)
        caller.join();
}

TEST (Bands, handAnExceptionToTheCaller)
{
    std::atomic<int> running { 0 };
    const auto failing = [&]
    {
        inBands (100, 1, [&] (long first, long)
        {
            ++running;
            if (first == 20)
            {
                // The throw skips the decrement at the end of the piece.
                --running;
                throw std::runtime_error ("row 20");
            }
            std::this_thread::sleep_for (std::chrono::microseconds (50));
            --running;
        });
    };
    EXPECT_THROW (failing(), std::runtime_error);
    EXPECT_EQ (running, 0);
}
