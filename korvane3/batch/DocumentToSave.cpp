#include <korvane3/batch/DocumentToSave.h>
#include <kit/files/MissingDrive.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>

juce::File chooseDocumentToSave (const juce::String& title, const juce::String& extension, const juce::File& start)
{
    const auto chosen = Utilities::chooseFileToSave (title, "*" + extension, start);

    if (const auto trouble = chosen != juce::File() ? Utilities::tellMissingDrive (chosen) : juce::String(); trouble.isNotEmpty())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, trouble);
        return {};
    }

    if (chosen == juce::File() || chosen.hasFileExtension (extension))
        return chosen;

    constexpr int yes = 1;
    const juce::File file (chosen.getFullPathName().trimCharactersAtEnd (".") + extension);    // "Trip 12.5" has none yet
    const auto question = file.getFileName() + " already Exists. Do you want to Replace it ?";
    return ! file.exists() || Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNo) == yes
               ? file : juce::File();
}
