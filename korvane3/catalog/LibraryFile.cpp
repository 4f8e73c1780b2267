#include <korvane3/catalog/LibraryFile.h>
#include <korvane3/catalog/ProductDiscs.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/BroughtFiles.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <kit/ProgramFolders.h>
#include <kit/files/RealFolders.h>
#include <platform/MadeFiles.h>
#include <platform/desktop/Folders.h>

using juce::File;
using juce::String;

// The user's own folder may be called like a download beside it. Templates are never installed into one.
static bool isOfPackage (const File& folder, const File& package)
{
    return package.hasFileExtension ("tzproject") || BroughtFiles (package).contains (folder);
}

// The innermost folder of the program's in which a path seems to lie.
static File findPlaceOf (const File& file, bool mayBeOnDisc)
{
    std::vector<File> places { desktop::Folders::installation(), File (Utilities::getProductSpecificFolder()), getStandardTextureFolder(),
                               additionsTo (getStandardTextureFolder()), File (Utilities::getDefaultKorvane3CatalogPath()),
                               Utilities::getCatalogLocation().getChildFile ("catalog") };    // where he adds to a colleague's

    if (mayBeOnDisc)    // and any drive of the user's may be one
        for (const auto& disc : Utilities::getMountedDiscs())
            places.push_back (disc);

    for (const auto& path : KorvaneDB::textsOf ("SELECT DISTINCT catalogFolder FROM All_Products_Table WHERE catalogFolder <> ''"))
        if (File::isAbsolutePath (path))
            places.emplace_back (path);

    const auto mayLieIn = [&] (const String& package)    // there can be hundreds, and each is looked for in several places
    {
        return file.getFullPathName().containsIgnoreCase ("/" + package.upToLastOccurrenceOf (".", false, false) + "/");
    };

    for (const auto& name : KorvaneDB::textsOf ("SELECT DISTINCT qff_file_name FROM Tz_Download_Contents"))
        if (const auto package = mayLieIn (name) ? KorvaneDB::findPackage (name) : File(), folder = package.withFileExtension ({});
            package != File() && file.isAChildOf (folder) && isOfPackage (folder, package))
            places.push_back (folder);

    File found;

    for (const auto& place : places)
        if (file.isAChildOf (place) && (found == File() || place.isAChildOf (found)))
            found = place;

    return found;
}

static bool isReallyIn (const File& place, const File& file)    { return place != File() && Utilities::liesWithin (file, place); }

bool isInLibrary (const File& file, const String& takenFrom)
{
    return (File::isAbsolutePath (takenFrom) && isReallyIn (File (takenFrom), file)) || isReallyIn (findPlaceOf (file, true), file);
}

bool isInstalled (const File& file)    { return isReallyIn (findPlaceOf (file, false), file); }

bool isClipOf (const String& volume, const File& file)
{
    static const juce::StringArray parts { "In", "Loop", "Out", "Matte", "Main" };
    const auto name = file.getFileNameWithoutExtension();
    const int end = name.lastIndexOfChar ('_');
    const auto item = end > 0 && parts.contains (name.substring (end + 1), true) ? name.substring (0, end) : name;
    return KorvaneDB::exists ("SELECT 1 FROM All_Products_Table v JOIN Category_Info_Table c USING (volumeIdentifier) JOIN "
                              "Products_Data_Table i USING (contentIdentifier) WHERE v.previewDiscId = ? COLLATE NOCASE AND i.field1 "
                              "COLLATE NOCASE IN (?, ?)", volume, name, item);
}

bool isAddedByUser (const File& file)
{
    static constexpr auto volumes = "volume ";
    constexpr juce::uint32 keptMs = 2000;    // whoever renders asks again and again
    thread_local std::optional<desktop::NotesOfAll> notes;
    thread_local juce::uint32 readAt = 0;

    if (const auto now = juce::Time::getMillisecondCounter(); ! notes || now - readAt > keptMs)
    {
        notes.emplace();
        readAt = now;
    }

    if (! notes->findThings (file).empty())
        return false;

    // An install can also have made the folder around that of its volume, in which others of the user's lie.
    for (auto folder = file.getParentDirectory(); ! folder.isRoot(); folder = folder.getParentDirectory())
        if (const auto things = notes->findThings (folder); std::ranges::find (things, volumes + folder.getFileName()) != things.end())
            return ! MadeForVolume::isAnyKept (folder.getFileName()) && ! isClipOf (folder.getFileName(), file);

    return false;
}

File findBrought (const File& folder, const String& path)
{
    const auto found = findBelow (folder, path);
    return found.existsAsFile() && isAddedByUser (found) ? File() : found;
}
