#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/DrawnItem.h>
#include <korvane3/data/records/KvBatchItemDS.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <kit/ProgramFolders.h>
#include <motionstage/packages/DrawnPictures.h>
#include <platform/UnfinishedFile.h>
#include <platform/WorkTime.h>
#include <platform/desktop/Answers.h>
#include <platform/desktop/Discs.h>
#include <platform/desktop/DriveNumbers.h>
#include <platform/desktop/Folders.h>
#include <platform/desktop/SameName.h>
#include <platform/desktop/Signature.h>
#include <toolkit/OutOfReach.h>
#include <sys/stat.h>

using juce::File;
using juce::String;

static thread_local PicturesOfDocument* current = nullptr;    // other items may be rendered meanwhile
static constexpr double longestSearch = 5;    // seconds

// At the file's end: the folders, a line for each and the newest first, the pictures, how long that text is, and this mark.
static constexpr int mark = 0x4b33504c;
static constexpr int lengthOfEnd = 2 * sizeof (int32_t);
static constexpr int longestText = 4 << 20;
static constexpr int mostPlaces = 3;
static constexpr auto choice = "*";    // before the path of a picture that the user chose himself. Others are there by their contents alone
static constexpr auto proof = "+";     // see proofOf
static constexpr auto editionMark = "#";    // before what tells an edition, and its name

// What is known of one that he chose, each before its path
using Choice = PicturesOfDocument::Choice;
static constexpr std::array notes { std::pair ("=", &Choice::print), std::pair ("&", &Choice::stick), std::pair ("@", &Choice::link) };
static constexpr auto noteLinks = "@";    // alone: it has them where a picture lies behind a link. Earlier lists don't

// Where the end begins is where the stream stands then.
static juce::StringArray readEnd (juce::InputStream& in)
{
    const auto end = in.getTotalLength() - lengthOfEnd;

    if (end <= 0 || ! in.setPosition (end))
        return {};

    const int length = in.readIntBigEndian();

    if (in.readIntBigEndian() != mark || length <= 0 || length > juce::jmin<juce::int64> (longestText, end) || ! in.setPosition (end - length))
        return {};

    constexpr int mostLines = 20000;    // a stranger's can have any number, and each is compared with the others
    juce::MemoryBlock text;
    in.readIntoMemoryBlock (text, length);
    in.setPosition (end - length);
    auto lines = juce::StringArray::fromLines (text.toString());
    lines.removeRange (mostLines, lines.size());
    return lines;
}

static juce::StringArray readEnd (const File& document)
{
    juce::FileInputStream in (document);
    return in.openedOk() ? readEnd (in) : juce::StringArray();
}

juce::int64 PicturesOfDocument::whereEndBegins (juce::InputStream& in)
{
    return readEnd (in).isEmpty() ? in.getTotalLength() : in.getPosition();
}

// Of all that it has, and of what comes before its end.
static std::pair<String, String> digestsOf (const File& document)
{
    juce::FileInputStream in (document);
    desktop::DigestedStream read;
    const auto length = ! in.openedOk() || readEnd (in).isEmpty() ? 0 : in.getPosition();

    if (! in.openedOk() || ! in.setPosition (0))
        return { {}, read.getDigest() };

    if (length > 0)
        read.writeFromInputStream (in, length);

    const auto beforeEnd = read.getDigest();
    read.writeFromInputStream (in, -1);
    return { read.getDigest(), beforeEnd };
}

static juce::StringArray placesIn (const juce::StringArray& end)
{
    juce::StringArray places;

    for (const auto& line : end)
        if (File::isAbsolutePath (line) && places.size() < mostPlaces)
            places.add (line);

    return places;
}

// Wherever it lies. Of a huge one these parts tell it from all others.
static String readContents (const File& picture)
{
    constexpr juce::int64 parts = 8, length = 1 << 23;
    const desktop::CallLimit limit (desktop::CallLimit::whileUserWaits);
    juce::FileInputStream in (desktop::isFile (picture) ? picture : File());

    if (! in.openedOk())
        return {};

    juce::MemoryOutputStream read;
    read.writeInt64 (in.getTotalLength());

    for (juce::int64 i = 0; i < parts; ++i)
    {
        in.setPosition (std::max (i * length, (in.getTotalLength() - length) * i / (parts - 1)));
        read.writeFromInputStream (in, length);
    }

    const std::string_view data (static_cast<const char*> (read.getData()), read.getDataSize());

    // A text is no picture. Whoever gets the list could try out what it says.
    constexpr size_t lengthOfFile = sizeof (juce::int64), headerOfPicture = 1024;
    const bool isText = data.substr (lengthOfFile, headerOfPicture).find ('\0') == std::string_view::npos;
    return isText ? String() : desktop::digestOf (data);
}

