#include <korvane3/catalog/install/FilesOfOthers.h>
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <kit/ProgramFolders.h>
#include <kit/files/FileTime.h>
#include <kit/files/FirstLines.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Trash.h>

using desktop::MadeFiles;
using juce::File;
using juce::String;

static constexpr const char* replacing = "replacing previews";    // the disc, then three lines for each file: place, mark, and whose it is
static constexpr const char* replacingKept = "replacing kept previews";    // the same, of a volume that he hasn't: once he has it, it is done
static constexpr const char* unfinished = "previews of an unfinished install";    // then four: also what has its place by now
static constexpr const char *ofAllVolumes = "shared", *ofOthers = "of others", *sharedOfOthers = "shared, of others";
static constexpr const char* onDrive = " on drive ";    // behind these. Earlier versions didn't note it

String FilesOfOthers::Replaced::describe() const
{
    return (wasOfOthers ? (isShared ? sharedOfOthers : ofOthers) : isShared ? ofAllVolumes : "")
         + (drive.isNotEmpty() ? onDrive + drive : String()) + linkedFolder;
}

FilesOfOthers::Replaced FilesOfOthers::Replaced::read (const File& place, const File& now, const String& description)
{
    const auto whose = description.upToFirstOccurrenceOf ("/", false, false);
    return { .place = place, .now = now, .isShared = whose.startsWith (ofAllVolumes), .wasOfOthers = whose.contains (ofOthers),
             .linkedFolder = description.substring (whose.length()), .drive = whose.fromFirstOccurrenceOf (onDrive, false, false) };
}

bool FilesOfOthers::Replaced::isDriveAway() const
{
    return drive.isEmpty() ? desktop::isOnNamesake (place.getParentDirectory()) : ! desktop::isOnDrive (place, drive);
}

// The same one keeps its time, by which all lists of what the user had go on knowing it.
static bool isAsBefore (const File& written, const File& target)
{
    if (target.isSymbolicLink() || ! target.hasIdenticalContentTo (written))
        return false;

    if (const auto time = Utilities::getTimeOf (target))
        Utilities::giveTime (written, *time);

    return true;
}

bool FilesOfOthers::makeWay (const File& written, const File& target, bool isShared, const std::vector<String>& former)
{
    return keepsAge (written, target, [&]
    {
        return ! target.existsAsFile() || isAsBefore (written, target) || moveAway (target, isShared, former);
    });
}

static bool isOwned (const String& previewDiscId)
{
    juce::StringArray discs (previewDiscId);
    return MyProductsDB::isMyProduct (discs);
}

bool FilesOfOthers::moveAway (const File& target, bool isShared, const std::vector<String>& former)
{
    if (! begun)
        begun.emplace (isOwned (disc) ? replacing : replacingKept, juce::StringArray (disc));

    Replaced one { .place = target, .isShared = isShared, .wasOfOthers = ! former.empty(), .mark = desktop::MovedAway::markOf (target),
                   .linkedFolder = desktop::BringingBack::findLinkedFolder (target), .drive = desktop::numberOfLibrarysDrive (target) };
    begun->add ({ target.getFullPathName(), one.mark, one.describe() });
    one.now = desktop::moveOutOfWay (target);

    if (one.now == File())
        return false;

    replaced.push_back (one);

    for (const auto& notes : former)
        takenOver[notes].insert (target);

    return true;
}

String FilesOfOthers::tellAway() const
{
    constexpr int mostNamed = 10;
    juce::StringArray places;

    for (const auto& one : replaced)
        places.add (one.place.getFullPathName());

    return MadeForVolume::outOfWay + String ("\n") + firstLines (places, mostNamed);
}

bool FilesOfOthers::moveToTrash (const File& file)
{
    return moveAway (file, false) && replaced.back().now.getParentDirectory() != file.getParentDirectory();
}

static String describe (const File& file)
{
    return String (file.getSize()) + " " + String (file.getLastModificationTime().toMilliseconds());
}

