/*
 * Offers the fonts that lie in the catalog folders of packages for installation in the system, and
 * records for each package which of them it brought. A run over several packages gathers the fonts
 * of each, asks for the first ones singly and once for the rest, then installs. A single font
 * given by the caller skips the offer, and is asked about only where its name or an installed one
 * matters. In both cases the record object has to exist before the install and is written after
 * it.
 */
#include <korvane3/downloads/PackageFonts.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <kit/ProgramFolders.h>
#include <platform/desktop/FontInstall.h>
#include <widgetry/dialogs/MessageDialog.h>

using juce::File;
using juce::String;

// The system draws "Arial" with another font as long as it has none. Who wasn't asked about the font by its name hears of that first.
static bool mayTakeItsName (const FontHandler& font)
{
    const auto question = "Documents in all programs that name the font " + font.GetTTFName().quoted() + " would be drawn with this one "
                          "from now on. Do you want to install it?";
    return ! font.isKeptOff() || Utilities::showErrorMessageDialog (TzDialogConfirmation, question, Utilities::kButtonsYesNoClicked) == 1;
}

static bool isWanted (const FontHandler& font, const String& packageName)
{
    // A reference, because the dialog gets its address: what it writes there is the preference
    // itself, and counts from the next font on.
    auto& all = TzDPreferences::GetInstance()->installsFonts;

    if (all)
        return mayTakeItsName (font);

    const auto question = "The Font - " + packageName + " also includes a matching System Font - " + font.GetTTFName()
                        + ".\n\nDo you wish to install?";
    return Utilities::showErrorMessageDialog (TzDialogConfirmation, question, Utilities::kButtonsYesNoCheck, &all,
                                              "Automatically Install all System Font in future.") == 1;
}

// Asks only where the font is there and its name isn't taken. With a taken name InstallFont is
// tried at once, and its refusal is what the user sees.
static void install (const FontHandler& font)
{
    const bool isThere = font.IsFontInstalled();
    const auto name = font.GetTTFName().quoted();
    const auto question = font.isAnotherInstalled()
                              ? "You have another font " + name + ". Your documents in all programs would change, and the one that "
                                "you have would go to the trash. Do you want to replace it?"
                              : "The Font you are trying to install " + name + " is already installed. Would you like to re-install?";

    // Where it can't take the place, there is nothing to ask.
    if (isThere && ! font.isNameTaken()
         && Utilities::showErrorMessageDialog (TzDialogConfirmation, question, Utilities::kButtonsYesNoClicked) != 1)
        return;

    if (! font.InstallFont (isThere))
        Utilities::showErrorMessageDialog (TzDialogNotification, font.getRefusal());
}

// What is installed goes with the package. What the user had put there himself stays his, also when he installs the same one again.
class FontsOfPackage
{
public:
    FontsOfPackage (const File& p, const juce::Array<File>& f) : package (p), fonts (f)
    {
        // This must run before the install: afterwards a font that was the user's own could no
        // longer be told from one that the package brought.
        fonts.removeIf ([] (auto& font) { return FontHandler (font).isInstalledByUser(); });
    }

    // Goes by what lies in the font folder now, not by the answers given: a declined or failed
    // font has no identical file there and is left out. So it can be called again after later
    // installs.
    void note() const
    {
        // Made at the first match, so that for a package without any nothing is kept.
        std::optional<BroughtFiles> brought;

        for (const auto& font : fonts)
            if (const auto installed = desktop::Fonts::folder().getChildFile (font.getFileName()); installed.hasIdenticalContentTo (font))
                (brought ? *brought : brought.emplace (package)).add (installed);

        if (brought)
            brought->keep();
    }

private:
    const File package;
    juce::Array<File> fonts;
};

void installSystemFont (const File& font)
{
    const auto package = BroughtFiles::findPackageIn (font);    // nothing: it is a volume's
    const FontsOfPackage brought (File::createFileWithoutCheckingPath (package), { font });

    if (const FontHandler handler (font, font.withFileExtension ("phf")); mayTakeItsName (handler))
        install (handler);

    if (package.isNotEmpty())
        brought.note();
}

// Only those that match a face of the program's own, and of two formats the newer one.
static juce::Array<File> findFontsOf (const File& package)
{
    const auto folder = File (Utilities::getDefaultKorvane3CatalogPath()).getChildFile (package.getFileNameWithoutExtension());
    auto fonts = folder.findChildFiles (File::findFiles, false, "*.otf;*.OTF");

    if (fonts.isEmpty())
        fonts = folder.findChildFiles (File::findFiles, false, "*.ttf;*.TTF");

    fonts.removeIf ([] (auto& font) { return ! font.withFileExtension ("phf").existsAsFile(); });
    // The order decides which fonts are asked for singly and which fall to the rest, so it must
    // not hang on how the folder lists them.
    fonts.sort();
    return fonts;
}

static bool areAllWanted (size_t number)
{
    const auto many = number == 1 ? String ("one more matching System Font") : String (number) + " more matching System Fonts";
    return TzDPreferences::GetInstance()->installsFonts
        || Utilities::showErrorMessageDialog (TzDialogConfirmation, "Your downloads also include " + many + ".\n\nDo you wish to install "
                                                                        + (number == 1 ? "it?" : "them all?"), Utilities::kButtonsYesNo) == 1;
}

void installFontsOf (const std::vector<File>& packages)
{
    constexpr int mostAsked = 20;    // one by one. A stranger's package can have thousands
    // Counts over all packages, not for each. With 15 fonts in the first and 10 in the second, all
    // 15 and 5 of the second are asked for singly, and the last 5 go to others.
    int asked = 0;
    std::vector<File> others;
    std::vector<FontsOfPackage> brought;

    for (const auto& package : packages)
    {
        const auto fonts = findFontsOf (package);
        // Before the loop below, as the constructor looks at what the user has installed so far.
        brought.emplace_back (package, fonts);

        for (const auto& font : fonts)
            if (++asked > mostAsked)
                others.push_back (font);
            else if (const FontHandler handler (font, font.withFileExtension ("phf")); isWanted (handler, package.getFileNameWithoutExtension()))
                install (handler);

        brought.back().note();
    }

    if (others.empty() || ! areAllWanted (others.size()))
        return;

    installFonts (others);

    // A second time for each package, since the fonts in others weren't there at the first.
    for (const auto& one : brought)
        one.note();
}
