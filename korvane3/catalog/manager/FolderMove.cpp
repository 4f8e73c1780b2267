#include <korvane3/catalog/manager/FolderMove.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/manager/LookThrough.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/HostProjects.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProgramFolders.h>
#include <kit/dialogs/PatientWork.h>
#include <kit/files/FileTime.h>
#include <kit/files/FirstLines.h>
#include <kit/files/RealFolders.h>
#include <platform/FileMode.h>
#include <platform/FileTags.h>
#include <platform/FullDriveWatch.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/SamePeople.h>
#include <platform/Sync.h>
#include <platform/WhenMade.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/BegunJob.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/PlaceMark.h>
#include <platform/desktop/Trash.h>
#include <platform/desktop/UsersLinks.h>
#include <filesystem>

using juce::File;
using juce::String;
using juce::StringArray;

// The note says what is being done, from where, to where, and by which number the drive knows a copy that is whole. Many drives forget
// their numbers, so it also says when the new place counts.
static constexpr const char *kind = "move", *renaming = "renaming", *copying = "copying", *copied = "copied", *stored = "stored";

static StringArray describe (const char* step, const File& from, const File& to)
{
    return { step, from.getFullPathName(), to.getFullPathName() };
}

static String markOf (const File& to)    { return "move to " + to.getFullPathName(); }

// Two drives of one name or place can have each other's after the next start.
static StringArray describeWithDrives (const char* step, const File& from, const File& to)
{
    auto note = describe (step, from, to);
    note.addArray ({ desktop::numberOfLibrarysDrive (from), desktop::numberOfLibrarysDrive (to), desktop::Privacy::of (from).file });
    return note;
}

// The user may have given the old name to another folder since, as a copy of his own.
static bool isNotedFolder (const File& from, const StringArray& note)
{
    constexpr int which = 5;    // earlier versions noted none
    const auto present = desktop::Privacy::of (from).file;
    return note[which].isEmpty() || present.isEmpty() || present == note[which];
}

// Earlier versions noted the numbers of sticks alone.
static bool isOnNotedDrive (const File& place, const String& number)
{
    return number == desktop::numberOfLibrarysDrive (place) || (number.isEmpty() && ! desktop::isOnStick (place));
}

static File placeOf (Utilities::PathType type)
{
    const auto path = type == Utilities::kDefaultCatalogPath ? Utilities::getDefaultKorvane3CatalogPath()
                                                             : Utilities::ReadKorvaneDefaultPathFromPreference (type);
    return File::isAbsolutePath (path) ? File (path) : File();
}

// Where something lies that lay in `from`, or was `from` itself.
static File placeAfterMove (const File& place, const File& from, const File& to)
{
    return place == from ? to : place.isAChildOf (from) ? to.getChildFile (place.getRelativePathFrom (from)) : place;
}

// The next volume joins the others.
static void followWithNextInstall (const File& from, const File& to)
{
    auto& preferences = *KvUserPreferences::getInstance();
    auto& general = preferences.general();
    bool hasChanged = false;

    for (auto* path : { &general.installPath, &general.catalogTargetPath, &general.catalogSourcePath })
    {
        const File place (File::isAbsolutePath (*path) ? *path : String());

        if (const auto now = placeAfterMove (place, from, to); now != place)
        {
            *path = now.getFullPathName();
            hasChanged = true;
        }
    }

    if (hasChanged)
        preferences.WritePreferencesToFile();
}

// Previews of an uninstalled volume that go with the next start, as their drive was away.
static void followWithAwaited (const File& from, const File& to)
{
    desktop::BegunJob::settle (MyProductsDB::awaitingDrive, [&] (const StringArray& note)
    {
        const File folder (note[1]), now = placeAfterMove (folder, from, to);

        if (now != folder)
            desktop::BegunJob::leave (MyProductsDB::awaitingDrive,
                                      { note[0], now.getFullPathName(),
                                        now.isSymbolicLink() ? String() : desktop::numberOfLibrarysDrive (now) });

        return now != folder;
    });
}

