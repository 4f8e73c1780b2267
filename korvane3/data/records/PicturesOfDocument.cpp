#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/NamedAfterText.h>
#include <kit/ProgramFolders.h>
#include <motionstage/packages/DrawnPictures.h>
#include <platform/UnfinishedFile.h>
#include <platform/WorkTime.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/Documents.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/SameName.h>
#include <platform/desktop/Signature.h>
#include <fcntl.h>
#include <sys/stat.h>

using juce::File;
using juce::String;

static PicturesOfDocument* current = nullptr;

// At the file's end: the folders, a line for each and the newest first, how long that text is, and this mark.
static constexpr int mark = 0x4b33504c;
static constexpr int lengthOfEnd = 2 * sizeof (int32_t);
static constexpr int mostPlaces = 3;

static juce::StringArray findPlacesWhenSaved (const File& document)
{
    constexpr int longest = mostPlaces * 4096;
    juce::FileInputStream in (document);
    const auto end = in.openedOk() ? in.getTotalLength() - lengthOfEnd : 0;

    if (end <= 0 || ! in.setPosition (end))
        return {};

    const int length = in.readIntBigEndian();

    if (in.readIntBigEndian() != mark || length <= 0 || length > juce::jmin<juce::int64> (longest, end) || ! in.setPosition (end - length))
        return {};

    juce::MemoryBlock text;
    in.readIntoMemoryBlock (text, length);
    auto places = juce::StringArray::fromLines (text.toString());

    for (int i = places.size(); --i >= 0;)
        if (! File::isAbsolutePath (places[i]))
            places.remove (i);

    return places;
}

// Some pictures may come later, and items whose product isn't installed keep their old paths: the former places stay.
bool PicturesOfDocument::notePlace (juce::OutputStream& out, const File& document, const juce::StringArray& former)
{
    juce::StringArray places (document.getParentDirectory().getFullPathName());
    places.mergeArray (former);
    places.mergeArray (findPlacesWhenSaved (document));
    places.removeRange (mostPlaces, places.size());

    const auto text = places.joinIntoString ("\n");
    const auto length = text.getNumBytesAsUTF8();
    return out.write (text.toRawUTF8(), length) && out.writeIntBigEndian ((int) length) && out.writeIntBigEndian (mark);
}

// By their contents, the newest last: the user renames his documents, copies them and takes them to other drives.
static File getKnown()                { return desktop::Folders::settings().getChildFile ("KnownDocuments.txt"); }
static juce::StringArray readKnown()  { return juce::StringArray::fromLines (getKnown().loadFileAsString().trimEnd()); }

void PicturesOfDocument::noteAsKnown (const File& document)
{
    constexpr int most = 10000;
    static std::mutex lock;
    const auto digest = desktop::digestOf (document);

    if (digest.isEmpty())    // its drive has gone
        return;

    const std::scoped_lock locked (lock);
    auto known = readKnown();
    known.removeString (digest);
    known.add (digest);
    known.removeRange (0, known.size() - most);

    const auto text = known.joinIntoString ("\n");

    if (! desktop::UnfinishedFile::write (getKnown(), text.toRawUTF8(), text.getNumBytesAsUTF8()))
        juce::Logger::writeToLog ("Can't write " + getKnown().getFullPathName());
}

static const Composition* compositionOf (const KvItemSettings& settings)
{
    const auto* video = dynamic_cast<const KvVideoItemSettings*> (&settings);
    return video != nullptr ? video->composition.get() : nullptr;
}

//---- What comes later

// Names that strangers' documents gave to what was missing, or came along, and the paths of pictures that the user knows of.
using Lines = std::set<String>;

static constexpr const char *cameAlongAs = "+", *anyName = "*";    // the second one: there were too many
static File getUntold()    { return desktop::Folders::settings().getChildFile ("UntoldPictures.txt"); }

static Lines readUntold()
{
    const auto lines = juce::StringArray::fromLines (getUntold().loadFileAsString().trimEnd());
    Lines untold (lines.begin(), lines.end());
    untold.erase (String());
    return untold;
}

static void changeUntold (const std::function<void (Lines&)>& change)
{
    constexpr size_t most = 100'000;
    static std::mutex lock;
    const std::scoped_lock locked (lock);
    const auto before = readUntold();
    auto lines = before;
    change (lines);

    if (lines.size() > most)
        lines = { anyName };

    juce::MemoryOutputStream text;

    for (const auto& line : lines)
        text << line << "\n";

    if (lines != before && ! desktop::UnfinishedFile::write (getUntold(), (const char*) text.getData(), text.getDataSize()))
        juce::Logger::writeToLog ("Can't write " + getUntold().getFullPathName());
}

static String onOneLine (const String& name)    { return name.replaceCharacters ("\r\n", "  "); }

