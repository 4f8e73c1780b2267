#include <korvane3/downloads/PackageFonts.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <kit/ProgramFolders.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static bool isWanted (const FontHandler& font, const String& packageName)
{
    auto& all = TzDPreferences::GetInstance()->installsFonts;

    if (all)
        return true;

    const auto question = "The Font - " + packageName + " also includes a matching System Font - " + font.GetTTFName()
                        + ".\n\nDo you wish to install?";
    return Utilities::showErrorMessageDialog (TzDialogConfirmation, question, Utilities::kButtonsYesNoCheck, &all,
                                              "Automatically Install all System Font in future.") == 1;
}

static void install (const FontHandler& font)
{
    const bool isThere = font.IsFontInstalled();
    const auto name = font.GetTTFName().quoted();
    const auto question = font.isAnotherInstalled()
                              ? "You have another font " + name + ". Your documents in all programs would change. Do you want to replace it?"
                              : "The Font you are trying to install " + name + " is already installed. Would you like to re-install?";

    // Where it can't take the place, there is nothing to ask.
    if (isThere && ! font.isNameTaken()
         && Utilities::showErrorMessageDialog (TzDialogConfirmation, question, Utilities::kButtonsYesNo) != 1)
        return;

    if (! font.InstallFont (isThere))
        Utilities::showErrorMessageDialog (TzDialogNotification, font.getRefusal());
}

void installSystemFont (const File& font)    { install (FontHandler (font, font.withFileExtension ("phf"))); }

// Only those that match a face of the program's own, and of two formats the newer one.
void installFontsOf (const File& package)
{
    const auto name = package.getFileNameWithoutExtension();
    const auto folder = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (name);
    auto fonts = folder.findChildFiles (File::findFiles, false, "*.otf;*.OTF");

    if (fonts.isEmpty())
        fonts = folder.findChildFiles (File::findFiles, false, "*.ttf;*.TTF");

    fonts.sort();

    for (const auto& font : fonts)
        if (const auto face = font.withFileExtension ("phf"); face.existsAsFile())
            if (const FontHandler handler (font, face); isWanted (handler, name))
                install (handler);
}