// The catalog names the folders of its volumes, and the preferences those in which they lie. The user may have put one into another.
static bool storePlace (const File& from, const File& to, desktop::MadeFiles::By whom = desktop::MadeFiles::By::program)
{
    const bool beginsAnew = FolderMove::isFree (to);    // and the drive of this one may come back

    if (! beginsAnew)
    {
        desktop::MadeFiles::forEach ([&] (auto& made) { made.moved (from, to, whom); });
        desktop::foldersFromElsewhere::moved (from, to);
        followWithAwaited (from, to);
    }

    if (! KorvaneDB::updateDBWithNewCatalogLocation (from.getFullPathName(), to.getFullPathName()))
        return false;

    for (const auto type : { Utilities::kDefaultCatalogPath, Utilities::kTexturePath, Utilities::kPatternPath })
        if (const auto place = placeOf (type), now = placeAfterMove (place, from, to);
            now != place && ! Utilities::WritePathsToPreferences (type, now.getFullPathName()))
            return false;

    followWithNextInstall (from, to);

    if (! beginsAnew)
        desktop::forgetDrivesIn (from);

    return true;
}

bool FolderMove::isFree (const File& place)
{
    const bool isEmptyFolder = place.isDirectory() && ! place.isSymbolicLink()
                            && place.getNumberOfChildFiles (File::findFilesAndDirectories) == 0;
    return isEmptyFolder || ! (place.exists() || place.isSymbolicLink());
}

String FolderMove::tellNoRoomForNotes (const char* what)
{
    const auto catalog = Utilities::getCatalogLocation();
    return desktop::FullDriveWatch::isFull (catalog) ? "There is no room left on the drive that holds " + catalog.getFullPathName()
                                                         + ", where " + what + " has to be noted. Please free some first."
                                                     : String();
}

File FolderMove::placeToTell (const File& file)
{
    const auto place = desktop::usersLinks::findPlace (file);
    return desktop::usersLinks::isWhereNamed (file, place) ? file : place;
}

// Links of a folder that would lead elsewhere from another place, or to where it was. While it moves, and from then on, those that lead out of
// it have the whole path, and those that stay within it none.
struct LinksOfFolder
{
    struct Link
    {
        File file;
        String written, fromAnywhere;
    };

    // False: the user has given up, as the drive took too long, or it can't be done.
    bool keepTargets (const File& folder)
    {
        const auto links = lookThrough<Links> (folder, [folder] (auto& goesOn) { return findIn (folder, goesOn); }).value_or (Links());

        for (const auto& link : links.value_or (std::vector<Link>()))
            if (desktop::placeLink (link.fromAnywhere, link.file))
                changed.push_back (link);
            else
                juce::Logger::writeToLog (link.file.getFullPathName() + " can't be changed, and may lead elsewhere once it has moved");

        return links.has_value();
    }

    void putBack() const
    {
        for (const auto& link : changed)
            desktop::placeLink (link.written, link.file);
    }

private:
    using Links = std::optional<std::vector<Link>>;

    // Whoever made one anew would count as its owner, and a stranger's doesn't count everywhere. Nothing: one leads out by a name or a path that
    // no text can hold, or not all can be found.
    static Links findIn (const File& folder, const std::function<bool()>& goesOn)
    {
        namespace fs = std::filesystem;
        std::vector<Link> links;
        std::error_code error;
        const auto real = desktop::behindLinks (folder);    // a folder around it can be a link
        const auto isText = [] (const fs::path& path)
        {
            return juce::CharPointer_UTF8::isValidString (path.c_str(), (int) path.native().size());
        };
        const fs::path root (folder.getFullPathName().toStdString());
        fs::recursive_directory_iterator entry (root, fs::directory_options::skip_permission_denied, error);

        for (; entry != fs::recursive_directory_iterator() && goesOn(); entry.increment (error))
        {
            if (entry.depth() == FolderMove::deepestWalk)
            {
                juce::Logger::writeToLog (folder.getFullPathName() + " has too many folders in each other, and stays");
                return {};
            }

            if (! entry->is_symlink (error))
                continue;

            const File file (String::fromUTF8 (entry->path().c_str()));
            const auto written = fs::read_symlink (entry->path(), error);

            if (isText (entry->path()) && isText (written))
            {
                const Link link { file, file.getNativeLinkedTarget(), findPathFromAnywhere (file, folder, real) };

                if (link.fromAnywhere != link.written && desktop::FileMode (file).isOfUser())
                    links.push_back (link);
            }
            else if (written.is_relative()
                      && *(entry->path().parent_path() / written).lexically_normal().lexically_relative (root).begin() == "..")
            {
                juce::Logger::writeToLog (file.getFullPathName() + " has a name in an old spelling, and keeps " + folder.getFullPathName()
                                          + " from moving");
                return {};
            }
        }

        if (error)
        {
            juce::Logger::writeToLog ("Can't look through " + folder.getFullPathName() + ": " + error.message());
            return {};
        }

        return links;
    }