// A document asks more than once, and so does each render: one that is still the same file isn't read again. Any thread.
template <String (*read) (const File&)>
static String remembered (const File& picture)
{
    using State = std::array<juce::int64, 6>;
    static auto& known = *new std::map<File, std::pair<State, String>>();    // to the very end
    static std::mutex lock;
    struct stat info {};

    if (statWithinReach (picture.getFullPathName().toRawUTF8(), info) != 0)
        return {};

    const State now { (juce::int64) info.st_ino, info.st_size, info.st_mtim.tv_sec, info.st_mtim.tv_nsec, info.st_ctim.tv_sec, info.st_ctim.tv_nsec };

    {
        const std::scoped_lock locked (lock);

        if (const auto found = known.find (picture); found != known.end() && found->second.first == now)
            return found->second.second;
    }

    const auto result = read (picture);
    const std::scoped_lock locked (lock);

    if (result.isNotEmpty())
        known[picture] = { now, result };

    return result;
}

static String contentsOf (const File& picture)    { return remembered<readContents> (picture); }
static String printOf (const File& picture)       { return remembered<desktop::printOf> (picture); }

// Whoever made this document had a picture with these contents. Many see what the user's documents say of his: that holds for these alone.
static String proofOf (const String& contents, const String& document)
{
    return proof + document + " " + desktop::digestOf ((document + contents).toStdString());
}

// The contents themselves, or a proof. There can be some of many documents.
static auto findIn (const PicturesOfDocument::Lines& known, const String& contents)
{
    auto found = known.find (contents);

    for (auto line = known.lower_bound (proof); found == known.end() && contents.isNotEmpty() && line != found && line->startsWith (proof);)
    {
        const auto document = line->substring (1).upToFirstOccurrenceOf (" ", false, false);
        found = known.find (proofOf (contents, document));
        line = known.lower_bound (proof + document + "!");    // which comes after the blank
    }

    return found;
}

static bool isAmong (const PicturesOfDocument::Lines& known, const String& contents)    { return findIn (known, contents) != known.end(); }

static bool isNote (const String& line)
{
    return std::ranges::any_of (notes, [&] (auto& note) { return line.startsWith (note.first); });
}

bool PicturesOfDocument::isChoice (const String& line)    { return line.startsWith (choice); }
bool PicturesOfDocument::isEdition (const String& line)   { return line.startsWith (editionMark); }

static File pictureIn (const String& line)
{
    const auto path = line.fromFirstOccurrenceOf (" ", false, false);
    return File::isAbsolutePath (path) ? File (path) : File();
}

static std::map<File, Choice> choicesIn (const juce::StringArray& end)
{
    std::map<File, Choice> choices;

    for (const auto& line : end)
        for (const auto& [mark, part] : notes)
            if (line.startsWith (mark) && line != noteLinks)
                if (auto& text = choices[pictureIn (line)].*part; text.isEmpty())
                    text = line.substring (1).upToFirstOccurrenceOf (" ", false, false);

    return choices;
}

static juce::StringArray notesOf (const File& picture, const Choice& chosen)
{
    juce::StringArray lines;

    for (const auto& [mark, part] : notes)
        if (const auto& text = chosen.*part; text.isNotEmpty())
            lines.add (mark + text + " " + picture.getFullPathName());

    return lines;
}

// So short that others who get the list can't find the stick's number by trying all. A disk with a fixed place, like
// /mnt/data, counts as one.
static String stickOf (const File& picture)
{
    constexpr int digits = 4;
    const auto number = desktop::numberOfLibrarysDrive (picture);
    return number.isNotEmpty() ? desktop::digestOf (number.toStdString()).substring (0, digits) : String();
}

// Nor can they read where his links lead.
static String linkOf (const File& picture)
{
    const auto place = desktop::behindLinks (picture);
    return place != picture ? desktop::digestOf (place.getFullPathName().toStdString()) : String();
}

static Choice choiceOf (const File& picture)    { return { printOf (picture), stickOf (picture), linkOf (picture) }; }

// When a stick's number isn't known, it can only be a camera's card: all have one name, and so have their pictures.
static bool mayBeElsewhere (const File& picture, const Choice& before)
{
    if (linkOf (picture) != before.link)
        return true;

    const auto stick = before.stick.isNotEmpty() ? stickOf (picture) : String();
    return stick.isNotEmpty() ? stick != before.stick
                              : desktop::isOnStick (picture) && picture.getFullPathName().contains ("/DCIM/");
}

