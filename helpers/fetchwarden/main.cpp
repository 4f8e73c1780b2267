#include <fetchwarden/DMMainApplication.h>
#include <kit/HelperProgram.h>

int main (int argc, char** argv)
{
    const auto job = [] (const juce::String& word) { return DMMainApplication().carryOut (word), 0; };
    return HelperProgram { .program = desktop::Program::updates, .name = "Download Manager", .job = job, .takesLaterJobs = true,
                           .dialogs = { .staysInFront = true } }.main (argc, argv);
}
