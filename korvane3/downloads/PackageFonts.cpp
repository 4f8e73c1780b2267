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
static std::vector<FontHandler> findFontsOf (const File& package)
{
    const auto folder = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (package.getFileNameWithoutExtension());
    auto fonts = folder.findChildFiles (File::findFiles, false, "*.otf;*.OTF");

    if (fonts.isEmpty())
        fonts = folder.findChildFiles (File::findFiles, false, "*.ttf;*.TTF");

    fonts.sort();
    std::vector<FontHandler> found;

    for (const auto& font : fonts)
        if (const auto face = font.withFileExtension ("phf"); face.existsAsFile())
            found.emplace_back (font, face);

    return found;
}

void installFontsOf (const std::vector<File>& packages)
{
    constexpr int mostAsked = 20;    // a stranger's package can have thousands. The others can be installed from their cells
    int asked = 0;

    for (const auto& package : packages)
        for (const auto& font : findFontsOf (package))
            if (++asked > mostAsked)
            {
                if (TzDPreferences::GetInstance()->installsFonts)
                    font.installUnasked();
            }
            else if (isWanted (font, package.getFileNameWithoutExtension()))
            {
                install (font);
            }
}
