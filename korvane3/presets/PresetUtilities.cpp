/*
 * Turns kinds and names of presets into folders and files, lists what lies there, and rewrites the
 * description inside a package. Listings come from childrenOf() for one level or filesBelow() for
 * a whole tree; both take in the folder's additions and end in sorted(). Searches by file name try
 * the exact path before they list anything, while those by shown name have to open packages. Names
 * for new files are built by packageFor(), on which newPackageFor() and packageToReplace() rest.
 * ChangeInfo() and mayReplace() both ask placeOfOwn() where to write, so the user is asked about
 * the file that is then replaced.
 */
#include <korvane3/presets/PresetUtilities.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/presets/TextureImporter.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileJobs.h>
#include <kit/files/FreeFileNames.h>
#include <kit/files/ProtectedDocument.h>
#include <platform/Crowd.h>
#include <platform/FileMode.h>
#include <platform/SharedFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <qffcodec/QFFUserDataCreator.h>

using juce::File;
using juce::String;

static File sharedFolder (const String& name)    { return File (Utilities::getSkinSpecificFolder()).getChildFile (name); }

File PresetUtilities::GetPresetsPath()           { return sharedFolder (gPresetFolder); }
File PresetUtilities::GetMyFontsPresetsPath()    { return sharedFolder (gMyFontsPresetFolderName); }

File PresetUtilities::GetFontLayoutDirectory()
{
    // Made on every call, so that the folder exists for whoever lists it or writes to it. The
    // "FontMix" folder below it, which GetPathOnExtension() names, isn't made here.
    const auto folder = sharedFolder (gFontLayoutFolderName);
    folder.createDirectory();
    return folder;
}

File PresetUtilities::GetFolderOfLooks (const String& volume, const String& kind)
{
    // The looks of a volume lie beside its preset folder, not in it: if that ends in "Standard",
    // the kind "My" gives the folder "My" next to it.
    return volume.equalsIgnoreCase (gMyFontsPresetFolderName) ? GetMyFontsPresetsPath().getChildFile (kind)
                                                              : presetFolderOf (volume).getSiblingFile (kind);
}

File PresetUtilities::GetPathOnExtension (const String& kind)
{
    const auto effects = [] (const char* name) { return sharedFolder ("Presets").getChildFile (name); };
    // Takes the word in any case, with or without a dot: "tzbevel", ".tzbevel" and ".TzBevel" all
    // match. Kinds compared with == below have to be spelled exactly.
    const auto isSpelledAnyhow = [&] (const String& word) { return kind.equalsIgnoreCase (word) || kind.equalsIgnoreCase ("." + word); };

    if (kind == "tzTexture" || kind.equalsIgnoreCase (".tzTexture"))    return getTextureFolder();
    if (kind == "tzPattern")                                            return getPatternFolder();
    if (kind == "tzgradient")                                           return effects (gFontGradientFolderName);
    if (kind == "tzlayout")                                             return GetFontLayoutDirectory();
    if (kind == "tzfontmix")                                            return GetFontLayoutDirectory().getChildFile (gFontMix);
    if (kind == "tzgramatte")                                           return effects (gGradientMatteFolderName);
    if (kind == "Grainblend")                                           return getTextureFolder().getSiblingFile ("Grainblend");
    if (kind == "tzcolorff")                                            return effects (gColorFlipFlopFolderName);
    if (kind == "myfont")                                               return GetMyFontsPresetsPath();
    if (kind.equalsIgnoreCase ("tztexff"))                              return effects (gTetxureFlipFlopFolderName);
    if (isSpelledAnyhow ("tzbevel"))                                    return effects (gFontsBevelFolderName);
    if (kind == "tztypelift")                                           return effects (gTypeliftFolderName);
    if (isSpelledAnyhow ("tzstroke") || isSpelledAnyhow ("tzlevel"))    return effects (gFontsStrokeFolderName);
    if (isSpelledAnyhow ("tzcurves"))                                   return effects (gCurvesFolderName);
    return {};
}

//---- What lies in a folder

