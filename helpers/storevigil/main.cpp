#include <storevigil/storevigil.h>
#include <kit/HelperProgram.h>
#include <widgetry/ProgramState.h>
#include <widgetry/skin/SkinSelector.h>

static int diagnose (const juce::String&)
{
    SkinSelector::getSkinInstance().setSkinType ("Default");    // whatever else is broken
    ProgramState::get().titlesStandLeft = true;
    storevigil().run();
    return 0;
}

int main (int argc, char** argv)
{
    return HelperProgram { .program = desktop::Program::diagnostics, .name = "Database Diagnostic Tool", .job = diagnose }.main (argc, argv);
}
