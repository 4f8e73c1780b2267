/*
 * Answers who else has a file, from the lists that MadeFiles keeps and from what running installs
 * have found. findNotes gathers the notes for one file, but not those of whoever asks; findThere
 * drops the notes of owners that are gone, and the public questions build on these two. How a note
 * starts tells how its owner came to the file. A Holders caches what it has read until findNotes
 * sees that an install has begun or ended. The running installs are shared by all threads, under
 * one lock.
 */
#include <korvane3/catalog/packages/Holders.h>
#include <korvane3/catalog/install/MadeForVolume.h>
#include <korvane3/catalog/packages/DownloadCatalog.h>
#include <korvane3/catalog/packages/InstalledPackage.h>
#include <korvane3/catalog/packages/PlugInManager.h>
#include <korvane3/data/queries/CatalogSql.h>
#include <korvane3/data/queries/VolumeQueries.h>

using desktop::MadeFiles;
using juce::File;
using juce::String;

static constexpr const char *neededBy = "needed by ", *foundFor = "found for ", *sharedOf = "shared files of ";

String Holders::listOfNeeded (const String& thing)    { return neededBy + thing; }

static bool areOfNeeded (const String& notes)    { return notes.startsWith (neededBy); }

static String withoutStart (const String& text, const char* start)
{
    return text.startsWith (start) ? text.substring (String (start).length()) : text;
}

// Whose these notes are. Nobody's: they tell something else.
static String ownerOf (const String& notes)
{
    // Taken off in this order, as "needed by " stands before the others: "needed by shared files
    // of volume 7" becomes "shared files of volume 7" and then "volume 7".
    auto thing = withoutStart (notes, neededBy);

    for (auto* kind : { foundFor, sharedOf })
        thing = withoutStart (thing, kind);

    return thing.startsWith ("package ") || thing.startsWith ("volume ") || thing == MadeForAllVolumes::name ? thing : String();
}

bool Holders::areOfSomething (const String& notes)    { return ownerOf (notes).isNotEmpty(); }

bool Holders::areOfBringer (const String& notes)
{
    return areOfSomething (notes) && ! areOfNeeded (notes) && ! notes.startsWith (foundFor);
}

//---- Installs that go on

struct Arriving
{
    int installs = 0;
    std::set<std::pair<String, String>> found;    // paths, and the notes for them
};

// Guards `arriving`. One thread can't lock it twice, so nothing that runs under it may call
// isArriving or make an Arrival.
static std::mutex counting;
// Never destroyed, so an install that still runs while the program ends finds it whole.
static auto& arriving = *new std::map<String, Arriving>();
static std::atomic<int> changes { 0 };    // installs that have begun or ended

Holders::Arrival::Arrival (const String& t) : thing (t)
{
    const std::scoped_lock lock (counting);
    ++arriving[thing].installs;
    ++changes;
}

Holders::Arrival::~Arrival()
{
    const std::scoped_lock lock (counting);

    // The same thing may be installed twice at a time. The last one to end takes the found paths
    // with it.
    if (--arriving[thing].installs == 0)
        arriving.erase (thing);

    ++changes;
}

static bool isArriving (const String& thing)
{
    const std::scoped_lock lock (counting);
    return arriving.contains (thing);
}

void Holders::noteFound (const String& thing, const String& notes, const File& file)
{
    const std::scoped_lock lock (counting);

    if (const auto one = arriving.find (thing); one != arriving.end())
        one->second.found.emplace (file.getFullPathName(), notes);
}

std::vector<String> Holders::findArriving (const File& file) const
{
    const std::scoped_lock lock (counting);
    const auto path = file.getFullPathName();
    std::vector<String> notes;

    // Pairs are sorted by path, then by notes. An empty second part comes before all others, so
    // lower_bound gives the first pair of this path, and the loop ends at the next path.
    for (const auto& [thing, one] : arriving)
        if (std::ranges::find (asking, thing) == asking.end())
            for (auto found = one.found.lower_bound ({ path, {} }); found != one.found.end() && found->first == path; ++found)
                notes.push_back (listOfNeeded (found->second));

    return notes;
}

//---- Who is there

