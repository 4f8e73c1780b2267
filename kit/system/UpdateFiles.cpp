#include <kit/system/UpdateFiles.h>
#include <markuporders/VersionOrder.h>
#include <markupscan/ForeignXml.h>
#include <markupscan/XmlNames.h>
#include <platform/FullDriveWatch.h>
#include <platform/InPlace.h>
#include <platform/MadeFiles.h>
#include <platform/SamePeople.h>
#include <platform/SettingsFile.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/FolderOrigin.h>
#include <platform/desktop/Installation.h>
#include <platform/desktop/Programs.h>
#include <platform/desktop/Signature.h>
#include <platform/desktop/Trash.h>

using juce::File;
using juce::String;

String UpdateFiles::readMark (const String& name)
{
    return marker().loadFileAsString().fromFirstOccurrenceOf (name + "=\"", false, true).upToFirstOccurrenceOf ("\"", false, false);
}

// A line of its own: folders can have quotation marks in their names.
static String readInstallation()
{
    return UpdateFiles::marker().loadFileAsString().fromFirstOccurrenceOf ("installation=\"", false, true)
        .upToFirstOccurrenceOf ("\n", false, false).upToLastOccurrenceOf ("\"", false, false);
}

bool UpdateFiles::isMarkerForOthers()
{
    const auto here = desktop::Folders::installation(), wanted = here.getChildFile (readInstallation());
    return wanted != here && wanted.isDirectory();
}

bool UpdateFiles::isProgramChosen()    { return readInstallation().isNotEmpty() && ! isMarkerForOthers(); }

// One that has moved has the version for which the backup was made.
bool UpdateFiles::isBackUpOfOthers (const juce::XmlElement& script)
{
    const auto here = desktop::Folders::installation(), backedUp = here.getChildFile (xml::attribute (script, backedUpInstallation));
    return backedUp != here && (backedUp.isDirectory() || VersionOrder (xml::attribute (script, updatedTo))
                                                              != VersionOrder (desktop::Installation::version()));
}

static File getNotedBackUps()    { return desktop::Folders::settings().getChildFile ("BackUps.txt"); }

// Empty: there is no script.
static String noteOfBackUp()
{
    const auto digest = desktop::digestOf (UpdateFiles::rollBackScript());
    const auto mark = desktop::folderOrigin::markOf (desktop::Folders::settings());
    return digest.isEmpty() || mark.isEmpty() ? String() : digest + " " + mark;
}

void UpdateFiles::noteBackUp()
{
    const auto note = getNotedBackUps();

    if (! desktop::append (note, noteOfBackUp() + "\n"))
        juce::Logger::writeToLog ("Can't write " + note.getFullPathName());    // the user is asked before it is restored
}

bool UpdateFiles::isBackUpNoted()
{
    const auto note = noteOfBackUp();
    return note.isNotEmpty() && juce::StringArray::fromLines (getNotedBackUps().loadFileAsString()).contains (note);
}

static bool remove (const File& file)    { return desktop::removePrivateFolder (file); }

juce::Array<File> UpdateFiles::filesOfUpdates()
{
    const desktop::MadeFiles brought (broughtDownloads, desktop::MadeFiles::areFollowed);
    juce::Array<File> files { marker(), begunInstall() };

    for (const auto* name : { "updates.xml", "version.xml", "Skins.xml", "Install.state", "Products.state", "Software", "Product", "Skin" })
        files.add (downloads().getChildFile (name));

    for (const auto& file : brought.getFiles())
        if (file.isAChildOf (downloads()) && brought.contains (file))    // other notes are another home's
            files.add (file);

    return files;
}

void UpdateFiles::clearDownloads()
{
    desktop::makeWritable (downloads(), false);
    marker().deleteFile();    // first: it promises the rest

    for (const auto& file : filesOfUpdates())
        remove (file);

    desktop::MadeFiles (broughtDownloads, desktop::MadeFiles::areFollowed).remove (downloads());    // the notes, too
    downloads().deleteFile();    // when it is empty
}

File UpdateFiles::earlier (const File& file)    { return file.withFileExtension ("earlier"); }

// For notes: the program's own copy of the installation, which is packed
static constexpr const char* madeForBackUp = "folder for backup";

// The user may have unpacked his backup there. What a backup has left that was killed is the program's.
static bool isBackUpFolderOfProgram()
{
    const auto folder = desktop::Privacy::of (UpdateFiles::backUpFolder()).file;
    bool isOfProgram = false;
    desktop::BegunJob::settle (madeForBackUp, [&] (auto& note) { isOfProgram = isOfProgram || note[0] == folder; return false; });
    return isOfProgram && folder.isNotEmpty();
}

static bool removeLeftBackUpFolder()
{
    if (isBackUpFolderOfProgram() && ! remove (UpdateFiles::backUpFolder()))
        return false;

    desktop::BegunJob::settle (madeForBackUp, [] (auto&) { return true; });
    return true;
}

