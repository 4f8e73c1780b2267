/*
 * Builds the list of records that a chooser shows: one level of a folder tree, or a flat row of
 * packages that fit a typeface. LoadFontData(), ShowItemOnSelection() and open() first move
 * `folders`, then list() fills `items` with what lies there. For matching layouts listPackages()
 * fills `items` from `library` instead, and reload() tells the two cases apart by whether
 * `library` is empty. Each listing is a new object, so whoever still holds the earlier shared
 * pointer keeps the earlier items.
 */
#include <korvane3/products/type/chooser/FontChooserList.h>
#include <korvane3/data/records/ParentEntry.h>
#include <korvane3/presets/PresetUtilities.h>
#include <platform/WorkTime.h>

using juce::String;
using Record = LettrifyProductData;

// The cast isn't checked: an item with another kind of product data mustn't get here.
static const Record& recordOf (const KvBatchItemDS* item)    { return static_cast<const Record&> (*item->productData); }

// The browser card lists more than what a text can take.
static std::unique_ptr<KvBatchItems> onlyForTexts (std::unique_ptr<KvBatchItems> items)
{
    static const juce::StringArray others { FontLists::openTypeFonts, gFontLayoutFolderName, gFontTextureFolderName,
                                            FontLists::communityFonts };

    // Goes backwards, so that a removal doesn't shift the indices still to come. Folders are
    // dropped by their id, single items for being TrueType fonts.
    for (int i = items->size(); --i >= 0;)
        if (const auto& record = recordOf ((*items)[i]); record.isFolder ? others.contains (record.itemId) : record.isTrueTypeFont())
            items->remove (i);

    // Here what the user worked on last comes before what he got from others.
    const auto find = [&] (const char* id)
    {
        const auto found = std::find_if (items->begin(), items->end(), [=] (auto* item) { return recordOf (item).itemId == id; });
        return (int) (found - items->begin());
    };

    // With "Downloaded" at 2 and "Draft" at 5, the drafts move to 2. A folder that isn't there has
    // size() as its index, so when either is missing the condition fails and nothing moves.
    if (const int drafts = find ("Draft"), downloads = find ("Downloaded"); drafts < items->size() && downloads < drafts)
        items->move (drafts, downloads);

    return items;
}

static std::unique_ptr<KvBatchItems> getVolumes()    { return onlyForTexts (FontLists::ofVolume (FontLists::showAll, {})); }

juce::StringArray FontChooserListBoxModel::GetInstalledVolumeNames() const
{
    juce::StringArray names { FontLists::showAll };

    for (const auto volumes = getVolumes(); const auto* volume : *volumes)
        names.add (recordOf (volume).volumeName);

    return names;
}

//---- Loading

void FontChooserListBoxModel::LoadFontData (const String& volume)
{
    // Otherwise a later reload() would list packages again instead of the folders.
    library.clear();
    folders.show (FontLists::showAll, {});

    if (volume != FontLists::showAll)
    {
        const auto volumes = getVolumes();
        const auto found = std::find_if (volumes->begin(), volumes->end(),
                                         [&] (auto* each) { return recordOf (each).volumeName.equalsIgnoreCase (volume); });

        if (found == volumes->end())
        {
            // An empty list, not null, since getItems() promises one. LoadSelectedFontData()
            // relies on this emptiness too.
            items = std::make_shared<KvBatchItems>();
            return;
        }

        folders.open (recordOf (*found));
    }

    list();
}

static bool isSame (const Record& a, const Record& b)
{
    // A folder never matches, so getIndexOf() answers -1 for one.
    return ! a.isFolder && a.itemId == b.itemId && a.volumeName == b.volumeName && a.getPreset() == b.getPreset();
}

