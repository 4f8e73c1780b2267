/*
 * Holds the registered steps in a function's static, which exists before whichever file's step
 * registers first.
 */
#include <korvane3/frame/ProgramStep.h>

std::vector<const ProgramStep*>& ProgramStep::all()    // filled while the library loads
{
    static std::vector<const ProgramStep*> steps;
    return steps;
}

void ProgramStep::runAll (Moment moment)
{
    for (const auto* step : all())
        if (step->moment == moment)
            step->run();
}