    // Within the folder the shortest one, as any other may leave it on its way and come back, by names that it has here alone.
    static String findPathFromAnywhere (const File& link, const File& folder, const File& real)
    {
        const auto written = link.getNativeLinkedTarget();
        const auto above = link.getParentDirectory(), aboveReal = desktop::behindLinks (above);
        const auto named = File::isAbsolutePath (written) ? File (written) : above.getChildFile (written);
        const auto within = [&] (const File& target, const File& root, const File& from)
        {
            return target == root || target.isAChildOf (root) ? desktop::pathFrom (from, target) : String();
        };
        const auto target = Utilities::targetOf (link);
        const auto asNamed = within (named, folder, above), asReal = within (named, real, aboveReal);
        const auto path = asNamed.isNotEmpty() ? asNamed : asReal;

        if (path.isNotEmpty() && (path == written || desktop::behindLinks (aboveReal.getChildFile (path)) == target))
            return path;

        const auto realPath = within (target, real, aboveReal);
        const bool leadsOut = File::isAbsolutePath (written) && realPath.isEmpty();    // by links of the user's, perhaps, which he can change

        if (leadsOut || target == link || link.exists() != target.exists())    // a drive that is silent, or a name older than UTF-8
            return written;

        if (realPath.isNotEmpty())
            return realPath;

        const auto outside = Utilities::besidesLinksIn (folder, aboveReal.getChildFile (written));    // it can be a link that he changes
        return (desktop::behindLinks (outside) == target ? outside : target).getFullPathName();
    }

    std::vector<Link> changed;
};

// A folder can take the place of an empty one, and of nothing else.
static bool rename (const File& from, const File& to)
{
    return desktop::inPlace::rename (from, to);
}

bool FolderMove::leadsToArrived (const File& link, const File& copy)
{
    const auto target = link.getNativeLinkedTarget(), folder = "/" + link.getParentDirectory().getFileName() + "/";

    if (target.fromLastOccurrenceOf ("/", false, false) != link.getFileName() || ! HostProjects::isProject (link))    // the user's own
        return false;

    if (! File::isAbsolutePath (target))
        return copy.getSiblingFile (target).existsAsFile();

    return target.contains (folder) && copy.getSiblingFile (target.fromLastOccurrenceOf (folder, false, false)).existsAsFile();
}

// Drives round it, some to 2 seconds, and then the copy's is a multiple of that. What is saved again at once has another one.
static bool hasTimeOf (const File& original, const File& copy)
{
    constexpr juce::int64 second = 1'000'000'000;
    const auto read = [] (const File& file)
    {
        const auto time = Utilities::getTimeOf (file).value_or (timespec());
        return time.tv_sec * second + time.tv_nsec;
    };
    const auto then = read (original), now = read (copy);
    return std::ranges::any_of (std::array { 2 * second, second, second / 100, second / 1000, second / 1'000'000, juce::int64 (100) },
                                [&] (auto unit) { return now % unit == 0 && std::abs (then - now) < unit; })
        || then == now;
}


static juce::int64 whenBegun (const File& copy)    // some drives don't tell
{
    if (const auto made = desktop::whenMade (copy); made != 0)
        return made;

    const auto changed = desktop::whenChanged (copy), move = sharedFolders::whenAsked().toMilliseconds() / 10;
    return move != 0 ? std::min (changed, move) : changed;
}

// Some programs change a file, and give it its former time again.
static bool isUntouchedSince (const File& original, const File& copy)
{
    constexpr int slowestClock = 1;    // the system takes one of these times from another
    return desktop::whenChanged (original) <= whenBegun (copy) + slowestClock;
}

// Older drives tell whole seconds, or even ones.
static bool hasJustChanged (const File& original, const File& copy)
{
    constexpr int second = 100, longest = 2 * second;
    const auto changed = desktop::whenChanged (original);
    return changed % second == 0 && changed + longest >= whenBegun (copy);
}

// The user may have saved something there while the rest was being copied, or before a move that was cut off is completed.
bool FolderMove::isCopied (const File& original, const File& copy)
{
    if (original.isSymbolicLink())    // the copy can be a file: of what the link led to
        return copy.exists() || copy.isSymbolicLink() || leadsToArrived (original, copy);

    if (copy.isSymbolicLink())
        return false;

    return copy.existsAsFile() && original.getSize() == copy.getSize()
        && ((hasTimeOf (original, copy) && isUntouchedSince (original, copy) && ! hasJustChanged (original, copy))
             || original.hasIdenticalContentTo (copy));    // a picture that replaced it may be older
}

