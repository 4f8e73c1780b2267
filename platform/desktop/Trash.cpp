#include <platform/InPlace.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/FoldersFromElsewhere.h>
#include <platform/desktop/GLib.h>
#include <platform/desktop/Trash.h>
#include <platform/desktop/UsersLinks.h>
#include <toolkit/ForeignName.h>
#include <toolkit/OutOfReach.h>
#include <fcntl.h>
#include <fstream>
#include <mutex>
#include <sys/stat.h>
#include <unistd.h>

static juce::File noteOf (const juce::File& trashed)
{
    return trashed.getParentDirectory().getSiblingFile ("info").getChildFile (trashed.getFileName() + ".trashinfo");
}

// The desktop shows where a file was, and can put it back there. On other drives than that of the home it is told from the drive's folder.
// Whoever can write there may have taken the file elsewhere, and laid a link to something private beside it: his notes are left alone.
static void noteOrigin (const juce::File& trashed, const juce::File& origin)
{
    if (trashed.getParentDirectory() != desktop::behindLinks (desktop::Folders::support().getChildFile ("Trash/files")))
        return;

    const auto note = noteOf (trashed);
    const auto text = note.loadFileAsString();
    const auto given = text.fromFirstOccurrenceOf ("Path=", false, false).upToFirstOccurrenceOf ("\n", false, false);
    auto names = juce::StringArray::fromTokens (origin.getFullPathName(), "/", {});

    for (auto& name : names)
        name = juce::URL::addEscapeChars (name, true);

    if (given.startsWithChar ('/'))
        std::ofstream (note.getFullPathName().toStdString()) << text.replace (given, names.joinIntoString ("/"));
}

// Where it lies then; no file: it can't go there.
static juce::File trash (const juce::File& file, const juce::File& origin)
{
    const int there = desktop::inPlace::open (file, O_PATH | O_NOFOLLOW | O_CLOEXEC);

    if (there < 0)
        return {};

    const juce::ScopeGuard closing { [=] { close (there); } };
    const auto move = [path = file.getFullPathName()]
    {
        const desktop::Owned<GFile> toMove (g_file_new_for_path (path.toRawUTF8()));
        desktop::CallError error;
        const bool isMoved = g_file_trash (toMove.get(), nullptr, error);

        if (! isMoved)
            juce::Logger::writeToLog (error.text());

        return isMoved ? 0 : -1;
    };

    if (withinReach().byName (file.getFullPathName().toRawUTF8(), move) != 0)
        return {};

    const auto trashed = desktop::inPlace::behindHandle (there).getLinkedTarget();
    noteOrigin (trashed, origin);
    return trashed;
}

// The system takes it by a path. In a folder that others can write to, that could lead to something private by then, so it begins with
// the folder itself.
static juce::File putIntoTrash (const juce::File& origin)
{
    using namespace desktop;
    const int folder = foldersFromElsewhere::mayChangeIn (origin.getParentDirectory()) ? inPlace::openFolderOf (origin) : -1;

    if (folder < 0)
        return {};

    const juce::ScopeGuard closing { [=] { close (folder); } };
    const auto file = inPlace::behindHandle (folder).getChildFile (origin.getFileName());

    if (constexpr size_t longest = 245; file.getFileName().getNumBytesAsUTF8() <= longest)    // ".trashinfo" comes behind it
        return trash (file, origin);

    const auto name = ForeignName::adapted (file.getFileNameWithoutExtension()).text() + file.getFileExtension().substring (0, 5);
    const auto shorter = file.getSiblingFile (name).getNonexistentSibling();

    if (! inPlace::rename (file, shorter))
        return {};

    const auto trashed = trash (shorter, origin.getSiblingFile (shorter.getFileName()));

    if (trashed == juce::File())
        inPlace::rename (shorter, file);

    return trashed;
}

bool desktop::moveToTrash (const juce::File& file)    { return putIntoTrash (file) != juce::File(); }

bool desktop::isOwnOfDrive (const juce::File& file)
{
    const auto name = file.getFileName();
    const juce::StringArray names { ".Trash", ".Trashes", "lost+found", "$RECYCLE.BIN", "System Volume Information" };
    return (name.startsWith (".Trash-") || names.contains (name)) && isMountPoint (file.getParentDirectory());
}

juce::File desktop::moveOutOfWay (const juce::File& file)
{
    if (const auto trashed = putIntoTrash (file); trashed != juce::File())
        return trashed;

    const auto beside = file.getNonexistentSibling();
    return inPlace::rename (file, beside) ? beside : juce::File();
}

// The user may have emptied the trash since, and have thrown away a film of his that has the same name.
static bool isStillThat (const juce::File& trashed, const juce::File& place)
{
    const auto path = juce::URL::removeEscapeChars (noteOf (trashed).loadFileAsString().fromFirstOccurrenceOf ("Path=", false, false)
                                                                                      .upToFirstOccurrenceOf ("\n", false, false));
    const auto folder = path.contains ("/") ? "/" + path.upToLastOccurrenceOf ("/", false, false).trimCharactersAtStart ("/") : juce::String();
    const auto wanted = place.getParentDirectory();
    return wanted.getFullPathName().endsWith (folder) || desktop::behindLinks (wanted).getFullPathName().endsWith (folder);
}

static bool moveBack (const juce::File& movedAway, const juce::File& placeThen, const juce::File& placeNow)
{
    using namespace desktop;
    const bool isInTrash = noteOf (movedAway).existsAsFile();    // some drives have none

    if ((isInTrash && ! isStillThat (movedAway, placeThen))
         || ! (inPlace::rename (movedAway, placeNow) || (placeThen != placeNow && movedAway.moveFileTo (placeNow))))
        return false;

    if (isInTrash)
        inPlace::remove (noteOf (movedAway));

    return true;
}

