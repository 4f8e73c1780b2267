#include <korvane3/catalog/install/BegunInstall.h>
#include <korvane3/catalog/install/EditionPictures.h>
#include <korvane3/catalog/install/FilesOfOthers.h>
#include <korvane3/catalog/manager/SharedFolders.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/catalog/refill/SavedVolumes.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <platform/NotedWrites.h>
#include <platform/desktop/DriveNumbers.h>

using juce::File;

static constexpr const char* kind = "install";

BegunInstall::BegunInstall (const juce::String& previewDiscId, MadeForVolume& forVolume, MadeForAllVolumes& forAll)
    : made (forVolume), madeForAll (forAll), all (previewDiscId)
{
    jobs.emplace_back (kind, all);    // it may only replace what is there
}

// For notes
static juce::String listOfDocument (const juce::String& previewDiscId)    { return "document before the install of " + previewDiscId; }

BegunInstall::~BegunInstall()    { desktop::MadeFiles (listOfDocument (all[0])).forget(); }

void BegunInstall::keepDocument (const File& document, const File& filters)
{
    if (document == File() || SavedDocument::placeOf (all[0]).existsAsFile())
        return;

    desktop::MadeFiles kept (listOfDocument (all[0]));
    const desktop::NotedWrites noted (kept, desktop::NotedWrites::replaced);
    SavedDocument::keep (all[0], document, filters);
}

bool BegunInstall::hasKeptDocument() const
{
    return desktop::MadeFiles (listOfDocument (all[0])).contains (SavedDocument::placeOf (all[0]));
}

void BegunInstall::makes (const std::set<File>& files)
{
    std::map<File, juce::String> drives;
    std::map<juce::String, std::set<juce::String>> missing;    // by the numbers of these

    for (auto file : files)
        if (! file.exists())
        {
            while (! file.getParentDirectory().exists())    // which is made for it
                file = file.getParentDirectory();

            const auto [drive, isNew] = drives.try_emplace (file.getParentDirectory());
            drive->second = isNew ? desktop::numberOfLibrarysDrive (drive->first) : drive->second;
            missing[drive->second].insert (file.getFullPathName());
        }

    for (const auto& [drive, paths] : missing)
    {
        juce::StringArray note (all[0]);

        if (drive.isNotEmpty())
            note.add (drive);

        for (const auto& path : paths)
        {
            note.add (path);
            all.add (path);
        }

        jobs.emplace_back (kind, note);
    }
}

// Behind the disc stands the number of their drive, if it has one. Earlier versions didn't note it.
static int findFirstPlace (const juce::StringArray& note)    { return note.size() > 1 && ! File::isAbsolutePath (note[1]) ? 2 : 1; }

// The user has the volume, and installed it once more in another place: there only a part of it lies in a folder with the disc's name.
static std::set<File> findPartElsewhere (const std::set<File>& places, const juce::String& disc, const juce::String& ownFolder)
{
    std::set<File> elsewhere;

    if (const File own (File::isAbsolutePath (ownFolder) ? ownFolder : juce::String()); own != File())
        for (const auto& place : places)
            if ((place.getFullPathName() + "/").contains ("/" + disc + "/") && place != own && ! place.isAChildOf (own)
                 && ! own.isAChildOf (place))
                elsewhere.insert (place);

    return elsewhere;
}

// Downloads may have been installed meanwhile, and have found there what they need.
static void leaveToOthers (const std::set<File>& places, MadeForVolume& made, MadeForAllVolumes& madeForAll)
{
    const Holders others ({ made.getThing(), madeForAll.getThing() });
    desktop::MadeFiles sharedOfVolume (FilesOfOthers::getNameOfShared (made));

    for (auto* notes : { static_cast<desktop::MadeFiles*> (&made), static_cast<desktop::MadeFiles*> (&madeForAll) })
    {
        const auto files = notes->findNotedIn (places);
        notes->leave (others.handOverFound ({ files.begin(), files.end() }));
    }

    sharedOfVolume.leave (sharedOfVolume.findNotedIn (places));
}

static std::set<File> placesIn (const juce::StringArray& note)
{
    std::set<File> places;

    for (int i = findFirstPlace (note); i < note.size(); ++i)
        places.insert (File (note[i]));

    return places;
}

