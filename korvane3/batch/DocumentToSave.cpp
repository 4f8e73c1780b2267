#include <korvane3/batch/DocumentToSave.h>
#include <platform/desktop/Discs.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>

juce::File chooseDocumentToSave (const juce::String& title, const juce::String& extension, const juce::File& start)
{
    const auto chosen = Utilities::chooseFileToSave (title, "*" + extension, start);

    if (chosen != juce::File() && desktop::isUnmounted (chosen))
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, "The drive of " + chosen.getFullPathName() + " isn't connected.");
        return {};
    }

    if (chosen == juce::File() || chosen.hasFileExtension (extension))
        return chosen;

    constexpr int yes = 1;
    constexpr auto ownDocuments = "k3b;k3s";    // "Trip 12.5" has no ending yet
    const auto stem = chosen.hasFileExtension (ownDocuments) ? chosen.withFileExtension ({}) : chosen;
    const juce::File file (stem.getFullPathName().trimCharactersAtEnd (".") + extension);
    const auto question = file.getFileName() + " already Exists. Do you want to Replace it ?";
    return ! file.exists() || Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNo) == yes
               ? file : juce::File();
}