// What lies where it lay when the user chose it is his to change. On another stick, or behind another link, it has to be the same.
static bool isExchanged (const File& picture, const std::vector<Choice>& known, bool mayRead = true)
{
    return ! known.empty() && std::ranges::all_of (known, [&] (auto& before)
    {
        if (before.print.isEmpty() || ! mayBeElsewhere (picture, before))
            return false;

        const auto now = mayRead ? printOf (picture) : String();
        return mayRead ? now.isNotEmpty() && now != before.print : desktop::isFile (picture);
    });
}

// Some pictures may come later, and items whose product isn't installed keep their old paths: the former places stay.
bool PicturesOfDocument::notePlace (juce::OutputStream& out, const File& document, const Drawn& drawn, const juce::StringArray& former,
                                    const String& digest)
{
    const bool isForOthers = digest.isNotEmpty();
    juce::StringArray lines (document.getParentDirectory().getFullPathName());
    lines.mergeArray (placesIn (former));
    lines.mergeArray (placesIn (readEnd (document)));
    lines.removeRange (mostPlaces, lines.size());

    std::map<File, Choice> choices;

    for (const auto& [picture, known] : drawn.chosen)
        if (const auto now = choiceOf (picture); now.print.isNotEmpty())
            choices[picture] = isExchanged (picture, known) ? known.back() : now;

    for (const auto& [picture, before] : choicesIn (readEnd (document)))    // one that he has chosen may have gone since it was saved
        if (drawn.chosen.contains (picture))
            choices.try_emplace (picture, before);

    Lines others (drawn.ofDocuments);

    // What he has taken out isn't named any more, unless items were left out that may draw it. Of one that is away nothing else tells what
    // it was.
    const bool knowsAll = std::ranges::none_of (former, isChoice), areAllThere = choices.size() == drawn.chosen.size();

    for (const auto notedBefore = choicesIn (former); const auto& [picture, known] : drawn.chosen)
        if (! notedBefore.contains (picture) && ! known.empty())
            choices.try_emplace (picture, known.back());

    const Lines linesBefore (former.begin(), former.end());    // there can be one for each item
    std::ranges::copy_if (linesBefore, std::inserter (others, others.end()), [&] (auto& line)
    {
        const auto picture = pictureIn (line);
        const bool isNamed = drawn.chosen.contains (picture) || linesBefore.contains (choice + picture.getFullPathName());
        return isNote (line) ? isNamed && ! choices.contains (picture)
                             : ! isEdition (line) && ! File::isAbsolutePath (line) && ! (knowsAll && areAllThere);
    });

    for (const auto& [picture, known] : drawn.chosen)
    {
        const auto& noted = choices[picture];
        lines.add (choice + picture.getFullPathName());
        lines.addArray (notesOf (picture, noted));

        if (const auto contents = isForOthers && noted.print == printOf (picture) ? contentsOf (picture) : String(); contents.isNotEmpty())
        {
            if (const auto earlier = findIn (others, contents); earlier != others.end())
                others.erase (earlier);

            lines.add (proofOf (contents, digest));
        }
    }

    const auto areContents = [] (const String& line)
    {
        return line.isNotEmpty() && ! line.startsWith (choice) && ! line.startsWith (proof) && ! isNote (line);
    };

    for (const auto& line : others)
        lines.add (isForOthers && areContents (line) ? proofOf (line, digest) : line);

    for (const auto& line : former)
        if (isEdition (line))
            lines.add (line);

    juce::MemoryOutputStream text;
    text << choice << "\n" << noteLinks << "\n";    // always: earlier versions say nothing of pictures, or of links to them

    for (const auto& line : lines)
        if (line.isNotEmpty() && ! line.containsAnyOf ("\r\n") && text.getDataSize() + line.getNumBytesAsUTF8() < longestText)
            text << line << "\n";

    return out.write (text.getData(), text.getDataSize()) && out.writeIntBigEndian ((int) text.getDataSize()) && out.writeIntBigEndian (mark);
}

// By their contents, the newest last: the user renames his documents, copies them and takes them to other drives.
static File getKnown()                { return desktop::Folders::settings().getChildFile ("KnownDocuments.txt"); }
static juce::StringArray readKnown()  { return juce::StringArray::fromLines (getKnown().loadFileAsString().trimEnd()); }

