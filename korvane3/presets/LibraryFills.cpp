/*
 * A fill's place holds either a path or, for a package that isn't here, the marker "not
 * installed:" with an id and perhaps the contents. pointAt and relink look for the package by
 * these, and pointAtFound then settles the fill: it gets the package, keeps what it has, is named
 * by its id or is emptied. keepToLibrary, forgetThoseOfUser and forgetFolders use the same steps
 * for looks that come from others or go to them. SaveEffectsFile makes packages of plain pictures
 * and remembers them in PackedPictures, which relink asks first when an older state of a text
 * comes back.
 */
#include <korvane3/presets/LibraryFills.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/queries/PresetPackages.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/presets/LYPresetData.h>
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/presets/StarterLibrary.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/ProgramFolders.h>
#include <motionstage/effects/textures/FillPicture.h>
#include <motionstage/effects/textures/ImageFillEffect.h>
#include <motionstage/packages/PackagePictures.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Folders.h>
#include <platform/media/InTime.h>

using juce::File;
using juce::String;

// In the place of a path. It travels with copies of the effect, through the clipboard and the undo history. The name then tells where in the
// library the package is, as others can have its id.
static constexpr auto notInstalled = "not installed:";

LibraryHandler& LibraryFills::libraryOf (const Fill& fill)
{
    return fill.isPattern() ? K4LibraryManager::patterns() : K4LibraryManager::textures();
}

static constexpr auto beforeContents = "#";
static constexpr auto idNoted = "Unique_id", contentsNoted = "Contents";

// The id, and the contents if they are known
static std::pair<String, String> namedIn (const Fill& fill)
{
    // Without the marker this is empty, and so are both results.
    const auto text = fill.getPlace().fromFirstOccurrenceOf (notInstalled, false, false);
    const auto contents = text.fromLastOccurrenceOf (beforeContents, false, false);
    // fromLastOccurrenceOf returns the whole text when there is no "#", so the length alone could
    // take an id for contents. With "ab#" and a tail of the right length the id is "ab"; with a
    // tail of any other length the whole text is the id.
    const bool areThere = contents.length() == LibraryHandler::lengthOfContents && text.contains (beforeContents);
    return areThere ? std::pair (text.upToLastOccurrenceOf (beforeContents, false, false), contents) : std::pair (text, String());
}

String LibraryFills::idOf (const Fill& fill)
{
    // Tried from the cheapest to the dearest: the id in the marker, the library's own record of
    // the file, and last the package itself, which has to be read. A plain file has none.
    if (fill.getPlace().startsWith (notInstalled))
        return namedIn (fill).first;

    if (! fill.isFromPackage())
        return {};

    const auto id = libraryOf (fill).GetUniqueIdForFile (fill.getPlace());
    return id.isNotEmpty() ? id : TextureImporter (fill.getFile()).GetUniqueIdForTzX().trim();
}

String LibraryFills::contentsOf (const Fill& fill)
{
    // A fill with a plain path ends up in namedIn as well, which finds no marker and gives an
    // empty text.
    return fill.isFromPackage() ? libraryOf (fill).contentsOf (fill.getFile()) : namedIn (fill).second;
}

void LibraryFills::note (const Fill& fill, juce::XmlElement& element)
{
    // The id is written even when it is empty. pointAt ignores an empty one, so pointAtNoted then
    // leaves the fill alone.
    element.setAttribute (idNoted, idOf (fill));

    if (const auto contents = contentsOf (fill); contents.isNotEmpty())
        element.setAttribute (contentsNoted, contents);
}

void LibraryFills::pointAtNoted (const Fill& fill, const juce::XmlElement& element)
{
    pointAt (fill, element.getStringAttribute (idNoted), element.getStringAttribute (contentsNoted));
}

void LibraryFills::choose (const Fill& fill, const File& package)
{
    // A pattern is set to the source image that its package names, a texture to the small picture;
    // useWholePictures exchanges the latter for output.
    fill.set (package.getFullPathName(),
              fill.isPattern() ? TextureImporter (package).GetSourceImageNameForTzX() : String (Fill::smallPicture));
}

