#include <korvane3/downloads/PackageFonts.h>
#include <korvane3/downloads/TzDPreferences.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Fonts.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

static bool isWanted (const File& font, const String& packageName)
{
    auto& all = TzDPreferences::GetInstance()->installsFonts;
    return all || Utilities::showErrorMessageDialog (TzDialogConfirmation, "The Font - " + packageName + " also includes a matching System Font - " + font.getFileName()
                                                     + ".\n\nDo you wish to install?", Utilities::kButtonsYesNoCheck, &all, "Automatically Install all System Font in future.") == 1;
}

void installSystemFont (const File& font)
{
    const auto name = font.getFileNameWithoutExtension();

    if (desktop::Fonts::isInstalled (font.getFileName())
         && Utilities::showErrorMessageDialog (TzDialogConfirmation, "The Font you are trying to install " + name.quoted() + " is already installed. Would you like to re-install?",
                                               Utilities::kButtonsYesNo) != 1)
        return;

    try
    {
        desktop::Fonts::folder().createDirectory();
        desktop::copy (font, desktop::Fonts::folder().getChildFile (font.getFileName()));
        desktop::Fonts::refresh();
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        Utilities::showErrorMessageDialog (TzDialogNotification, "You do not have adequate rights to install " + name
                                           + " font to the Fonts folder. Please log-in as an Administrator and try again.");
    }
}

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
        if (font.withFileExtension ("phf").existsAsFile() && isWanted (font, name))
            installSystemFont (font);
}
