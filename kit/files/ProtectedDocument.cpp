/*
 * Looks at what a document's path leads to, and asks before something there is replaced.
 */
#include <kit/files/ProtectedDocument.h>
#include <platform/FileMode.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/ShownNames.h>
#include <platform/desktop/UsersLinks.h>
#include <widgetry/dialogs/MessageDialog.h>

bool Utilities::isProtected (const juce::File& file)
{
    // The link is followed first, as the mode that counts is that of the file behind it.
    const auto real = desktop::behindLink (file);
    const desktop::FileMode mode (real);
    constexpr mode_t anybodyMayWrite = 0222;
    // Mode 0444 counts as protected even for root, who could write anyway. A file of somebody else
    // with 0644 passes the first test and is caught by the second.
    return mode.isFile() && ((mode.get() & anybodyMayWrite) == 0 || ! real.hasWriteAccess());
}

bool Utilities::leadsNowhere (const juce::File& file)    { return file.isSymbolicLink() && ! file.exists(); }

juce::String Utilities::tellWhereItLeads (const juce::File& link)
{
    return desktop::asShown (link) + " leads to " + desktop::asShown (link.getLinkedTarget())
         + ", which can't be found. Please connect its drive, or choose another name.";
}

bool Utilities::mayReplace (const juce::File& document, const juce::File& place, const juce::String& question)
{
    using namespace desktop::usersLinks;
    constexpr int yes = 1;
    const auto links = isWhereNamed (document, place) || leadToDocument (document) ? juce::String() : tellOthers (document, toDocuments);

    if (showErrorMessageDialog (TzDialogNotification, links + (links.isEmpty() ? "" : "\n\n") + question, kButtonsYesNoClicked) != yes)
        return false;

    // Noted only after "Yes", and only when the question has named the links.
    if (links.isNotEmpty())
        agreeToShown (document, toDocuments);

    return true;
}
