#include <korvane3/batch/DocumentToSave.h>
#include <kit/files/MissingDrive.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>

// No dialog lists a file whose name begins with a point, and no file manager shows it.
static juce::File asVisible (const juce::File& file)
{
    const auto name = file.getFileName().trimCharactersAtStart (".");
    return name.isEmpty() || file.exists() ? file : file.getSiblingFile (name);
}

static juce::File choose (const juce::String& title, const juce::String& extension, const juce::File& start)
{
    const auto chosen = Utilities::chooseFileToSave (title, "*" + extension, start);

    if (const auto trouble = chosen != juce::File() ? Utilities::tellMissingDrive (chosen) : juce::String(); trouble.isNotEmpty())
    {
        Utilities::showErrorMessageDialog (TzDialogNotification, trouble);
        return {};
    }

    const auto named = asVisible (chosen);
    const bool hasExtension = named.hasFileExtension (extension);

    if (named == chosen && (chosen == juce::File() || hasExtension))
        return chosen;

    constexpr int yes = 1;
    constexpr auto ownDocuments = "k3b;k3s";    // "Trip 12.5" has no ending yet
    const auto stem = named.hasFileExtension (ownDocuments) ? named.withFileExtension ({}) : named;
    const auto file = hasExtension ? named : juce::File (stem.getFullPathName().trimCharactersAtEnd (".") + extension);
    const auto question = file.getFileName() + " already Exists. Do you want to Replace it ?";
    return ! file.exists() || Utilities::showErrorMessageDialog (TzDialogNotification, question, Utilities::kButtonsYesNo) == yes
               ? file : juce::File();
}

// Else what is saved would take the place of the user's link.
juce::File chooseDocumentToSave (const juce::String& title, const juce::String& extension, const juce::File& start)
{
    const auto file = choose (title, extension, start);

    if (! file.isSymbolicLink() || file.exists())
        return file;

    Utilities::showErrorMessageDialog (TzDialogNotification,
                                       file.getFullPathName() + " leads to " + file.getLinkedTarget().getFullPathName()
                                           + ", which can't be found. Please connect its drive, or choose another name.");
    return {};
}
