#include <korvane3/catalog/patches/PatchInstaller.h>
#include <korvane3/catalog/patches/PatchUnpacking.h>
#include <korvane3/frame/OpenedDocument.h>
#include <kit/KvEventHandler.h>
#include <kit/ProgramFolders.h>
#include <markuporders/PatchLevel.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/Signature.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static void tell (const String& message)    { Utilities::showErrorMessageDialog (TzDialogNotification, message); }

namespace
{
    // Asks before it cancels, while the work goes on.
    class PatchThreadWithProgressWindow : public TzThreadWithProgressWindow
    {
    public:
        explicit PatchThreadWithProgressWindow (const File& package) : areTransitions (package.hasFileExtension ("tzslidewisps")) {}

        // True: all is unpacked. Otherwise nothing is, and the user knows why.
        bool unpack (TzFontPatch& patch)
        {
            setThread (&patch);
            patch.SetProgressBarHandler (this);

            if (runThread() && ! isMeant && patch.getError().isEmpty())    // it may have ended while the question was open
                return true;

            patch.removeWorkFolder();

            if (isMeant)
                tell (areTransitions
                          ? "Slidewisps Downloads installation canceled! To run it again, double click the Slidewisps Downloads file "
                            "downloaded from the Tessary website."
                                     : "Korvane patch installation canceled! To run it again, double click the patch file downloaded from "
                                       "the Tessary website.");
            else if (patch.getError().isNotEmpty())
                tell (patch.getError());

            return false;
        }

    private:
        std::unique_ptr<FakeWindow> createWindow (const ProgressReport& report) override
        {
            auto dialog = TzThreadWithProgressWindow::createWindow (report);
            dialog->setBounds (Utilities::getXY (390, 150));

            for (auto* child : dialog->getContentComponent()->getChildren())
                if (auto* button = dynamic_cast<juce::Button*> (child))
                    button->onClick = [this] { askWhetherToCancel(); };

            return dialog;
        }

        void askWhetherToCancel()
        {
            const auto question = "Are you sure you want to cancel " + String (areTransitions ? "Slidewisps Downloads" : "patch")
                                + " installation?";

            if (Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNo) != 1)
                return;

            isMeant = true;
            cancel();
        }

        const bool areTransitions;
        bool isMeant = false;
    };
}

static bool hasRoomFor (const File& package, int times)
{
    const auto place = TzFontPatch::getPrivateFolder();

    if (place.getBytesFreeOnVolume() >= package.getSize() * times)
        return true;

    tell ("Disk space is low on " + desktop::volumeName (place));
    return false;
}

// An old patch is signed just as well, and would bring back what a later one has mended. So it has to hold the record that it leaves.
static bool isCurrent (const File& patch, const String& name)
{
    const auto installed = desktop::Installation::patchRecord();
    const auto records = patch.findChildFiles (File::findFiles, true, installed.getFileName(), File::FollowSymlinks::no);

    const PatchLevel last (installed), brought (records.getFirst());
    const bool isForEarlierVersion = brought.base < PatchLevel::installedVersion();

    if (! installed.existsAsFile() || (! isForEarlierVersion && brought >= last))
        return true;

    if (! records.isEmpty() && (isForEarlierVersion || brought.patch > 0))    // the build writes records without a number
        return tell (name + " is older than the Korvane that you have, and isn't installed."), false;

    const auto question = name + " doesn't tell how old it is. An old patch can bring back faults that were mended since. Install it only "
                                 "if Tessary gave it to you just now.\n\nDo you want to install it?";
    return Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNo) == 1;
}

// The unpacked folder stays: its programs go on without this one.
void PatchInstaller::InstallPatch (const File& package)
{
    TzFontPatch patch (TzFontPatch::eEncipheredPackage, package);

    if (! hasRoomFor (package, 5) || ! PatchThreadWithProgressWindow (package).unpack (patch))
        return;

    const auto folder = patch.GetDecrpytedOutputFolderpath();

    if (! isCurrent (folder, package.getFileName()))
        return patch.removeWorkFolder();

    const auto argument = folder.getFullPathName() + "-korvaneexe" + desktop::Folders::installation().getFullPathName();
    const auto bundles = folder.findChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles, true, "*.app",
                                                File::FollowSymlinks::no);

    bool isAnyRunning = false;

    for (const auto& bundle : bundles)
        if (desktop::Programs::start (bundle.getChildFile ("Contents/MacOS/" + bundle.getFileNameWithoutExtension()), { argument }))
            isAnyRunning = true;
        else
            tell ("Korvane is unable to launch the pacth executable.");

    if (! isAnyRunning)
        patch.removeWorkFolder();

    if (bundles.isEmpty())
        tell (package.getFileName() + " holds no patch that can be run.");
}

void PatchInstaller::InstallTzMusic (const File& package)
{
    TzFontPatch patch (TzFontPatch::eContainerPackage, package);

    if (! hasRoomFor (package, 1) || ! PatchThreadWithProgressWindow (package).unpack (patch))
        return;

    auto folder = patch.GetDecrpytedOutputFolderpath().getFullPathName();
    KvEventHandler::getInstance()->handleEvent (Event::installDownloadedContents, &folder);
    patch.removeWorkFolder();
}

void PatchInstaller::ApplyTzFontPatch (const std::vector<CatalogManagerData>& jobs)
{
    for (const auto& [collection, name] : { std::pair ("FONT_C05INS_R1", "TzFontCollection5.tzpatch"),
                                            { "FONT_C06INS_R1", "TzFontCollection6.tzpatch" } })
    {
        const auto package = File (Utilities::getProductSpecificFolder()).getChildFile ("TzFonts").getChildFile (name);
        juce::StringPairArray folders;

        for (const auto& job : jobs)
            if (const auto& volume = job.productRecord; job.completed && volume.libraryDiscId.equalsIgnoreCase (collection))
                folders.set (volume.volumeName, job.installPath + "/" + volume.previewDiscId);

        if (folders.size() == 0 || ! package.existsAsFile())
            continue;

        if (! desktop::isAuthentic (package))    // from before patches were signed. The fonts are whole without it
        {
            juce::Logger::writeToLog (package.getFullPathName() + " isn't signed, and isn't applied.");
            continue;
        }

        TzFontPatch patch (TzFontPatch::eFontInstallPatch, package);
        TzThreadWithProgressWindow window;
        window.setThread (&patch);
        patch.SetInstalledVolumeDetails (folders);
        patch.SetProgressBarHandler (&window);
        window.runThread();

        if (patch.getError().isNotEmpty())
            tell (patch.getError());
    }
}

static const OpenedDocument patches     { ".Vuduverodevo", PatchInstaller::InstallPatch };
static const OpenedDocument songs       { ".tzmusic", PatchInstaller::InstallTzMusic };
static const OpenedDocument transitions { ".tzslidewisps", PatchInstaller::InstallTzMusic };