// Of a film that somebody is still writing the copy has only the beginning, which would look like the whole.
static void removeBeginning (const File& original, const File& copy)
{
    if (! copy.existsAsFile() || copy.isSymbolicLink() || ! desktop::NotesOfAll().findThings (copy).empty())
        return;

    constexpr int partSize = 1 << 20;
    juce::FileInputStream whole (original), beginning (copy);
    std::vector<char> ofWhole (partSize), ofBeginning (partSize);

    if (! whole.openedOk() || ! beginning.openedOk())
        return;

    while (! beginning.isExhausted())
        if (const int size = beginning.read (ofBeginning.data(), partSize);
            size <= 0 || whole.read (ofWhole.data(), size) != size
             || ! std::equal (ofWhole.begin(), ofWhole.begin() + size, ofBeginning.begin()))
            return;

    desktop::inPlace::remove (copy);
}

// A move that was cut off goes on after the start. Days may have passed, and the drive can have lost part of what it had said to hold.
enum class Removal { atOnce, afterStart };

static bool isSure (const File& original, const File& copy)    // else he may have copied it back
{
    return original.isSymbolicLink() ? FolderMove::isCopied (original, copy)
                                     : copy.existsAsFile() && ! copy.isSymbolicLink() && isUntouchedSince (original, copy)
                                           && original.hasIdenticalContentTo (copy);
}

// What came into the folder since it was copied stays, and so does what was changed, or is just being written. Tags may be new, or the
// copy was there before. After a move that was cut off the user may have laid a link from one place to the other: then the copy is all
// that there is. On a drive that is mounted there he and others go on looking for his files.
static void removeCopied (const File& from, const File& to, Removal removal, const std::function<bool()>& goesOn)
{
    if (Utilities::overlap (from, to) || (sharedFolders::isNotedAsShared (from)
         && (removal == Removal::afterStart || sharedFolders::wasSharedSince (from, sharedFolders::whenAsked()))))
        return;

    desktop::makeWritable (from, false);
    desktop::copyTags (from, to);

    for (const auto& entry : from.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
    {
        const auto copy = to.getChildFile (entry.getFileName());

        if (! goesOn())
            return;

        if (desktop::isOwnOfDrive (entry))
            continue;

        if (entry.isDirectory() && ! entry.isSymbolicLink() && ! desktop::isMountPoint (entry))
            removeCopied (entry, copy, removal, goesOn);
        else if (! entry.isSymbolicLink() && desktop::inPlace::isBeingWritten (entry))
            removeBeginning (entry, copy);
        else if (removal == Removal::atOnce ? FolderMove::isCopied (entry, copy) : isSure (entry, copy))
        {
            desktop::copyTags (entry, copy);
            desktop::inPlace::remove (entry);
        }
    }

    if (to.isDirectory() && from.getNumberOfChildFiles (File::findFilesAndDirectories) == 0)    // a link would go in any case
        desktop::inPlace::remove (from);
}

static void removeCopied (const File& from, const File& to)
{
    removeCopied (from, to, Removal::atOnce, [] { return true; });
}

// All is compared, which takes as long as to copy it. He can give up, and what is still there stays.
static bool removeLeft (const File& from, const File& to)
{
    return Utilities::doUnlessGivenUp<bool> ("Comparing what is left in " + from.getFileName(), [=] (auto& goesOn)
    {
        removeCopied (from, to, Removal::afterStart, goesOn);
        return true;
    }).has_value();
}

// Thousands of volumes and projects can name it, and a drive may be slow.
static void doUnderWindow (const File& from, const std::function<void()>& work)
{
    KvUserPreferences::getInstance();    // asks for the screens when it is made, which only this thread may
    Utilities::doInWindow ("Moving " + from.getFileName(), work);
}

// Nothing: on another drive it has to be copied. So has what lies behind a link, as the user may want to give that drive away. What is
// mounted there would move along, and others look for it in its place.
static std::optional<bool> moveByName (const File& from, const File& to)
{
    if (from.isSymbolicLink() || desktop::findMountIn (from) != File())
        return {};

    const desktop::BegunJob job (kind, describeWithDrives (renaming, from, to));
    LinksOfFolder links;

    if (! links.keepTargets (from))
        return false;

    std::optional<bool> isMoved;
    doUnderWindow (from, [&]
    {
        if (! rename (from, to))
            return;

        isMoved = storePlace (from, to);

        if (*isMoved)
            return HostProjects::follow (from, to);

        rename (to, from);
        storePlace (to, from);
    });

    if (! isMoved.value_or (false))
        links.putBack();

    return isMoved;
}

// Until the drive has it, a loss of power or a stick that is pulled out leaves the copy where the next start removes it.
static bool isNameOnDrive (const File& now, const File& before)
{
    return desktop::sync (now.getParentDirectory()) && desktop::sync (before.getParentDirectory());
}

// A drive that takes no links has files in their places. Those of templates are no less theirs.
static void noteFormerLinks (const File& from, const File& to)
{
    std::vector<File> files;

    for (const auto& link : from.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no))
        if (const auto copy = placeAfterMove (link, from, to); link.isSymbolicLink() && copy.existsAsFile() && ! copy.isSymbolicLink()
             && FolderMove::leadsToArrived (link, copy))
            files.push_back (copy);

    if (! files.empty())
        desktop::MadeFiles::forEach ([&] (auto& made)
        {
            for (const auto& file : files)
                if (made.isNoted (file))
                    made.add (file);
        });
}

