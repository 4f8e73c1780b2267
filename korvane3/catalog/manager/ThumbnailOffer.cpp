/*
 * Checks whether a pack is worth an offer, then asks later on the message thread and passes a yes
 * to ConnectTofetchwarden(). The set of packs already offered lasts until the program ends.
 */
#include <korvane3/catalog/manager/ThumbnailOffer.h>
#include <korvane3/catalog/manager/ThumbnailCheck.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Programs.h>
#include <widgetry/dialogs/MessageDialog.h>

void offerMissingThumbnails (const juce::File& pack)
{
    static std::set<juce::File> offered;
    auto& isWanted = KvUserPreferences::getInstance()->general().notifyOnCorruptBatchImage;

    // The server knows the folders of lines, not those of volumes that share a number.
    const bool isOfLine = pack.getParentDirectory().getParentDirectory() == juce::File (Utilities::getProductSpecificFolder());

    // insert() comes last, so a pack that fails an earlier test isn't remembered and can still be
    // offered later.
    if (! isWanted || ! pack.hasFileExtension ("tpk") || ! isOfLine || ! desktop::Programs::file (desktop::Program::updates).existsAsFile()
         || ! offered.insert (pack).second)
        return;

    juce::MessageManager::callAsync ([&isWanted, pack]    // the grid is still at work
    {
        bool isEnough = false;
        // A pack at "AB/cd.tpk" below the product folder is requested as "AB/cd.tpk" in the folder
        // "AB".
        const auto folder = pack.getParentDirectory().getFileName();

        if (Utilities::showErrorMessageDialog (TzDialogNotification,
                                               "Thumbnail files either missing or corrupt. Would you like to download and restore these "
                                               "files?",
                                               Utilities::kButtonsYesNoDontShow, &isEnough) == 1)
            ConnectTofetchwarden ({ { folder + "/" + pack.getFileName(), folder } });

        // Ticking "don't show" switches the preference off, whichever button was pressed.
        isWanted = ! isEnough;
    });
}
