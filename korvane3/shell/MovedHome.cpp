#include <korvane3/shell/MovedHome.h>
#include <korvane3/catalog/manager/LinksOut.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/downloads/WatchFolderSettings.h>
#include <korvane3/frame/ProgramStep.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProgramFolders.h>
#include <kit/database/CatalogDatabase.h>
#include <kit/files/RealFolders.h>
#include <platform/FileMode.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/SettingsFile.h>
#include <platform/UnfinishedFile.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/PlacesOfUser.h>
#include <platform/desktop/ShownNames.h>
#include <platform/desktop/UsersLinks.h>
#include <toolkit/OutOfReach.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <filesystem>
#include <pwd.h>
#include <sys/stat.h>
#include <unistd.h>

namespace folderOrigin = desktop::folderOrigin;
using desktop::Folders;
using juce::File;
using juce::String;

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

// Where the library of another home was only chosen, this one has other places of its own.
static bool areAllPlacesIn (const File& former)
{
    const auto settings = juce::parseXML (Folders::settings().getChildFile ("DefaultPaths.settings"));
    bool isAny = false;

    if (settings != nullptr && ! Utilities::isSameFolder (former, File (home())))    // the home on a server can have several paths
        for (const auto* setting : settings->getChildIterator())
        {
            const auto path = setting->getStringAttribute ("val");
            const File place (File::isAbsolutePath (path) ? path : String());

            if (place.isAChildOf (File (home())))
                return false;

            isAny = isAny || place.isAChildOf (former);
        }

    return isAny;
}

// These hold places alone. In other settings stand names, too, such as that of the volume that was looked at last: a stranger's can read
// like a path.
static constexpr const char* settingsOfPlaces[] { "DefaultPaths.settings", "TzDPreference.xml" };

// For settings of earlier versions, which don't say for which home they were written. The program's own folders have the same place in all.
static String findFormerHome()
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
                    File::isAbsolutePath (former) && former != home() && ! isSomebodyElses (former)
                         && (isGone (File (former), File (former + belowHome)) || areAllPlacesIn (File (former))))
                    return former;
        }

    return home();
}

// The home for which the catalog was written, and the notes beside it.
static File homeOfCatalog()    { return Folders::maker().getChildFile ("Home"); }

static bool noteHomeOfCatalog (const String& place)
{
    return desktop::UnfinishedFile::write (homeOfCatalog(), place.toRawUTF8(), place.getNumBytesAsUTF8());
}

// The user's own links with whole paths lead into the home that he has left, and maybe on from there. What he saves now would lie there,
// and go with it. No file: the link leads elsewhere, or what it leads to hasn't come along.
static File findTwin (const File& link, const File& former)
{
    const auto isIn = [] (const File& place, const File& folder) { return place == folder || place.isAChildOf (folder); };
    const auto placeHere = [&, own = File (home()), formers = std::array { former, desktop::behindLinks (former) }] (const File& place)
    {
        for (const auto& before : formers)
            if (isIn (place, before) && ! (isIn (place, own) && own.isAChildOf (before)))
                return File (home() + place.getFullPathName().substring (before.getFullPathName().length()));

        return File();
    };
    const auto written = link.getNativeLinkedTarget();
    auto twin = File::isAbsolutePath (written) ? placeHere (File (written)) : File();
    constexpr int mostLinks = 8;

    for (int i = 0; i < mostLinks && twin.exists(); ++i)
    {
        const auto next = placeHere (desktop::behindLinks (twin));
        const auto isEmpty = [] (const File& place) { return place.getNumberOfChildFiles (File::findFilesAndDirectories) == 0; };

        if (next == File())
            return twin.isDirectory() && isEmpty (twin) && ! isEmpty (link) ? File() : twin;

        twin = next;
    }

    return {};
}

static std::set<File> findLibraries()
{
    std::set<File> libraries;

    for (const auto type : { Utilities::kDefaultCatalogPath, Utilities::kTexturePath, Utilities::kPatternPath })
        if (const auto path = Utilities::ReadKorvaneDefaultPathFromPreference (type); File::isAbsolutePath (path))
            libraries.insert (File (path));

    return libraries;
}

// Of one library others may use the same links from their homes, so only those change that lie in this one.
static void correctLink (const File& link, const File& former)
{
    const bool isHere = link.isSymbolicLink() && desktop::FileMode (link).isOfUser()
                     && desktop::behindLinks (link.getParentDirectory()).isAChildOf (desktop::behindLinks (File (home())));

    if (const auto twin = isHere ? findTwin (link, former) : File(); twin != File())
        juce::Logger::writeToLog (link.getFullPathName() + (desktop::placeLink (twin.getFullPathName(), link) ? " leads to "
                                                                                                              : " can't lead to ")
                                  + twin.getFullPathName() + " now, and led to " + former.getFullPathName() + " before");
}

