/*
 * Turns two fixed names into folder paths, and looks among five programs for a running one with a
 * given executable name, to ask it to end.
 */
#include <fetchwarden/uncalled/DMUtilities.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Programs.h>

using desktop::Program;
using desktop::Programs;

juce::String Utilities::getFullPathOnName (const juce::String& name)
{
    return name.equalsIgnoreCase ("SHARED")  ? getSkinSpecificFolder()
         : name.equalsIgnoreCase ("SKINS")   ? getSkinSpecificFolder() + "/Skins" : getCurrentWorkingDirectory().getFullPathName();
}

int Utilities::QuitApplication (const juce::String& processName)
{
    // The file name must match in full, case included. 0 says that the program was asked, not that
    // it has ended.
    for (const auto program : { Program::korvane, Program::updates, Program::downloads, Program::rollBack, Program::diagnostics })
        if (Programs::file (program).getFileName() == processName && Programs::isRunning (program))
            return Programs::askToEnd (program), 0;

    return -1;
}