static bool replaceByCopy (const File& from, const File& whole, const File& to, desktop::BegunJob& job)
{
    auto note = describe (copied, from, to);
    note.addArray ({ String (whole.getFileIdentifier()), desktop::numberOfLibrarysDrive (from), desktop::Privacy::of (from).file });
    job.note (note);

    if (! rename (whole, to))
        return false;

    if (! (isNameOnDrive (to, whole) && storePlace (from, to)))
    {
        storePlace (to, from);
        rename (to, whole);
        return false;
    }

    const desktop::PlaceMark mark (markOf (to), to);
    job.note (describeWithDrives (stored, from, to));
    noteFormerLinks (from, to);
    removeCopied (from, to);
    HostProjects::follow (from, to);
    return true;
}

static bool moveByCopy (const File& from, const File& to, const std::function<bool (const File&)>& copy)
{
    const desktop::WorkFolder work (to);
    const auto whole = work.isThere() ? work.get().getChildFile (to.getFileName()) : to;    // which then can't be made either
    desktop::BegunJob job (kind, describe (copying, from, to));
    bool isMoved = copy (whole) && work.isThere();

    if (isMoved)
        doUnderWindow (from, [&] { isMoved = replaceByCopy (from, whole, to, job); });

    return isMoved;
}

bool FolderMove::move (const File& from, const File& to, const std::function<bool (const File&)>& copy)
{
    if (! isFree (to))
        return false;

    const auto byName = moveByName (from, to);
    return byName ? *byName : moveByCopy (from, to, copy);
}

bool FolderMove::leaveFor (const File& copy, const File& from)
{
    if (! storePlace (from, copy))
        return false;

    const desktop::BegunJob job (kind, describeWithDrives (stored, from, copy));
    const desktop::PlaceMark mark (markOf (copy), copy);
    removeCopied (from, copy);
    HostProjects::follow (from, copy);
    return true;
}

// Such as its trash, when a whole drive is moved or copied.
static bool isOfDrive (const File& file, const File& folder)
{
    return desktop::isOwnOfDrive (folder.getChildFile (file.getRelativePathFrom (folder).upToFirstOccurrenceOf ("/", false, false)));
}

// An editor may still have it open, and goes on saving there. The new place has it as it was before.
String FolderMove::tellWhatStayed (const File& from)
{
    if (sharedFolders::isNotedAsShared (from))
        return "What is in " + from.getFullPathName() + " stays there, too, as another Korvane may use it.";

    std::vector<File> files;

    for (const auto& file : from.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no))
        if ((! file.isDirectory() || file.isSymbolicLink() || desktop::isClosed (file)) && ! isOfDrive (file, from)
             && ! sharedFolders::isNoteAsShared (file))
            files.push_back (file);

    return tellWhatStayed (files);
}

String FolderMove::tellWhatStayed (const std::vector<File>& files)
{
    constexpr int mostNamed = 5;
    StringArray paths;

    for (const auto& file : files)
        paths.add (file.getFullPathName());

    return paths.isEmpty() ? String() : "These files are still in the old location, as they or their copies have changed, lie on a drive of "
                                        "their own, or can't be read or deleted. Please compare them before you delete any:\n"
                                          + firstLines (paths, mostNamed);
}

static void forEachVolumeIn (const File& library, const std::function<void (const String& disc, const File& place)>& use)
{
    for (const auto row : KorvaneDB::select ("SELECT DISTINCT previewDiscId, catalogFolder FROM All_Products_Table WHERE previewDiscId <> "
                                             "''"))
    {
        const auto disc = row.text (0), folder = row.text (1);

        if (const auto place = File::isAbsolutePath (folder) ? File (folder) : MadeForVolume::findHidden (disc); place.isAChildOf (library))
            use (disc, place);
    }
}

