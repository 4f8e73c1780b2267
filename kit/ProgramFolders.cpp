/*
 * Works out where the program's folders lie, and whether a folder can be used at the moment. The
 * fixed places derive from desktop::Folders. The user can replace three others, which DefaultPaths
 * keeps in a settings file and, behind a mutex, in memory; the functions for the catalog, texture
 * and pattern paths build on it. The checks for missing drives compare a folder with those paths
 * and with what is on the disk. For folders in their usual place they also need expectLibraries()
 * to have been called, as wasMovedAway() answers false until then.
 */
#include <kit/ProgramFolders.h>
#include <kit/ProductNumbers.h>
#include <kit/files/SettingsDocument.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/PlacesOfUser.h>
#include <widgetry/ProgramState.h>

using juce::File;
using juce::String;

// The three default paths that the user chose. Cells ask for them while they paint, so the file is read once: nobody else
// writes it.
class DefaultPaths
{
public:
    std::optional<String> get (Utilities::PathType type)
    {
        const std::scoped_lock lock (mutex);
        readOnce();
        return paths[type];
    }

    bool set (Utilities::PathType type, const String& path)
    {
        const std::scoped_lock lock (mutex);
        readOnce();
        auto stored = read();    // it names the library's other places, too
        stored.setValue (keys[type], path);

        const auto document = stored.createXml ("PROPERTIES");
        desktop::PlacesOfUser::noteHomeIn (*document);

        // The file comes first and the copy in memory after it, so that a failed write leaves
        // get() with the path it gave before.
        if (! desktop::writeSettings (getFile(), document->toString().toStdString()))
            return false;

        paths[type] = path;
        return true;
    }

private:
    // Indexed by PathType, which begins at 1; the empty entry only fills place 0, and the loop in
    // readOnce() skips it.
    static constexpr std::array<const char*, 4> keys { "", "KORVANE_DEFAULT_CATALOG_PATH", "KORVANE_TEXTURE_PATH", "KORVANE_PATTERN_PATH" };

    static File getFile()    { return desktop::Folders::settings().getChildFile ("DefaultPaths.settings"); }

    static juce::PropertySet read()
    {
        juce::PropertySet stored;

        if (const auto document = readSettingsDocument (getFile()))
            stored.restoreFromXml (*document);

        return stored;
    }

    void readOnce()
    {
        // The flag is set before reading, so a file that is absent or can't be read isn't tried
        // again on each call.
        if (std::exchange (isRead, true))
            return;

        const auto stored = read();

        // A key that is absent leaves its path without a value, while a key with empty text gives
        // an empty string. ReadKorvaneDefaultPathFromPreference() treats the two differently.
        for (std::size_t i = 1; i < keys.size(); ++i)
            if (stored.containsKey (keys[i]))
                paths[i] = stored.getValue (keys[i]);
    }

    std::mutex mutex;
    bool isRead = false;
    std::array<std::optional<String>, keys.size()> paths;
};

static DefaultPaths& defaultPaths()
{
    static DefaultPaths paths;
    return paths;
}

namespace Utilities
{
    File   getCurrentWorkingDirectory()         { return desktop::Folders::resources(); }
    File   getDeliveredLibrary()                { return getCurrentWorkingDirectory().getChildFile ("Library"); }
    File   getGDApplicationSupportLocation()    { return desktop::Folders::support(); }
    String getSkinSpecificFolder()              { return desktop::Folders::maker().getChildFile ("Shared").getFullPathName(); }
    String GetPreferenceFilePath()              { return desktop::Folders::settings().getFullPathName(); }
    String GetDownLoadsFolderPath()             { return desktop::Folders::updates().getFullPathName(); }

    File getCatalogLocation()
    {
        const auto folder = desktop::Folders::libraries();
        folder.createDirectory();
        return folder;
    }

    bool checkForUserSpecificDatabase()
    {
        ProgramState::get().userSettingsFolder.set (getGDApplicationSupportLocation().getFullPathName());
        return true;
    }

    String getProductSpecificFolder()    { return ProgramState::get().getProductSpecificFolder(); }

    String getDefaultKorvane3CatalogPath()
    {
        auto path = ReadKorvaneDefaultPathFromPreference (kDefaultCatalogPath);

        // Nothing stored and an empty path stored both lead to the usual place here.
        if (path.isEmpty())
            path = getCatalogLocation().getChildFile ("catalog").getFullPathName();

        // Asking also updates the program state, even when the question comes from wasMovedAway().
        ProgramState::get().defaultCatalogLocation.set (path);
        return path;
    }