// The user's links lead where he wants, and those of colleagues who share the folder to what everybody may read. That can be /proc, or all
// that there is.
namespace
{
    // Collects the files of a tree, following links itself so that it can end loops and limit what
    // is read behind links of others. One object may be given several folders; what it has seen
    // and counted holds for all of them.
    struct Search
    {
        void lookInto (const File& folder, bool isBehindOthersLink = false)
        {
            constexpr int mostBehindOthersLinks = 20000;

            // Folders are known by their place behind all links. A link to a folder above it, or a
            // second link to the same one, ends here; without this a loop would never end.
            if (! seen.insert (desktop::behindLinks (folder)).second)
                return;

            // The iterator goes down into plain folders by itself but not through links, which
            // arrive as entries and are decided on below.
            for (const auto& entry : juce::RangedDirectoryIterator (folder, true, "*", File::findFilesAndDirectories | File::ignoreHiddenFiles,
                                                                    File::FollowSymlinks::no))
            {
                // The count belongs to the whole search, not to one link. Once it is used up, each
                // further folder behind such a link stops at its first entry, while the user's own
                // folders are still read to the end.
                if (isBehindOthersLink && ++behindOthersLinks > mostBehindOthersLinks)
                    return;

                // A plain folder needs nothing here, as the iterator brings its contents. Once a
                // link of somebody else has been passed, everything deeper counts as behind it,
                // even through a link of the user's.
                if (const auto file = entry.getFile(); ! entry.isDirectory())
                    found.push_back (file);
                else if (file.isSymbolicLink())
                    lookInto (file, isBehindOthersLink || ! desktop::FileMode (file).isOfUser());
            }
        }

        std::vector<File> found;

    private:
        std::set<File> seen;
        int behindOthersLinks = 0;
    };
}

static std::vector<File> sorted (std::vector<File> files)
{
    // The crowd is left out before sorting. The natural order puts "Look 2" before "Look 10", and
    // since whole paths are compared, files of one folder stay together.
    desktop::leaveOutCrowd (files);
    std::stable_sort (files.begin(), files.end(),
                      [] (auto& a, auto& b) { return a.getFullPathName().compareNatural (b.getFullPathName()) < 0; });
    return files;
}

// The folder itself comes first, and its additions only if they exist as a folder.
static std::vector<File> withAdditions (const File& folder)
{
    const auto additions = additionsTo (folder);
    return additions.isDirectory() ? std::vector { folder, additions } : std::vector { folder };
}

static std::vector<File> childrenOf (const File& folder, int what)
{
    std::vector<File> found;

    // An entry of the additions is dropped when the main folder has a subfolder of that name.
    // Otherwise "My" would appear twice, although listing the main one brings in its additions
    // anyway.
    for (const auto& place : withAdditions (folder))
        if (desktop::mayLookInto (place))
            for (const auto& child : place.findChildFiles (what | File::ignoreHiddenFiles, false))
                if (place == folder || ! folder.getChildFile (child.getFileName()).isDirectory())    // else they are listed as one
                    found.push_back (child);

    return sorted (std::move (found));
}

static std::vector<File> filesBelow (const File& folder)
{
    // One search for both places, so that a folder reached from each of them is listed once.
    Search search;

    for (const auto& place : withAdditions (folder))
        if (desktop::mayLookInto (place))
            search.lookInto (place);

    return sorted (std::move (search.found));
}

std::vector<File> PresetUtilities::findFolders (const File& folder)    { return childrenOf (folder, File::findDirectories); }

std::vector<File> PresetUtilities::findPackages (const File& folder, const String& extensions, bool alsoBelow)
{
    // Extensions are matched after the listing, and several can be given at once, separated by
    // semicolons.
    auto files = alsoBelow ? filesBelow (folder) : childrenOf (folder, File::findFiles);
    std::erase_if (files, [&] (auto& file) { return ! file.hasFileExtension (extensions); });
    return files;
}

static File findAsSpelled (const File& folder, const String& name, const String& extension)
{
    // The "./" keeps a name that begins with a slash or tilde from being taken as an absolute
    // path. The comparison of the parent then refuses names that lead elsewhere, such as "../x" or
    // "a/b".
    const auto file = folder.getChildFile ("./" + name + "." + extension.trimCharactersAtStart ("."));
    return file.getParentDirectory() == folder && desktop::isFile (file) ? file : File();
}