std::vector<File> FolderMove::findUsersFiles (const File& library)
{
    std::set<File> files;    // volumes of one disc share a folder
    forEachVolumeIn (library, [&] (auto& disc, auto& place)
    {
        const auto ofUser = MadeForVolume (disc).findUsersFiles (place);
        files.insert (ofUser.begin(), ofUser.end());
    });
    return { files.begin(), files.end() };
}

bool FolderMove::isWholeNoted (const File& library)
{
    bool isNoted = true;
    forEachVolumeIn (library, [&] (auto& disc, auto& place)
    {
        isNoted = isNoted && (! place.isDirectory() || MadeForVolume (disc).isWholeNoted (place));
    });
    return isNoted;
}

String FolderMove::tellUsersFiles (const std::vector<File>& files, const File& from, const File& to, const String& withWhat)
{
    constexpr int mostNamed = 5;
    const bool hasAnyStayed = from.exists();
    StringArray paths;

    for (const auto& file : files)
        if (! hasAnyStayed || ! file.exists())
            paths.add (placeAfterMove (file, from, to).getFullPathName());

    return paths.isEmpty() ? String()
                           : "These files are yours, and have moved along with the " + withWhat + ":\n" + firstLines (paths, mostNamed);
}

// The program's own find them, but the user has saved others, wherever he keeps them.
String FolderMove::tellOfProjects (const File& to)
{
    for (const auto places = KorvaneDB::getTemplatePackages(); const auto& package : places.getAllKeys())
        if (const auto folder = File (places[package]).getChildFile (package).withFileExtension ({});
            folder == to || folder.isAChildOf (to))
            return "Projects that you have made from templates may ask where their clips are now.";

    return {};
}

StringArray FolderMove::getFoldersOfProgram()
{
    auto names = KorvaneDB::getListOfKorvaneCacheFolderNames();
    names.add ("Movie Downloads");
    return names;
}

String FolderMove::tellWhatCopyLacks (const File& folder, const File& copy)
{
    constexpr int mostNamed = 5;
    StringArray files;

    for (const auto& file : folder.findChildFiles (File::findFilesAndDirectories, true, "*", File::FollowSymlinks::no))
    {
        const auto path = file.getRelativePathFrom (folder);
        const auto there = copy.getChildFile (path);

        if (! there.exists() && ! (file.isSymbolicLink() && leadsToArrived (file, there)) && ! desktop::isOfFileManager (file)
             && ! isOfDrive (file, folder))
            files.add (path);
    }

    return files.isEmpty() ? String() : "These files are only in " + folder.getFullPathName() + ":\n" + firstLines (files, mostNamed);
}

// One that was cut off, to or from a drive that has been away since. The user has chosen another place, which may be the one that it had
// begun to empty.
static void forgetMovesOf (const File& left)
{
    desktop::BegunJob::settle (kind, [&] (const StringArray& note)
    {
        const bool isMeant = note[0] != renaming && (File (note[1]) == left || File (note[2]) == left);

        if (isMeant)
            desktop::PlaceMark::remove (markOf (File (note[2])));

        return isMeant;
    });
}

bool FolderMove::follow (const File& from, const File& to)
{
    const bool isThere = to.isDirectory() || to.isSymbolicLink();    // to a drive that may be away

    if (from.exists() || ! isThere)
        return false;

    bool isStored = false;
    doUnderWindow (from, [&]
    {
        isStored = storePlace (from, to, desktop::MadeFiles::By::user);

        if (isStored)
        {
            forgetMovesOf (from);
            HostProjects::follow (from, to);
        }
    });
    return isStored;
}

// Templates name a package that need not be there.
static bool isAnyThere (const File& place)
{
    return place.exists() || (place.hasFileExtension ("tzproject") && place.withFileExtension ({}).isDirectory());
}

static File placeOf (const MyProductData& volume)
{
    return File::isAbsolutePath (volume.catalogFolder) ? File (volume.catalogFolder) : File();
}

// Several packages can belong to one volume.
static std::vector<MyProductData> getVolumesAndPackages()
{
    auto all = MyProductsDB::getMyProducts();
    std::erase_if (all, [] (auto& volume) { return volume.isDownloaded; });

    for (const auto row : KorvaneDB::select ("SELECT VID, source_folder_path, qff_file_name FROM Tz_Download_Contents WHERE PID > 0 AND "
                                             "isInstalled = 1 GROUP BY source_folder_path, qff_file_name ORDER BY min (rowid)"))
    {
        auto& package = all.emplace_back();
        package.volumeName = row.text (0);
        package.catalogFolder = row.text (1) + "/" + row.text (2);
        package.isDownloaded = true;
    }

    return all;
}

