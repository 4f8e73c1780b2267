/*
 * Checks that WorkPool hands out each piece of work exactly once, even from nested and
 * simultaneous calls, and that KeptThread uses its threads again.
 */
#include <toolkit/KeptThread.h>
#include <toolkit/WorkPool.h>
#include <testkit/TestKit.h>

TEST (WorkPool, doesEveryPieceOnceAlsoForNestedAndSimultaneousJobs)
{
    constexpr int callers = 6, outer = 40, inner = 25;
    std::vector<std::atomic<int>> done (callers * outer * inner);
    std::vector<std::thread> threads;

    for (int caller = 0; caller < callers; ++caller)
        threads.emplace_back ([&, caller]
        {
            WorkPool::run (outer, [&] (int o)
            {
                // Each piece has a counter of its own among the 6000: caller 1, o 2 and i 3 give
                // (1 * 40 + 2) * 25 + 3 = 1053. A lost piece leaves a 0, a repeated one a 2.
                WorkPool::run (inner, [&] (int i) { ++done[(size_t) ((caller * outer + o) * inner + i)]; });
            });
        });

    for (auto& t : threads)
        t.join();

    EXPECT_TRUE (std::all_of (done.begin(), done.end(), [] (auto& d) { return d == 1; }));
}

TEST (WorkPool, bandsCoverAllRowsAndFailuresReachTheCaller)
{
    std::vector<int> rows (101);
    // 101 rows don't divide evenly by 20, so the uneven rest is tested too.
    inBands (101, 20, [&] (long first, long end) { for (auto i = first; i < end; ++i) ++rows[(size_t) i]; });
    EXPECT_EQ (rows, std::vector<int> (101, 1));

    EXPECT_THROW (WorkPool::run (50, [] (int i) { if (i == 7) throw std::runtime_error ("seven"); }), std::runtime_error);
}

TEST (KeptThread, servesAgainAndSeveralAtOnce)
{
    const auto started = [] (KeptThread& thread, std::thread::id& id)
    {
        // The wait makes sure that the id is written before it is read.
        std::promise<void> running;
        thread.start ([&] { id = std::this_thread::get_id(); running.set_value(); });
        running.get_future().wait();
    };

    KeptThread first, second;
    std::thread::id ids[3];
    started (first, ids[0]);
    started (second, ids[1]);
    EXPECT_NE (ids[0], ids[1]);

    first.join();
    EXPECT_FALSE (first.joinable());
    started (first, ids[2]);
    // The same id after the join shows that the thread was kept.
    EXPECT_EQ (ids[2], ids[0]);
}

// Letters are drawn by all cores, each with fonts of its own.
TEST (WorkPool, fontsComeAndGoOnAllThreads)
{
    WorkPool::run (10000, [] (int) { EXPECT_NE (juce::Typeface::createSystemTypefaceFor ({ "DejaVu Sans", 20, 0 }), nullptr); });
}
