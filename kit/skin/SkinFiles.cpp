/*
 * Turns a skin's name into the paths of its folder, archive and preview, and works on those. For
 * an unfit name the constructor leaves them empty, and the methods then find nothing to do.
 * unpack() fills a folder beside the skin's and moves the result into place only once its profile
 * can be read.
 */
#include <kit/skin/SkinFiles.h>
#include <kit/files/ForeignFileNames.h>
#include <markupscan/ForeignXml.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/Trash.h>
#include <widgetry/skin/SkinSelector.h>

using juce::File;
using juce::String;

// On a volume that tells case apart, "dark" still finds "Dark". With no match the path has the
// name as given, so that it can be created.
static File findIgnoringCase (const File& folder, const String& name)
{
    for (auto& child : folder.findChildFiles (File::findFilesAndDirectories, false))
        if (child.getFileName().equalsIgnoreCase (name))
            return child;

    return folder.getChildFile (name);
}

bool SkinFiles::isFitName (const String& name)
{
    // Names that mean something else in the skins folder are refused: remove() on a skin
    // "Previews" would delete the pictures of all skins, and "A.zip" is the archive of "A".
    return name.isNotEmpty() && Utilities::asFileName (name) == name && ! name.startsWithChar ('.') && ! name.containsChar ('\\')
        && ! isDefault (name)
        && ! name.equalsIgnoreCase ("Previews") && ! name.endsWithIgnoreCase (".xml") && ! name.endsWithIgnoreCase (".zip");
}

SkinFiles::SkinFiles (const String& name)
{
    const auto skins = SkinSelector::getSkinsFolder();

    if (isDefault (name))
        preview = findIgnoringCase (desktop::Folders::resources (desktop::Program::korvane).getChildFile ("Shared/Skins/Previews"),
                                    name + ".png");

    if (isFitName (name))
    {
        folder = findIgnoringCase (skins, name);
        archive = findIgnoringCase (skins, name + ".zip");
        preview = findIgnoringCase (skins.getChildFile ("Previews"), name + ".png");
    }
}

static bool hasProfile (const File& folder)    { return xml::parseForeign (folder.getChildFile ("Skin.xml")) != nullptr; }

bool SkinFiles::canBeRead() const         { return folder != File() && hasProfile (folder); }
bool SkinFiles::needsUnpacking() const    { return archive.existsAsFile() && ! canBeRead(); }

void SkinFiles::remove() const
{
    // Empty for the default skin as well, whose preview is part of the program's resources and
    // must stay.
    if (folder != File())
        for (auto& file : { archive, preview, folder })
            desktop::removePrivateFolder (file);
}

bool SkinFiles::unpack (const KvZipImageCreator::Progress& progress) const
{
    if (folder == File())
        return false;

    // No skin can have this name, since isFitName() refuses a leading dot.
    const auto beside = folder.getSiblingFile (".unpacking");
    const bool isUnpacked = desktop::removePrivateFolder (beside) && KvZipImageCreator::decompress_internal (archive, beside, progress);
    const auto own = findIgnoringCase (beside, folder.getFileName());

    // One that can't be read can hold pictures of the user's, and a slip of his in the profile.
    const auto makeWay = [&] { return ! (folder.exists() || folder.isSymbolicLink()) || desktop::moveOutOfWay (folder) != File(); };
    // The order counts: the old folder is moved away only after the new one has proved readable.
    const bool isInPlace = isUnpacked && hasProfile (own) && makeWay() && own.moveFileTo (folder);
    desktop::removePrivateFolder (beside);
    return isInPlace;
}