bool desktop::bringBack (const juce::File& movedAway, const juce::File& placeThen, const juce::File& placeNow)
{
    const StrangersFiles::ButUsers own;
    return moveBack (movedAway, placeThen, placeNow);
}

//---- What isn't the user's own

bool desktop::BringingBack::bringBack (const juce::File& movedAway, const juce::File& placeThen, const juce::File& placeNow)
{
    const StrangersFiles brought;
    return moveBack (movedAway, placeThen, placeNow);
}

juce::String desktop::BringingBack::findLinkedFolder (const juce::File& place)
{
    const auto named = place.getParentDirectory(), folder = behindLinks (named);
    return folder == named ? juce::String() : folder.getFullPathName();
}

bool desktop::BringingBack::mayComeTo (const juce::File& place, const juce::String& linkedFolder, const juce::File& movedAway)
{
    const auto folder = place.getParentDirectory();
    const bool mayCome = (findLinkedFolder (place) == linkedFolder || usersLinks::leadTo (folder)) && ! leadsAmongSettings (folder);

    if (! mayCome && movedAway.exists())    // else the user has emptied the trash
    {
        juce::Logger::writeToLog (movedAway.getFullPathName() + " stays there: " + folder.getFullPathName() + " leads elsewhere now");
        staying.add (movedAway.getFullPathName());
    }

    return mayCome;
}

static std::mutex telling;
static std::function<void (const juce::StringArray&)> tell;
static juce::StringArray untold;

desktop::BringingBack::~BringingBack()
{
    const std::scoped_lock lock (telling);

    if (tell != nullptr && ! staying.isEmpty())
        tell (staying);
    else
        untold.addArray (staying);
}

void desktop::onStayingAway (std::function<void (const juce::StringArray&)> teller)
{
    const std::scoped_lock lock (telling);
    tell = std::move (teller);

    if (tell != nullptr && ! untold.isEmpty())
        tell (std::exchange (untold, {}));
}

//---- After a crash

juce::String desktop::MovedAway::markOf (const juce::File& file)
{
    struct stat info {};
    const bool isThere = lstat (file.getFullPathName().toRawUTF8(), &info) == 0;
    return isThere ? juce::String (info.st_size) + " " + juce::String (info.st_mtim.tv_sec) + "." + juce::String (info.st_mtim.tv_nsec)
                   : juce::String();
}

const desktop::MovedAway::Files& desktop::MovedAway::filesIn (const juce::File& folder)
{
    const auto [known, isNew] = folders.try_emplace (folder);

    if (isNew)
        for (const auto& file : folder.findChildFiles (juce::File::findFiles, false, "*", juce::File::FollowSymlinks::no))
            known->second.emplace (markOf (file), file);

    return known->second;
}

// Beside its place it has a number. Others there are the user's, and may be copies of it.
static bool isNumbered (const juce::File& file, const juce::File& place)
{
    const auto withoutNumber = [] (const juce::File& f)
    {
        const auto name = f.getFileNameWithoutExtension();
        return (name.endsWithChar (')') ? name.upToLastOccurrenceOf ("(", false, false) : name) + f.getFileExtension();
    };
    return file != place && withoutNumber (file) == withoutNumber (place);
}

static int countSameLetters (const juce::File& a, const juce::File& b)
{
    const auto nameOfA = a.getFileName(), nameOfB = b.getFileName();
    int number = 0;

    while (nameOfA[number] != 0 && nameOfA[number] == nameOfB[number])
        ++number;

    return number;
}

juce::File desktop::MovedAway::find (const juce::File& place, const juce::String& mark)
{
    if (mark.isEmpty() || markOf (place) == mark)
        return {};

    if (juce::File::isAbsolutePath (mark))
        return mark;

    const auto user = juce::String (getuid());
    const auto drive = mountPoint (place), beside = place.getParentDirectory();
    juce::File found;

    for (const auto& folder : { beside, behindLinks (Folders::support().getChildFile ("Trash/files")),
                                drive.getChildFile (".Trash-" + user + "/files"), drive.getChildFile (".Trash/" + user + "/files") })
        for (auto [file, end] = filesIn (folder).equal_range (mark); file != end; ++file)
            if ((folder != beside || isNumbered (file->second, place))
                 && (found == juce::File() || countSameLetters (file->second, place) > countSameLetters (found, place)))
                found = file->second;

    if (found != juce::File())
        noteOrigin (found, place);    // the program may have been killed before that, too

    return found;
}

//---- In place of others

static bool isFreeFor (const juce::File& written, const juce::File& target)
{
    return ! target.existsAsFile() || (! target.isSymbolicLink() && target.hasIdenticalContentTo (written));
}

bool desktop::makeWay (const juce::File& written, const juce::File& target)
{
    return isFreeFor (written, target) || moveOutOfWay (target) != juce::File();
}

bool desktop::moveInPlaceOf (const juce::File& written, const juce::File& target)
{
    const bool isFree = isFreeFor (written, target);
    const auto earlier = isFree ? juce::File() : moveOutOfWay (target);

    if (! isFree && earlier == juce::File())
        return false;

    if (inPlace::rename (written, target) || (written.existsAsFile() && written.moveFileTo (target)))    // from another drive
        return true;

    if (! isFree)
        bringBack (earlier, target);

    return false;
}