// Folders of this machine are read only when it lies in them. A stranger's volume can have each folder in all others, and the window waits.
static bool findFolderOf (const Record& wanted, FontFolders& folders, double endOfWork, int depth = 0)
{
    // The first level has depth 0. Items at depth 8 are still compared, but no folder there is
    // opened.
    constexpr int deepest = 8;

    if (desktop::secondsOfWork() > endOfWork)
        return false;

    const auto items = folders.list();

    // On success `folders` stays open at this level, and the caller can list it as it is.
    if (std::any_of (items->begin(), items->end(), [&] (auto* item) { return isSame (recordOf (item), wanted); }))
        return true;

    for (const auto* item : *items)
        if (const auto& folder = recordOf (item); depth < deepest && folder.isFolder
             && (folder.kind.isEmpty() || wanted.getPreset().isAChildOf (juce::File (folder.presetPath))))
        {
            folders.open (folder);

            if (findFolderOf (wanted, folders, endOfWork, depth + 1))
                return true;

            // Undoes the open() above, also when time ran out, so that the next folder is opened
            // from the level it belongs to.
            Record back;
            back.itemId = ParentEntry::id;
            folders.open (back);
        }

    return false;
}

bool FontChooserListBoxModel::LoadSelectedFontData (const Record& wanted)
{
    LoadFontData (wanted.volumeName);

    if (getIndexOf (wanted) >= 0)
        return true;

    constexpr int longestSeconds = 2;

    // The time limit is one moment shared by the whole search, not two seconds for each folder.
    if (items->isEmpty() || ! findFolderOf (wanted, folders, desktop::secondsOfWork() + longestSeconds))
    {
        // An empty list means that the volume offers nothing, so all volumes are shown; otherwise
        // its top level.
        LoadFontData (items->isEmpty() ? FontLists::showAll : wanted.volumeName);
        return false;
    }

    // The search moved only `folders`; `items` still has the top of the volume.
    list();
    return true;
}

void FontChooserListBoxModel::ShowItemOnSelection (const String& ofLibrary, View shown)
{
    view = shown;
    library = view == byFolders ? String() : ofLibrary;

    if (view != byFolders)
        return listPackages();

    folders.show (ofLibrary, "1");
    list();
}

void FontChooserListBoxModel::reload()    { library.isEmpty() ? list() : listPackages(); }

void FontChooserListBoxModel::list()
{
    // A null answer leaves the earlier items in place.
    if (auto listed = folders.list())
        items = onlyForTexts (std::move (listed));
}

void FontChooserListBoxModel::listPackages()
{
    auto listed = std::make_unique<KvBatchItems>();

    const auto isWanted = [this] (const Record& record)
    {
        return PresetUtilities::GetTypefaceForFont (record.getPreset()).equalsIgnoreCase (activeTypeface);
    };

    // `top` lives as long as the loop that points into it. Each package is taken out of its list
    // and owned here; one that isn't wanted is deleted at once, the others pass to `listed`.
    for (const auto top = FontLists::ofVolume (library, "1"); const auto* folder : *top)
        for (const auto packages = FontLists::GetItemsBelow (recordOf (folder)); ! packages->isEmpty();)
            if (std::unique_ptr<KvBatchItemDS> package (packages->removeAndReturn (0)); isWanted (recordOf (package.get())))
                listed->add (package.release());

    items = std::move (listed);
}

//---- Folders

bool FontChooserListBoxModel::open (const Record& item)
{
    if (! folders.open (Record (item)))    // it may be one of those that go now
        return false;

    list();
    return true;
}

int FontChooserListBoxModel::getIndexOf (const Record& wanted) const
{
    for (int i = 0; i < items->size(); ++i)
        if (isSame (getRecord (i), wanted))
            return i;

    return -1;
}

String FontChooserListBoxModel::getVolumeName() const
{
    // The first item other than the way back decides. A folder whose id is its volume's name
    // stands for a volume, so volumes are being shown. Without such an item the name is empty.
    for (const auto* item : *items)
        if (const auto& record = recordOf (item); ! ParentEntry::is (record))
            return record.isFolder && record.itemId == record.volumeName ? FontLists::showAll : record.volumeName;

    return {};
}
