#include <kit/system/DesktopRequests.h>
#include <kit/ProgramFolders.h>
#include <linkpipe/Linkpipe.h>
#include <platform/InstallationSettings.h>
#include <platform/desktop/Archive.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/System.h>
#include <unistd.h>

using juce::File;
using juce::String;

String CocoaK3Utils::GetContentsOfURL (const String& address)    { return Linkpipe::readText (address, TransferLimit::list()); }

void CocoaK3Utils::OpenFileInFinder (const String& path)
{
    if (path.isNotEmpty())
        desktop::reveal (File (path));
}

void CocoaK3Utils::CreateAlias (const String& target, const String& folder, const String& name)
{
    if (! desktop::makeLink (File (target), File (folder).getChildFile (name)))
        juce::Logger::writeToLog ("No link to " + target + " could be made in " + folder);
}

bool CocoaK3Utils::extractIndividualFile (const String& zip, const String& entryName, const String& folder)
{
    const desktop::OnlyDocuments written;

    try
    {
        desktop::Archive::unpackEntry (File (zip), entryName, File (folder));
        return true;
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return false;
    }
}

bool CocoaK3Utils::GetFilePermission (const String& path, FileOperationsType operation)
{
    return (operation == eReadAccess || operation == eWriteAccess)
        && access (path.toRawUTF8(), operation == eReadAccess ? R_OK : W_OK) == 0;
}

String CocoaK3Utils::GetSystemLibraryPath()    { return "/usr/local/share"; }
String CocoaK3Utils::GetUserLibraryPath()      { return Utilities::getGDApplicationSupportLocation().getFullPathName(); }

void CocoaK3Utils::LoadCrashReporter()
{
    desktop::startCrashReports (File (Utilities::getSkinSpecificFolder()).getChildFile ("crash.txt"), "Tessary",
                                installation::reportAddress());
}
