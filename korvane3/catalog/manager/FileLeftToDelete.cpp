#include <korvane3/frame/ProgramStep.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>

using juce::File;

// An earlier run could not remove a file that it had in use, and left its path here. It goes to the temporary files.
static void DeleteFiles()
{
    const auto log = desktop::Folders::maker().getChildFile ("DeleteFileLog.txt");
    const auto path = juce::StringArray::fromLines (log.loadFileAsString())[0].trim();

    if (! log.existsAsFile())
        return;

    try
    {
        if (const File left (File::isAbsolutePath (path) ? path : juce::String()); left.exists())
        {
            desktop::makeWritable (left, true);
            desktop::move (left, File::getSpecialLocation (File::tempDirectory).getChildFile (left.getFileName()));
        }

        desktop::replaceFile (log, {});
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
    }
}

static const ProgramStep deleting { ProgramStep::windowShown, DeleteFiles };
