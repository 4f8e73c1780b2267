/*
 * Decides whether a font file may go into the folder of installed fonts, puts it there, and words
 * what the user is told if it doesn't. Most checks compare the font with the file of its name in
 * that folder, or with what the desktop's font functions know. FontHandler::install repeats the
 * decisive ones on a copy of its own, and only that copy takes the place. As it returns a mere
 * bool, getRefusal and tellKeptOff work out the reason anew afterwards. LeavingFonts compares the
 * fonts from when it was made with those that are there when tell runs.
 */
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/SmallJob.h>
#include <korvane3/catalog/packages/Holders.h>
#include <kit/files/FirstLines.h>
#include <motionstage/text/glyphs/QFontFace.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FontInstall.h>

using desktop::Fonts;
using juce::File;
using juce::String;

// The file's name serves until a face file that can be read gives a full name. isAskedAbout hangs
// on whether a face was passed, not on whether it could be read: with a face that is missing, the
// checks against other families still run, then with the file's name.
FontHandler::FontHandler (const File& f, const File& face) : font (f), name (f.getFileNameWithoutExtension()), isAskedAbout (face != File())
{
    if (const auto described = face.existsAsFile() ? QFontData::fromFile (face) : nullptr; described != nullptr
         && described->fullName.isNotEmpty())
        name = described->fullName;
}

std::map<File, juce::uint64> LeavingFonts::findInstalled()
{
    std::map<File, juce::uint64> fonts;

    for (const auto& font : Fonts::folder().findChildFiles (File::findFiles, false))
        fonts.emplace (font, font.getFileIdentifier());

    return fonts;
}

String LeavingFonts::tell() const
{
    constexpr int mostNamed = 10;
    juce::StringArray families, replaced, told;

    // Fonts that were leaving already when this object was made are passed over, and several files
    // of one family are named once.
    for (const auto& font : Fonts::findLeaving())
        if (! before.contains (font))
            families.addIfNotAlreadyThere (Fonts::familyOf (font));

    // Replaced means that the path was there before and now has another identifier. New paths, and
    // those that have gone, don't count here.
    for (const auto& [font, identifier] : findInstalled())
        if (const auto former = installed.find (font); former != installed.end() && former->second != identifier)
            replaced.addIfNotAlreadyThere (Fonts::familyOf (font));

    if (! families.isEmpty())
        told.add ("These fonts go as well when Korvane ends. Documents that use them will look different:\n"
                  + firstLines (families, mostNamed));

    if (! replaced.isEmpty())
        told.add ("What you still have has other fonts of these names, which are in use now. Documents may look different:\n"
                  + firstLines (replaced, mostNamed));

    return told.joinIntoString ("\n\n");
}

bool FontHandler::IsFontInstalled (const String& fileName)    { return Fonts::isInstalled (fileName); }

bool FontHandler::AddFont (const File& file)
{
    // A font that can't be activated still counts as added if one of its file name is installed.
    // Only the name is asked for, not the content.
    return Fonts::activate (file) != 0 || Fonts::isInstalled (file.getFileName());
}

bool FontHandler::isAnotherInstalled() const
{
    const auto installed = Fonts::folder().getChildFile (font.getFileName());
    // The bytes decide, so another release of the same font is another one too.
    return installed.existsAsFile() && ! installed.hasIdenticalContentTo (font);
}

bool FontHandler::isNameTaken() const
{
    const auto installed = Fonts::folder().getChildFile (font.getFileName());
    // Comparing the file with itself shows whether it has a family at all. Without this, a damaged
    // file would seem to be of another family, and would block the sound font that could replace
    // it.
    const bool isSound = Fonts::areOfOneFamily (installed, installed);    // a damaged one has none
    return isSound && ! Fonts::areOfOneFamily (font, installed);
}

bool FontHandler::isInstalledByUser() const
{
    const auto installed = Fonts::folder().getChildFile (font.getFileName());
    return IsFontInstalled() && installed.hasIdenticalContentTo (font) && Holders ({}).nameBringers (installed).empty();
}

