/*
 * Installs a package in the background: templates through ProjectInstall, plug-ins through
 * InstallPlugIn(). The outcome is left in isInstalled, message and renamed, which the wizard's
 * page reads once the thread has ended. Meanwhile the two threads share the progress, the stop
 * flag and, under the lock, a request for a disc. The install puts up such a request and waits,
 * and the page answers it.
 */
#include <korvane3/addons/PlugInInstallThread.h>
#include <korvane3/addons/PlugInFiles.h>
#include <korvane3/addons/ProjectInstall.h>
#include <korvane3/catalog/DrivesAsDiscs.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/NamesInUse.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/files/FirstLines.h>
#include <platform/FullDriveWatch.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/Signature.h>

using juce::File;
using juce::String;

PlugInInstallThread::PlugInInstallThread (const AddOnPackage& toInstall, Place where)
    : Thread ("Plug In Install"), package (toInstall), place (std::move (where)),
    watchFolder (TzDPreferences::GetInstance()->getDefaultWatchFolder())
{
}

// The order matters. The flag is set first, so that ask() finds it when the answer wakes it; then
// stopThread (-1) waits without a limit. The destructor comes through here too, so the members
// outlive the thread.
void PlugInInstallThread::cancel()
{
    isCancelled = true;
    answer (cancelled);
    stopThread (-1);
}

void PlugInInstallThread::run()
{
    BroughtFiles::settle();    // as for downloads
    const desktop::StrangersFiles brought;
    const desktop::FullDriveWatch drive;
    areLibrariesUsers();    // if not, what is closed tells why
    const bool isPlaceThere = place.folder.isDirectory();    // else the install makes it, and takes it away again when it fails

    // An exception is only logged. As isInstalled stays false and there is no message yet, the
    // user gets one of the texts below.
    try
    {
        isInstalled = package.isTemplate ? ProjectInstall (*this).InstallAEFile() : InstallPlugIn();
    }
    catch (const std::exception& error)
    {
        juce::Logger::writeToLog (package.name + " is not installed: " + String::fromUTF8 (error.what()));
    }

    // A message that the install has set is more exact than those below and stays. Whoever
    // cancelled needs none.
    if (isInstalled || isStopped() || message.isNotEmpty())
        return;

    if (package.isTemplate && isPlaceThere && ! place.folder.isDirectory())    // its drive was taken away
    {
        message = locationNotFound;
        return;
    }

    // The most certain cause comes first: a full drive, then the part that failed, and only then
    // the general text.
    message = drive.hasRunFull() ? package.name + " could not be installed due to low disk space."
            : failedPart != File() ? package.name + " could not be installed together with " + failedPart.getFileName().quoted()
                                         + ", which lies beside it and says that it belongs to it. That may be damaged. Please move it to "
                                           "another folder, and try again."
                                 : desktop::foldersFromElsewhere::withReason (
                                       package.name + " could not be installed. Its files may be damaged, or a folder can't be written.",
                                       place.folder);
}

// What was renamed can be told after a success too, so it may stand alone. The empty line comes
// only between two texts.
String PlugInInstallThread::getMessage() const
{
    return message + (message.isNotEmpty() && renamed.isNotEmpty() ? "\n\n" : "") + renamed;
}

//---- Discs

String PlugInInstallThread::getDiscRequest() const
{
    const juce::ScopedLock guard (lock);
    return discRequest;
}

String PlugInInstallThread::getWantedDisc() const
{
    const juce::ScopedLock guard (lock);
    return wantedDisc;
}

// Clearing the request is what ends the loop in ask(); notify() only spares it the rest of its
// wait.
void PlugInInstallThread::answer (DiscState state)
{
    const juce::ScopedLock guard (lock);
    discState = state;
    discRequest.clear();
    notify();
}

// Both texts are set under one lock, so the page never sees a request with the name of an earlier
// disc. After a stop the result is cancelled, whatever was answered.
PlugInInstallThread::DiscState PlugInInstallThread::ask (const String& discId, const String& request)
{
    {
        const juce::ScopedLock guard (lock);
        wantedDisc = discId;
        discRequest = request;
    }

    // Tests the request and not the wake-up, so an unrelated notify() doesn't end it, and a stop
    // is seen after 100 ms at the latest.
    while (getDiscRequest().isNotEmpty() && ! isStopped())
        wait (100);

    const juce::ScopedLock guard (lock);
    return isStopped() ? cancelled : discState;
}

File PlugInInstallThread::findDisc (const String& discId, const String& request, DiscState& state)
{
    // Starts as if the user had just said that the disc is there, so the drives are looked through
    // before he is asked. Each OK leads to another look. Skip and Cancel end the loop with no
    // file, and state tells the caller which it was.
    for (state = isInserted; state == isInserted; state = ask (discId, request))
        if (const auto disc = Utilities::findDvdRoot (discId); disc != File() && isKnownToStandForDisc (discId))
            return disc;

    return {};
}

//---- Plug-ins

// The copy is what the catalog's items find, and what they come back from with a new catalog.
bool PlugInInstallThread::InstallPlugIn()
{
    const auto own = File (package.record.path).getChildFile (package.name);
    progress = 0.3;
    const ContentInstall content { .contents = TzDPreferenceParser::read (PackageFiles::readDocument (package.reader, "Browser.xml")),
                                   .package = own, .type = package.reader.GetTzDownloadType(),
                                   .digest = desktop::digestOf (package.file, [this] { return ! isStopped(); }) };

    if (const auto alike = package.file != own ? NamesInUse::findAlike (content) : String(); alike.isNotEmpty())    // else it was here before
    {
        message = package.name + " can't be installed: its name, or that of a font in it," + NamesInUse::tellAlike (alike);
        return false;
    }

    PlugInFiles files (package.reader, *this, own);
    files.doubtEarlierOnes();    // what is noted under its name may have been bought, and the catalog lost

    // The checksum and the names are tested before the first file is written. A failure here sets
    // no message, which run() makes up for.
    if (! package.reader.ValidateCheckSum (true, [this] { return ! isStopped(); }) || ! files.areNamesSound() || ! files.unpack()
         || ! files.copyPackage ([this] (double) { return ! isStopped(); }))
        return false;

    progress = 0.8;
    // The content and the plug-in's record go into one transaction, so neither is left without the
    // other. A package without catalog items gets only its record. This is also the last place
    // where a stop counts.
    const bool isRecorded = ! isStopped() && Databasefunc::Instance()->inTransaction ([&]
    {
        return (content.contents.empty() || KorvaneDB::InstallDownloadedContent (content)) && PlugInInfoDB::AddPlugInData (package.record);
    });

    if (! isRecorded)
    {
        // The catalog may be on another drive than the files, so that one is looked at as well
        // before run() asks whether a drive has run full.
        desktop::FullDriveWatch::lookAt (Utilities::getCatalogLocation());
        return false;
    }

    // Only after the catalog has everything. The returns above leave without it.
    files.keep();
    renamed = files.tellRenamed();

    if (const auto lacking = files.tellTakenPlaces(); ! lacking.isEmpty())
        renamed << (renamed.isEmpty() ? "" : "\n\n") << "Some of its files could not be installed, as others have their places:\n\n"
                << firstLines (lacking, 5) << "\n\nOnce these have gone, un-install it and install it again to have all of them.";

    progress = 1;
    return true;
}