static void addKnown (const juce::StringArray& lines)
{
    constexpr int most = 10000;
    static std::mutex lock;
    const std::scoped_lock locked (lock);
    auto known = readKnown();

    for (const auto& line : lines)
        known.removeString (line);

    known.addArray (lines);
    known.removeRange (0, known.size() - most);

    const auto text = known.joinIntoString ("\n");

    if (! desktop::UnfinishedFile::write (getKnown(), text.toRawUTF8(), text.getNumBytesAsUTF8()))
        juce::Logger::writeToLog ("Can't write " + getKnown().getFullPathName());
}

void PicturesOfDocument::noteAsSaved (const File& document)    { noteAsSaved (desktop::digestOf (document)); }

void PicturesOfDocument::noteAsSaved (const String& digest)
{
    if (digest.isNotEmpty())    // or its drive has gone
        addKnown (juce::StringArray (digest));
}

static const Composition* compositionOf (const KvItemSettings& settings)
{
    const auto* video = dynamic_cast<const KvVideoItemSettings*> (&settings);
    return video != nullptr ? video->composition.get() : nullptr;
}

// What documents name, and which pictures may be there, by their contents. What the user has chosen himself isn't among these: he may
// change it as he likes.
static auto& namedByDocuments()
{
    static auto& named = *new std::map<File, std::shared_ptr<const PicturesOfDocument::Lines>>();    // to the very end
    return named;
}

// Sticks and folders are exchanged while the program runs. What the user knows of each picture that he chose, the newest last.
static auto& knownChoices()
{
    static auto& known = *new std::map<File, std::vector<Choice>>();    // to the very end
    return known;
}

// Those of documents that are his, which he may change as he likes. Another one can have got the name meanwhile.
struct SavedPicture
{
    String print, document;    // the digest of the latter
};

static auto& savedPictures()
{
    static auto& saved = *new std::map<File, SavedPicture>();    // to the very end
    return saved;
}

void PicturesOfDocument::noteChosen (const File& picture)
{
    namedByDocuments().erase (picture);
    savedPictures().erase (picture);

    if (picture != File())
        knownChoices()[picture].push_back (choiceOf (picture));
}

static constexpr auto pictureOfOthers = "PictureOfOthers";

// Documents to lay over others come with the program.
static bool isOnAllMachines (const File& picture)
{
    return std::ranges::any_of (std::array { File ("/usr"), desktop::behindLinks (desktop::Folders::resources()) },
                                [&] (auto& place) { return picture.isAChildOf (place); });
}

static bool isOfLibrary (const File& picture)
{
    return Fill::isPackage (picture.getFullPathName()) && ! Utilities::isMadeByUser (picture).value_or (true);
}

static void forEachIn (const KvItemSettings& settings, const std::function<void (const File&)>& use)
{
    if (const auto* composition = compositionOf (settings))
        DrawnPicture::forEach (*composition, [&] (auto& drawn) { use (drawn.getFile()); });

    if (const auto* item = dynamic_cast<const DrawnItem*> (&settings))
        item->forEachOtherPicture (use);
}

void PicturesOfDocument::Drawn::add (const KvItemSettings& settings)
{
    forEachIn (settings, [this] (const File& picture)
    {
        if (picture == File() || ! all.insert (picture).second || isOfLibrary (picture))
            return;

        if (const auto named = namedByDocuments().find (picture); named == namedByDocuments().end())
            chosen[picture] = knownChoices()[picture];
        else if (documents.insert (named->second).second)
            ofDocuments.insert (named->second->begin(), named->second->end());
    });
}

void PicturesOfDocument::storeThoseOfOthers (const KvItemSettings& defaults, juce::XmlElement& stored)
{
    std::set<File> pictures;
    forEachIn (defaults, [&] (const File& picture)
    {
        const auto named = namedByDocuments().find (picture);

        if (named == namedByDocuments().end() || ! pictures.insert (picture).second)
            return;

        // What was stored before is all that is known of one that is away.
        constexpr int lengthOfProof = 130;    // a stranger's document can have longer lines
        const auto& known = *named->second;
        const auto before = known.size() == 1 ? known.begin()->substring (0, lengthOfProof) : String(), contents = contentsOf (picture);

        auto& element = *stored.createNewChildElement (pictureOfOthers);
        element.setAttribute ("path", picture.getFullPathName());
        element.setAttribute ("contents", isAmong (known, contents) ? contents : before);
    });
}

void PicturesOfDocument::readThoseOfOthers (const juce::XmlElement& stored)
{
    for (const auto* element : stored.getChildWithTagNameIterator (pictureOfOthers))
        if (const auto path = element->getStringAttribute ("path"); File::isAbsolutePath (path))
        {
            const auto known = std::make_shared<Lines>();

            if (const auto contents = element->getStringAttribute ("contents"); contents.isNotEmpty())
                known->insert (contents);

            namedByDocuments()[File (path)] = known;
        }
}