UpdateFiles::BackUpFolder::BackUpFolder()
{
    const auto folder = backUpFolder();

    if (removeLeftBackUpFolder() && (! folder.exists() || desktop::moveOutOfWay (folder) != File())
         && desktop::inPlace::makeFolder (folder, 0700))
        made.emplace (madeForBackUp, juce::StringArray (desktop::Privacy::of (folder).file));
}

UpdateFiles::BackUpFolder::~BackUpFolder()
{
    if (isThere())
        remove (backUpFolder());
}

// For this one or another of the user's. Nothing: it has moved, or its drive isn't there.
static std::optional<bool> hasUpdateFailed (const juce::XmlElement& script)
{
    const auto here = desktop::Folders::installation();
    const auto backedUp = here.getChildFile (xml::attribute (script, UpdateFiles::backedUpInstallation));

    if (! backedUp.isDirectory() && UpdateFiles::isBackUpOfOthers (script))
        return {};

    return xml::attribute (script, UpdateFiles::backUpVersion) == desktop::Installation::versionIn (backedUp);
}

// A new backup counts from the moment that its script is written. Until then the archive that was put aside is the script's.
bool UpdateFiles::settleBackUp()
{
    const auto archive = backUpArchive(), script = rollBackScript(), log = productLog();

    if (! removeLeftBackUpFolder())
        return false;

    const bool areTwo = earlier (archive).existsAsFile() && earlier (script).existsAsFile()
                     && ! script.hasIdenticalContentTo (earlier (script));
    const auto newOne = areTwo ? xml::parseForeign (script) : nullptr;
    const auto hasFailed = newOne != nullptr ? hasUpdateFailed (*newOne) : false;

    if (! hasFailed)    // a later start knows which one counts
        return true;

    // Nobody goes back to what he has.
    if (*hasFailed && ((earlier (log).existsAsFile() && ! earlier (log).copyFileTo (log)) || ! earlier (script).copyFileTo (script)))
        return false;

    if (earlier (archive).existsAsFile() && script.hasIdenticalContentTo (earlier (script)) && ! earlier (archive).moveFileTo (archive))
        return false;

    if (! remove (earlier (archive)) || ! remove (earlier (script)) || ! remove (earlier (log)))
        return false;

    // An archive is of no use without its script, nor the script without it.
    return (archive.existsAsFile() && script.existsAsFile()) || (remove (archive) && remove (script));
}

static constexpr const char* rollBack = "rollback";

static bool forgetWhatWasRolledBack()
{
    using namespace UpdateFiles;
    std::vector<File> used { rollBackScript(), backUpArchive(), productLog() };
    bool isDone = true;

    for (const auto& file : used)
        isDone = remove (file) && isDone;

    if (isMarkerForOthers())
        return isDone;

    remove (trainings());
    clearDownloads();    // an update that waits would be installed at the next start
    return isDone && ! marker().exists();
}

void UpdateFiles::exchange (desktop::NextInstallation& restored)
{
    if (desktop::Programs::isRunning (desktop::Program::korvane))    // started since: it would go on with the files of another version
        throw desktop::Error ("Korvane 3 is currently running. Please quit Korvane 3 and retry.");

    const desktop::BegunJob job (rollBack, { String (restored.identity()), desktop::Folders::installation().getFullPathName() });
    versionLeft().replaceWithText (desktop::Installation::version());
    restored.exchange();
    forgetWhatWasRolledBack();
}

bool UpdateFiles::haveRoom (const std::vector<File>& folders)
{
    const auto size = desktop::Installation::size();

    return std::ranges::all_of (folders, [&] (auto& folder)
    {
        const auto drive = desktop::mountPoint (folder);
        const auto copies = std::ranges::count_if (folders, [&] (auto& other) { return desktop::mountPoint (other) == drive; });
        const auto free = folder.getBytesFreeOnVolume();
        return free <= 0 || free / copies >= size;    // some drives don't tell
    });
}

String UpdateFiles::adviceAfter (const desktop::FullDriveWatch& drives, const String& reason)
{
    const auto needed = desktop::Installation::size();
    const auto isTooSmall = [&] (const File& folder) { return folder.getBytesFreeOnVolume() < needed; };

    const bool isFull = drives.hasRunFull() || isTooSmall (desktop::Folders::installation()) || isTooSmall (desktop::Folders::maker());
    const auto advice = isFull ? String (noRoom) : reason;
    return advice.isNotEmpty() ? "\n\n" + advice : String();
}

void UpdateFiles::settleRollBack()
{
    desktop::BegunJob::settle (rollBack, [] (const juce::StringArray& note)
    {
        const auto here = desktop::Folders::installation(), rolledBack = here.getChildFile (note[1]);

        if (rolledBack != here && rolledBack.isDirectory())    // its own start settles that
            return false;

        return note[0] != String (desktop::Installation::identity()) || forgetWhatWasRolledBack();
    });

    if (desktop::Programs::isRunning (desktop::Program::updates))    // it may be about to install that for which there is a new backup
        return;

    if (backUpFolder().exists() || earlier (backUpArchive()).exists() || backUpArchive().exists() != rollBackScript().exists())
        settleBackUp();
}