static void nameBy (const String& id, const String& contents, const Fill& fill)
{
    // Read before fill.set, which overwrites the path that the name in the library is derived
    // from.
    const auto name = fill.isFromPackage() ? LibraryFills::libraryOf (fill).nameOf (fill.getFile()) : fill.getName();
    // Contents of another length are left out, as namedIn wouldn't recognise them and would count
    // them as part of the id.
    const auto both = contents.length() == LibraryHandler::lengthOfContents ? id + beforeContents + contents : id;
    // Without an id nothing could find the package again, so place and name are both emptied.
    fill.set (id.isNotEmpty() ? notInstalled + both : String(), id.isNotEmpty() ? name : String());
}

static bool isNamedOnly (const Fill& fill)    { return fill.getPlace().startsWith (notInstalled); }

static File findPackage (const Fill& fill, const String& id, const String& contents, bool wasMissing)
{
    // In a fill that is only named, the place holds the marker and no path, so the name that
    // nameBy stored tells where to look.
    const auto named = isNamedOnly (fill) ? fill.getName() : fill.getPlace();
    return File (LibraryFills::libraryOf (fill).GetFileWithUniqueId (id, named, contents, wasMissing));
}

File LibraryFills::findMissing (const Fill& fill)    { return findPackage (fill, idOf (fill), contentsOf (fill), true); }

static bool isInLibrary (const Fill& fill)
{
    const auto isIn = [package = fill.getFile()] (const File& library)
    {
        return package.isAChildOf (library) || package.isAChildOf (additionsTo (library));
    };
    // Two roots count, each together with its folder of additions: the library for this kind of
    // fill and the path of the "Grainblend" extension.
    return fill.isFromPackage()
        && (isIn (LibraryFills::libraryOf (fill).getFolder()) || isIn (PresetUtilities::GetPathOnExtension ("Grainblend")));
}

// One outside the library may. Within it somebody else can have brought another one to its place.
static bool mayServe (const Fill& fill, const String& id, const String& contents)
{
    const auto isAnother = [&]
    {
        auto& library = LibraryFills::libraryOf (fill);
        // Contents that the library doesn't know prove nothing, so such a package isn't taken for
        // another one.
        return library.contentsOf (fill.getFile()).isNotEmpty() && ! library.hasContents (fill.getFile(), contents);
    };
    // The id is read from the package itself. The contents matter only if some are asked for and
    // the package lies within the library.
    return fill.isFromPackage() && TextureImporter (fill.getFile()).GetUniqueIdForTzX() == id
        && (contents.isEmpty() || ! isInLibrary (fill) || ! isAnother());
}

static void pointAtFound (const Fill& fill, const String& id, const String& contents, const File& package)
{
    using namespace LibraryFills;

    if (package != File())
    {
        // In a look from others the fill is emptied altogether, without even the id, so a later
        // relink can't bring the private package back.
        if (LookOfOthers::isRead() && isPrivate (package, id))
            return fill.set ({}, {});

        choose (fill, package);
        PicturesOfDocument::notePackage (package);

        // A package with the right id but other contents is still used, and the document notes the
        // difference. That takes contents known on both sides, and is left out for looks of
        // others.
        if (auto& library = libraryOf (fill); contents.length() == LibraryHandler::lengthOfContents && ! LookOfOthers::isRead()
             && library.contentsOf (package).isNotEmpty() && ! library.hasContents (package, contents))
            PicturesOfDocument::noteOtherTexture (package.getFileNameWithoutExtension(), library.contentsOf (package));
    }
    else if (! mayServe (fill, id, contents))
        nameBy (id, LookOfOthers::isRead() ? String() : contents, fill);    // what was shared has changed for that
}

void LibraryFills::pointAt (const Fill& fill, const String& id, const String& contents)
{
    // An empty id leaves the fill as it is.
    if (id.isNotEmpty())
        pointAtFound (fill, id, contents, findPackage (fill, id, contents, isNamedOnly (fill)));
}

