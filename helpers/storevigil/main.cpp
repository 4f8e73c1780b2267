#include <storevigil/storevigil.h>
#include <kit/HelperProgram.h>
#include <widgetry/skin/SkinSelector.h>

static int diagnose (const juce::String&)
{
    SkinSelector::getSkinInstance().setSkinType ("Default");    // whatever else is broken
    storevigil().run();
    return 0;
}

int main (int argc, char** argv)
{
    return HelperProgram { .program = desktop::Program::diagnostics, .name = "Database Diagnostic Tool", .job = diagnose,
                           .dialogs = { .titleStandsLeft = true } }.main (argc, argv);
}