File PresetUtilities::findPackage (const File& folder, const String& name, const String& extension)
{
    if (const auto file = findAsSpelled (folder, name, extension); file != File())
        return file;

    // Reached when the exact path fails: the listing also finds an extension in other case, or a
    // file among the additions. The name itself must still match in case.
    for (const auto& file : findPackages (folder, extension))
        if (file.getFileNameWithoutExtension() == name)
            return file;

    return {};
}

File PresetUtilities::PackageSearch::find (const File& folder, const String& name, const juce::StringArray& extensions)
{
    // Tried for each name before the listing, in the order of the extensions, so a file that lies
    // in the folder as spelled costs no search of the tree.
    for (const auto& extension : extensions)
        if (const auto file = findAsSpelled (folder, name, extension); file != File())
            return file;

    // The listing is made again only when the folder or the extensions differ from the last call.
    // Files that arrive in between aren't in it, though the exact path above still finds them.
    if (folder != listedFolder || extensions != listedExtensions)
    {
        listedFolder = folder;
        listedExtensions = extensions;
        listed.clear();

        for (const auto& file : findPackages (folder, extensions.joinIntoString (";"), true))
            listed[file.getFileNameWithoutExtension()].push_back (file);
    }

    // Files directly in the folder rank by the place of their extension, all others behind them.
    // With two extensions, a direct file with the second ranks 1 and beats a deeper one with the
    // first, which ranks 2.
    const auto rank = [&] (const File& file)
    {
        const auto isOf = [&] (auto& extension) { return file.hasFileExtension (extension); };
        return file.getParentDirectory() == folder ? std::ranges::find_if (extensions, isOf) - extensions.begin() : extensions.size();
    };

    const auto found = listed.find (name);
    // Of equal ranks the first is taken, which is the first in natural order of the paths.
    return found != listed.end() ? *std::ranges::min_element (found->second, {}, rank) : File();
}

juce::StringArray PresetUtilities::GetItemNames (const File& folder)
{
    juce::StringArray names;

    // Files and folders are listed and sorted apart, which is why the folders follow instead of
    // being mixed in.
    for (const int what : { File::findFiles, File::findDirectories })
        for (const auto& file : childrenOf (folder, what))
            names.add (file.getFileNameWithoutExtension());

    return names;
}

//---- Names that the user gave

String PresetUtilities::getShownName (const File& package)
{
    const auto* attribute = package.hasFileExtension ("tzTexture;tzPattern") ? "DisplayName" : "presetName";
    // This opens the package. One that has no such attribute, or an empty one, is shown under its
    // file name.
    const auto name = TextureImporter (package).getInfo().getStringAttribute (attribute);
    return name.isNotEmpty() ? name : package.getFileNameWithoutExtension();
}

File PresetUtilities::findByShownName (const File& folder, const String& name, const String& extension)
{
    const desktop::AllowanceForOthers allowance;
    auto packages = findPackages (folder, extension);

    // A copy that the user has laid beside it has the same name within.
    const auto usual = packageFor (folder, name, {}).getFileName();
    // The file that packageFor() would have made for this name moves to the front: for "A/B" that
    // is "A-B". The others keep their order, and the first match wins.
    std::stable_partition (packages.begin(), packages.end(), [&] (auto& package)
    {
        return package.getFileNameWithoutExtension().equalsIgnoreCase (usual);
    });

    // The allowance is asked before the package is opened; one that it has no time for is passed
    // over and can't be the answer.
    for (const auto& package : packages)
        if (allowance.hasTimeFor (package) && getShownName (package).equalsIgnoreCase (name))
            return package;

    return {};
}

String PresetUtilities::refuseName (const File& package, const String& name)
{
    const auto other = findByShownName (package.getParentDirectory(), name, package.getFileExtension());
    // Finding the package itself is no hindrance, so a name can be given again with only its case
    // changed.
    return other == File() || other == package ? String() : "'" + getShownName (other) + "' already exists. Please choose another name.";
}

//---- New packages

