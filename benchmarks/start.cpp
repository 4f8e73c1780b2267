// From the start of the process until the main window is painted, with everything in the file cache.
#include <benchmarks/Case.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/System.h>
#include <csignal>
#include <spawn.h>
#include <sys/wait.h>

// Starts a program, looks at one screen pixel every millisecond until it is brighter than 0.1, and
// takes that as the painted window. With the clock stopped, the process is then ended and the
// pixel awaited dark again, or the next round would take the old window for its own. Both sides of
// the case run through the same steps, the second with a bare window program that lies beside this
// executable.
static bool isWindowPainted()
{
    const auto pixel = desktop::screenPixel ({ 100, 300 });    // beside the start picture
    return pixel && pixel->getBrightness() > 0.1f;
}

static void start (benchmark::State& state, const juce::File& program)
{
    std::string path = program.getFullPathName().toStdString();
    char* const arguments[] { path.data(), nullptr };
    pid_t process = 0;

    if (posix_spawn (&process, path.c_str(), nullptr, nullptr, arguments, environ) != 0)
        return state.SkipWithError ("can't be started");

    while (! isWindowPainted() && waitpid (process, nullptr, WNOHANG) == 0)
        juce::Thread::sleep (1);

    state.PauseTiming();
    kill (process, SIGINT);
    waitpid (process, nullptr, 0);

    while (isWindowPainted())
        juce::Thread::sleep (1);

    state.ResumeTiming();
}

static Case::Side starting (std::function<juce::File()> program)
{
    // The path is asked for in each round only, not when the static case is made before main.
    return [program] (benchmark::State& state)
    {
        for (auto _ : state)
            start (state, program());
    };
}

static const Case mainWindow {
    "F", "start to painted main window", 2, starting ([] { return desktop::Programs::file (desktop::Program::korvane); }),
    starting ([] { return juce::File::getSpecialLocation (juce::File::currentExecutableFile).getSiblingFile ("bare_window"); })
};
