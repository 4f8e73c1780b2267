/*
 * Turns each case into two registered benchmarks, its name with /ours and with /peer, and enters
 * the case in a shared list. Both sides run inside a wrapper that first moves the thread to
 * another core. once() and brief() then set how both sides repeat.
 */
#include <benchmarks/Case.h>
#include <sched.h>

// Cores of a virtual machine differ in speed, some by half, by what others do there. A process stays on one for long, so each repetition
// of a case begins on another.
static Case::Side onAnyCore (Case::Side side)
{
    return [side = std::move (side), core = 0] (benchmark::State& state) mutable
    {
        cpu_set_t all, one;

        if (sched_getaffinity (0, sizeof (all), &all) == 0)
        {
            // Steps to the next allowed core and wraps round: with cores 0 and 2 allowed, 0 leads
            // to 2 and 2 to 0.
            do core = (core + 1) % CPU_SETSIZE;
            while (! CPU_ISSET (core, &all));

            CPU_ZERO (&one);
            CPU_SET (core, &one);
            sched_setaffinity (0, sizeof (one), &one);
            // Threads inherit this mask, so the full set is restored before the side starts any.
            sched_setaffinity (0, sizeof (all), &all);
        }

        side (state);
    };
}

std::vector<Case*>& Case::all()
{
    // Built on first use, so cases in other files can enter themselves whatever the order of
    // static initialization.
    static std::vector<Case*> cases;
    return cases;
}

Case::Case (std::string n, std::string t, double g, Side ours, Side peer) : name (std::move (n)), title (std::move (t)), goal (g)
{
    sides = { benchmark::RegisterBenchmark ((name + "/ours").c_str(), onAnyCore (std::move (ours))),
              benchmark::RegisterBenchmark ((name + "/peer").c_str(), onAnyCore (std::move (peer))) };

    // Wall time, since commands and worker threads do their work outside the calling thread.
    for (auto* side : sides)
        side->UseRealTime()->Unit (benchmark::kMillisecond);

    all().push_back (this);
}

Case& Case::once()
{
    for (auto* side : sides)
        side->Iterations (1);
    return *this;
}

Case& Case::brief()
{
    for (auto* side : sides)
        side->MinTime (0.02)->Repetitions (25);
    return *this;
}

Case::Side Case::command (std::string line)
{
    return [line = std::move (line)] (benchmark::State& state)
    {
        for (auto _ : state)
            if (std::system ((line + " >/dev/null 2>&1").c_str()) != 0)
                return state.SkipWithError (("failed: " + line).c_str());
    };
}