// While the catalog is lost, nobody counts as uninstalled. Plug-ins then come back from the program's own copies.
static bool isPackageThere (const String& name)
{
    const auto stem = name.upToLastOccurrenceOf (".", false, false);
    const bool isPlugIn = name.endsWithIgnoreCase (".tzplugin");
    return KorvaneDB::IsDownloadedContentExistsInDB (name) || InstalledPackage (name).isKnown()
        || (isPlugIn && (PlugInManager::findOwnerOf (name) || PlugInManager::getPlugInsFolder().getChildFile (stem + "/" + name).exists()));
}

static bool isVolumeThere (const String& disc)
{
    const auto rows = KorvaneDB::select ("SELECT productInfo, option FROM All_Products_Table WHERE previewDiscId = ?", disc);

    for (const auto row : rows)
        if (MadeForVolume::isUsers (disc, row.integer (0), row.integer (1)))
            return true;

    // A volume is gone only if all of this holds: the catalog has the disc, no row is the user's,
    // something is kept or nothing is there, and its project isn't among the downloads.
    const bool isGivenUp = MadeForVolume::isAnyKept (disc) || ! MadeForVolume::isAnythingThere (disc);
    return rows.isEmpty() || ! isGivenUp || KorvaneDB::IsDownloadedContentExistsInDB (disc + ".tzproject");
}

bool Holders::isThere (const String& notes) const
{
    const auto thing = ownerOf (notes);
    const auto [known, isNew] = areThere.try_emplace (thing);

    if (isNew)
    {
        const auto name = thing.fromFirstOccurrenceOf (" ", false, false);
        known->second = isArriving (thing) || (thing.startsWith ("package ") ? isPackageThere (name)
                                                 : thing == MadeForAllVolumes::name || isVolumeThere (name));
    }

    return known->second;
}

//---- Who holds a file

Holders::Holders (std::vector<String> a) : asking (std::move (a)) {}

// The reference lasts until findNotes sees a change and clears `known`, so it is for use at once.
MadeFiles& Holders::read (const String& notes) const
{
    auto& made = known[notes];

    if (made == nullptr)
        made = std::make_unique<MadeFiles> (notes);

    return *made;
}

// A disc takes minutes, and the program installs downloads meanwhile.
void Holders::forgetIfChanged() const
{
    // The count is stored before anything is cleared. An install that begins during the clearing
    // then shows as a change the next time.
    if (const int now = changes; std::exchange (installsSeen, now) != now)
    {
        all.reset();
        known.clear();
        areThere.clear();
    }
}

std::vector<String> Holders::findNotes (const File& file) const
{
    forgetIfChanged();

    if (! all)
        all.emplace();

    std::set<String> found;

    // A list of needed files passes with maySuit, the others have to contain the file. The set
    // drops a note that a running install gives once more.
    for (const auto& notes : all->findThings (file))
        if (const auto owner = ownerOf (notes); owner.isNotEmpty() && std::ranges::find (asking, owner) == asking.end()
             && (areOfNeeded (notes) ? read (notes).maySuit (file) : read (notes).contains (file)))
            found.insert (notes);

    for (const auto& notes : findArriving (file))
        found.insert (notes);

    return { found.begin(), found.end() };
}

// Of what volumes share it is mostly known which ones have it. Else any of them may.
std::vector<String> Holders::findThere (const File& file) const
{
    auto found = findNotes (file);
    // What all volumes share counts as there each time, so it would hold the file for good. With
    // "shared files of volume 7" beside it, volume 7 decides in its place, even if that one is
    // gone.
    const bool areKnown = std::ranges::any_of (found, [] (auto& notes) { return withoutStart (notes, neededBy).startsWith (sharedOf); });

    std::erase_if (found, [&] (auto& notes)
    {
        return (areKnown && ownerOf (notes) == MadeForAllVolumes::name) || ! isThere (notes);
    });
    return found;
}

bool Holders::isHeld (const File& file) const    { return ! findThere (file).empty(); }

// A package, or a volume as the catalog has it
static String nameOf (const String& thing)
{
    const auto name = thing.fromFirstOccurrenceOf (" ", false, false);
    const auto volume = thing.startsWith ("volume ") ? KorvaneDB::getVolumeAndVerForPreviewDiscID (name).name : String();
    return volume.isNotEmpty() ? volume : name;
}