static bool remove (const std::set<File>& places, MadeForVolume& made, MadeForAllVolumes& madeForAll)
{
    leaveToOthers (places, made, madeForAll);
    desktop::MadeFiles (listOfDocument (made.getDisc())).remove();
    const bool isOwnUndone = made.remove (places);
    return madeForAll.remove (places) && isOwnUndone;
}

// Each is asked for once: thousands of the files can lie in it.
static void leaveOutFolders (std::set<File>& places, const std::function<bool (const File& folder)>& isLeftOut)
{
    std::map<File, bool> known;
    std::erase_if (places, [&] (auto& place)
    {
        const auto [folder, isNew] = known.try_emplace (place.isDirectory() ? place : place.getParentDirectory());

        if (isNew)
            folder->second = isLeftOut (folder->first);

        return folder->second;
    });
}

// When the user has the volume, nobody knows whether he had it before, or the program was killed just after the install.
bool BegunInstall::undo (const juce::StringArray& note, MadeForVolume& made, MadeForAllVolumes& madeForAll)
{
    auto places = placesIn (note);
    const auto owned = KorvaneDB::select ("SELECT catalogFolder FROM All_Products_Table WHERE productInfo IN (1, 3) AND previewDiscId = ?",
                                          note[0]);
    const auto folder = owned.isEmpty() ? juce::String() : owned.last().text (0);
    leaveOutFolders (places, [&] (auto& there) { return made.cameAgainTo (there); });
    std::erase_if (places, [&] (auto& place)    // volumes of another machine may have found it in a library of both
    {
        return madeForAll.isNoted (place) && sharedFolders::mayBeUsedElsewhere (place, false);
    });

    if (! owned.isEmpty())
        places = findPartElsewhere (places, note[0], folder);

    made.leaveKept (made.findChangedSinceNoted (places));
    madeForAll.leave (madeForAll.findChangedSinceNoted (places));

    if (! owned.isEmpty())
    {
        desktop::MadeFiles (listOfDocument (note[0])).forget();
        return made.remove (places);
    }

    return remove (places, made, madeForAll);
}

// A drive that was pulled out has the rest when it is back.
void BegunInstall::undo()
{
    auto places = placesIn (all);
    leaveOutFolders (places, [this] (auto& folder) { return sharedFolders::wasSharedSince (folder, begun); });

    if (! remove (places, made, madeForAll))
        for (auto& job : jobs)
            job.stay();
}

// Only what lies on a drive that is away is left for a later start. Another volume may bring the rest again until then.
static bool noteWhatWaits (const juce::StringArray& note)
{
    const int first = findFirstPlace (note);
    juce::StringArray waiting (note.begin(), first);

    for (int i = first; i < note.size(); ++i)
        if (const File place (note[i]); place.exists() || ! place.getParentDirectory().exists())
            waiting.add (note[i]);

    if (waiting.size() == first || waiting.size() == note.size())
        return false;

    desktop::BegunJob::leave (kind, waiting);
    return true;
}

void BegunInstall::settle()
{
    bool isAny = false;

    desktop::BegunJob::settle (kind, [&] (const juce::StringArray& note)
    {
        // What is there now is mostly a backup of the drive, which comes back.
        const int first = findFirstPlace (note);
        const bool isDriveKnown = first > 1;
        juce::StringArray rest (note.begin(), first), waiting (rest);

        if (isDriveKnown && ! desktop::isOnDrive (File (note[first]), note[1]))
            return false;

        for (int i = first; i < note.size(); ++i)
            (! isDriveKnown && desktop::isOnNamesake (File (note[i])) ? waiting : rest).add (note[i]);

        if (rest.size() == first && waiting.size() > first)
            return false;

        juce::Logger::writeToLog ("The install of " + note[0] + " was interrupted");
        MadeForVolume made (note[0]);
        MadeForAllVolumes madeForAll;
        isAny = true;

        if (! (undo (rest, made, madeForAll) || noteWhatWaits (rest)))
            return false;

        if (waiting.size() > first)
            desktop::BegunJob::leave (kind, waiting);

        return true;
    });

    FilesOfOthers::settle();

    // It may have set thumbnails of an edition aside that the user still has.
    if (isAny)
        for (const auto& volume : MyProductsDB::getMyProducts())
            EditionPictures::bringBack (volume.volumeName);
}