static void correctLinks (const File& former)
{
    namespace fs = std::filesystem;
    const auto ownHome = desktop::behindLinks (File (home()));
    auto libraries = findLibraries();
    libraries.insert ({ Folders::settings().getParentDirectory(), Folders::maker() });

    for (const auto& library : libraries)
    {
        correctLink (library, former);
        const auto place = desktop::behindLinks (library);
        std::vector<File> links;
        std::error_code error;

        const auto isAround = [&] (const File& other) { return place.isAChildOf (desktop::behindLinks (other)); };

        if (! place.isAChildOf (ownHome) || std::ranges::any_of (libraries, isAround))    // each is looked through once
            continue;

        fs::recursive_directory_iterator entry (place.getFullPathName().toStdString(), fs::directory_options::skip_permission_denied,
                                                error);

        for (; entry != fs::recursive_directory_iterator(); entry.increment (error))
            if (entry->is_symlink (error))
                links.emplace_back (String::fromUTF8 (entry->path().c_str()));

        for (const auto& link : links)
            correctLink (link, former);
    }
}

static folderOrigin::Fact originOf (const File& folder, bool isNew)
{
    return isNew                                      ? folderOrigin::begunHere
         : folderOrigin::isOlderThanProgram (folder) ? folderOrigin::ofEarlierVersion : folderOrigin::fromElsewhere;
}

static bool isAnyFolderIn (const File& folder)    { return folder.getNumberOfChildFiles (File::findDirectories) > 0; }

static File sharedByPrograms()    { return Folders::maker().getChildFile ("Shared"); }

