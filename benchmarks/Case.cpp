#include <benchmarks/Case.h>

std::vector<Case*>& Case::all()
{
    static std::vector<Case*> cases;
    return cases;
}

Case::Case (std::string n, std::string t, double g, Side ours, Side peer) : name (std::move (n)), title (std::move (t)), goal (g)
{
    sides = { benchmark::RegisterBenchmark ((name + "/ours").c_str(), std::move (ours)),
              benchmark::RegisterBenchmark ((name + "/peer").c_str(), std::move (peer)) };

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
