/*
 * Makes a helper program of the diagnostic run: it picks the default skin, sets the measures of
 * the dialogs and leaves start and end to HelperProgram. The job's status is 0 however the run
 * ends, even when cancelled.
 */
#include <storevigil/DiagnosticRun.h>
#include <kit/HelperProgram.h>
#include <widgetry/skin/SkinSelector.h>

static int diagnose (const juce::String&)
{
    SkinSelector::getSkinInstance().setSkinType ("Default");    // whatever else is broken
    storevigil().run();
    return 0;
}

static DialogStyle getDialogStyle()
{
    auto style = DialogStyle::ofCompanion();
    style.titleStandsLeft = true;
    style.messageHeight = 147;
    style.fontHeight = 12;
    style.textTop = 10;
    style.textWithoutPicture = 20;
    return style;
}

int main (int argc, char** argv)
{
    return HelperProgram { .program = desktop::Program::diagnostics, .name = "Database Diagnostic Tool", .job = diagnose,
                           .dialogs = getDialogStyle() }.main (argc, argv);
}