bool FolderMove::haveSamePart (const File& a, const File& b)
{
    constexpr int mostBytes = 1 << 16;
    const auto size = a.getSize();
    const auto start = juce::jmax<juce::int64> (0, juce::int64 (juce::Random::getSystemRandom().nextDouble() * double (size - mostBytes)));
    const auto read = [=] (const File& file)
    {
        juce::MemoryBlock part;
        juce::FileInputStream in (file);
        return in.openedOk() && in.setPosition (start) && in.readIntoMemoryBlock (part, mostBytes) > 0 ? part : juce::MemoryBlock();
    };
    return size == b.getSize() && read (a) == read (b);
}

// A stranger's library can have folders of the same names, with one other picture among many, also as large. All but projects are compared,
// which name the folder that they lie in.
static bool isInCopy (const File& place, const File& from, const File& to)
{
    const auto folder = place.hasFileExtension ("tzproject") ? place.withFileExtension ({}) : place;
    auto files = folder.existsAsFile() ? juce::Array (folder)
                                       : folder.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no);
    files.removeIf (desktop::isOfFileManager);    // it has written them anew in each place
    bool hasAny = false;

    for (const auto& file : files)
        if (const auto copy = placeAfterMove (file, from, to); copy.existsAsFile() && ! file.hasFileExtension ("prproj;motn"))
        {
            const bool leadsBack = copy.isSymbolicLink() && Utilities::liesWithin (copy, from);    // as left by tools that look for doubles

            if (leadsBack || ! FolderMove::haveSamePart (file, copy))
                return false;

            hasAny = true;
        }

    return hasAny || (files.isEmpty() && isAnyThere (placeAfterMove (place, from, to)));
}

// What plays from the web, or makes way for a newer edition, can come back from there, too.
static void findHiddenInCopy (const File& from, const File& to)
{
    for (const auto& disc : KorvaneDB::textsOf ("SELECT previewDiscId FROM All_Products_Table WHERE previewDiscId <> ''"))
        if (const auto hidden = MadeForVolume::findHidden (disc), copy = placeAfterMove (hidden, from, to); copy != hidden
             && (hidden.exists() ? isInCopy (hidden, from, to) : copy.exists()))
        {
            MadeForVolume::noteHidden (disc, copy);
            MadeForVolume::noteAsCopied (hidden, copy, disc);
        }
}

bool FolderMove::useCopy (const File& from, const File& to)
{
    std::vector<MyProductData> lacking;

    for (const auto& volume : getVolumesAndPackages())
        if (const auto place = placeOf (volume), copy = placeAfterMove (place, from, to); copy != place && isAnyThere (place)
             && ! isInCopy (place, from, to))
            lacking.push_back (volume);
        else if (copy != place && ! volume.isDownloaded)
            MadeForVolume::noteAsCopied (place, copy, volume.previewDiscId);

    forgetMovesOf (from);
    findHiddenInCopy (from, to);
    followWithNextInstall (from, to);

    if (lacking.empty())
        HostProjects::follow (from, to);

    return KorvaneDB::updateDBWithNewCatalogLocation (from.getFullPathName(), to.getFullPathName())
        && std::all_of (lacking.begin(), lacking.end(), [&] (auto& volume)    // these are only where they were
        {
            const auto place = placeOf (volume), copy = placeAfterMove (place, from, to);
            return volume.isDownloaded ? KorvaneDB::RelocateContent (place.getFileName(), place.getParentDirectory())
                                       : KorvaneDB::updateDBWithNewCatalogLocation (copy.getFullPathName(), place.getFullPathName());
        });
}

String FolderMove::tellVolumesLeftIn (const File& from)
{
    constexpr int mostNamed = 5;
    StringArray names;

    for (const auto& volume : getVolumesAndPackages())
        if (const auto place = placeOf (volume); place.isAChildOf (from) && isAnyThere (place))
            names.addIfNotAlreadyThere (volume.volumeName);

    return names.isEmpty() ? String() : "These volumes are only in " + from.getFullPathName() + ":\n" + firstLines (names, mostNamed);
}

// Where drives have changed their names, the old place mostly has something else.
static bool isAllIn (const File& from, const File& to)
{
    const auto files = from.findChildFiles (File::findFiles, true, "*", File::FollowSymlinks::no);
    return std::ranges::all_of (files, [&] (auto& file)
    {
        return file.isSymbolicLink() || to.getChildFile (file.getRelativePathFrom (from)).existsAsFile();
    });
}

