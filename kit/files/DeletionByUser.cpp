/*
 * Sends files to the trash and deletes the rest for good only after a second question. The list
 * shrinks from step to step, so each step sees just what the one before left over.
 */
#include <kit/files/DeletionByUser.h>
#include <kit/files/FirstLines.h>
#include <kit/files/WritableFolder.h>
#include <platform/desktop/Trash.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static bool mayGoForGood (const std::vector<File>& files)
{
    constexpr int mostNamed = 10;
    juce::StringArray paths;

    for (const auto& file : files)
        paths.add (file.getFullPathName());

    const auto question = (files.size() == 1 ? String ("This can't go to the trash, and would be deleted for good:\n\n")
                                             : String ("These can't go to the trash, and would be deleted for good:\n\n"))
                        + firstLines (paths, mostNamed) + "\n\nDo you want to delete " + (files.size() == 1 ? "it?" : "them?");
    return Utilities::showErrorMessageDialog (TzDialogConfirmation, question, Utilities::kButtonsYesNoClicked) == 1;
}

Utilities::Deletion Utilities::deleteForUser (std::vector<File> files)
{
    // exists() follows links, so a link to a missing target would look gone without the second
    // test.
    std::erase_if (files, [] (auto& file) { return desktop::moveToTrash (file) || (! file.exists() && ! file.isSymbolicLink()); });
    // Files in a protected folder drop out before the question, since agreeing couldn't delete
    // them. They still make the result `failed`.
    const bool areAllFree = std::erase_if (files, [] (auto& file) { return ! canBeWrittenTo (file.getParentDirectory()); }) == 0;

    // A no leaves the remaining files alone, but what is already in the trash stays there.
    if (! files.empty() && ! mayGoForGood (files))
        return areAllFree ? Deletion::refused : Deletion::failed;

    // Counting visits every file, so one that can't be deleted doesn't stop the others.
    const bool areGone = std::ranges::count_if (files, [] (auto& file) { return ! file.deleteFile(); }) == 0;
    return areAllFree && areGone ? Deletion::finished : Deletion::failed;
}
