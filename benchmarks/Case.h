// A benchmark case: the same job done by us and by the program or library that users would take instead.
#pragma once

#include <benchmark/benchmark.h>
#include <toolkit/toolkit.h>

// Defined at namespace scope, a case enters itself:
//     static const Case blur { "C3", "Fast Blur 10", 0.5, [] (auto& state) { for (auto _ : state) ... }, peer };
class Case
{
public:
    using Side = std::function<void (benchmark::State&)>;

    // The goal is the most that our time divided by the peer's should be.
    Case (std::string name, std::string title, double goal, Side ours, Side peer);

    // For jobs of seconds: each repetition does the job once.
    Case& once();

    // For jobs of milliseconds: many short repetitions, so that some fall between the work of others.
    Case& brief();

    // For amounts that aren't times: what a side reports in state.counters[amount] is shown in place of its time.
    static constexpr auto amount = "amount";

    // A side that runs a shell command; a command that is missing or fails is reported in the table.
    static Side command (std::string line);

    static std::vector<Case*>& all();

    const std::string name, title;
    const double goal;

private:
    std::array<benchmark::internal::Benchmark*, 2> sides;
};
