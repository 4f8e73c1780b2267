/*
 * Runs the updates manager as a helper program in which each job word goes to a new
 * DMMainApplication, so that object carries no state from one job to the next.
 */
#include <fetchwarden/UpdateJobs.h>
#include <kit/HelperProgram.h>

static DialogStyle getDialogStyle()
{
    auto style = DialogStyle::ofCompanion();
    style.staysInFront = style.progressCanBeMinimised = true;
    return style;
}

int main (int argc, char** argv)
{
    // carryOut returns nothing: the comma makes the result 0 for any word, even one that it
    // ignores.
    const auto job = [] (const juce::String& word) { return DMMainApplication().carryOut (word), 0; };
    return HelperProgram { .program = desktop::Program::updates, .name = "Download Manager", .job = job, .takesLaterJobs = true,
                           .quietJob = "CHECK", .dialogs = getDialogStyle() }.main (argc, argv);
}