    String getPreviewsInstallDirectory (const String& productName)
    {
        if (productName.equalsIgnoreCase (ProductNames::getProductNameOnProductType (kStrumvault)))
            return "mp3";

        return productName.equalsIgnoreCase (ProductNames::getProductNameOnProductType (kQuillora)) ? "Korvane3" : "Korvane";
    }

    bool WritePathsToPreferences (PathType type, const String& path)
    {
        // Fetched before set(), which overwrites it in memory.
        const auto before = defaultPaths().get (type).value_or (String());

        if (! defaultPaths().set (type, path))
            return false;

        // The old place is noted before the new one. If both are on the same drive, the last word
        // on it is that it is chosen.
        if (path != before)
            desktop::noteDriveOf (File (before), desktop::Drive::noLonger);

        desktop::noteDriveOf (File (path), desktop::Drive::chosen);
        return true;
    }

    String ReadKorvaneDefaultPathFromPreference (PathType type)
    {
        const auto path = defaultPaths().get (type);

        // A texture path stored as empty text stands for the folder "Textures" in the catalog
        // location, returned with a slash at its end. One that was never stored comes back empty,
        // as does an empty catalog path.
        if (path.has_value() && path->isEmpty() && type != kDefaultCatalogPath)
            return getCatalogLocation().getFullPathName() + (type == kTexturePath ? "/Textures/" : "/Patterns/");

        return path.value_or (String());
    }

    // Textures, patterns and blends, what the user adds to those of a colleague, and what comes with the program.
    static std::vector<File> findLibrariesOfPackages()
    {
        const auto usual = getCatalogLocation(), additions = usual.getChildFile ("Additions"), delivered = getDeliveredLibrary();
        const auto chosen = [&] (PathType type, const char* name)
        {
            const auto path = ReadKorvaneDefaultPathFromPreference (type);
            // An empty or relative path falls back to the usual library; a File can only be made
            // from an absolute one.
            return File::isAbsolutePath (path) ? File (path) : usual.getChildFile (name);
        };
        const auto textures = chosen (kTexturePath, "Textures");
        // The blends have no stored path and lie beside the textures: with textures in
        // /Volumes/Stick/Textures they are looked for in /Volumes/Stick/Grainblend. The order
        // matters to isMadeByUser(), where the first library that holds the package decides.
        return { textures, chosen (kPatternPath, "Patterns"), textures.getSiblingFile ("Grainblend"),
                 additions.getChildFile ("Textures"), additions.getChildFile ("Patterns"), additions.getChildFile ("Grainblend"),
                 delivered.getChildFile ("Textures"), delivered.getChildFile ("Patterns") };
    }

    std::optional<bool> isMadeByUser (const File& package)
    {
        const auto folder = desktop::behindLinks (package).getParentDirectory();
        const auto findFoldersIn = [&] (const File& library) -> std::optional<juce::StringArray>
        {
            const auto place = desktop::behindLinks (library);
            const bool isIn = folder == place || folder.isAChildOf (place);
            // The folders between the library and the package, outermost first: Standard/Wood
            // gives "Standard" and "Wood". A package directly in the library gives "." and so
            // counts as the user's own.
            return isIn ? std::optional (juce::StringArray::fromTokens (folder.getRelativePathFrom (place), "/", {})) : std::nullopt;
        };

        // Only the outermost folder decides: a texture below Standard/My was delivered, one below
        // Holiday/Standard is the user's.
        for (const auto& library : findLibrariesOfPackages())    // he may have sorted his own into folders of any name
            if (const auto folders = findFoldersIn (library))
                return (*folders)[0] != "Standard" && (*folders)[0] != "Downloaded";

        // Here the order is reversed: a package counts as the user's only if "My" or "Draft"
        // occurs, at whatever depth.
        if (const auto folders = findFoldersIn (desktop::Folders::maker()))
            return folders->contains ("My") || folders->contains ("Draft");

        return {};
    }