// A picture is found in other spellings, too.
static String nameOf (const File& picture)      { return desktop::compose (onOneLine (picture.getFileName())).toLowerCase(); }
static String placeOf (const File& picture)     { return onOneLine (desktop::behindLinks (picture).getFullPathName()); }

void PicturesOfDocument::noteMissing() const
{
    if (! missing.isEmpty() && ! readKnown().contains (desktop::digestOf (contents)))
        changeUntold ([this] (auto& lines) { lines.insert (missing.begin(), missing.end()); });
}

void PicturesOfDocument::noteTold (const juce::StringArray& pictures)
{
    changeUntold ([&] (auto& lines)
    {
        for (const auto& path : pictures)
            lines.insert (placeOf (File (path)));
    });
}

// Documents to lay over others come with the program.
static bool isOnAllMachines (const File& picture)
{
    return std::ranges::any_of (std::array { File ("/usr"), desktop::behindLinks (desktop::Folders::resources()) },
                                [&] (auto& place) { return picture.isAChildOf (place); });
}

// One can stand behind its letters, and effects work on all of it: reading it looks for these.
void PicturesOfDocument::forEachOfText (const KvBatchItemDS& text, const std::function<void (const File&, bool isPackage)>& use)
{
    juce::MemoryOutputStream stored;
    PicturesOfDocument reading { File() };
    reading.onlyThere = true;
    const auto copy = text.itemSettings->createItemSettingsObject();
    String message;

    if (! text.itemSettings->writeSettingsToFile (stored, true, text.productData.get()))
        return;

    if (juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
        copy->readSettingsFromFile (in, message, true, text.productData->productType))
    {
        copy->setPreviewPath (*text.productData);
        relink (*copy);
    }

    for (const auto& [named, found] : reading.lookedFor)
        use (found, Fill::isPackage (found.getFullPathName()));
}

// The window waits, and a stranger's list can draw any number: most are known by their names alone.
juce::StringArray PicturesOfDocument::findUntold (const juce::OwnedArray<KvBatchItemDS>& items)
{
    const auto lines = readUntold();
    juce::StringArray untold;

    if (std::ranges::all_of (lines, [] (auto& line) { return line.startsWithChar ('/') || line.startsWith (cameAlongAs); }))
        return {};

    const auto look = [&] (const File& picture, bool isPackage)
    {
        if (picture != File() && (lines.contains (nameOf (picture)) || lines.contains (anyName)) && desktop::isThere (picture)
             && ! lines.contains (placeOf (picture)) && ! isOnAllMachines (desktop::behindLinks (picture))
             && (! isPackage || Utilities::isMadeByUser (picture).value_or (true)))
            untold.add (picture.getFullPathName());
    };

    for (const auto* item : items)
        if (dynamic_cast<const NamedAfterText*> (item->outputSettings.get()) != nullptr)
            forEachOfText (*item, look);
        else if (const auto* composition = compositionOf (*item->itemSettings))
            DrawnPicture::forEach (*composition, [&] (auto& drawn) { look (drawn.getFile(), drawn.isFromPackage()); });

    untold.removeDuplicates (false);
    return untold;
}

//---- A document that is read

// The toolkit's time of creation is new with each change of a name or of rights.
static juce::Time whenMade (const File& file)
{
    struct statx info {};
    const bool isKnown = statx (AT_FDCWD, file.getFullPathName().toRawUTF8(), 0, STATX_BTIME, &info) == 0
                      && (info.stx_mask & STATX_BTIME) != 0;    // some drives don't keep it
    return isKnown ? juce::Time (info.stx_btime.tv_sec * 1000) : file.getCreationTime();
}

PicturesOfDocument::PicturesOfDocument (const File& document, const File& copy)
    : contents (copy), before (findPlacesWhenSaved (contents)), now (desktop::behindLink (document).getParentDirectory()),
      came (whenMade (desktop::behindLink (document)))
{
    current = this;
}

PicturesOfDocument::~PicturesOfDocument()    { current = nullptr; }

// What is unpacked or copied together is here from about the same moment on.
static bool cameWith (const File& picture, juce::Time document)
{
    constexpr double mostSeconds = 120;    // or it could be what the user has just copied there himself
    return std::abs ((whenMade (picture) - document).inSeconds()) < mostSeconds;
}

// What programs keep, and the system, is called alike on all machines. His drives can be mounted anywhere.
static bool isOfPrograms (const File& picture)
{
    constexpr const char* ofSystem[] { "/boot", "/dev", "/etc", "/opt", "/proc", "/run", "/sys", "/tmp", "/usr", "/var" };
    const auto holds = [&] (const File& folder) { return picture.isAChildOf (folder); };
    const bool isAmongOwn = holds (desktop::behindLinks (File::getSpecialLocation (File::userHomeDirectory)))
                         || std::ranges::any_of (desktop::Folders::volumeRoots(), holds);
    return picture.getFullPathName().contains ("/.")
        || (! isAmongOwn && std::ranges::any_of (ofSystem, [&] (auto* folder) { return holds (File (folder)); }));
}