File PresetUtilities::packageFor (const File& folder, const String& name, const String& extension)
{
    constexpr int longest = 60;             // characters: four bytes each still make a name that a drive takes
    // Slashes go first, so that the name can't lead to another folder, then leading dots and
    // tildes, which would hide the file or mean a home folder: "../Soft" becomes "..-Soft" and
    // then "-Soft". The last trim removes a space left at the cut.
    const auto plain =
        name.replaceCharacters ("/\\", "--").removeCharacters ("\n\r\t").trimCharactersAtStart (".~ ").substring (0, longest).trim();
    // A name of dots or spaces alone has nothing left by now and becomes "Untitled".
    return folder.getChildFile ((plain.isNotEmpty() ? plain : String ("Untitled")) + extension);
}

File PresetUtilities::newPackageFor (const File& folder, const String& name, const String& extension)
{
    // The path goes in without its extension, and the free name comes back in the same variable.
    auto path = packageFor (folder, name, {}).getFullPathName();
    Utilities::getUniqueOutputFilename (path, extension);
    return File (path);
}

File PresetUtilities::packageToReplace (const File& folder, const String& name, const String& extension)
{
    const auto present = findByShownName (folder, name, extension);

    // It knows how it was saved. One that the user has renamed or copied since with his file manager is to stay.
    const bool isAsSaved = present != File()
                        && TextureImporter (present).getInfo().getStringAttribute ("FileName", present.getFileName()) == present.getFileName();
    // A copy "Glow 2" still notes "Glow" as its file name, so it isn't replaced and a new file is
    // named. A package that notes no file name counts as saved under its present one.
    return isAsSaved ? present : newPackageFor (folder, name, extension);
}

//---- One package

// In the library, his own lie in folders that are called "My".
File PresetUtilities::placeOfOwn (const File& package)
{
    if (! package.isSymbolicLink())
        return package;

    // The library is resolved as well, since the place behind the link is; otherwise a library
    // that is itself reached by a link would not be recognised as its parent.
    const auto place = desktop::behindLink (package), library = desktop::behindLinks (File (Utilities::getSkinSpecificFolder()));
    const auto folders = juce::StringArray::fromTokens (place.getParentDirectory().getRelativePathFrom (library), "/", {});
    // Behind the link counts as the user's own only outside the library or below a "My" folder in
    // it, and only if writing there is allowed. In all other cases the link's own path is
    // returned, so the target isn't written.
    const bool isOwn = place != package && (! place.isAChildOf (library) || folders.contains ("My"))
                    && desktop::foldersFromElsewhere::mayWriteBehind (package, place.getParentDirectory());
    return isOwn ? place : package;
}

bool PresetUtilities::mayReplace (const File& package, const String& question)
{
    // Only the folder is resolved here, the file name stays, so the question can tell the real
    // location.
    const auto written = placeOfOwn (package), folder = desktop::behindLinks (written.getParentDirectory());
    return Utilities::mayReplace (package, folder.getChildFile (written.getFileName()), question);
}

String PresetUtilities::GetTypefaceForFont (const File& package)
{
    return TextureImporter (package).getInfo().getStringAttribute ("TypeFace");
}

bool PresetUtilities::ChangeInfo (const File& package, const std::function<void (juce::XmlElement&)>& change)
{
    const TextureImporter importer (package);

    if (importer.findFault().isNotEmpty())    // an empty description would take the place of one that can't be read
        return false;

    auto info = importer.getInfo();
    // Kept to see whether the change touched the name: a DisplayName that differs for other
    // reasons is left alone.
    const auto nameBefore = info.getStringAttribute ("presetName");
    change (info);

    // Textures and patterns are shown under this one.
    if (const auto name = info.getStringAttribute ("presetName"); name != nameBefore && info.hasAttribute ("DisplayName"))
        info.setAttribute ("DisplayName", name);

    const auto text = info.toString();
    // The new version is put together next to where it will end up, and the package keeps its
    // contents until finish().
    desktop::UnfinishedFile copy (placeOfOwn (package));

    try
    {
        desktop::copy (package, copy.file());
    }
    catch (const desktop::Error& error)
    {
        juce::Logger::writeToLog (package.getFullPathName() + ": " + String::fromUTF8 (error.what()));
        return false;
    }

    // The description goes into the copy, which therefore has to be complete by now. If adding it
    // fails, finish() isn't reached and the package stays as it was.
    return QFFUserDataCreator::AddUserData (copy.file(),
                                             std::make_unique<juce::MemoryInputStream> (text.toRawUTF8(), text.getNumBytesAsUTF8(), true))
        && copy.finish();
}
