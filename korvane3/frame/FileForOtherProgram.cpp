/*
 * Hands out a named file in a temporary folder and records it with MadeFiles, whose records the
 * saveSettings step has removed.
 */
#include <korvane3/frame/FileForOtherProgram.h>
#include <korvane3/frame/ProgramStep.h>
#include <platform/MadeFiles.h>

using juce::File;

static constexpr auto thing = "files for other programs";
static const ProgramStep tidying { ProgramStep::saveSettings, [] { desktop::MadeFiles (thing).remove(); } };

File makeFileForOtherProgram (const juce::String& name, const std::function<bool (const File&)>& write)
{
    const auto usual = File::getSpecialLocation (File::tempDirectory).getChildFile ("CTATEMP").getChildFile (name);
    desktop::MadeFiles made (thing);
    // Where mayWrite refuses the usual name, that file stays and an unused sibling name is taken.
    const auto file = made.mayWrite (usual) ? usual : usual.getNonexistentSibling();

    if (! file.getParentDirectory().createDirectory() || ! write (file))
        return {};

    made.add (file);
    return file;
}
