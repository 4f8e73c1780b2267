#include <korvane3/downloads/TzDownloadInstaller.h>
#include <korvane3/catalog/ProductInstallation.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/data/records/TzDownloadProductData.h>
#include <korvane3/downloads/PackageFonts.h>
#include <korvane3/downloads/TzDPreferences.h>
#include <korvane3/downloads/TzDTableListBoxModel.h>
#include <korvane3/downloads/TzDownloadInstallerThread.h>
#include <korvane3/downloads/WatchFolderDialog.h>
#include <platform/desktop/Documents.h>
#include <qffcodec/Ciphers.h>
#include <qffcodec/QFFileReader.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/dialogs/TzThreadWithProgressWindow.h>

using juce::File;
using juce::String;

static void tell (const String& message)      { Utilities::showErrorMessageDialog (TzDialogNotification, message); }
static bool ask (const String& question)      { return Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNo) == 1; }

namespace
{
    // Does one thing on a thread while the user sees that something happens.
    class Job : public KvThread
    {
    public:
        using Work = std::function<bool (Job&)>;

        Job (const String& message, Work toDo) : KvThread ("Tz Download"), work (std::move (toDo))
        {
            window.setThread (this);
            window.setLeftMessage (message, 0);
        }

        ~Job() override                              { stopThread (-1); }
        bool runWithWindow()                         { return window.runThread() && isDone; }
        void setProgress (double fraction) override  { window.setProgress (fraction, 0); }

    private:
        void run() override                          { isDone = work (*this); }

        const Work work;
        TzThreadWithProgressWindow window { ProgressWindow, false };
        std::atomic<bool> isDone { false };
    };
}

//---- Packages

String TzDownloadInstaller::getStoredName (const File& package)
{
    const auto name = QFFileReader::GetQFFFileName (package.getFullPathName(), qffpassword);
    const bool isUsable = QFFileReader::IsSafeFileName (name) && name.endsWithIgnoreCase (TzDownloadProductData::packageExtension);
    return isUsable ? name : package.getFileName();
}

bool TzDownloadInstaller::IsValidQff (const File& package)
{
    return Job ("Validating " + package.getFileName(), [&] (auto&)
    {
        QFFileReader reader;
        return reader.LoadFile (package.getFullPathName()) && reader.ValidateCheckSum (true);
    }).runWithWindow();
}

void TzDownloadInstaller::DisplayCorruptedQFF (const std::vector<File>& packages)
{
    if (packages.size() == 1)
        tell ("The file you are trying to install is either an invalid Tz Download file or is corrupt. Please re-download the file and install.");

    if (packages.size() < 2)
        return;

    TzDTableListBoxModel table (packages);
    TzDialog dialog (TzDialogNotification);
    dialog.body.setMessage ("The following file(s) are either corrupted or have stopped downloading. Please download these files and try again.");
    table.addColumns (dialog.body.addTableListBoxComponent (table));
    dialog.body.addButton ("OK", 1, juce::KeyPress (juce::KeyPress::returnKey), juce::KeyPress (juce::KeyPress::escapeKey));
    dialog.run (520, 280);
}

// The user may have chosen the very folder that it lies in.
static bool areSame (const File& a, const File& b)    { return a == b || (b.exists() && a.getFileIdentifier() == b.getFileIdentifier()); }

bool TzDownloadInstaller::place (const File& package, const File& target, bool moves, const std::function<bool (double)>& progress)
{
    if (areSame (package, target))
        return true;

    try
    {
        target.getParentDirectory().createDirectory();
        return desktop::copyFile (package, target, progress) && (! moves || package.deleteFile());
    }
    catch (const std::exception& error)
    {
        juce::Logger::writeToLog (package.getFullPathName() + " can't be placed in a watch folder: " + String::fromUTF8 (error.what()));
        return false;
    }
}

// Into a watch folder, under the name by which its items find it. No file: the user gave up, or it failed.
static File placeInWatchFolder (const File& package, const String& name)
{
    QFFileReader reader;
    reader.LoadFile (package.getFullPathName());
    WatchFolderDialog dialog (name, package.getSize() + reader.GetPreviewFileSize() * 1024);
    const auto answer = dialog.run();
    const auto target = dialog.getFolder().getChildFile (name);

    if (answer == WatchFolderDialog::cancelled)
        return {};

    const bool isMoved = answer == WatchFolderDialog::moved;
    const bool isThere = Job ((isMoved ? "Moving " : "Copying ") + name, [&] (Job& job)
    {
        return TzDownloadInstaller::place (package, target, isMoved, [&] (double fraction) { job.setProgress (fraction); return true; });
    }).runWithWindow();

    if (! isThere)
        tell ("The file could not be placed in " + target.getParentDirectory().getFullPathName() + ".");

    return isThere ? target : File();
}

//---- Install

