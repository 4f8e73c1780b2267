#include <korvane3/downloads/WatchFolderDownloads.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/downloads/PackageInstaller.h>
#include <korvane3/downloads/PackageInstallThread.h>
#include <korvane3/frame/ProgramStep.h>
#include <kit/dialogs/CustomDialog.h>
#include <platform/FileMode.h>
#include <platform/desktop/DriveNumbers.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::String;

JUCE_IMPLEMENT_SINGLETON (NewDownloads)

static const ProgramStep stopping { ProgramStep::stopWork,
                                    [] { if (auto* scan = NewDownloads::getInstanceWithoutCreating()) scan->StopThread(); } };

// Who shares a watch folder can lay there what would fill the drive.
static String describeUnusual (const std::vector<juce::File>& packages)
{
    constexpr int mostPackages = 100;
    constexpr juce::int64 mostBytes = 10'000'000'000;
    juce::int64 bytes = 0;
    int number = 0;

    for (const auto& package : packages)
        if (! desktop::FileMode (package).isOfUser())
        {
            bytes += package.getSize();
            ++number;
        }

    const auto ofOthers = number <= mostPackages && bytes <= mostBytes
               ? String() : String (number) + " of them are other users', with " + juce::File::descriptionOfSizeInBytes (bytes) + ".\n";
    const bool isOnNamesake = std::ranges::any_of (packages, desktop::isOnNamesake);
    return ofOthers + (isOnNamesake ? "They are on another drive that has the name of yours.\n" : "");
}

static bool DoIfNewItemFoundAfterScan (const std::vector<juce::File>& packages)
{
    auto& installsAlways = TzDPreferences::GetInstance()->installsNewPackages;
    const auto unusual = describeUnusual (packages);

    if (installsAlways && unusual.isEmpty())
        return true;

    TzDialog dialog (TzDialogConfirmation);
    dialog.body.addCheckButton ("Install automatically next time", true);
    const auto question = "Korvane has found " + String (packages.size()) + " new downloaded item(s).\n" + unusual
                        + "Would you like to install now?";
    const int answer = Utilities::showMessageIn (dialog, question, Utilities::kButtonsYesNo);
    installsAlways = dialog.body.getCheckButtonStatus();
    return answer == 1;
}

static bool isWantedAfterCancel (size_t count)
{
    const auto question = "Korvane has found " + String (count) + " new downloaded item(s). would you like to Install the Content";
    return Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNo) == 1;
}

void NewDownloads::ScanAndInstall (bool isAskedFor)
{
    auto thread = std::make_unique<WatchFolderScan> (TzDPreferences::GetInstance()->GetAllWatchFolders(), isAskedFor);
    thread->display = this;

    if (GetIsThreadIsRunning() || ! (isAskedFor || thread->mayFindAny()))
        return;

    start (std::move (thread), [this, isAskedFor] (WatchFolderScan& scan, bool wasCancelled)
    {
        const auto found = TzDownloadInstaller::findWanted (scan, isAskedFor);

        if (found.empty())
            return;

        const bool isWanted = wasCancelled ? isWantedAfterCancel (found.size())
                                           : (isAskedFor && describeUnusual (found).isEmpty()) || DoIfNewItemFoundAfterScan (found);

        if (isWanted)
            InstallWithoutModal (found);
        else
            for (const auto& package : found)
                if (! desktop::isOnNamesake (package))    // the right drive can have it, too
                    KorvaneDB::noteAsOffered (package);
    });
}

bool NewDownloads::areInstalled() const    { return dynamic_cast<const TzDownloadInstallerThread*> (getWorkerAtWork()) != nullptr; }

void NewDownloads::InstallWithoutModal (const std::vector<juce::File>& packages)
{
    auto thread = std::make_unique<TzDownloadInstallerThread> (packages, TzDownloadInstallerThread::othersStay);
    thread->display = this;

    start (std::move (thread), [this, count = packages.size()] (TzDownloadInstallerThread& installer, bool wasCancelled)
    {
        const auto installed = installer.getInstalled().size();
        const bool isAborted = wasCancelled && installed < count;

        if (isAborted)
            setOutcome ("Installation aborted!");

        TzDownloadInstaller::complete (installer);    // the user sees what was installed while he reads how much it is

        if (isAborted && installed > 0)
        {
            TzCustomDialog dialog (TzDialogNotification);
            dialog.body.setMessage ("Installation aborted \n\t " + String (installed) + " items installed\n\t "
                                    + String (count - installed) + " items aborted\n\n");
            dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
            dialog.run (390, 190);
        }

        TzDownloadInstaller::DisplayCorruptedQFF (installer.getFailed());
    });
}
