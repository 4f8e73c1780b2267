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

// It has made the folder for itself. An install can also have made one around it, in which others of the user's lie.
static bool isOwnFolder (const String& thing, const String& folder)
{
    const auto name = thing.fromFirstOccurrenceOf (" ", false, false);
    return thing.startsWith ("volume ") ? name == folder
                                        : thing.startsWith ("package ") && name.upToLastOccurrenceOf (".", false, false) == folder;
}

static const desktop::NotesOfAll& readNotes (bool isAnew)
{
    constexpr juce::uint32 keptMs = 2000;    // whoever renders asks again and again
    thread_local std::optional<desktop::NotesOfAll> notes;
    thread_local juce::uint32 readAt = 0;

    if (const auto now = juce::Time::getMillisecondCounter(); ! notes || isAnew || now - readAt > keptMs)
    {
        notes.emplace();
        readAt = now;
    }

    return *notes;
}

// One that has just come may be noted since they were read.
static bool isNoted (const File& file)
{
    return ! readNotes (false).findThings (file).empty() || ! readNotes (true).findThings (file).empty();
}

// That of the volume or package beside whose files the user has put this one. None: an install has brought it, or it lies elsewhere.
static File findFolderAround (const File& file)
{
    if (isNoted (file))
        return {};

    const auto& notes = readNotes (false);

    for (auto folder = file.getParentDirectory(); ! folder.isRoot(); folder = folder.getParentDirectory())
        if (const auto name = folder.getFileName();
            std::ranges::any_of (notes.findThings (folder), [&] (auto& thing) { return isOwnFolder (thing, name); }))
            return MadeForVolume::isWholeNoted (folder, name) ? folder : File();

    return {};
}

bool isAddedByUser (const File& file)       { return findFolderAround (file) != File(); }
bool mayBeAddedByUser (const File& file)    { return ! isNoted (file); }

bool isExchangedByUser (const File& file)
{
    constexpr juce::uint32 keptMs = 2000;    // whoever collects asks for one file after the other
    thread_local std::map<String, desktop::MadeFiles> made;    // to read those of a volume takes a while
    thread_local juce::uint32 readAt = 0;

    if (const auto now = juce::Time::getMillisecondCounter(); now - readAt > keptMs)
    {
        made.clear();
        readAt = now;
    }

    const auto things = readNotes (false).findThings (file);
    return ! things.empty() && std::ranges::none_of (things, [&] (auto& thing)
    {
        return made.try_emplace (thing, thing).first->second.isAsMade (file);
    });
}

bool isTakenByUser (const File& file)
{
    const auto place = findPlaceOf (file, true);    // that can itself lie in a folder called "Private"

    for (auto folder = file.getParentDirectory(); folder.isAChildOf (place); folder = folder.getParentDirectory())
        if (isFolderOfCamera (folder.getFileName()))
            return true;

    return false;
}

bool canBeMedia (const File& file)
{
    const auto folder = findFolderAround (file);

    if (folder == File())
        return true;

    return KorvaneDB::exists ("SELECT 1 FROM All_Products_Table v JOIN Category_Info_Table c ON c.volumeIdentifier = v.volumeIdentifier "
                              "JOIN Products_Data_Table i ON i.contentIdentifier = c.contentIdentifier WHERE v.previewDiscId = ?1 AND "
                              "i.field1 <> '' AND substr (?2, 1, length (i.field1)) = i.field1 COLLATE NOCASE", folder.getFileName(),
                              file.getFileName())
        || KorvaneDB::exists ("SELECT 1 FROM Tz_Download_Contents WHERE qff_file_name = ?1 || '.tzproject' AND itemId <> '' AND "
                              "substr (?2, 1, length (itemId)) = itemId COLLATE NOCASE", folder.getFileName(), file.getFileName());
}

File findBrought (const File& folder, const String& path)
{
    const auto found = findBelow (folder, path);
    return found.existsAsFile() && ! canBeMedia (found) ? File() : found;
}