// Below the home, a drive or the system's top.
static File topFolderOf (const File& picture)
{
    const auto home = desktop::behindLinks (File::getSpecialLocation (File::userHomeDirectory));
    const auto isTop = [&] (const File& folder)
    {
        const auto above = folder.getParentDirectory();
        return folder == home || above == home || above.isRoot() || desktop::Folders::volumeRoots().contains (above.getParentDirectory());
    };
    auto folder = picture.getParentDirectory();

    while (! isTop (folder))
        folder = folder.getParentDirectory();

    return folder;
}

// The user has saved a stranger's list among his own files, and thrown the stranger's away.
juce::StringArray PicturesOfDocument::findNamesakes() const
{
    const auto lines = readUntold();
    juce::StringArray namesakes;

    for (const auto& path : elsewhere)
        if (const auto name = nameOf (File (path)); ! lines.contains (placeOf (File (path)))
             && (lines.contains (name) || lines.contains (cameAlongAs + name) || lines.contains (anyName)))
            namesakes.add (path);

    return namesakes;
}

juce::StringArray PicturesOfDocument::getThoseOfUser() const
{
    if (ofUser.isEmpty())
        return {};

    auto pictures = readKnown().contains (desktop::digestOf (contents)) ? findNamesakes() : ofUser;

    if (pictures.isEmpty())
        return {};

    // The first ones are shown. What is on all machines could stand before the others, as could what was sent with the document or before
    // it, or names that somebody has made up.
    const auto rankOf = [&] (const File& picture)
    {
        return ! desktop::isThere (picture) ? 3 : isOfPrograms (picture) ? 2 : cameWith (picture, came) || picture.isAChildOf (now) ? 1 : 0;
    };
    std::map<File, int> shownOfFolder;    // somebody may have sent many folders
    std::vector<std::pair<std::pair<int, int>, String>> ranked;
    pictures.removeDuplicates (false);

    for (const auto& path : pictures)
        ranked.emplace_back (std::pair (rankOf (path), shownOfFolder[topFolderOf (File (path))]++), path);

    std::ranges::stable_sort (ranked, {}, [] (auto& picture) { return picture.first; });
    pictures.clear();

    for (const auto& [rank, path] : ranked)
        pictures.add (path);

    return pictures;
}

juce::StringArray PicturesOfDocument::getPlaces() const
{
    juce::StringArray places (now.getFullPathName());
    places.mergeArray (before);
    return places;
}

// What lies to one place as the picture did to another. No file: nothing.
static File findMoved (const File& picture, const File& from, const File& to)
{
    return from != to ? desktop::findSameName (to.getChildFile (picture.getRelativePathFrom (from))) : File();
}

// In the document's own folder, and here as long. But where the user keeps everything, what lies beside it is his: in his home and each
// folder there, on his drives, and where programs put all that he opens from a mail.
static bool cameAlong (const File& picture, const File& folder, juce::Time documentCame)
{
    using enum File::SpecialLocationType;
    const auto placeOf = [] (auto place) { return desktop::behindLinks (File::getSpecialLocation (place)); };
    const auto holds = [&] (auto place) { const auto own = placeOf (place); return own == folder || own.isAChildOf (folder); };
    const bool holdsAll = folder.getParentDirectory() == placeOf (userHomeDirectory) || desktop::isMountPoint (folder)
                       || desktop::Folders::volumeRoots().contains (folder.getParentDirectory()) || desktop::isPassing (picture)
                       || std::ranges::any_of (std::array { userHomeDirectory, userDesktopDirectory, userDocumentsDirectory,
                                                            userMoviesDirectory, userMusicDirectory, userPicturesDirectory }, holds);
    return ! holdsAll && picture.isAChildOf (folder) && cameWith (picture, documentCame);
}

// Where nothing of his can be, a path is one of another machine.
static bool isInPlaceOfUser (const File& missing)
{
    const auto home = desktop::behindLinks (File::getSpecialLocation (File::userHomeDirectory)), drive = desktop::mountPoint (missing);
    const auto holds = [&] (const File& place) { return missing.isAChildOf (place); };
    return holds (home) || std::ranges::any_of (desktop::Folders::volumeRoots(), holds)
        || (drive != File ("/") && drive != desktop::mountPoint (home));
}