bool LibraryFills::isMissing (const Fill& fill)
{
    // A texture that draws a composition has no file that could be missing.
    if (! fill.isPattern() && fill.texture->GetSourceComposition() != nullptr)
        return false;

    // A fill with no place at all isn't missing: it has nothing to look for.
    return fill.getPlace().startsWith (notInstalled) || (fill.getFile() != File() && ! desktop::isFile (fill.getFile()));
}

void LibraryFills::findByFileName (const Fill& fill)
{
    const auto wanted = fill.getFile();

    // Name and folder must both match: for a wanted "Wood/Oak", "Stone/Oak" is passed over. The
    // first match wins, and without one the fill keeps its old path.
    for (const auto& path : libraryOf (fill).GetAllItems())
        if (const File package (path); fill.isFromPackage() && package.getFileName() == wanted.getFileName()
             && package.getParentDirectory().getFileName() == wanted.getParentDirectory().getFileName())
            return choose (fill, package);
}

static void forEachBelow (const std::vector<Fill>& fills, const std::function<void (const Fill&)>& use)
{
    for (const auto& fill : fills)
        DrawnPicture::forEach (fill, [&] (const DrawnPicture& picture)
        {
            // Some drawn pictures have no fill, such as the overlays that keep deals with; they
            // are skipped here.
            if (picture.fill)
                use (*picture.fill);
        });
}

// The user's pictures that have become packages since the program was started. What a text was before, which "Undo" brings back, still
// names the pictures.
class PackedPictures
{
public:
    void add (const Fill& picture, const File& package)
    {
        const std::scoped_lock hold (mutex);
        // The time of the picture is stored with its package, so that find can tell whether the
        // file was changed afterwards. Packing the same picture again replaces the entry.
        packages[keyOf (picture)] = { package, picture.getFile().getLastModificationTime() };
    }

    // In place of one that is missing. One that was changed since is another picture.
    void find (const Fill& fill)
    {
        const std::scoped_lock hold (mutex);
        const auto found = packages.find (keyOf (fill));

        if (found == packages.end())
            return;

        // While the picture is there, the fill keeps it. If its time has changed, the entry is
        // dropped, or the old package would stand in for the new picture once that goes missing.
        if (! LibraryFills::isMissing (fill))
        {
            if (fill.getFile().getLastModificationTime() != found->second.saved)
                packages.erase (found);
        }
        else if (desktop::isFile (found->second.file))
            LibraryFills::choose (fill, found->second.file);
    }

private:
    struct Package
    {
        File file;
        juce::Time saved;    // the picture
    };

    // The same file can be packed both as a texture and as a pattern, into different libraries, so
    // the kind is part of the key.
    static std::pair<File, bool> keyOf (const Fill& fill)    { return { fill.getFile(), fill.isPattern() }; }

    std::mutex mutex;
    std::map<std::pair<File, bool>, Package> packages;
};

static PackedPictures& packedPictures()
{
    // Allocated and not destroyed, so it can still be used while other static objects are being
    // torn down.
    static auto& pictures = *new PackedPictures();    // to the very end
    return pictures;
}

bool LibraryFills::relink (const Composition& composition)
{
    const bool hasMoved = PicturesOfDocument::relink (composition);
    // The call stands to the left of ||, so the fills are relinked even when the first step has
    // already found something.
    return relink (Fill::allOf (composition)) || hasMoved;
}

bool LibraryFills::relink (const std::vector<Fill>& fills)
{
    bool hasFound = false;

    forEachBelow (fills, [&] (const Fill& fill)
    {
        // Taken before find, which may already mend the fill; that counts as found too. Fills that
        // aren't missing still go through find, so that it can drop entries for changed pictures.
        const bool wasMissing = isMissing (fill);
        packedPictures().find (fill);

        if (! wasMissing)
            return;

        // Plain pictures have no id, so only packages get this far.
        if (const auto id = idOf (fill); id.isNotEmpty())
            pointAtFound (fill, id, contentsOf (fill), findMissing (fill));

        hasFound |= ! isMissing (fill);
    });

    return hasFound;
}

