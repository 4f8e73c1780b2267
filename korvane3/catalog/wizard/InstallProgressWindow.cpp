/*
 * Puts the progress page into a wizard and turns its buttons into a wish to pause, to abort or
 * just to stop. A press notes the wish and calls cancel(); isCancelMeant() then words the question
 * that fits the wish. Whoever runs the install can read from getWish() why it was stopped. The
 * window doesn't close by its buttons.
 */
#include <korvane3/catalog/wizard/InstallProgressWindow.h>
#include <korvane3/catalog/wizard/InstallWizard.h>
#include <korvane3/catalog/wizard/InstallProgressPage.h>
#include <korvane3/data/state/ProductLine.h>
#include <kit/wizard/WzrdDialog.h>
#include <widgetry/dialogs/MessageDialog.h>

// Both the text of the buttons and the key by which a press is recognised, so the page and the
// comparison must use the same constants.
static constexpr auto pauseCaption = "Pause & Resume Later", abortCaption = "Abort & Cancel Installation";

TzFontsInstallProgressWindow::TzFontsInstallProgressWindow (const MyProductData& toInstall, bool pausable)
    : title (getInstallWizardTitle (toInstall.productDisplayName, toInstall.productGroupId)),
      volume (toInstall.libraryVolumeName.isNotEmpty() ? toInstall.libraryVolumeName : toInstall.volumeName), isPausable (pausable),
      posterFillsPage (ProductLine::named (toInstall.productName).install.posterFillsPage)
{
}

// One reason is enough. The group is a bit: 12 (8 + 4) has it, 4 does not. Lines that grow by
// packs count just for downloads.
bool TzFontsInstallProgressWindow::isUsedFor (const CatalogManagerData& job)
{
    constexpr int cutbenchGroup = 8;

    const auto& volume = job.productRecord;
    const auto& install = ProductLine::named (volume.productName).install;

    return install.progressPage || install.wizardFrom > 0 || (install.growsByPacks && job.downloadable)
        || (volume.productGroupId & cutbenchGroup) != 0
        || volume.libraryVolumeName.isNotEmpty();
}

namespace
{
    // The way out is the page's button: the window stays until the install has stopped.
    struct ProgressWizard : WzrdDialog
    {
        using WzrdDialog::WzrdDialog;
        void closeButtonPressed() override    { body.keyPressed (juce::KeyPress (juce::KeyPress::escapeKey)); }
    };
}

std::unique_ptr<FakeWindow> TzFontsInstallProgressWindow::createWindow (const ProgressReport& report)
{
    auto wizard = std::make_unique<ProgressWizard> (title);
    auto& page = wizard->body.tabs.addTab (std::make_unique<TzFontsProgressTab> (volume, report, posterFillsPage));

    if (isPausable)
    {
        page.nextCaption = pauseCaption;
        page.cancelCaption = abortCaption;
    }

    // Holds this object, which therefore has to outlive the wizard it makes.
    page.onButton = [this] (const juce::String& caption)
    {
        // The plain "Cancel" of an install that can't be paused gives none, which isCancelMeant()
        // accepts without a question.
        wish = caption == pauseCaption ? pause : caption == abortCaption ? abort : none;
        cancel();
    };
    // Refuses every caption, so that a press does no more than onButton.
    wizard->body.mayClose = [] (auto&) { return false; };
    wizard->body.setWantsKeyboardFocus (true);

    for (auto* child : wizard->body.getChildren())    // or Return would end hours of work
        if (auto* button = dynamic_cast<juce::Button*> (child))
            button->setWantsKeyboardFocus (false);

    wizard->body.updateInfo();
    // The captions were set after the page was added, so the buttons have to fetch them again.
    wizard->body.updateButtonNames();
    wizard->setBounds (Utilities::getXY (863, 550));
    return wizard;
}

bool TzFontsInstallProgressWindow::isCancelMeant()
{
    const auto ask = [] (const juce::String& question, Utilities::ButtonsType buttons)
    {
        return Utilities::showErrorMessageDialog (TzDialogNotification, question, buttons) == 1;
    };

    const bool isMeant = wish == pause
                             ? ask ("To continue installation later, choose 'Continue Install Session...' from the 'File' menu and then "
                                    "select \""
                                              + volume + "\" from the sub-menu.", Utilities::kButtonsOKCancel)
                       : wish == abort ? ask ("Are you sure you want to stop this installation? This will completely delete all installed "
                                              "files of "
                                              + volume + ".", Utilities::kButtonsYesNo)
                                       : true;
    // Otherwise getWish() would still report a stop that the user took back.
    if (! isMeant)
        wish = none;

    return isMeant;
}
