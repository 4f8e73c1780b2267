// A library of 50,000 items in the program's window: what is out of view should cost nothing.
#include <benchmarks/Program.h>
#include <fstream>

namespace
{
    // Times a search from the event until the thumbnails in view are painted. hits is the exact
    // number of items that the grid must then hold.
    void search (benchmark::State& state, juce::String word, int hits)
    {
        RunningProgram program;

        for (auto _ : state)
        {
            // Listing the volume again gives each search the same starting point, and pumping the
            // posted messages keeps leftover work out of the measured time.
            state.PauseTiming();
            program.listVolume();
            RunningProgram::grid().clearBrowser();    // what was listed before costs the same on both sides
            test::pumpPosted();
            state.ResumeTiming();

            KvEventHandler::getInstance()->handleEvent (Event::search, &word);

            if (! test::pumpUntil (RunningProgram::areThumbnailsThere) || RunningProgram::grid().getNumOfItems() != hits)
                state.SkipWithError ("the hits don't appear");

            // Repaints still pending are part of the job, so they are done before the clock stops.
            RunningProgram::window().getPeer()->performAnyPendingRepaintsNow();
        }
    }

    // Both sides are this program: the peer is the same search with 60 hits. The goal lets 50,000
    // hits take at most twice as long.
    Case large { "G1", "search with 50,000 hits, to the thumbnails in view", 2,
                 [] (auto& state) { search (state, Library::everyItem, Library::items); },
                 [] (auto& state) { search (state, Library::rareItem, Library::rareItems); } };

    double megabytesInUse()
    {
        // The first two numbers in statm are total and resident size in pages; 25,600 resident
        // pages of 4,096 bytes give 104.9 MB.
        long pages = 0, resident = 0;
        std::ifstream ("/proc/self/statm") >> pages >> resident;
        return (double) resident * (double) sysconf (_SC_PAGESIZE) / 1e6;
    }

    // The program still loads pictures of its skin when the first items are there.
    double megabytesAtRest()
    {
        // Waits in steps of half a second until one adds no more than 0.5 MB: readings of 300, 304
        // and 304.3 end the loop at the third. Starting last at 0 forces at least one wait.
        for (double last = 0, now = megabytesInUse(); now > last + 0.5; now = megabytesInUse())
        {
            last = now;
            juce::MessageManager::getInstance()->runDispatchLoopUntil (500);
        }

        return megabytesInUse();
    }

    struct Memory { double before, after; };

    Memory scroll()
    {
        RunningProgram program;
        program.listVolume();
        auto& grid = RunningProgram::grid();
        test::pumpUntil (RunningProgram::areThumbnailsThere);
        const auto before = megabytesAtRest();

        // Moves by one view height at a time and waits for the thumbnails, so that each row is
        // really loaded and shown.
        for (int y = 0; y < grid.getComponentMatrix().getHeight(); y += grid.getViewHeight())
        {
            grid.setViewPosition (0, y);
            test::pumpUntil (RunningProgram::areThumbnailsThere);
        }

        test::pumpUntil (RunningProgram::areThumbnailsThere);
        return { before, megabytesAtRest() };
    }

    // One pass serves both sides.
    Case::Side memory (double Memory::* moment)
    {
        return [=] (benchmark::State& state)
        {
            // Both sides come from this one lambda and share its static: the first to run scrolls,
            // the other reads the same result.
            static const auto measured = scroll();

            for (auto _ : state)
                state.counters[Case::amount] = measured.*moment;
        };
    }

    Case afterScrolling { "G2", "MB after scrolling through 50,000 items", 2, memory (&Memory::after), memory (&Memory::before) };

    // The references exist only so that once() is called during static initialization, after the
    // cases above are constructed.
    [[maybe_unused]] const auto& searchedOnce = large.once();
    [[maybe_unused]] const auto& scrolledOnce = afterScrolling.once();
}