// Each by itself, so that he can choose one once more. Where they lie together can be a link, too.
static std::vector<File> findOwnLibraries()
{
    const auto all = Folders::libraries();
    const auto known = desktop::foldersFromElsewhere::getAll();
    std::set<File> libraries (known.begin(), known.end());
    libraries.insert (sharedByPrograms());

    if (all.isSymbolicLink())
        libraries.insert (all);
    else
        for (const auto& library : all.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            libraries.insert (library);

    return { libraries.begin(), libraries.end() };
}

void MovedHome::noteOrigin()
{
    const auto settings = Folders::settings(), maker = Folders::maker();

    if (! folderOrigin::isKnown (settings))
        folderOrigin::note (settings, originOf (settings, ! KvUserPreferences::preferenceFile().exists()));

    if (folderOrigin::isKnown (maker))
        return;

    const bool namesPlaces = homeOfCatalog().exists() || Databasefunc::getCatalogFile().exists() || maker.getChildFile ("Made").exists();
    const bool isNew = ! namesPlaces && ! isAnyFolderIn (Folders::libraries()) && ! isAnyFolderIn (sharedByPrograms());

    if (! isNew)
        desktop::foldersFromElsewhere::closeHere (findOwnLibraries());

    folderOrigin::note (maker, originOf (maker, isNew));

    if (! namesPlaces)    // he has taken looks or textures along, and nothing else
        folderOrigin::note (maker, folderOrigin::trusted);
}

static std::vector<File> findUntrusted()
{
    std::vector<File> folders;

    for (const auto& folder : { Folders::settings(), Folders::maker() })
        if (folderOrigin::isNoted (folder, folderOrigin::fromElsewhere) && ! folderOrigin::isNoted (folder, folderOrigin::trusted))
            folders.push_back (folder);

    return folders;
}

bool MovedHome::areSettingsTrusted()    { return findUntrusted().empty(); }

bool MovedHome::maySettingsBeUsed()
{
    const auto folders = findUntrusted();
    juce::StringArray paths;

    for (const auto& folder : folders)
        paths.add (desktop::asShown (folder));

    const bool areTrusted = 1 == Utilities::showErrorMessageDialog (TzDialogNotification,
        "These settings of Korvane were made in another home, or on another computer or drive:\n" + paths.joinIntoString ("\n")
            + "\n\nThey name the folders in which Korvane saves, moves and removes files, and the programs that it starts. Please only use them "
              "if they are yours, or from somebody whom you trust. With \"No\" Korvane ends, and nothing changes. To begin anew, give these "
              "folders other names.\n\nDo you want to use them?", Utilities::kButtonsYesNoClicked);

    for (const auto& folder : folders)
        if (areTrusted)
            folderOrigin::note (folder, folderOrigin::trusted);

    return areTrusted;
}

// Which links it has shows when its drive is back.
static bool isAway (const File& library)
{
    const auto place = desktop::usersLinks::findPlace (library);
    return ! place.exists() && ! isGone (place, place);
}

void MovedHome::askAboutLinks()
{
    const auto maker = Folders::maker();

    if (folderOrigin::isNoted (maker, folderOrigin::begunHere) || folderOrigin::isNoted (maker, folderOrigin::linksShown))
        return;

    const auto libraries = desktop::foldersFromElsewhere::getClosed();
    const auto isUnseen = [] (const File& library) { return isAway (library) || ! mayLeadOut ({ library }); };

    if (std::ranges::count_if (libraries, isUnseen) == 0)    // he sees them all
        folderOrigin::note (maker, folderOrigin::linksShown);
}

// No file: the home lies where it lay, or nobody knows.
static File findHomeBefore()
{
    const auto before = homeOfCatalog().loadFileAsString();
    return before != home() && File::isAbsolutePath (before) && ! File (before).isRoot() ? File (before) : File();
}

void MovedHome::correctOwnFolders()
{
    if (const auto former = findHomeBefore(); former != File())
        for (const auto& own : { Folders::settings().getParentDirectory(), Folders::maker() })
            correctLink (own, former);
}

void MovedHome::correctSettings()
{
    String former;

    for (const auto& [name, root] : { std::pair ("DefaultPaths.settings", "PROPERTIES"),
                                      std::pair ("TzDPreference.xml", "TzPreferenceFile"), std::pair ("Preference.xml", "korvane") })
    {
        const auto file = Folders::settings().getChildFile (name);
        const auto document = juce::parseXML (file);    // whoever uses a damaged one tells the user

        // In settings that he has from somebody else this can be a link to a drawing of his.
        if (document != nullptr && ! document->hasTagName (root) && desktop::FileMode (file).isLink())
            desktop::inPlace::remove (file);

        if (document == nullptr || ! document->hasTagName (root) || desktop::PlacesOfUser::areNotedIn (*document))
            continue;

        former = former.isEmpty() ? findFormerHome() : former;
        desktop::PlacesOfUser::noteHomeIn (*document, former);
        desktop::writeSettings (file, document->toString().toStdString());
    }

    if (! homeOfCatalog().existsAsFile())
        noteHomeOfCatalog (former.isEmpty() ? home() : former);

    if (const auto former = findHomeBefore(); former != File())
        correctLinks (former);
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
    const auto former = homeOfCatalog().loadFileAsString(), now = home();

    if (former == now)
        return;

    if (File::isAbsolutePath (former) && ! File (former).isRoot())
    {
        juce::Logger::writeToLog (now + " was " + former + " before");
        desktop::BegunJob::follow (File (former), File (now));    // or they would be completed in the first one
        desktop::MadeFiles::forEach ([&] (auto& made) { made.moved (File (former), File (now), desktop::MadeFiles::By::user); });
        HostProjects::follow (File (former), File (now));

        if (! KorvaneDB::updateDBWithNewCatalogLocation (former, now) || ! correctPresets (former, now) || ! correctPlugIns (former, now))
            return;

        SavedOwnership::save();

        for (const auto& library : findLibraries())    // on a drive, for one: who still has the first home uses it, too
            if (library.isDirectory() && ! desktop::behindLinks (library).isAChildOf (desktop::behindLinks (File (now))))
                sharedFolders::noteAsShared (library, true);
    }

    noteHomeOfCatalog (now);
}

static bool isInUse = false;    // the user may have refused these settings

void MovedHome::tellFormerHome()
{
    isInUse = true;

    if (! folderOrigin::isNoted (Folders::maker(), folderOrigin::fromElsewhere))
        return;

    auto folders = findLibraries();
    const auto watched = TzDPreferences::GetInstance()->GetAllWatchFolders();
    folders.insert (watched.begin(), watched.end());

    for (const auto& path : KorvaneDB::textsOf ("SELECT catalogFolder FROM All_Products_Table WHERE productInfo IN (1, 3)"))
        if (File::isAbsolutePath (path))
            folders.insert (File (path));

    sharedFolders::tellFormerHome (folders);
}

static const ProgramStep ending { ProgramStep::stopWork, []
{
    if (isInUse)    // a stick may have come since the start
        MovedHome::tellFormerHome();
} };