static bool areDrivesKnown (const File& from, const File& to)
{
    return desktop::PlaceMark::isThere (markOf (to)) && (! desktop::isOnStick (from) || desktop::numberOfStick (from).isNotEmpty());
}

static bool hasArrived (const StringArray& note, const File& from, const File& to)
{
    // The start may have made an empty folder in the old place, or an editor another one, which saves there.
    if (constexpr int which = 5; note[0] == renaming)
        return (note[which].isNotEmpty() && desktop::Privacy::of (to).file == note[which])
            || (FolderMove::isFree (from) && ! FolderMove::isFree (to));    // some drives count their files anew

    constexpr int identity = 3;    // earlier versions noted none

    if (note[0] == stored)
        return to.isDirectory()
            && (note.size() <= identity || (isOnNotedDrive (from, note[identity]) && isOnNotedDrive (to, note[identity + 1])))
            && (FolderMove::isFree (from) || ! desktop::PlaceMark::isElsewhere (markOf (to)));

    return note[0] == copied && to.isDirectory()
        && (note.size() <= identity || String (to.getFileIdentifier()) == note[identity]);
}

// Nothing names the old place any more when a move begins to empty it. What does so by now was put there later.
static bool isInUse (const File& place)
{
    const auto isThere = [&] (const File& used) { return used == place || used.isAChildOf (place); };
    const auto textures = placeOf (Utilities::kTexturePath);

    for (const auto& used : { placeOf (Utilities::kDefaultCatalogPath), placeOf (Utilities::kPatternPath), textures,
                              textures.getSiblingFile ("Grainblend") })    // which moves with them
        if (isThere (used))
            return true;

    const auto volumes = MyProductsDB::getMyProducts();
    const auto discs = KorvaneDB::textsOf ("SELECT previewDiscId FROM All_Products_Table WHERE previewDiscId <> ''");
    return std::any_of (volumes.begin(), volumes.end(), [&] (auto& volume) { return isThere (placeOf (volume)); })
        || std::any_of (discs.begin(), discs.end(), [&] (auto& disc) { return isThere (MadeForVolume::findHidden (disc)); });
}

// False: a drive isn't there now, or another one has its place.
static bool settleMove (const StringArray& note, StringArray& told)
{
    const File from (note[1]), to (note[2]);

    if (constexpr int driveOfOriginals = 4; note[0] == copied && ! FolderMove::isFree (from)
         && ! desktop::isOnDrive (from, note[driveOfOriginals]))
        return false;

    if (constexpr int driveOfBoth = 3; note[0] == renaming && ! desktop::isOnDrive (from, note[driveOfBoth]))
        return false;

    if (note[0] == stored && isInUse (from))    // the user has gone back there, as the drive of the new place was away
        return true;

    if (hasArrived (note, from, to))
    {
        told.add (from.getFullPathName() + " lies in " + to.getFullPathName()
                  + " now. The move was interrupted, and has been completed.");

        if (! storePlace (from, to))
            return false;

        desktop::noteDriveOf (to, desktop::Drive::chosenAlone);    // as whoever moves it does afterwards
        const bool wasThere = from.isDirectory();

        const bool mayRemove = isNotedFolder (from, note) && (areDrivesKnown (from, to) || isAllIn (from, to));    // he may have films there
        const bool isGivenUp = mayRemove && ! removeLeft (from, to);

        HostProjects::follow (from, to);
        told.add (FolderMove::tellOfProjects (to));

        if (isGivenUp && ! sharedFolders::isNotedAsShared (from))
            told.add ("What is still in " + from.getFullPathName() + " wasn't compared with the copy. Please look there before you delete it.");
        else if (! Utilities::isSameFolder (from, to))
            told.add (FolderMove::tellWhatStayed (from));

        return ! wasThere || desktop::answers (from);    // else its server has fallen asleep, and a later start removes the rest
    }

    if (FolderMove::isFree (from) || note[0] == stored)
        return false;

    if (note[0] == copied && ! storePlace (to, from))    // all may have named the new place already, whose drive is away
        return false;

    told.add ("The move of " + from.getFullPathName() + " was interrupted. It stays where it was.");
    return true;
}

String FolderMove::settle()
{
    StringArray told;

    desktop::BegunJob::settle (kind, [&] (const StringArray& note)
    {
        const bool isSettled = settleMove (note, told);

        if (isSettled)
            desktop::PlaceMark::remove (markOf (File (note[2])));

        return isSettled;
    });

    told.removeEmptyStrings();
    return told.joinIntoString ("\n\n");
}
