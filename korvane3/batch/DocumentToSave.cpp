#include <korvane3/batch/DocumentToSave.h>
#include <kit/files/MissingDrive.h>
#include <kit/files/ProtectedDocument.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/ShownNames.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/dialogs/MessageDialog.h>

// No dialog lists a file whose name begins with a point, and no file manager shows it.
static juce::File asVisible (const juce::File& file)
{
    const auto name = file.getFileName().trimCharactersAtStart (".");
    return name.isEmpty() || file.exists() ? file : file.getSiblingFile (name);
}

// "Wedding 12/05" is a name with a date, and no folder that he would look into.
static juce::File inExistingFolder (const juce::File& file)
{
    auto folder = file.getParentDirectory();

    while (! folder.exists() && ! folder.isRoot())
        folder = folder.getParentDirectory();

    const bool isAway = folder.isRoot() || desktop::Folders::volumeRoots().contains (folder);    // a stick's own folder goes with it
    return isAway ? file : folder.getChildFile (file.getRelativePathFrom (folder).replaceCharacter ('/', '-'));
}

static juce::File withExtension (const juce::File& chosen, const juce::String& extension)
{
    const auto named = asVisible (inExistingFolder (chosen));

    if (named.hasFileExtension (extension))
        return named;

    constexpr auto ownDocuments = "k3b;k3s";    // "Trip 12.5" has no ending yet
    const auto stem = named.hasFileExtension (ownDocuments) ? named.withFileExtension ({}) : named;
    return juce::File (stem.getFullPathName().trimCharactersAtEnd (".") + extension);
}

static juce::File choose (const juce::String& title, const juce::String& extension, const juce::File& start)
{
    const auto file = Utilities::chooseFileToSave (title, "*" + extension, start,
                                                   [&] (auto& chosen) { return withExtension (chosen, extension); });
    const auto trouble = file != juce::File() ? Utilities::tellMissingDrive (file) : juce::String();

    if (trouble.isEmpty())
        return file;

    Utilities::showErrorMessageDialog (TzDialogNotification, trouble);
    return {};
}

// What is saved would take the place of the user's link, or of the file that he has protected.
juce::File chooseDocumentToSave (const juce::String& title, const juce::String& extension, const juce::File& start)
{
    const auto file = choose (title, extension, start);
    const auto reason = Utilities::leadsNowhere (file) ? Utilities::tellWhereItLeads (file)
                      : Utilities::isProtected (file) ? desktop::asShown (file.getFileName())
                                                            + " is protected against changes. Please choose another name."
                      : juce::String();

    if (reason.isEmpty())
        return file;

    Utilities::showErrorMessageDialog (TzDialogNotification, reason);
    return {};
}
