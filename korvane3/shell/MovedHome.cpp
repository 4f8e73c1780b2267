#include <korvane3/shell/MovedHome.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <kit/files/RealFolders.h>
#include <kit/files/SettingsDocument.h>
#include <platform/MadeFiles.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Folders.h>
#include <toolkit/OutOfReach.h>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

using desktop::Folders;
using juce::File;
using juce::String;

// For notes: a folder that has come along, a whole home mostly, and a former home of which a part is still to come.
static constexpr const char *kind = "moved home", *rest = "rest of a moved home";

static String home()    { return File::getSpecialLocation (File::userHomeDirectory).getFullPathName(); }

// The disk of an earlier computer can hold volumes, too. It comes back.
static bool isOnDrive (const File& place)
{
    auto drives = Folders::volumeRoots();
    drives.addArray ({ File ("/media"), File ("/mnt"), File ("/run") });
    return std::any_of (drives.begin(), drives.end(), [&] (auto& root) { return place.isAChildOf (root); });
}

// Beside homes an empty folder is one that its owner has left. Elsewhere a server's folder is mounted there at other times.
static bool isWhereDriveIsMissing (File place)
{
    if (const auto around = place.getParentDirectory(); around == File ("/home") || around == File (home()).getParentDirectory())
        return false;

    while (! place.exists())
        place = place.getParentDirectory();

    return place.getNumberOfChildFiles (File::findFilesAndDirectories) == 0;
}

// Who shares a library from his home may lock it, and some homes are there only while their owner is logged in, or their server answers.
static bool isSomebodyElses (const String& folder)
{
    struct stat info {};
    const bool isThere = statWithinReach (folder.toRawUTF8(), info) == 0;

    if (isThere ? info.st_uid != getuid() && info.st_uid != 0 : errno != ENOENT)
        return true;

    const auto* account = getpwnam (File (folder).getFileName().toRawUTF8());
    return account != nullptr && account->pw_uid != getuid() && folder == account->pw_dir;
}

static bool isGone (const File& former, const File& ofProgram)
{
    return ! ofProgram.exists() && ! isOnDrive (former) && ! isWhereDriveIsMissing (former);
}

// In the settings some letters of a path are written as numbers.
static String asXml (const String& path)
{
    juce::XmlElement element ("a");
    element.setAttribute ("path", path);
    const auto text = element.toString (juce::XmlElement::TextFormat().singleLine().withoutHeader());
    return text.fromFirstOccurrenceOf ("\"", false, false).upToLastOccurrenceOf ("\"", false, false);
}

static String fromXml (const String& text)
{
    const auto element = juce::parseXML ("<a path=\"" + text + "\"/>");
    return element != nullptr ? element->getStringAttribute ("path") : String();
}

static String withPathsIn (const String& now, const String& former, String text)
{
    for (const auto& before : std::set { asXml (former), former })    // some texts hold all letters as they are
        for (const String start : { "\"", "'", ">", "," })    // presets of earlier versions have apostrophes for quotes
            for (auto* end : { "/", "\"", "'", "<", "," })
                text = text.replace (start + before + end, start + asXml (now) + end);

    return text;
}

static File placeNow (const File& place, const File& former)
{
    return File (home()).getChildFile (place.getRelativePathFrom (former));
}

// The places of the library that lie in the former home. Where that of another home was only chosen, this one has other places of its own,
// unless a part has come along before. And the home on a server can have several paths.
static std::vector<File> findPlacesIn (const File& former, bool isRest)
{
    const File now (home());
    const auto settings = juce::parseXML (Folders::settings().getChildFile ("DefaultPaths.settings"));
    std::vector<File> places;

    if (settings == nullptr || Utilities::isSameFolder (former, now))
        return {};

    for (const auto* setting : settings->getChildIterator())
    {
        const auto path = setting->getStringAttribute ("val");
        const File place (File::isAbsolutePath (path) ? path : String());

        if (place.isAChildOf (now) && ! isRest)
            return {};

        if (place.isAChildOf (former))
            places.push_back (place);
    }

    return places;
}

// Who copies his home and keeps the former one for a while would go on working in that, and lose his work with it.
static bool hasLibraryComeAlong (const File& former, bool isRest = false)
{
    const auto places = findPlacesIn (former, isRest);
    return ! places.empty() && std::ranges::all_of (places, [&] (auto& place) { return placeNow (place, former).isDirectory(); });
}

// All that has come along, but for what is still to come of the library.
static void findPartsThatCame (const File& folder, const File& former, const std::vector<File>& missing, std::vector<File>& parts)
{
    for (const auto& part : folder.findChildFiles (File::findDirectories, false, "*", File::FollowSymlinks::no))
        if (std::ranges::any_of (missing, [&] (auto& place) { return place.isAChildOf (part); }))
            findPartsThatCame (part, former, missing, parts);
        else if (placeNow (part, former).isDirectory() && std::ranges::find (missing, part) == missing.end())
            parts.push_back (part);
}