// The first reason that holds is told, so the order of the checks matters. The last text is what
// is left when none of them finds anything, for instance because the copying or the renaming
// failed.
String FontHandler::getRefusal() const
{
    if (isNameTaken())
        return "The font " + name + " was not installed, as you have another one with the file name " + font.getFileName() + ".";

    if (const auto twin = Fonts::findTwin (font); twin != File())
        return "The font " + name + " was not installed, as most programs couldn't tell it from the one in the file " + twin.getFileName()
             + ".";

    if (const auto harm = Fonts::findHarm (font); harm.isNotEmpty())
        return "The font " + name + " is damaged and was not installed. " + harm;

    if (! Fonts::areNamesReadInTime (font))
        return "The font " + name + " was not installed, as it takes too long to read.";

    if (! Fonts::areAllNamed (font))
        return "The font " + name + " was not installed, as it has no name of its own.";

    if (wouldBeUsual())
        return "The font " + name + " was not installed, as all programs would write their usual texts with it.";

    if (isOfOther())
        return "The font " + name + " was not installed, as documents would be drawn with it that another font draws now.";

    return "You do not have adequate rights to install " + name
         + " font to the Fonts folder. Please log-in as an Administrator and try again.";
}

// True means that the font is in its place or that isNeedless found that it needn't be. A caller
// that must tell these apart has to ask further, as installFonts does with tellKeptOff.
bool FontHandler::install (bool (*isNeedless) (const File&)) const
{
    const auto installed = Fonts::folder().getChildFile (font.getFileName());
    installed.getParentDirectory().createDirectory();
    const desktop::WorkFolder work (installed);    // on its drive: on a full one the font that is there stays
    // The copy keeps the file name, since isNameTaken looks up the installed font by it.
    const FontHandler copy (work.get().getChildFile (font.getFileName()));

    try
    {
        // From here on the copy is checked, not the source, so what passes is just what gets
        // installed, even if the source changes or its disc is ejected meanwhile.
        if (! work.isThere() || ! Fonts::copyToCheck (font, copy.font))
            return false;

        // This has to come before the refusals: a font that is needless counts as a success,
        // though it might be of a usual family as well.
        if (isNeedless (copy.font))
            return true;

        if (Fonts::isOfUsualFamily (copy.font) || (isAskedAbout && Fonts::isOfKnownFamilyBeside (copy.font, name)))
            return false;

        // The one that is there may be of the same family, and better.
        if (copy.isNameTaken() || Fonts::findTwin (copy.font, font.getParentDirectory()) != File()
             || Fonts::findHarm (copy.font).isNotEmpty() || ! Fonts::areNamesReadInTime (copy.font) || ! Fonts::areAllNamed (copy.font)
             || ! MadeForVolume::makeWay (copy.font, installed) || ! desktop::inPlace::rename (copy.font, installed))
            return false;
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (String::fromUTF8 (error.what()));
        return false;
    }

    // Only a font that has just taken its place gets here. Needless ones have returned above, with
    // the folder unchanged.
    Fonts::refresh();
    return true;
}

bool FontHandler::InstallFont (bool replaces) const
{
    // An installed font that isn't to be replaced ends this at the left side, untouched and as a
    // success. Otherwise only a family of the system makes the install needless.
    return (IsFontInstalled() && ! replaces) || install (Fonts::isOfSystemFamily);
}

bool FontHandler::wouldBeUsual() const
{
    try
    {
        // Follows the order in install, where a family of the system returns before the usual ones
        // are refused. Without the second test getRefusal could name a reason that wasn't the one.
        return Fonts::isOfUsualFamily (font) && ! Fonts::isOfSystemFamily (font);
    }
    catch (const desktop::Error&)    // the system has no list of its fonts yet
    {
        return false;
    }
}

