/*
 * Works out where textures, patterns, blends and presets belong, and tells whether two texture
 * files are the same one. Names of volumes pass through folderFor, which makes a single legal
 * folder name of them; the two libraries lie where the preferences say, or else in the catalog
 * location. additionsTo maps a library's folder to one of the user's own, and writableInLibrary
 * chooses between the two. Paths are worked out at each call, so a changed preference counts from
 * the next one.
 */
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/PackageFiles.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileTime.h>
#include <kit/files/WritableFolder.h>
#include <platform/desktop/SameName.h>
#include <toolkit/ForeignName.h>

using juce::File;
using juce::String;

// The name comes from a disc, and must not lead elsewhere. An earlier version made some that other programs take for an order.
static File folderFor (const String& volume, const File& library)
{
    // Separators are taken out, then leading dots and blanks: "../A" becomes "A", and ".." becomes
    // nothing and so "Untitled".
    const auto name = File::createLegalFileName (volume).trimCharactersAtStart (". ");
    const auto folder = library.getChildFile (name.isNotEmpty() ? name : String ("Untitled"));
    const auto plain = folder.getSiblingFile (ForeignName::withoutOrder (folder.getFileName()));
    // A folder that is there under its former name stays in use; only a new one gets the plain
    // name.
    return plain == folder || folder.exists() ? folder : plain;
}

static File libraryFolder (Utilities::PathType type, const char* usualName)
{
    const auto chosen = Utilities::ReadKorvaneDefaultPathFromPreference (type);
    return File::isAbsolutePath (chosen) ? File (chosen) : Utilities::getCatalogLocation().getChildFile (usualName);
}

File getTextureFolder()                            { return libraryFolder (Utilities::kTexturePath, "Textures"); }
File getPatternFolder()                            { return libraryFolder (Utilities::kPatternPath, "Patterns"); }
File getStandardTextureFolder()                    { return getTextureFolder().getChildFile ("Standard"); }
File textureFolderOf (const String& volume)        { return folderFor (volume, getStandardTextureFolder()); }

// A collection can have any name, and what lies in these folders is the user's, or another volume's.
File collectionFolderOf (const String& volume)
{
    const auto folder = folderFor (volume, getTextureFolder());
    const char* const ofLibrary[] { "My", "Standard", "Downloaded", "Draft", "Community" };
    const bool isTaken = std::ranges::any_of (ofLibrary, [&] (auto* name) { return desktop::areAlike (folder.getFileName(), name); });
    // A collection called Draft goes to "Draft (Collection)".
    return isTaken ? folder.getSiblingFile (folder.getFileName() + " (Collection)") : folder;
}

// Keeps the path below the library: Standard/A in the textures becomes
// Additions/Textures/Standard/A in the catalog location.
File additionsTo (const File& folder)
{
    const std::pair<File, const char*> libraries[] { { getTextureFolder(), "Textures" }, { getPatternFolder(), "Patterns" },
                                                     { getTextureFolder().getSiblingFile ("Grainblend"), "Grainblend" } };

    for (const auto& [library, name] : libraries)
        if (const auto own = Utilities::getCatalogLocation().getChildFile ("Additions").getChildFile (name); folder == library)
            return own;
        else if (folder.isAChildOf (library))
            return own.getChildFile (folder.getRelativePathFrom (library));

    return {};
}

File writableInLibrary (const File& folder)
{
    // Blends lie beside the textures, so the texture library stands for their drive too.
    const auto own = additionsTo (folder), library = folder.isAChildOf (getPatternFolder()) ? getPatternFolder() : getTextureFolder();
    return own == File() || Utilities::isOnMissingDrive (library) ? folder : writableFolder (folder, own);
}

File findLibraryAway (const File& folder)
{
    // The catalog is tried first, so for a library inside a catalog that is away the catalog is
    // the answer.
    for (const auto& library : { File (Utilities::getDefaultKorvane3CatalogPath()), getTextureFolder(), getPatternFolder() })
        if ((folder == library || folder.isAChildOf (library)) && Utilities::isOnMissingDrive (library))
            return library;

    return {};
}

File getPresetsFolder()                           { return File (Utilities::getSkinSpecificFolder()).getChildFile ("Fonts"); }

File presetFolderOf (const String& volume)
{
    return folderFor (volume, getPresetsFolder()).getChildFile ("Standard");
}

String idOfTexture (const File& package)
{
    QFFileReader reader;
    const auto info = reader.LoadFile (package.getFullPathName()) ? PackageFiles::readInfo (reader) : nullptr;
    return info != nullptr ? info->getStringAttribute ("UniqueID") : String();
}

static bool isTexture (const File& file)    { return file.hasFileExtension ("tzTexture;tzPattern"); }

bool haveSameId (const File& texture, const File& other)
{
    // An empty id never matches, so two packages that can't be read don't count as the same.
    const auto id = isTexture (other) ? idOfTexture (texture) : String();
    return id.isNotEmpty() && idOfTexture (other) == id;
}

bool keepsAge (const File& written, const File& replaced, const std::function<bool()>& makeWay)
{
    const bool isSameTexture = isTexture (replaced) && idOfTexture (written) == idOfTexture (replaced);
    // Has to be read before makeWay, which moves the replaced file aside.
    const auto former = isSameTexture ? Utilities::getTimeOf (replaced) : std::nullopt;

    if (! makeWay())
        return false;

    if (former)
    {
        constexpr long tick = 1000, half = 500'000'000;    // ns; an install that is undone tells both by their sizes and times
        // Adds in the first half of a second and subtracts in the second, so the nanoseconds stay
        // in range without a carry: 200 becomes 1200, and 999'999'999 becomes 999'998'999.
        Utilities::giveTime (written, { former->tv_sec, former->tv_nsec + (former->tv_nsec < half ? tick : -tick) });
    }

    return true;
}

File besideOther (const File& usual, const String& owner)
{
    // "Grain.tzTexture" of owner A becomes "Grain (A).tzTexture" in the same folder.
    const ForeignName name (usual.getFileNameWithoutExtension() + " (" + owner + ")" + usual.getFileExtension());
    return name.in (usual.getParentDirectory());
}
