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

static constexpr const char* neededBy = "needed by ";

String Holders::listOfNeeded (const String& thing)    { return neededBy + thing; }

static bool areOfNeeded (const String& notes)    { return notes.startsWith (neededBy); }

static String withoutStart (const String& text, const char* start)
{
    return text.startsWith (start) ? text.substring (String (start).length()) : text;
}

// Whose these notes are. Nobody's: they tell something else.
static String ownerOf (const String& notes)
{
    auto thing = withoutStart (notes, neededBy);

    for (auto* kind : { "found for ", "shared files of " })
        thing = withoutStart (thing, kind);

    return thing.startsWith ("package ") || thing.startsWith ("volume ") || thing == MadeForAllVolumes::name ? thing : String();
}

//---- Installs that go on

static std::mutex counting;
static auto& arriving = *new std::multiset<String>();

Holders::Arrival::Arrival (const String& t) : thing (t)
{
    const std::scoped_lock lock (counting);
    arriving.insert (thing);
}

Holders::Arrival::~Arrival()
{
    const std::scoped_lock lock (counting);
    arriving.erase (arriving.find (thing));
}

static bool isArriving (const String& thing)
{
    const std::scoped_lock lock (counting);
    return arriving.contains (thing);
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

    return rows.isEmpty() || ! MadeForVolume::isAnyKept (disc) || KorvaneDB::IsDownloadedContentExistsInDB (disc + ".tzproject");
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

MadeFiles& Holders::read (const String& notes) const
{
    auto& made = known[notes];

    if (made == nullptr)
        made = std::make_unique<MadeFiles> (notes);

    return *made;
}

std::vector<String> Holders::findNotes (const File& file) const
{
    static const auto numberOf = std::hash<std::string_view>();

    if (! places)
    {
        places.emplace();
        String last;
        bool isMeant = false;

        MadeFiles::forEachPath ([&] (auto& notes, auto path)
        {
            if (notes != last)
            {
                last = notes;
                const auto owner = ownerOf (notes);
                isMeant = owner.isNotEmpty() && std::ranges::find (asking, owner) == asking.end();

                if (isMeant)
                    places->notes.push_back (notes);
            }

            if (isMeant)
                places->all.emplace_back (numberOf (path), places->notes.size() - 1);
        });

        std::ranges::sort (places->all);
    }

    const auto number = numberOf (file.getFullPathName().toRawUTF8());
    std::set<String> found;

    for (auto place = std::ranges::lower_bound (places->all, std::pair (number, size_t (0)));
         place != places->all.end() && place->first == number; ++place)
        if (const auto& notes = places->notes[place->second];
            areOfNeeded (notes) ? read (notes).maySuit (file) : read (notes).contains (file))
            found.insert (notes);

    return { found.begin(), found.end() };
}

bool Holders::isHeld (const File& file) const
{
    return std::ranges::any_of (findNotes (file), [this] (auto& notes) { return isThere (notes); });
}

String Holders::nameHolder (const File& file) const
{
    auto found = findNotes (file);
    std::stable_partition (found.begin(), found.end(), [] (auto& notes) { return ! areOfNeeded (notes); });    // who has brought it

    for (const auto& notes : found)
        if (const auto thing = ownerOf (notes); isThere (notes) && thing != MadeForAllVolumes::name)
        {
            const auto name = thing.fromFirstOccurrenceOf (" ", false, false);
            const auto volume = thing.startsWith ("volume ") ? KorvaneDB::getVolumeAndVerForPreviewDiscID (name).name : String();
            return volume.isNotEmpty() ? volume : name;
        }

    return {};
}

std::vector<String> Holders::findFormer (const File& file) const
{
    auto found = findNotes (file);

    // What somebody has only found may have been the user's.
    if (std::ranges::all_of (found, areOfNeeded) || std::ranges::any_of (found, [this] (auto& notes) { return isThere (notes); }))
        found.clear();

    return found;
}

std::set<File> Holders::handOver (const std::vector<File>& files) const
{
    std::set<File> theirs;

    for (const auto& file : files)
        if (file.existsAsFile())
            for (const auto& notes : findNotes (file))
            {
                theirs.insert (file);

                if (areOfNeeded (notes))
                    read (withoutStart (notes, neededBy)).add (file);
            }

    return theirs;
}