juce::StringArray PicturesOfDocument::findUntold (const juce::OwnedArray<KvBatchItemDS>& items)
{
    const auto start = desktop::secondsOfWork();
    std::set<File> known;
    juce::StringArray untold;

    for (const auto* item : items)
        forEachIn (*item->itemSettings, [&] (const File& picture)
        {
            if (const auto named = namedByDocuments().find (picture); named != namedByDocuments().end() && known.insert (picture).second
                 && desktop::isFile (picture) && ! isOnAllMachines (desktop::behindLinks (picture))
                 && (desktop::secondsOfWork() - start > longestSearch || ! isAmong (*named->second, contentsOf (picture))))
                untold.add (picture.getFullPathName());
        });

    return untold;
}

juce::StringArray PicturesOfDocument::findExchanged (const juce::OwnedArray<KvBatchItemDS>& items)
{
    const auto start = desktop::secondsOfWork();
    std::set<File> all;
    juce::StringArray exchanged;

    for (const auto* item : items)
        forEachIn (*item->itemSettings, [&] (const File& picture)
        {
            if (const auto known = knownChoices().find (picture); known != knownChoices().end() && all.insert (picture).second
                 && isExchanged (picture, known->second, desktop::secondsOfWork() - start < longestSearch))
                exchanged.add (picture.getFullPathName());
        });

    return exchanged;
}

PicturesOfDocument::Changes PicturesOfDocument::findChanged (const juce::OwnedArray<KvBatchItemDS>& items)
{
    const auto start = desktop::secondsOfWork();
    std::set<File> all;
    Changes changes;

    for (const auto* item : items)
        forEachIn (*item->itemSettings, [&] (const File& picture)
        {
            const auto saved = savedPictures().find (picture);

            if (saved == savedPictures().end() || ! all.insert (picture).second || desktop::secondsOfWork() - start > longestSearch)
                return;

            if (const auto now = printOf (picture); now.isNotEmpty() && now != saved->second.print)
                changes[picture] = saved->second.document + " "
                                 + desktop::digestOf ((picture.getFullPathName() + "\n" + now).toStdString());
        });

    if (! changes.empty())
        std::erase_if (changes, [told = readKnown()] (auto& change) { return told.contains (change.second); });

    return changes;
}

void PicturesOfDocument::noteTold (const Changes& changes)
{
    juce::StringArray notices;

    for (const auto& [picture, notice] : changes)
        notices.add (notice);

    if (! notices.isEmpty())
        addKnown (notices);
}

//---- A document that is read

PicturesOfDocument::PicturesOfDocument (const File& document, const File& copy)
    : PicturesOfDocument (document, readEnd (copy), digestsOf (copy)) {}

PicturesOfDocument::PicturesOfDocument (const File& document, const File& copy, const juce::StringArray& end)
    : PicturesOfDocument (document, end, { desktop::digestOf (copy), {} }) {}

PicturesOfDocument::PicturesOfDocument (const File& document, const juce::StringArray& end, const std::pair<String, String>& digests)
    : digest (digests.first), isSavedHere (digest.isNotEmpty() && readKnown().contains (digest)),
      isOfEarlierVersion (std::ranges::none_of (end, [] (auto& line) { return line.startsWith (choice); })), before (placesIn (end)),
      now (desktop::behindLink (document).getParentDirectory()), saved (choicesIn (end)),
      areLinksNoted (end.contains (noteLinks)), written (document.getLastModificationTime())
{
    const auto& digestBefore = digests.second;
    const bool isTrusted = isSavedHere || digestBefore.isEmpty();

    for (const auto& line : end)
        if (isEdition (line))
            editions.try_emplace (line.fromFirstOccurrenceOf (" ", false, false),
                                  line.substring (1).upToFirstOccurrenceOf (" ", false, false));
        else if (! line.startsWith (choice) && ! isNote (line) && line.isNotEmpty() && ! File::isAbsolutePath (line)
             && (isTrusted || line.startsWith (proof + digestBefore)))
            known->insert (line);
        else if (line.startsWith (choice) && line != choice && isSavedHere)    // or anybody could have said so
            chosen.insert (File (line.substring (1)));

    current = this;
}

PicturesOfDocument::~PicturesOfDocument()    { current = nullptr; }

PicturesOfDocument::Pause::Pause() : paused (std::exchange (current, nullptr)) {}
PicturesOfDocument::Pause::~Pause()          { current = paused; }