//---- From others and to them

static void nameById (const Fill& fill)    { nameBy (LibraryFills::idOf (fill), LibraryFills::contentsOf (fill), fill); }

static void keep (const DrawnPicture& picture)
{
    if (! picture.fill)
    {
        // Links are resolved on both sides, so that the real locations are compared. An overlay
        // from outside the program's resources is cleared.
        const auto document = desktop::behindLinks (picture.getFile());

        if (! document.isAChildOf (desktop::behindLinks (desktop::Folders::resources())))
            picture.overlay->SetValue (String());
    }
    else if (! isInLibrary (*picture.fill))
    {
        const auto& fill = *picture.fill;
        // Has to be read before nameById, after which every fill with an id is only named.
        const bool wasMissing = isNamedOnly (fill);
        // This drops the path that the look brought along. A plain file has no id and ends up
        // empty; a package keeps its id and is then looked for in this machine's libraries.
        nameById (fill);

        if (const auto id = LibraryFills::idOf (fill), contents = LibraryFills::contentsOf (fill); id.isNotEmpty())
            pointAtFound (fill, id, contents, findPackage (fill, id, contents, wasMissing));
    }
}

void LibraryFills::keepToLibrary (const Composition& composition)               { DrawnPicture::forEach (composition, keep); }
void LibraryFills::keepToLibrary (const std::vector<Effect*>& effects)    { DrawnPicture::forEach (effects, keep); }

bool LibraryFills::isMadeByUser (const File& package, const String& id)
{
    // When it can't be told who made the package, it counts as the user's own.
    return Utilities::isMadeByUser (package).value_or (true) || NewKorvaneDB::wasMadeHere (id);
}

// He may have sorted what he has from elsewhere into a folder of his own.
bool LibraryFills::isPrivate (const File& package, const String& id)
{
    using namespace NewKorvaneDB;
    // A lambda, so that the product is only looked up when the other conditions haven't settled
    // the matter.
    const auto isOfVolume = [&] { return ! isRecorded (id) && GetProductDataOnFileUniqueId (id) != nullptr; };
    // One exception is enough to make a package not private: it is the program's, was shared from
    // here, was downloaded or belongs to a volume. substring (1) takes the dot off the extension,
    // so ".abc" is asked for as "abc".
    return isMadeByUser (package, id) && ! StarterLibrary::isOfProgram (id) && ! wasSharedFromHere (id)
        && ! wasDownloaded (id, package.getFileExtension().substring (1)) && ! isOfVolume();
}

static bool isOfUser (const DrawnPicture& picture)
{
    if (! picture.fill)
        return false;

    const auto id = [&] { return LibraryFills::idOf (*picture.fill); };    // which may open the package
    // A fill that is only named has no file, so the library is asked for one with its id. If there
    // is none, there is nothing of the user's to show and the answer is false.
    const File package (picture.isFromPackage() ? picture.getFile().getFullPathName()
                                                : LibraryFills::libraryOf (*picture.fill).GetFileWithUniqueId (id()));
    return package != File() && LibraryFills::isPrivate (package, id());
}

// Changes nothing: it only tells whether one of the fills shows a private package. After the first
// hit, isOfUser isn't called again, as it may have to open packages.
bool LibraryFills::nameThoseOfUser (const std::vector<Effect*>& effects)
{
    bool isAny = false;
    DrawnPicture::forEach (effects, [&] (const DrawnPicture& picture) { isAny = isAny || isOfUser (picture); });
    return isAny;
}

void LibraryFills::forgetThoseOfUser (const std::vector<Effect*>& effects)
{
    DrawnPicture::forEach (effects, [] (const DrawnPicture& picture)
    {
        // isOfUser is false for a picture without a fill, so the pointer can be used here.
        if (isOfUser (picture))
            picture.fill->set ({}, {});
    });
}

// nameById empties fills without an id, so plain pictures vanish from the copy as well, along with
// their paths.
void LibraryFills::forgetFolders (const std::vector<Fill>& fills)    { forEachBelow (fills, nameById); }