// The volume's; the root if the file lies in none. In it, sources can lie in another one of that name.
static File folderAround (const File& file, const String& disc)
{
    auto folder = file.getParentDirectory();

    while (folder.getFileName() != disc && ! folder.isRoot())
        folder = folder.getParentDirectory();

    const File volume (folder.getFullPathName().upToLastOccurrenceOf ("/Source/" + disc, false, false));
    return volume != folder && volume.getFileName() == disc ? volume : folder;
}

// A copy of the volume's folder has put it there, and was cut off.
static bool isOfCopy (const File& file, const String& disc)
{
    return MadeFiles (FilesOfOthers::getNameOfCopy (folderAround (file, disc))).contains (file);
}

bool FilesOfOthers::bringBack (MadeForVolume& made, MadeForAllVolumes& madeForAll)
{
    bool areAllBack = true;
    std::vector<Replaced> waiting;    // their drive was pulled out
    desktop::BringingBack ofVolumes;

    for (; ! replaced.empty(); replaced.pop_back())
    {
        const auto& [place, now, isShared, wasOfOthers, successor, mark, placeThen, linkedFolder, drive] = replaced.back();
        auto& notes = isShared ? static_cast<MadeFiles&> (madeForAll) : made;
        const bool isBack = mark.isNotEmpty() && desktop::MovedAway::markOf (place) == mark;    // or never went: the program was killed

        if (! isBack && ! now.exists())    // mostly as the user has emptied the trash
        {
            if (! now.getParentDirectory().isDirectory() && (! waiting.empty() || Utilities::isOnMissingDrive (place)))
                waiting.push_back (replaced.back());

            continue;
        }

        const bool hasMoved = placeThen != File() && placeThen != place;

        if (! isBack && ! ofVolumes.mayComeTo (place, hasMoved ? desktop::BringingBack::findLinkedFolder (place) : linkedFolder, now))
        {
            areAllBack = false;
            continue;
        }

        const bool isOurs = successor.isNotEmpty() ? describe (place) == successor : notes.contains (place);
        const bool isFree = isBack || ! place.exists()
                         || (isOurs && (! notes.wasTouched (place) || desktop::moveToTrash (place)))    // he may have worked in it
                         || (isOfCopy (place, disc) && desktop::moveToTrash (place));    // its original may have gone since

        if (! isFree || (! isBack && ! (notes.makeFolder (place.getParentDirectory())
                                         && ofVolumes.bringBack (now, hasMoved ? placeThen : place, place))))
        {
            areAllBack = false;
            continue;
        }

        MadeFiles sharedOfVolume (shared);

        for (auto* list : { &notes, isShared ? &sharedOfVolume : &notes })
            wasOfOthers ? list->leave ({ place }) : list->add (place);
    }

    if (! waiting.empty())
    {
        juce::StringArray note (disc);

        for (auto one = waiting.rbegin(); one != waiting.rend(); ++one)
            note.addArray ({ one->place.getFullPathName(), one->mark.isNotEmpty() ? one->mark : one->now.getFullPathName(),
                             one->describe() });

        desktop::BegunJob::leave (replacing, note);
    }

    if (begun && ! (made.isStored() && madeForAll.isStored()))
        begun->stay();

    begun.reset();
    takenOver.clear();
    needed.clear();
    neededShared.clear();
    return areAllBack;
}

bool FilesOfOthers::bringBack (MadeForVolume& made)
{
    if (! isAnyAway())
        return true;

    MadeForAllVolumes madeForAll;
    return bringBack (made, madeForAll);
}

// An earlier edition may have needed a texture beside which this one has its own.
void FilesOfOthers::noteNeeded()
{
    const MadeFiles own (shared);

    for (const auto& [thing, files] : { std::pair (volume, needed), { shared, neededShared }, { MadeForAllVolumes::name, neededShared } })
    {
        MadeFiles notes (Holders::listOfNeeded (thing));
        std::set<File> earlier;

        for (const auto& file : notes.getFiles())
            if (own.contains (besideOther (file, disc)))
                earlier.insert (file);

        notes.leave (earlier);

        for (const auto& file : files)
            notes.add (file);
    }
}

void FilesOfOthers::keep()
{
    begun.reset();
    replaced.clear();

    for (const auto& [notes, files] : std::exchange (takenOver, {}))
        MadeFiles (notes).leave (files);

    noteNeeded();
}