bool FontHandler::isOfOther() const
{
    try
    {
        return isAskedAbout && Fonts::isOfKnownFamilyBeside (font, name);
    }
    catch (const desktop::Error&)    // the system has no list of its fonts yet
    {
        return false;
    }
}

bool FontHandler::installUnasked() const
{
    // A twin whose file name differs in nothing but the extension: for Sample.ttf, an installed
    // Sample.otf gives "Sample" on both sides.
    const auto isInOtherFormat = [this]
    {
        return Fonts::findTwin (font).getFileNameWithoutExtension() == font.getFileNameWithoutExtension();
    };
    // Only the last of the three writes to the font folder. There any known family makes the
    // install needless, where InstallFont asks for one of the system; that keeps the user's
    // documents as they are.
    return (IsFontInstalled() && ! isNameTaken()) || isInOtherFormat() || install (Fonts::isOfKnownFamily);
}

bool FontHandler::isKeptOff() const
{
    try
    {
        return ! IsFontInstalled() && Fonts::isOfKnownFamily (font) && ! Fonts::isOfSystemFamily (font);
    }
    catch (const desktop::Error&)    // the system has no list of its fonts yet
    {
        return false;
    }
}

// Of another package, which may be a stranger's. One in another format can have come together with this one.
bool FontHandler::isAnotherInUse() const
{
    // A twin is looked for only if no file of this name is installed. If Sample.otf is the twin of
    // Sample.ttf, and the same Sample.otf lies beside this font too, both came together and it
    // isn't another's.
    const auto twin = IsFontInstalled() ? File() : Fonts::findTwin (font);
    return isAnotherInstalled() || (twin != File() && ! font.getSiblingFile (twin.getFileName()).hasIdenticalContentTo (twin));
}

String FontHandler::tellKeptOff() const
{
    // If both reasons hold, the font that is in use is named. No reason gives an empty text, which
    // installFonts drops.
    const String reason = isAnotherInUse() ? "you have another one of that name, with which documents are drawn"
                        : isKeptOff()      ? "documents would be drawn with it that another font draws now" : "";
    return reason.isEmpty() ? String()
                            : "The font " + name + " was not installed for all programs, as " + reason + ". It is in "
                              + font.getParentDirectory().getFullPathName() + ".";
}

// A search by a pattern would tell capitals apart.
juce::Array<File> findFontsIn (const File& folder)
{
    // Links are not followed, so one that points to a folder above can't lead the search in
    // circles.
    auto files = folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no);
    files.removeIf ([] (auto& file) { return ! file.hasFileExtension ("ttf;otf"); });
    // findFontOf takes the first match, which must not depend on the order in which a drive lists
    // its files.
    files.sort();
    return files;
}

File findFontOf (const File& previews)
{
    const auto fonts = findFontsIn (previews);

    // The extension is the outer loop, so a suitable otf wins over each ttf wherever they lie: of
    // A.ttf and B.otf it is B.otf.
    for (auto* extension : { "otf", "ttf" })
        for (const auto& font : fonts)
            if (const auto name = font.getFileNameWithoutExtension();
                font.hasFileExtension (extension) && ! name.startsWithIgnoreCase ("Utility") && ! name.equalsIgnoreCase ("KOL"))
                return font;

    return {};
}

void installFonts (const std::vector<File>& fonts)
{
    KvComnEventsThread::runModally ("Installing Fonts...", [&] (KvComnEventsThread& thread)
    {
        juce::StringArray refusals;

        // A cancel takes effect between two fonts; the one that is being installed is finished
        // first.
        for (size_t i = 0; i < fonts.size() && ! thread.threadShouldExit(); ++i)
        {
            const FontHandler font (fonts[i]);
            // Made without a face, so the checks that need isAskedAbout are off here.
            refusals.add (font.installUnasked() ? font.tellKeptOff() : font.getRefusal());

            thread.setProgress ((i + 1.0) / double (fonts.size()));
        }

        refusals.removeEmptyStrings();
        return refusals.joinIntoString ("\n\n");
    }, true);
}
