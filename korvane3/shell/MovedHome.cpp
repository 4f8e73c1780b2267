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

static constexpr auto kind = "moved home";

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

    if ((isThere ? info.st_uid != getuid() && info.st_uid != 0 : errno != ENOENT) || isWhereDriveIsMissing (File (folder)))
        return true;

    const auto* account = getpwnam (File (folder).getFileName().toRawUTF8());
    return account != nullptr && account->pw_uid != getuid() && folder == account->pw_dir;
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

// Who copies his home and keeps the former one for a while would go on working in that, and lose his work with it. But where the library of
// another home was only chosen, this one has other places of its own. And the home on a server can have several paths.
static bool hasLibraryComeAlong (const File& former)
{
    const File now (home());
    const auto settings = juce::parseXML (Folders::settings().getChildFile ("DefaultPaths.settings"));
    bool isNamed = false;

    if (settings == nullptr || Utilities::isSameFolder (former, now))
        return false;

    for (const auto* setting : settings->getChildIterator())
    {
        const auto path = setting->getStringAttribute ("val");
        const File place (File::isAbsolutePath (path) ? path : String());
        const bool isInFormer = place.isAChildOf (former);

        if (place.isAChildOf (now) || (isInFormer && ! now.getChildFile (place.getRelativePathFrom (former)).isDirectory()))
            return false;

        isNamed = isNamed || isInFormer;
    }

    return isNamed;
}

// The program's own folders have the same place in every home.
static String findFormerHome (const String& settings)
{
    for (const auto& own : { Folders::maker(), Folders::settings() })
    {
        if (! own.isAChildOf (File (home())))
            continue;

        const auto belowHome = own.getFullPathName().substring (home().length());

        if (const int end = settings.indexOf (belowHome + "/"); end > 0)
            if (const auto former = fromXml (settings.substring (0, end).fromLastOccurrenceOf ("\"", false, false));
                File::isAbsolutePath (former) && former != home() && ! isOnDrive (File (former)) && ! isSomebodyElses (former)
                 && (! File (former + belowHome).exists() || hasLibraryComeAlong (File (former))))
                return former;
    }

    return {};
}

// These hold places alone. In other settings stand names, too, such as that of the volume that was looked at last: a stranger's can read
// like a path.
static constexpr const char* settingsOfPlaces[] { "DefaultPaths.settings", "TzDPreference.xml" };

void MovedHome::correctSettings()
{
    String former;

    for (const auto* name : settingsOfPlaces)
        if (former.isEmpty())
            former = findFormerHome (Folders::settings().getChildFile (name).loadFileAsString());

    if (former.isEmpty())
        return;

    juce::Logger::writeToLog ("The home folder was " + former + " before");
    desktop::BegunJob::leave (kind, { former, home() });

    auto files = Folders::settings().findChildFiles (File::findFiles, false, "*.xml;*.settings", File::FollowSymlinks::no);
    files.sort();    // so that the last one tells of the former home until all are corrected

    for (const auto& file : files)
    {
        if (readSettingsDocument (file) == nullptr)    // a damaged one would take the place of what was written last
            continue;

        const auto text = file.loadFileAsString(), now = withPathsIn (home(), former, text);

        if (now != text && ! desktop::writeSettings (file, now.toStdString()))
            juce::Logger::writeToLog (file.getFullPathName() + " can't be written");
    }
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