// That is called alike on all machines. His drives can be mounted anywhere.
static bool isOfSystem (const File& picture)
{
    constexpr const char* ofSystem[] { "/boot", "/dev", "/etc", "/opt", "/proc", "/run", "/sys", "/tmp", "/usr", "/var" };
    const auto holds = [&] (const File& folder) { return picture.isAChildOf (folder); };
    const bool isAmongOwn = holds (desktop::behindLinks (File::getSpecialLocation (File::userHomeDirectory)))
                         || std::ranges::any_of (desktop::Folders::volumeRoots(), holds);
    return ! isAmongOwn && std::ranges::any_of (ofSystem, [&] (auto* folder) { return holds (File (folder)); });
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

// All that he would be told, as it is now.
String PicturesOfDocument::getNotice() const
{
    String told;

    for (const auto& [picture, itsContents] : ofUser)
        told << picture.getFullPathName() << "\n" << itsContents << "\n";

    for (const auto& picture : otherOnes)    // he may give their folder another name
        told << printOf (picture) << "\n";

    return digest + " " + desktop::digestOf (told.toStdString());
}

void PicturesOfDocument::noteTold()
{
    if (ofUser.empty() && otherOnes.empty())
        return;

    addKnown (juce::StringArray (getNotice()));

    for (const auto& [picture, itsContents] : ofUser)
    {
        known->insert (itsContents);

        if (isSavedHere)    // something else was there when he saved it, and he goes on with this
            noteChosen (picture);
    }

    for (const auto& picture : otherOnes)
        noteChosen (picture);
}

juce::StringArray PicturesOfDocument::getThoseOfNewPlace() const
{
    juce::StringArray pictures;

    for (const auto& picture : otherOnes)
        pictures.add (picture.getFullPathName());

    return pictures.isEmpty() || readKnown().contains (getNotice()) ? juce::StringArray() : pictures;
}

juce::StringArray PicturesOfDocument::getThoseOfUser() const
{
    if (ofUser.empty() || readKnown().contains (getNotice()))
        return {};

    // The first ones are shown. What is on all machines could stand before the others, as could what was sent with the document.
    std::map<File, int> shownOfFolder;    // somebody may have sent many folders
    std::vector<std::pair<std::pair<int, int>, String>> ranked;
    std::set<std::pair<int, File>> nearestLast;    // a folder beside the document's own came along with it

    for (const auto& [named, itsContents] : ofUser)
    {
        const auto picture = desktop::behindLinks (named);    // links can have come along, too
        int steps = 0;

        for (auto folder = now; ! picture.isAChildOf (folder) && ! folder.isRoot(); folder = folder.getParentDirectory())
            --steps;

        nearestLast.emplace (steps, picture);
    }

    for (const auto& [steps, picture] : nearestLast)
    {
        const bool isHidden = picture.getFullPathName().contains ("/.");    // as the trash and his textures, but also what all users have
        const int rank = isOfSystem (picture) ? 2 : steps == 0 ? 1 : 0;
        ranked.emplace_back (std::pair (rank, shownOfFolder[isHidden ? File() : topFolderOf (picture)]++), picture.getFullPathName());
    }

    std::ranges::stable_sort (ranked, {}, [] (auto& picture) { return picture.first; });
    juce::StringArray pictures;

    for (const auto& [rank, path] : ranked)
        pictures.addIfNotAlreadyThere (path);

    return pictures;
}

juce::StringArray PicturesOfDocument::getEnd() const
{
    juce::StringArray end (now.getFullPathName());
    end.mergeArray (before);

    for (const auto& picture : *known)
        end.add (picture);

    for (const auto& picture : chosen)
        end.add (choice + picture.getFullPathName());

    for (const auto& [picture, before] : saved)
        end.addArray (notesOf (picture, before));

    end.addArray (linesOf (editions));
    end.addArray ({ choice, noteLinks });
    return end;
}

//---- Editions

juce::StringArray PicturesOfDocument::linesOf (const Editions& editions)
{
    juce::StringArray lines;

    for (const auto& [name, itsDigest] : editions)
        lines.add (editionMark + itsDigest + " " + name);

    return lines;
}

PicturesOfDocument::Editions PicturesOfDocument::findOtherEditions (const Editions& installed) const
{
    auto others = otherTextures;

    for (const auto& [name, itsDigest] : installed)
        if (const auto saved = editions.find (name); saved != editions.end() && saved->second != itsDigest)
            others.emplace (name, itsDigest);

    return others;
}

void PicturesOfDocument::noteOtherTexture (const String& name, const String& itsContents)
{
    if (current != nullptr)
        current->otherTextures[name] = itsContents;
}

String PicturesOfDocument::getNotice (const Editions& others) const
{
    return digest + " " + desktop::digestOf (linesOf (others).joinIntoString ("\n").toStdString());
}

PicturesOfDocument::OtherEditions PicturesOfDocument::leaveUntold (OtherEditions others) const
{
    std::erase_if (others, [this, told = others.empty() ? juce::StringArray() : readKnown()] (auto& volume)
    {
        return told.contains (getNotice (volume.second));
    });
    return others;
}

void PicturesOfDocument::noteTold (const OtherEditions& others) const
{
    juce::StringArray notices;

    for (const auto& [volume, itsEditions] : others)
        notices.add (getNotice (itsEditions));

    addKnown (notices);
}

//---- Places

// What lies to one place as the picture did to another. No file: nothing.
static File findMoved (const File& picture, const File& from, const File& to)
{
    return from != to ? desktop::findSameName (to.getChildFile (picture.getRelativePathFrom (from))) : File();
}

File PicturesOfDocument::findMovedAlong (const File& file) const
{
    return before.isEmpty() ? File() : findMoved (file, File (before[0]), now);
}

juce::Time PicturesOfDocument::whenSaved()    { return current != nullptr ? current->written : juce::Time(); }

String PicturesOfDocument::follow (const String& path)
{
    const auto moved = current != nullptr && File::isAbsolutePath (path) ? current->findMovedAlong (File (path)) : File();
    return moved != File() ? moved.getFullPathName() : path;
}

String PicturesOfDocument::find (const String& path)
{
    return current != nullptr && File::isAbsolutePath (path) ? current->findPlaceOf (File (path)).getFullPathName() : path;
}

// A document can name thousands, and for one that is missing whole folders may be read. The window waits for that, but not for ever: in the
// end only those are found that are called exactly so.
File PicturesOfDocument::findPlaceOf (const File& picture)
{
    const auto [place, isNew] = lookedFor.try_emplace (picture, picture);

    if (! isNew)
        return place->second;

    if (const auto start = desktop::secondsOfWork(); secondsOfSearch < longestSearch)
    {
        place->second = lookFor (picture);
        secondsOfSearch += desktop::secondsOfWork() - start;
    }
    else if (! before.isEmpty())
        if (const auto moved = now.getChildFile (picture.getRelativePathFrom (File (before[0]))); desktop::isThere (moved))
            place->second = moved;

    const auto found = place->second;
    lookedFor.try_emplace (found, found);
    haveMoved = haveMoved || found != picture;
    take (picture, found);
    return found;
}

void PicturesOfDocument::takeOnce (const File& picture)
{
    if (picture != File() && lookedFor.try_emplace (picture, picture).second && ! isOfLibrary (picture))
        take (picture, picture);
}

Choice PicturesOfDocument::findSaved (const File& named) const
{
    const auto found = saved.find (named);
    return found != saved.end() ? found->second : Choice();
}

// By the user, who may change it as he likes
bool PicturesOfDocument::isChosen (const File& named, const File& found) const
{
    return chosen.contains (named) && leadsWhereItDid (named, found);
}

// Somebody can send him his own list again, with links in the place of its pictures or their folders. A picture behind a link has to lie where
// it lay when the list was saved, or to be the same, unless the list itself lies behind that link.
bool PicturesOfDocument::leadsWhereItDid (const File& named, const File& found) const
{
    const auto place = desktop::behindLinks (found);

    if (place == found && found == named)
        return true;

    const bool isOfEarlierRule = isSavedHere && ! areLinksNoted && found == named && ! found.isAChildOf (now);
    const auto before = findSaved (named);
    return isOfEarlierRule || place == desktop::behindLinks (now).getChildFile (found.getRelativePathFrom (now))
        || (before.link.isNotEmpty() && before.link == linkOf (found))
        || (found == named && before.print.isNotEmpty() && before.print == printOf (found));
}

bool PicturesOfDocument::isAnother (const File& named, const File& found) const
{
    constexpr juce::uint32 longestReadingMs = 1500;

    if (const auto print = findSaved (named).print; print.isNotEmpty() && print.getLargeIntValue() != found.getSize()
         && named.getSize() != found.getSize())
        return true;

    const auto start = juce::Time::getMillisecondCounter();
    const bool isIt = msOfReading < longestReadingMs && isAnotherByContents (named, found);
    msOfReading += juce::Time::getMillisecondCounter() - start;
    return isIt;
}

bool PicturesOfDocument::isAnotherByContents (const File& named, const File& found) const
{
    if (const auto print = findSaved (named).print; print.isNotEmpty())
    {
        const auto now = printOf (found);
        return now.isNotEmpty() && now != print && now != printOf (named);    // he may have changed it before he copied the job
    }

    // Earlier versions noted the contents themselves, where others could read the document.
    return std::ranges::any_of (*known, [] (auto& line) { return line.startsWith (proof); })
        && contentsOf (found).isNotEmpty() && ! isAmong (*known, contentsOf (found));
}

// The very picture comes before whatever else has its name, and nothing else is looked for in former places. A list that the user has built
// gets what he has put there: he copies a job, and exchanges its logo.
File PicturesOfDocument::lookFor (const File& picture) const
{
    const auto isWanted = [&] (const File& found)
    {
        return found != File() && (isChosen (picture, found) || isAmong (*known, contentsOf (found)));
    };
    const auto isItself = [&] (const File& found) { return isWanted (found) && ! isAnother (picture, found); };
    const auto moved = findMovedAlong (picture), there = desktop::findSameName (picture);

    for (const auto& found : { moved, there })
        if (isWanted (found))
            return found;

    auto places = before;
    places.insert (0, now.getFullPathName());

    // What is missing is looked for in newer places than its own: a former job has others of the same names.
    for (int from = 1; from < places.size(); ++from)
        for (int to = 0; to < from; ++to)
            if (const auto found = findMoved (picture, File (places[from]), File (places[to])); isItself (found))
            {
                // It was beside the list, whose folder he had renamed. In a copy of that folder what lies there now counts.
                const auto copied = to > 0 ? findMovedAlong (found) : File();
                return isWanted (copied) ? copied : found;
            }

    return moved != File() ? moved : there != File() ? there : picture;
}

void PicturesOfDocument::passOver (const KvItemSettings& settings)
{
    forEachIn (settings, [this] (const File& picture) { lookedFor.try_emplace (picture, picture); });
}

void PicturesOfDocument::take (const File& named, const File& found)
{
    savedPictures().erase (found);

    if ((chosen.contains (named) || (isSavedHere && isOfEarlierVersion && found == named)) && leadsWhereItDid (named, found))
    {
        const auto start = desktop::secondsOfWork();
        const bool isThere = desktop::isFile (found), mayRead = secondsOfSearch < longestSearch;
        auto known = findSaved (named);

        if (isThere)    // or its drive may come later
            known.link = linkOf (found);

        const bool isOther = mayRead && (found != named ? isAnother (named, found) : isExchanged (found, { known }));

        // The library tells of its packages. Photos can be many, and their drive slow: all but the size waits until they are drawn.
        if (! isOther && known.print.isNotEmpty() && ! Fill::isPackage (found.getFullPathName())
             && ! isOnAllMachines (desktop::behindLinks (found)))
        {
            savedPictures()[found] = { known.print, digest };
            haveChanged = haveChanged || (isThere && known.print.getLargeIntValue() != found.getSize());
        }

        if (isOther)
            otherOnes.insert (found);
        else if (mayRead && isThere && desktop::isOnDriveOfItsOwn (found))    // earlier versions noted less
            known = choiceOf (found);

        namedByDocuments().erase (found);
        knownChoices()[found] = { known };
        secondsOfSearch += desktop::secondsOfWork() - start;
        return;
    }

    namedByDocuments()[found] = known;
    knownChoices().erase (found);

    if (const auto start = desktop::secondsOfWork(); desktop::isFile (found) && ! isOnAllMachines (desktop::behindLinks (found)))
    {
        const auto itsContents = secondsOfSearch < longestSearch ? contentsOf (found) : String();
        secondsOfSearch += desktop::secondsOfWork() - start;

        if (itsContents.isEmpty() || ! isAmong (*known, itsContents))
        {
            ofUser[found] = itsContents;
        }
        else    // what it says of others may be needed for as long as these are missing
        {
            known->erase (findIn (*known, itsContents));
            known->insert (itsContents);
        }
    }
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
    if (current != nullptr && ! current->isSavedHere && ! isOfLibrary (package))
        current->take (package, package);
}

bool PicturesOfDocument::relinkAll (const auto& effects)
{
    if (current == nullptr)
        return false;

    DrawnPicture::forEach (effects, [] (const DrawnPicture& picture)
    {
        if (picture.isFromPackage())
            current->takeOnce (picture.getFile());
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

    if (current != nullptr)
        forEachIn (settings, [] (const File& picture) { current->takeOnce (picture); });    // or it would count as the user's choice
}

bool PicturesOfDocument::areNamedBy (const KvItemSettings& settings)
{
    bool isAny = false;
    forEachIn (settings, [&] (auto& picture) { isAny = isAny || (picture != File() && ! isOfLibrary (picture)); });
    return isAny;
}