//---- Installs that the user may still give up

// Of what several discs have replaced in one place, the first was there before.
using Places = std::map<String, std::array<String, 3>>;

static Places findNotes (const String& disc, bool areTaken)
{
    Places places;

    desktop::BegunJob::settle (unfinished, [&] (const juce::StringArray& note)
    {
        for (int i = 1; note[0] == disc && i + 3 < note.size(); i += 4)
            places.insert ({ note[i], { note[i + 1], note[i + 2], note[i + 3] } });

        return areTaken && note[0] == disc;
    });

    return places;
}

// Those who had left them keep their notes, too: they fit again once the files are back. The program may be killed meanwhile, so each note
// goes only when the next one is there.
void FilesOfOthers::keepUntilGivenUp()
{
    noteNeeded();

    if (! isAnyAway())
        return;

    auto places = findNotes (disc, false);

    for (const auto& one : std::exchange (replaced, {}))
        places.insert ({ one.place.getFullPathName(), { one.now.getFullPathName(), one.describe(), {} } })
            .first->second[2] = describe (one.place);

    juce::StringArray note (disc);

    for (const auto& [place, about] : places)
        for (const auto& line : { place, about[0], about[1], about[2] })
            note.add (line);

    desktop::BegunJob::leave (unfinished, note);
    desktop::BegunJob::settle (unfinished, [&] (auto& earlier) { return earlier[0] == disc && earlier != note; });
    begun.reset();
}

bool FilesOfOthers::giveUp (MadeForVolume& made, const File& folder)
{
    FilesOfOthers others (made);

    for (const auto& [path, about] : findNotes (made.getDisc(), false))
    {
        const File then (path), away (about[0]);
        const auto former = folderAround (then, made.getDisc());    // the user may have moved the volume since
        const auto follow = [&] (const File& file)
        {
            return former.isRoot() || ! file.isAChildOf (former) ? file : folder.getChildFile (file.getRelativePathFrom (former));
        };
        auto& one = others.replaced.emplace_back (Replaced::read (follow (then), follow (away), about[1]));
        one.successor = about[2];
        one.placeThen = then;
        one.drive = one.place == then ? one.drive : String();
    }

    const bool areAllBack = others.bringBack (made);
    forgetGivenUp (made.getDisc());    // not before: the program may be killed meanwhile
    return areAllBack;
}

void FilesOfOthers::forgetGivenUp (const String& previewDiscId)    { findNotes (previewDiscId, true); }

//---- After a crash

void FilesOfOthers::settle()
{
    const auto bringAllBack = [] (const char* kind, const juce::StringArray& note)
    {
        std::map<File, bool> folders;
        const auto isAway = [&] (const Replaced& one)
        {
            const auto [known, isNew] = folders.try_emplace (one.place.getParentDirectory());
            return isNew ? known->second = one.isDriveAway() : known->second;
        };

        MadeForVolume made (note[0]);
        MadeForAllVolumes madeForAll;
        FilesOfOthers others (made);
        juce::StringArray waiting (note[0]);
        desktop::MovedAway movedAway;

        for (int i = 1; i + 2 < note.size(); i += 3)
            if (auto one = Replaced::read (File (note[i]), {}, note[i + 2]); isAway (one))
            {
                waiting.addArray ({ note[i], note[i + 1], note[i + 2] });
            }
            else
            {
                one.now = movedAway.find (one.place, note[i + 1]);
                one.mark = note[i + 1];
                others.replaced.push_back (one);
            }

        if (waiting.size() > 1 && ! others.isAnyAway() && kind == replacing)
            return false;

        others.bringBack (made, madeForAll);

        if (! (made.isStored() && madeForAll.isStored()))
            return false;

        if (waiting.size() > 1)    // he may have the volume elsewhere when the drive is back
            desktop::BegunJob::leave (replacing, waiting);

        return true;
    };

    desktop::BegunJob::settle (replacing, [&] (auto& note) { return bringAllBack (replacing, note); });
    desktop::BegunJob::settle (replacingKept, [&] (auto& note) { return isOwned (note[0]) || bringAllBack (replacingKept, note); });
}
