// From the marker that a download left to the main program's next start.
#include <fetchwarden/UpdateJobs.h>
#include <fetchwarden/UpdateInstallThread.h>
#include <fetchwarden/DownloadsFolder.h>
#include <kit/database/KorvaneUpdatesDB.h>
#include <kit/system/UpdateFiles.h>
#include <markuporders/VersionOrder.h>
#include <markuporders/XMLLogger.h>
#include <markupscan/ForeignXml.h>
#include <platform/FileMode.h>
#include <platform/FullDriveWatch.h>
#include <platform/MadeFiles.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Programs.h>
#include <widgetry/dialogs/MessageDialog.h>

using desktop::Installation;
using desktop::Program;
using desktop::Programs;
using juce::File;
using juce::String;
using UpdateFiles::readMark;

// The main program is just ending. The download manager keeps its queue, and goes on with it at its next start.
static bool waitForOtherPrograms()
{
    const auto hasDownloadManagerEnded = []
    {
        return Programs::hasEnded (Program::downloads, 1)
            || (Programs::askToEnd (Program::downloads), Programs::hasEnded (Program::downloads, 30));
    };

    while (! Programs::hasEnded (Program::korvane, 30) || ! hasDownloadManagerEnded())
        if (Utilities::showErrorMessageDialog (TzDialogNotification, "Korvane 3 is currently running. Please quit Korvane 3 and retry.",
                                               Utilities::kButtonsRetryCancel) == 0)
            return false;

    return true;
}

// Whatever lies in the installation's folder is kept, the user's Installation.xml too.
static bool writeBackUpScript()
{
    const auto script = xml::parseForeign (desktop::Folders::resources (Program::korvane).getChildFile ("BackUp.xml"));
    auto* packing = script != nullptr ? script->getChildByAttribute (Koperation, String ((int) FileOperations::ZipFile)) : nullptr;

    if (packing == nullptr)
        return false;

    for (auto& entry : DownloadsFolder::sortedChildren (desktop::Folders::installation(), File::findFilesAndDirectories, "*"))
    {
        if (const desktop::FileMode kind (entry); ! kind.isFile() && ! kind.isFolder())    // an exchange keeps links
            continue;

        auto* item = packing->createNewChildElement ("item");
        item->setAttribute (Kname, entry.getFileName());
        item->setAttribute (Koperation, (int) FileOperations::Copy);
        item->setAttribute (KsrcLocation, 4);
        item->setAttribute (KdestLocation, 6);
    }

    return desktop::UnfinishedFile::write (UpdateFiles::backUpScript(), *script);
}

// False: the user wanted a way back, there is none, and he won't go on without. A patch leaves the version as it is, and a backup of that
// would count as one whose update has failed.
static bool offerBackUp (const String& newVersion)
{
    if (newVersion.isEmpty() || ! UpdateFiles::downloads().getChildFile ("Software/software.zip").existsAsFile()
         || ! Installation::canBeReplaced())
        return true;

    {
        TzDialog dialog (TzDialogConfirmation);
        dialog.body.addButton ("Yes (Recommended)", 1, juce::KeyPress (juce::KeyPress::returnKey));
        dialog.body.addButton ("No", 0, juce::KeyPress (juce::KeyPress::escapeKey));
        dialog.body.setMessage ("Korvane 3 includes the ability to rollback to a previous version. This allows you to restore the Korvane "
                                "software to a previous state using the Tessary Rollback Utility in case you encounter a problem with the "
                                "update. \n\n"
                                "This backup will require " + String ((Installation::size() >> 20) + 1) + " MB of space.\n\n"
                                "Version " + newVersion + " will now be installed. Back up the present version first?");

        if (dialog.run (390, 220) == 0)
            return true;
    }

    const auto keeper = Programs::file (Program::rollBack);

    return (writeBackUpScript() && Programs::run (keeper, { "BACKUP", "-b", Installation::version().quoted(), "-c", newVersion.quoted() },
                                                  keeper.getParentDirectory()) == 0)
        || Utilities::showErrorMessageDialog (TzDialogConfirmation, "The backup could not be made. Would you like to update without one?",
                                              Utilities::kButtonsYesNo) == 1;
}

static void recordVersion (const String& version)
{
    if (version.isNotEmpty())
        KorvaneUpdatesDB::UpdateDB ("2", version);
}

void DMMainApplication::InstallUpdates()
{
    if (! UpdateFiles::marker().existsAsFile() || ! waitForOtherPrograms())
        return;

    UpdateFiles::begunInstall().create();
    const auto newVersion = readMark ("version");
    DMInstallUpdatesThread program (data.xmlCommands, newVersion, { readMark ("for"), readMark ("patch").getIntValue() });
    DMInstallUpdatesThread products (data.xmlCommands);
    const desktop::FullDriveWatch drives;

    // A colleague who shares the installation may be quicker, also while this one is being made. To do it again would replace the backup of
    // the version before.
    const auto isThere = [&] { return newVersion.isNotEmpty() && VersionOrder (newVersion) <= VersionOrder (Installation::version()); };
    const bool isUpdated = isThere() || ((program.hasBegun() || offerBackUp (newVersion)) && program.install()) || isThere();

    if (isUpdated)
        recordVersion (isThere() ? Installation::version() : newVersion);
    else
        Patches::noteFailure (Patches::getWaiting());

    if (! isUpdated)    // skins come with the version that they are for
        desktop::removePrivateFolder (UpdateFiles::downloads().getChildFile ("Skin"));

    const bool haveProductsCome = products.install();

    const auto outcome = ! isUpdated ? String ("Korvane 3 could not be updated. The installed version was left as it was.")
                                           + (haveProductsCome && products.isNeeded() ? " The product updates are installed." : "")
                                     : String (newVersion.isNotEmpty() ? "Korvane 3 has been updated. " : "")
                                           + "Not all product updates could be installed.";

    const auto tellFailure = [&]
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, outcome + UpdateFiles::adviceAfter (drives, XMLLogger::getReason()));
    };

    if (program.GetStatus())
    {
        if (! haveProductsCome)
            tellFailure();

        UpdateFiles::marker().deleteFile();
        program.launch();

        if (! program.GetStatus() && ! UpdateFiles::marker().exists())
            Programs::start (Programs::file (Program::korvane), {});

        // What was started may lie among the unpacked files.
        for (auto& own : UpdateFiles::filesOfUpdates())
            for (auto& file : own.isDirectory() ? DownloadsFolder::sortedChildren (own, File::findFiles, "*.zip;*.xml;*.ini;*.state", true)
                                                : juce::Array<File> (own))
                file.deleteFile();

        return;
    }

    // The marker stays until the user has read this: should the program be killed, the next start says it again.
    if (isUpdated && haveProductsCome)
        Utilities::tellSuccess ("Korvane 3 has been updated successfully.");
    else
        tellFailure();

    UpdateFiles::clearDownloads();

    if (! UpdateFiles::marker().exists())
        Programs::start (Programs::file (Program::korvane), {});
}