bool TzDownloadInstaller::Install (const File& opened, const String& expectedName)
{
    constexpr int newestVersion = 2;

    if (! IsValidQff (opened))
    {
        DisplayCorruptedQFF ({ opened });
        return false;
    }

    QFFileReader reader;
    reader.LoadFile (opened.getFullPathName());
    const auto name = getStoredName (opened);

    if (expectedName.isNotEmpty() && ! name.equalsIgnoreCase (expectedName))
    {
        tell ("The selected does not match to the original. Please select a valid file.");
        return false;
    }

    if (reader.GetVersionNumber() > newestVersion)
    {
        tell ("The item you are trying to install requires you to update your current version of Korvane. "
              "Please choose \"Korvane 3 Updates\" from the \"help\" menu to Update the Korvane 3 application.");
        return false;
    }

    if (expectedName.isEmpty() && KorvaneDB::IsDownloadedContentExistsInDB (name)
         && ! ask ("The item you are trying to install is already installed in Korvane, would you like to reinstall?"))
    {
        showDownloads();
        return true;
    }

    const bool isInPlace = TzDPreferences::GetInstance()->isWatchFolder (opened.getParentDirectory()) && opened.getFileName() == name;
    const auto package = isInPlace ? opened : placeInWatchFolder (opened, name);

    if (package == File())
        return false;

    const auto failed = Install (std::vector<File> { package });
    DisplayCorruptedQFF (failed);
    return failed.empty() && KorvaneDB::IsDownloadedContentExistsInDB (name);
}

std::vector<File> TzDownloadInstaller::Install (const std::vector<File>& packages)
{
    if (packages.empty())
        return {};

    TzThreadWithProgressWindow window (ProgressWindow, packages.size() > 1);
    TzDownloadInstallerThread installer (packages);
    window.setThread (&installer);
    installer.setProgressBarHandler (&window);
    window.runThread();

    for (const auto& package : installer.getInstalled())
        installFontsOf (package);

    if (! installer.getInstalled().empty())
        showDownloads();

    if (const auto& left = installer.getWithoutRoom(); ! left.empty())
        tell ((left.size() == 1 ? left[0].getFileName() : String (left.size()) + " items") + " could not be installed due to low disk space.");

    return installer.getFailed();
}

void TzDownloadInstaller::showDownloads()
{
    ProductDetail downloads;
    downloads.productName = ProductNames::getProductNameOnProductType (kTzDownloads);
    downloads.volumeName = "Downloads";
    RefreshKorvaneOnInstallation (downloads);
}

//---- Watch folders

// Most are known by their file names, and need not be read.
static std::vector<File> findNewPackages (juce::Time since)
{
    const auto isKnown = [] (const String& name) { return KorvaneDB::IsDownloadedContentExistsInDB (name); };
    std::vector<File> found;

    for (const auto& folder : TzDPreferences::GetInstance()->GetAllWatchFolders())
        for (const auto& package : folder.findChildFiles (File::findFiles, false, String ("*") + TzDownloadProductData::packageExtension))
            if (package.getCreationTime() >= since && ! isKnown (package.getFileName()) && ! isKnown (TzDownloadInstaller::getStoredName (package)))
                found.push_back (package);

    std::sort (found.begin(), found.end());
    return found;
}

void TzDownloadInstaller::ScanAndInstall (bool isAskedFor)
{
    auto& preferences = *TzDPreferences::GetInstance();
    const auto lastScan = std::exchange (preferences.lastScan, juce::Time::getCurrentTime());
    const auto found = findNewPackages (isAskedFor ? juce::Time() : lastScan);

    if (found.empty())
    {
        if (isAskedFor)
            tell ("Scan Complete, No items found!");

        return;
    }

    if (! isAskedFor && ! preferences.installsNewPackages)
    {
        bool always = false;
        const int answer = Utilities::showErrorMessageDialog (TzDialogConfirmation, "Korvane has found " + String (found.size()) + " new downloaded item(s).\n"
                                                              "Would you like to install now?", Utilities::kButtonsYesNoCheck, &always, "Install automatically next time");

        if (answer != 1)
            return;

        preferences.installsNewPackages = always;
    }

    DisplayCorruptedQFF (Install (found));
}

bool TzDownloadInstaller::RelocateQFF (const File& expected)
{
    const auto name = expected.getFileName();
    TzDialog dialog (TzDialogNotification);
    dialog.body.setMessage ("Korvane is unable to locate files required for " + name + ".\n\nChoose a location to re-establish the link.");
    dialog.body.addButton ("Browse...", 1, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", 0, juce::KeyPress (juce::KeyPress::escapeKey));

    if (dialog.run() != 1)
        return false;

    const auto found = Utilities::chooseFileToOpen ("Choose a file to link", String ("*") + TzDownloadProductData::packageExtension);
    return found.existsAsFile() && Install (found, name);
}