    // Many people call a folder of photos so, and another drive can have the name of the library's. But the user may have sorted his
    // textures into folders of his own.
    static bool isOtherTextureFolder (const File& place)
    {
        const auto isPartThere = [&] (const char* part) { return place.getChildFile (part).isDirectory(); };
        constexpr const char* parts[] { "Standard", "My", "Downloaded" };
        constexpr int enoughToTell = 1000;    // of photos there can be a hundred thousand

        if (std::any_of (std::begin (parts), std::end (parts), isPartThere))
            return false;

        // One texture at any depth settles that the folder is the library's. The search ends after
        // 1000 other files, as it would otherwise hold up the caller on a large collection.
        for (int others = 0; const auto& entry : juce::RangedDirectoryIterator (place, true, "*", File::findFiles | File::ignoreHiddenFiles,
                                                                               File::FollowSymlinks::noCycles))
            if (entry.getFile().hasFileExtension ("tzTexture"))
                return false;
            else if (++others == enoughToTell)
                break;

        // No texture was found. A folder with nothing visible in it isn't taken for somebody
        // else's, but one that holds only subfolders is.
        return place.getNumberOfChildFiles (File::findFilesAndDirectories | File::ignoreHiddenFiles) > 0;    // file managers leave some
    }

    // The catalog and the textures were there when the user gave them a place of his own. If he has moved that folder himself since, one
    // that is made anew would only hide what became of it.
    static bool isInPlaceThatIsGone (const File& folder)
    {
        constexpr PathType chosen[] { kDefaultCatalogPath, kTexturePath, kPatternPath };
        return std::any_of (std::begin (chosen), std::end (chosen), [&] (auto type)
        {
            const auto path = defaultPaths().get (type).value_or (String());
            const auto place = File::isAbsolutePath (path) ? File (path) : File();
            // A path that isn't set becomes File() and is skipped, or it would count as a place
            // that is gone. The content is examined only for textures, and only after the cheaper
            // tests have passed.
            return place != File() && (folder == place || folder.isAChildOf (place))
                && (! place.exists() || (type == kTexturePath && isOtherTextureFolder (place)));
        });
    }

    // Atomic because the folder functions may be called on any thread.
    static std::atomic<bool> wereLibrariesMade { false };

    void expectLibraries (bool wereMade)    { wereLibrariesMade = wereMade; }

    static bool isInUsualPlace (const File& folder)
    {
        return folder.isAChildOf (desktop::Folders::maker()) || folder.isAChildOf (desktop::Folders::settings());
    }

    bool wasMovedAway (const File& folder)
    {
        const auto isGone = [&] (const String& library)
        {
            // An empty path becomes File(), which contains no folder, so a texture path that was
            // never stored can't be reported as gone.
            const auto place = File::isAbsolutePath (library) ? File (library) : File();
            return (folder == place || folder.isAChildOf (place)) && ! place.exists();
        };
        // The flag comes first: on a first start the libraries don't exist yet, and that mustn't
        // look as if the user had moved them.
        return wereLibrariesMade && isInUsualPlace (folder)
            && (isGone (getDefaultKorvane3CatalogPath()) || isGone (ReadKorvaneDefaultPathFromPreference (kTexturePath)));
    }

    bool isOnMissingDrive (const File& folder)
    {
        constexpr int longestWaitMs = 2000;

        // They are there, unless the user has moved one, or put a link to a server or a drive in its place.
        if (isInUsualPlace (folder))
            return ! desktop::answers (folder, longestWaitMs) || wasMovedAway (folder) || desktop::isUnmounted (folder)
                || desktop::isOnNamesake (folder);

        // Whether the folder answers is asked first, because the later tests touch the disk and
        // could hang on a server that is gone. The last test recognises an empty mount point: if
        // /Volumes/Stick/Textures is absent and /Volumes/Stick holds nothing, the drive is
        // missing; if other files lie there, the folder simply hasn't been made.
        return ! desktop::answers (folder) || desktop::isUnmounted (folder) || desktop::isOnNamesake (folder)
            || isInPlaceThatIsGone (folder)
            || (! folder.exists() && folder.getParentDirectory().getNumberOfChildFiles (File::findFilesAndDirectories) == 0);
    }

    // A stick that isn't in has no folder either. Elsewhere the outermost folder that is gone tells, as he may have moved all of them.
    bool isFileOnMissingDrive (const File& file)
    {
        const auto sticks = desktop::Folders::volumeRoots();
        auto folder = file.getParentDirectory();

        // Climbs to the outermost folder that is gone, but not above a volume root. With /Volumes
        // among the roots and the stick out, /Volumes/Stick/A/B/file ends at /Volumes/Stick, whose
        // parent exists. If nothing is gone, the file's own folder is kept.
        while (! folder.getParentDirectory().exists() && ! sticks.contains (folder))
            folder = folder.getParentDirectory();

        const bool isStick = sticks.contains (folder) || sticks.contains (folder.getParentDirectory());
        // An absent stick is decided here, since isOnMissingDrive() might see other drives beside
        // it and take the folder for one not yet made.
        return (isStick && ! folder.exists()) || isOnMissingDrive (folder);
    }
}
