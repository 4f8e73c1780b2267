/*
 * Builds the wizard's pages from the package, runs the window and tells whether the package was
 * installed. Templates begin with a page of choices, plug-ins with an introduction and perhaps a
 * browse page; the progress page comes last. Choices about templates go straight into the progress
 * page, which starts the thread with them.
 */
#include <korvane3/addons/PlugInInstallWizardDialog.h>
#include <korvane3/catalog/wizard/TemplateInstallTab.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/state/KvDataModel.h>

// The catalog names one folder for all parts of a volume.
static juce::File findOtherParts (const AddOnPackage& package)
{
    // A package whose volume has its own name, in whatever case, is no part of another one, so no
    // folder is suggested.
    const auto volume = package.getFolderName().text();
    return volume.equalsIgnoreCase (package.getStem()) ? juce::File() : KorvaneDB::findPackage (volume + ".tzproject").getParentDirectory();
}

void PlugInInstallWizardDialog::addChoice (const AddOnPackage& package)
{
    auto page = std::make_unique<TemplateInstallTab> (package.detail,
                                                      package.readPicture ("Wizard_Vertical.png", QFFContentType::thumbnail),
                                                      findOtherParts (package));
    // Runs when the user has chosen, and progress is set by then, though it is still null while
    // this page is added. The sign of the option is a flag of its own: -2 is stored as 2, and sets
    // toHostFolders.
    page->onChosen = [this] (const juce::File& folder, bool keepExisting, double requiredSpace)
    {
        auto& model = *KvDataModel::getInstance();
        const int option = model.GetPreviewsTypeToInstall();    // negative: for the host's own folder, too
        model.SetPreviewsTypeToInstall (std::abs (option));
        progress->place = { folder, keepExisting, option < 0, (InstallationType) std::abs (option) };
        progress->requiredSpace = requiredSpace;
    };
    window.body.tabs.addTab (std::move (page));
}

PlugInInstallWizardDialog::PlugInInstallWizardDialog (const AddOnPackage& package) : window (package.getTitle())
{
    const auto& pages = package.wizard.children;
    const bool hasBrowsePage = pages.size() == 4;
    // Four pages of a plug-in are introduction, browse, during and after, so during is 2; with
    // three it is 1. Templates use 2 and 3 as well.
    const size_t during = package.isTemplate || hasBrowsePage ? 2 : 1;

    if (package.isTemplate)
        addChoice (package);
    else
        window.body.tabs.addTab (std::make_unique<PlugInIntroTab> (package, pages[0]));

    if (! package.isTemplate && hasBrowsePage)
        window.body.tabs.addTab (std::make_unique<PlugInBrowseTab> (package, pages[1]));

    progress = &window.body.tabs.addTab (std::make_unique<PlugInProgressTab> (package, pages[during], pages[during + 1],
                                                                              package.isTemplate));
    progress->close = [this] (int result) { window.exitModalState (result); };
}

// What counts is whether it was installed: the last file may have arrived while he pressed Cancel.
bool PlugInInstallWizardDialog::ShowDialog()
{
    // Returns after the modal state has ended. The thread must have stopped before its result is
    // read.
    window.run (863, 550);
    window.setVisible (false);
    progress->StopThread();
    return progress->hasInstalled();
}