void LibraryFills::useWholePictures (const std::vector<Fill>& fills)
{
    // A fill that isn't from a package passes an empty name.
    for (const auto& fill : fills)
        fill.useWholePicture (fill.isFromPackage() ? TextureImporter (fill.getFile()).GetSourceImageNameForTzX() : String());
}

juce::Image LibraryFills::thumbnailOf (const Fill& fill)
{
    return fill.isFromPackage() ? TextureImporter (fill.getFile()).GetThumbnailImageForTzX() : thumbnailOfPicture (fill.getFile());
}

juce::Image LibraryFills::thumbnailOfPicture (const File& picture)
{
    constexpr int noticedMs = 300;
    const media::Patience patience (media::Patience::ofWindow (noticedMs));
    Canvas pixels;

    if (FillPicture::readFile (picture, pixels))
    {
        // Fits the picture into 120 by 120 and keeps its proportions: 600 by 300 becomes 120 by
        // 60, and 60 by 30 is enlarged to the same.
        const auto size = juce::RectanglePlacement().appliedTo (juce::Rectangle ((double) pixels.getWidth(), (double) pixels.getHeight()),
                                                                { 120.0, 120.0 });
        // At least one pixel each way: 4000 by 10 would give a height of 0.3, which rounds to 0.
        pixels.resample (std::max (1l, std::lround (size.getWidth())), std::max (1l, std::lround (size.getHeight())), FILTER_BILINEAR);
    }

    return PackagePictures::imageOf (pixels);
}

//---- The user's own pictures

static bool drawsPlainPicture (const Fill& fill)    { return ! fill.isFromPackage() && desktop::isFile (fill.getFile()); }

static const EffectSaveInfo* findDescription (const std::vector<EffectSaveInfo>& pictures, const File& file)
{
    // The result points into the caller's vector and is valid only as long as that isn't changed.
    // Null means that the user described nothing for this file.
    const auto found = std::find_if (pictures.begin(), pictures.end(), [&] (auto& picture) { return picture.path == file; });
    return found != pictures.end() ? &*found : nullptr;
}

std::vector<EffectSaveInfo> LibraryFills::plainPicturesOf (const std::vector<Fill>& fills)
{
    std::vector<EffectSaveInfo> pictures;
    std::set<File> known;    // a text is looked through with each change of the focus, and a stranger's can have thousands

    forEachBelow (fills, [&] (const Fill& fill)
    {
        // insert tells whether the file is new, so each is listed once, in the order in which the
        // fills come.
        if (drawsPlainPicture (fill) && known.insert (fill.getFile()).second)
            pictures.push_back (EffectSaveInfo::of (fill.getFile()));
    });

    return pictures;
}

bool LibraryFills::SaveEffectsFile (const std::vector<Fill>& fills, const std::vector<EffectSaveInfo>& described)
{
    // The kind belongs to the key because textures and patterns go into different libraries: one
    // picture used as both gives two packages.
    std::map<std::pair<File, bool>, File> made;    // fills that share a picture share its package
    bool areMade = true;

    forEachBelow (fills, [&] (const Fill& fill)
    {
        // After a failure the remaining fills are passed over. Those before it already point at
        // their packages and stay that way.
        if (! areMade || ! drawsPlainPicture (fill))
            return;

        const auto* description = findDescription (described, fill.getFile());
        // A reference into the map: the first fill with this picture finds an empty File and
        // stores the new package there, and later ones find it made.
        auto& package = made[{ fill.getFile(), fill.isPattern() }];

        if (package == File())
            package = TextureExporter::addToLibrary (description != nullptr ? *description : EffectSaveInfo::of (fill.getFile()),
                                                     libraryOf (fill));

        areMade = package != File();

        if (! areMade)
            return;

        // Must come before choose, since the key and the saved time are read from the picture that
        // the fill still names here.
        packedPictures().add (fill, package);
        choose (fill, package);
        KvStateManager::getInstance()->setBatchAltered (true);    // a list that was saved before names the picture
    });

    // Also true when there was no plain picture to pack.
    return areMade;
}
