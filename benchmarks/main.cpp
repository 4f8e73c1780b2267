#include <benchmarks/Case.h>
#include <platform/desktop/Folders.h>
#include <platform/media/ReadingProcess.h>
#include <testkit/HomeOfTests.h>
#include <toolkit/ObjectMemory.h>

static double figureOf (const benchmark::BenchmarkReporter::Run& run)
{
    const auto amount = run.counters.find (Case::amount);
    return amount != run.counters.end() ? amount->second.value : run.GetAdjustedRealTime();
}

// Prints each case with both medians, their ratio and the goal. The ratio of the fastest repetitions stands beside it: on a busy
// machine it tells more.
class RatioReporter : public benchmark::ConsoleReporter
{
public:
    void ReportRuns (const std::vector<Run>& runs) override
    {
        for (auto& run : runs)
        {
            const auto& name = run.run_name.function_name;
            if (run.run_type == Run::RT_Iteration && ! run.error_occurred)
            {
                const auto time = figureOf (run);
                const auto known = fastest.try_emplace (name, time).first;
                known->second = std::min (known->second, time);
            }

            if (run.error_occurred)
                errors[name] = run.error_message;
            else if (run.aggregate_name == "median" || (run.run_type == Run::RT_Iteration && run.repetitions == 1))
                medians[name] = figureOf (run);
        }
    }

    void Finalize() override
    {
        auto cases = Case::all();
        std::sort (cases.begin(), cases.end(), [] (auto* a, auto* b) { return a->name < b->name; });
        std::printf ("\n%-5s %-44s %10s %10s %7s %8s %6s\n", "case", "", "ours ms", "peer ms", "ratio", "fastest", "goal");

        for (auto* c : cases)
        {
            const auto ours = medians.find (c->name + "/ours"), peer = medians.find (c->name + "/peer");

            if (ours != medians.end() && peer != medians.end())
            {
                const auto ratio = ours->second / peer->second;
                std::printf ("%-5s %-44s %10.3f %10.3f %7.2f %8.2f %6.2f%s\n", c->name.c_str(), c->title.c_str(), ours->second,
                             peer->second,
                             ratio, fastest[c->name + "/ours"] / fastest[c->name + "/peer"], c->goal, ratio <= c->goal ? "" : "  missed");
            }
            for (auto* side : { "/ours", "/peer" })
                if (const auto error = errors.find (c->name + side); error != errors.end())
                    std::printf ("%s%s: %s\n", c->name.c_str(), side, error->second.c_str());
        }
    }

private:
    std::map<std::string, double> medians, fastest;
    std::map<std::string, std::string> errors;
};

int main (int argc, char** argv)
{
    if (! test::hasHome())
        return 2;

    useBigPagesForObjects();    // as the program does
    desktop::Folders::initialise();
    media::ReadingProcess::prepare();
    // Only a standalone program gets the toolkit's X error handler; otherwise the first window ends the process.
    juce::JUCEApplicationBase::createInstance = []() -> juce::JUCEApplicationBase* { return nullptr; };
    juce::ScopedJuceInitialiser_GUI gui;
    benchmark::Initialize (&argc, argv);

    if (benchmark::ReportUnrecognizedArguments (argc, argv))
        return 1;

    RatioReporter reporter;
    return benchmark::RunSpecifiedBenchmarks (&reporter) > 0 ? 0 : 1;
}