String PicturesOfDocument::find (const String& path)
{
    if (current == nullptr || ! File::isAbsolutePath (path))
        return path;

    const File picture (path);

    if (current->onlyThere)
    {
        if (desktop::isThere (picture))
            current->lookedFor.emplace (picture, picture);

        return path;
    }

    const bool isFirst = ! current->lookedFor.contains (picture);
    const auto found = current->findPlaceOf (picture);

    if (found == File())
    {
        current->missing.add (nameOf (picture));

        if (const auto place = desktop::behindLinks (picture); isFirst && isInPlaceOfUser (place))    // it can come later, with its drive
            current->ofUser.add (place.getFullPathName());

        return path;
    }

    current->haveMoved = current->haveMoved || found != picture;

    if (! isFirst || ! found.existsAsFile())
        return found.getFullPathName();

    const auto real = desktop::behindLinks (found);    // links can have come along, too

    if (cameAlong (real, desktop::behindLinks (current->now), current->came))
        current->missing.add (cameAlongAs + nameOf (found));
    else if (! isOnAllMachines (real))
    {
        current->ofUser.add (real.getFullPathName());

        if (found != picture)
            current->elsewhere.add (found.getFullPathName());
    }

    return found.getFullPathName();
}

String PicturesOfDocument::follow (const String& path)
{
    const auto moved = current != nullptr && File::isAbsolutePath (path) ? current->findMovedAlong (File (path)) : File();
    return moved != File() ? moved.getFullPathName() : path;
}

File PicturesOfDocument::findMovedAlong (const File& file) const
{
    return before.isEmpty() ? File() : findMoved (file, File (before[0]), now);
}

// A document can name thousands, and for one that is missing whole folders may be read. The window waits for that, but not for ever: in the
// end only those are found that are called exactly so.
File PicturesOfDocument::findPlaceOf (const File& picture)
{
    constexpr double longestSearch = 5;
    const auto [place, isNew] = lookedFor.try_emplace (picture);

    if (isNew && secondsOfSearch < longestSearch)
    {
        const auto start = desktop::secondsOfWork();
        place->second = lookFor (picture);
        secondsOfSearch += desktop::secondsOfWork() - start;
    }
    else if (isNew)
    {
        const auto moved = before.isEmpty() ? picture : now.getChildFile (picture.getRelativePathFrom (File (before[0])));
        place->second = desktop::isThere (moved) ? moved : desktop::isThere (picture) ? picture : File();
    }

    return place->second;
}

File PicturesOfDocument::lookFor (const File& picture) const
{
    auto found = findMovedAlong (picture);

    if (found == File())
        found = desktop::findSameName (picture);

    const auto places = getPlaces();

    // What is missing is looked for in newer places than its own: a former job has others of the same names.
    for (int from = 1; from < places.size(); ++from)
        for (int to = 0; to < from && found == File(); ++to)
            found = findMoved (picture, File (places[from]), File (places[to]));

    return found;
}

//---- In effects

static bool change (const auto& effects, const PicturesOfDocument::Change& newPlace)
{
    bool hasMoved = false;

    DrawnPicture::forEach (effects, [&] (const DrawnPicture& picture)
    {
        const auto before = picture.getFile();

        if (picture.isFromPackage() || before == File())    // the library knows its own
            return;

        if (const File now (newPlace (before.getFullPathName())); now != before)
        {
            picture.follow (now);
            hasMoved = true;
        }
    });

    return hasMoved;
}

// The library knows where they are. Those that the user made show his pictures.
void PicturesOfDocument::notePackage (const File& package)
{
    if (current != nullptr && ! desktop::isThere (package))
        current->missing.add (nameOf (package));

    if (current != nullptr && current->lookedFor.try_emplace (package, package).second && Utilities::isMadeByUser (package).value_or (true)
         && desktop::isFile (package))
        current->ofUser.add (desktop::behindLinks (package).getFullPathName());
}

bool PicturesOfDocument::relinkAll (const auto& effects)
{
    if (current == nullptr)
        return false;

    DrawnPicture::forEach (effects, [] (const DrawnPicture& picture)
    {
        if (picture.isFromPackage())
            notePackage (picture.getFile());
    });
    return change (effects, find);
}

bool PicturesOfDocument::changeIn (Effect& effect, const Change& newPlace)    { return change (std::vector { &effect }, newPlace); }
bool PicturesOfDocument::relink (const Composition& composition)              { return relinkAll (composition); }
bool PicturesOfDocument::relink (const std::vector<Effect*>& effects)         { return relinkAll (effects); }

void PicturesOfDocument::relink (const KvItemSettings& settings)
{
    if (const auto* composition = compositionOf (settings))
        relink (*composition);
}

bool PicturesOfDocument::areNamedBy (const KvItemSettings& settings)
{
    bool isAny = false;

    if (const auto* composition = compositionOf (settings))
        change (*composition, [&] (auto& path) { isAny = true; return path; });

    return isAny;
}