// Films are large, and may come later than textures and patterns.
static std::vector<File> findPartsThatCame (const File& former)
{
    auto missing = findPlacesIn (former, false);
    std::vector<File> parts;

    if (missing.empty())
        return {};

    std::erase_if (missing, [&] (auto& place)
    {
        const auto files = place.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no);
        return placeNow (place, former).isDirectory()
            && std::ranges::all_of (files, [&] (auto& file) { return placeNow (file, former).existsAsFile(); });
    });
    findPartsThatCame (former, former, missing, parts);
    return parts;
}

// These hold places alone. In other settings stand names, too, such as that of the volume that was looked at last: a stranger's can read
// like a path.
static constexpr const char* settingsOfPlaces[] { "DefaultPaths.settings", "TzDPreference.xml" };

// The program's own folders have the same place in every home.
static String findFormerHome (const std::function<bool (const String& former, const String& belowHome)>& isIt)
{
    for (const auto* name : settingsOfPlaces)
        for (const auto& own : { Folders::maker(), Folders::settings() })
        {
            if (! own.isAChildOf (File (home())))
                continue;

            const auto settings = Folders::settings().getChildFile (name).loadFileAsString();
            const auto belowHome = own.getFullPathName().substring (home().length());

            if (const int end = settings.indexOf (belowHome + "/"); end > 0)
                if (const auto former = fromXml (settings.substring (0, end).fromLastOccurrenceOf ("\"", false, false));
                    File::isAbsolutePath (former) && former != home() && ! isSomebodyElses (former) && isIt (former, belowHome))
                    return former;
        }

    return {};
}

static void correct (const File& file, const String& former, const String& now)
{
    if (readSettingsDocument (file) == nullptr)    // a damaged one would take the place of what was written last
        return;

    const auto text = file.loadFileAsString(), corrected = withPathsIn (now, former, text);

    if (corrected != text && ! desktop::writeSettings (file, corrected.toStdString()))
        juce::Logger::writeToLog (file.getFullPathName() + " can't be written");
}

static void correctSettingsFor (const String& former, const String& now)
{
    juce::Logger::writeToLog (now + " was " + former + " before");
    desktop::BegunJob::leave (kind, { former, now });

    auto files = Folders::settings().findChildFiles (File::findFiles, false, "*.xml;*.settings", File::FollowSymlinks::no);
    files.sort();    // so that the last one tells of the former home until all are corrected

    for (const auto& file : files)
        correct (file, former, now);
}

static String findHomeWhoseRestCame()
{
    String former;
    desktop::BegunJob::settle (rest, [&] (auto& note)
    {
        const File place (note[0]);
        const bool isAllHere = (isGone (place, place) && ! isSomebodyElses (note[0])) || hasLibraryComeAlong (place, true);
        former = isAllHere ? note[0] : former;
        return isAllHere;
    });
    return former;
}

void MovedHome::correctSettings()
{
    auto former = findFormerHome ([] (auto& place, auto& belowHome)
    {
        return isGone (File (place), File (place + belowHome)) || hasLibraryComeAlong (File (place));
    });

    if (former.isEmpty())
        former = findHomeWhoseRestCame();

    if (former.isNotEmpty())
        return correctSettingsFor (former, home());

    std::vector<File> parts;
    former = findFormerHome ([&] (auto& place, auto&) { return ! (parts = findPartsThatCame (File (place))).empty(); });

    if (! parts.empty())
    {
        desktop::BegunJob::leave (rest, { former });
        correct (Folders::settings().getChildFile ("Preference.xml"), former, home());    // where films go, also before the others have come
    }

    for (const auto& part : parts)
        correctSettingsFor (part.getFullPathName(), placeNow (part, File (former)).getFullPathName());
}

// They name the user's own pictures.
static bool correctPresets (const String& former, const String& now)
{
    for (const auto preset : KorvaneDB::select ("SELECT rowid, presetValue FROM Presets_Table WHERE presetSource <> 0"))
        if (const auto text = preset.text (1), corrected = withPathsIn (now, former, text); corrected != text
             && ! KorvaneDB::execute ("UPDATE Presets_Table SET presetValue = ? WHERE rowid = ?", corrected, preset.integer (0)))
            return false;

    return true;
}

static bool correctPlugIns (const String& former, const String& now)
{
    return KorvaneDB::execute ("UPDATE Plug_In_Table SET PlugInPath = ?1 || substr (PlugInPath, length (?2) + 1) "
                               "WHERE substr (PlugInPath, 1, length (?2) + 1) = ?2 || '/'", now, former);
}

void MovedHome::correctCatalog()
{
    desktop::BegunJob::settle (kind, [] (const juce::StringArray& note)
    {
        desktop::MadeFiles::forEach ([&] (auto& made) { made.moved (File (note[0]), File (note[1])); });
        HostProjects::follow (File (note[0]), File (note[1]));

        if (! KorvaneDB::updateDBWithNewCatalogLocation (note[0], note[1]) || ! correctPresets (note[0], note[1])
             || ! correctPlugIns (note[0], note[1]))
            return false;

        SavedOwnership::save();
        return true;
    });
}
