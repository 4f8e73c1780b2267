/*
 * Once the window is shown, takes the one path that the log holds, moves what lies there to the
 * trash if it passes the checks, and empties the log.
 */
#include <korvane3/catalog/manager/FileLeftToDelete.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/files/RealFolders.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Trash.h>

using juce::File;

void removeFileLeftToDelete()
{
    const auto own = desktop::Folders::maker(), log = own.getChildFile ("DeleteFileLog.txt");
    const auto path = juce::StringArray::fromLines (log.loadFileAsString())[0].trim();

    if (! log.existsAsFile())
        return;

    try
    {
        if (const File left (File::isAbsolutePath (path) ? path : juce::String()); left.isAChildOf (own) && left.exists()
             && Utilities::liesWithin (left, own) && ! left.isSymbolicLink())
            desktop::moveToTrash (left);

        // An error above skips this, so the path stays in the log for another try. Otherwise it is
        // emptied even if nothing was moved.
        desktop::replaceFile (log, {});
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (juce::String::fromUTF8 (error.what()));
    }
}

static const ProgramStep deleting { ProgramStep::windowShown, removeFileLeftToDelete };