String Holders::nameHolder (const File& file) const
{
    auto found = findThere (file);
    std::stable_partition (found.begin(), found.end(), [] (auto& notes) { return ! areOfNeeded (notes); });    // who has brought it

    for (const auto& notes : found)
        if (const auto thing = ownerOf (notes); thing != MadeForAllVolumes::name)
            return nameOf (thing);

    return {};
}

std::set<String> Holders::nameBringers (const File& file) const
{
    std::set<String> names;

    for (const auto& notes : findNotes (file))
        if (const auto thing = ownerOf (notes); ! areOfNeeded (notes) && thing != MadeForAllVolumes::name)
            names.insert (nameOf (thing));

    return names;
}

bool Holders::isInPlaceOfOthers (const File& file) const
{
    const auto isOfPackage = [] (const String& owner) { return owner.startsWith ("package "); };
    std::set<String> owners;

    for (const auto& notes : findNotes (file))
        if (! areOfNeeded (notes))
            owners.insert (ownerOf (notes));

    const bool areAllPackages = std::ranges::all_of (owners, isOfPackage);

    // findNotes above has filled `all`, so that call has to come first. Here a list counts that
    // has the path noted though its owner isn't among the present ones: A has noted it, but the
    // file there is now B's. With a volume among the owners, only packages count as others.
    return std::ranges::any_of (all->findThings (file), [&] (auto& notes)
    {
        const auto owner = areOfNeeded (notes) ? String() : ownerOf (notes);
        return owner.isNotEmpty() && ! owners.contains (owner) && (areAllPackages || isOfPackage (owner)) && read (notes).isNoted (file);
    });
}

std::vector<String> Holders::findFormer (const File& file) const
{
    auto found = findNotes (file);

    // What somebody has only found may have been the user's.
    if (std::ranges::all_of (found, areOfNeeded) || isHeld (file))
        found.clear();

    return found;
}

// Any package can bring the same look again, and a texture of its own.
bool Holders::cameTogether (const File& one, const File& other) const
{
    auto ofOther = findNotes (other);

    if (! std::ranges::all_of (ofOther, areOfNeeded))
        std::erase_if (ofOther, areOfNeeded);

    return std::ranges::any_of (findNotes (one), [&] (auto& notes)
    {
        const auto owner = ownerOf (notes);
        return owner != MadeForAllVolumes::name && std::ranges::any_of (ofOther, [&] (auto& others) { return ownerOf (others) == owner; });
    });
}

std::set<File> Holders::handOver (const std::vector<File>& files) const
{
    std::set<File> theirs;

    for (const auto& file : files)
        if (file.existsAsFile())
            for (const auto& notes : findNotes (file))
            {
                theirs.insert (file);

                // What was "needed by package A" enters the list "package A", so A counts as its
                // bringer from now on.
                if (areOfNeeded (notes))
                    read (withoutStart (notes, neededBy)).add (file);
            }

    return theirs;
}

void Holders::leaveToUser (const std::set<File>& files) const
{
    for (const auto& file : files)
        for (const auto& notes : findNotes (file))
            if (! areOfNeeded (notes))
            {
                // First into the new list: if the program ends between the two steps, the file
                // stands in both and not in none. "shared files of volume 7" becomes "needed by
                // volume 7", as ownerOf drops the kind.
                read (listOfNeeded (ownerOf (notes))).add (file);
                read (notes).leave ({ file });
            }
}

// Who had another one there, which the user has deleted, isn't meant.
std::set<File> Holders::handOverFound (const std::vector<File>& files) const
{
    std::vector<File> theirs;

    // Stricter than isHeld: a needed file that has passed with maySuit alone doesn't count, its
    // list has to contain it. What running installs have found is asked for separately, as it
    // needn't stand in a list yet.
    std::ranges::copy_if (files, std::back_inserter (theirs), [this] (auto& file)
    {
        return ! findArriving (file).empty()
            || std::ranges::any_of (findThere (file), [&] (auto& notes) { return read (notes).contains (file); });
    });
    return handOver (theirs);
}
