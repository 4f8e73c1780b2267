/*
 * Fills a test catalog and compares what the library's listings return, mostly as a string of item
 * ids. SetProductKeys names a line's columns, and the fields given to addItem follow in that
 * order, so it comes before the items. The fixture LibraryListings sets up the lines and starts
 * each test with a new data model. Sets adds a tree of sets, elements and parts in two versions of
 * a volume, which the last two tests open by view, filter and kind of preview.
 */
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/products/animbench/SetListings.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/data/tests/TestLine.h>
#include <kit/ProductNumbers.h>

using namespace NewKorvaneDB;
using juce::String;
using juce::StringPairArray;

namespace
{
    // One volume for each kind of line that has a library browser, and an older version of each that must not be seen.
    struct LibraryListings : TestCatalog
    {
        LibraryListings()
        {
            // The old factory goes first, so that the next one is made with the lines set here.
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kTunecrate), lineWith (kShapebench),
                                         lineWith (kCutoutia), lineWith (kAnimbench),
                                         lineWith (kGrainbench), lineWith (kUmbralets) });
            // What an earlier test has chosen in the model would otherwise still be chosen.
            delete KvDataModel::getInstance();
        }

        ~LibraryListings() override
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({});
        }

        // No list gives "null" and an empty list gives "", because the listings return both and
        // the tests tell them apart.
        static String ids (const KvBatchItems* items)
        {
            if (items == nullptr)
                return "null";

            juce::StringArray ids;

            for (const auto* item : *items)
                ids.add (item->productData->getItemID());

            return ids.joinIntoString (" ");
        }

        static String ids (const std::unique_ptr<KvBatchItems>& items)    { return ids (items.get()); }

        static void addFilter (int filter, std::initializer_list<int> items)
        {
            for (const auto item : items)
                addRow ("FilterItemMap", { { "itemIdentifier", item }, { "FilterId", filter } });
        }
    };
}

TEST_F (LibraryListings, FiltersCategoriesAndIdsNarrowTheVolumes)
{
    KorvaneDB::SetProductKeys (kUmbralets, { "id", "name", "originalfps" });
    // The quote and the percent sign mean something in SQL; as part of a name they have to be
    // taken literally.
    const auto volume = addVolume (kUmbralets, "Jo's 100%", "2", kVolumeOwned, { { "previewDiscId", "VP" } });
    // Sea has a preview disc of its own, Sky has none. So A gets "VP" from the volume and B gets
    // "CP", as the last checks show.
    const auto sky = addCategory (volume, "Sky"), sea = addCategory (volume, "Sea", { { "previewDiscId", "CP" } });
    const auto second = addCategory (addVolume (kUmbralets, "Second", "1"), "Sky");
    const auto a = addItem (sky, { "A", "Air", "29.97" }), b = addItem (sea, { "B" }), c = addItem (second, { "C" });
    // It has the name and category of the current volume, so only its state keeps "old" out of the
    // lists.
    addItem (addCategory (addVolume (kUmbralets, "Jo's 100%", "1", kVolumeSuperseded), "Sky"), { "old" });
    addFilter (7, { a, c });
    addFilter (8, { a, b });

    StringPairArray both;
    both.set ("Jo's 100%", "2");
    both.set ("Second", "1");

    // Several filters add up: 7 holds A and C, 8 holds A and B, and together they give all three.
    // A filter without items, like 9, gives an empty list and not an unfiltered one, and so does a
    // query without volumes.
    struct { StringPairArray versions; std::vector<int> filters; const char *category, *id, *expected; } cases[]
    {
        { both, {},       "",    "",  "A B C" },
        { both, { 7 },    "",    "",  "A C" },
        { both, { 7, 8 }, "",    "",  "A B C" },
        { both, { 7 },    "Sky", "",  "A C" },
        { both, { 9 },    "",    "",  "" },
        { both, {},       "Sea", "",  "B" },
        { both, {},       "",    "C", "C" },
        { {},   {},       "",    "",  "" }
    };

    for (const auto& q : cases)
        EXPECT_EQ (ids (GetContents (kUmbralets, q.versions, q.filters, q.category, q.id)), q.expected);

    EXPECT_EQ (ids (GetContents (kUmbralets, "Jo's 100%", "2")), "A B");
    // The name isn't a pattern, otherwise Jo's 100% would match here.
    EXPECT_EQ (ids (GetContents (kUmbralets, "Jo%", "2")), "");

    // The items come in the catalog's order, not in that of the list, which has C first.
    EXPECT_EQ (ids (GetContentsOnSelFilters (kUmbralets, { c, a })), "A C");
    EXPECT_EQ (ids (GetContentsOnSelFilters (kUmbralets, { c, b }, "Sky")), "C");
    EXPECT_EQ (ids (GetContentsOnSelFilters (kUmbralets, {})), "");

    const auto items = GetContentsOnSelFilters (kUmbralets, { a, b }, {}, both);
    const auto& air = dynamic_cast<KvVideoProductData&> (*(*items)[0]->productData);
    EXPECT_EQ (air.originalFps, 29.97);
    EXPECT_EQ (air.volumeVersion, "2");
    EXPECT_EQ (air.previewDiscId, "VP");
    EXPECT_EQ ((*items)[1]->productData->previewDiscId, "CP");
}

TEST_F (LibraryListings, TheFirstSongOfEachVersionComesTwice)
{
    KorvaneDB::SetProductKeys (kTunecrate, { "id", "versionName" });
    StringPairArray versions;
    std::vector<int> songs;

    for (const auto* volume : { "One", "Two" })
    {
        const auto content = addCategory (addVolume (kTunecrate, volume), "All");
        versions.set (volume, "1");

        // "Live" and "live" count as one version. So the first volume lists One0 twice as the
        // first of Live, One1 once, and One2 twice as the first of Short.
        for (const auto* version : { "Live", "live", "Short" })
            songs.push_back (addItem (content, { volume + String (songs.size()), version }));
    }

    EXPECT_EQ (ids (GetContents (kTunecrate, "One", "1")), "One0 One0 One1 One2 One2");
    EXPECT_EQ (ids (GetContents (kTunecrate, versions)), "One0 One0 One1 One2 One2 Two3 Two3 Two4 Two5 Two5");
    // Songs come in the order of the list here. 99 is no song and is left out, and song 1, which
    // is asked for twice, keeps its first place.
    EXPECT_EQ (ids (GetContentsOnSelFilters (kTunecrate, { songs[4], songs[1], 99, songs[3], songs[1] }, {}, versions)),
               "Two4 One1 One1 Two3 Two3");
}

TEST_F (LibraryListings, NumbersOfPreviewDiscsStandInTheirIds)
{
    KorvaneDB::SetProductKeys (kShapebench, { "id" });
    // The first id has its number between two letters D. The next two have several parts but no
    // such number, which gives 0. The last two have no parts at all, and the 3 from the category's
    // previewDiscNumber remains.
    const std::pair<const char*, int> discs[] { { "SBK_D12D_R1", 12 }, { "SBK_INS_R1", 0 }, { "SBK_D12_R1", 0 }, { "SBK", 3 }, { "", 3 } };
    const auto volume = addVolume (kShapebench, "Shapes");

    for (const auto& [disc, number] : discs)
        addItem (addCategory (volume, "All", { { "previewDiscId", disc }, { "previewDiscNumber", 3 } }), { "S" });

    // An empty second volume: it makes the query one over several volumes without changing the
    // five items, so both forms can be compared with the same table.
    addVolume (kShapebench, "More");
    StringPairArray versions;
    versions.set ("Shapes", "1");
    versions.set ("More", "1");

    for (const auto& items : { GetContents (kShapebench, versions), GetContents (kShapebench, "Shapes", "1") })
    {
        ASSERT_EQ (items->size(), 5);

        for (int i = 0; i < 5; ++i)
            EXPECT_EQ ((*items)[i]->productData->previewDiscNumber, discs[i].second) << discs[i].first;
    }
}

TEST_F (LibraryListings, CutOutsLieInFolders)
{
    KorvaneDB::SetProductKeys (kCutoutia, { "id" });
    const auto content = addCategory (addVolume (kCutoutia, "Cuts"), "All");
    std::vector<int> items;

    for (const auto* standsForFolder : { "1", "", "" })
    {
        juce::StringArray fields { "C" + String (items.size()) };

        // Fills up to index 18, the field that says whether the item stands for its folder.
        while (fields.size() < 18)
            fields.add ("");

        fields.add (standsForFolder);
        items.push_back (addItem (content, fields));
    }

    // Of these five rows, the one without an item and the one without a filter are dropped, which
    // leaves three.
    addFilter (7, { items[0], items[1], items[2], 0 });
    addFilter (0, { items[1] });
    const auto all = CTAFindItemIdentifiers (SqlStatement ("SELECT itemIdentifier, FilterId FROM FilterItemMap ORDER BY rowid"));
    ASSERT_EQ (all.size(), 3u);
    // On the top level only C0 appears, as it stands for the folder, and its count is that of the
    // three rows of filter 7.
    const auto top = GetCTAContents (kCutoutia, "Cuts", "1", all, {}, true, true);
    ASSERT_EQ (ids (top), "C0");
    EXPECT_EQ ((*top)[0]->productData->itemCount, 3);
    EXPECT_TRUE ((*top)[0]->productData->isFolder);

    // One row for each filter. For 7 it has the highest identifier, C2, and a count of 4, since
    // SQL counts the row with item 0 too. The row of filter 0 is dropped again.
    const auto folders = CTAFindItemIdentifiers (SqlStatement ("SELECT max (itemIdentifier) AS itemIdentifier, FilterId, count (*) AS "
                                                               "count FROM FilterItemMap GROUP BY FilterId"));
    const auto inner = GetCTAContents (kCutoutia, "Cuts", "1", folders, {}, true, false);
    ASSERT_EQ (ids (inner), "C2");
    EXPECT_EQ ((*inner)[0]->productData->itemCount, 4);
    EXPECT_EQ ((*inner)[0]->productData->filterId, 7);
    EXPECT_EQ (ids (GetCTAContents (kCutoutia, "Cuts", "1", {}, {}, false, false)), "");

    const auto hits = GetCTASearchContents (kCutoutia, "Cuts", "1", folders, false);
    ASSERT_EQ (hits->size(), 1);
    EXPECT_EQ ((*hits)[0]->productData->itemIdentifier, items[2]);
    EXPECT_FALSE ((*hits)[0]->productData->detailsLoaded);
    // Without identifiers the search returns no list at all, whereas GetCTAContents above returns
    // an empty one.
    EXPECT_EQ (GetCTASearchContents (kCutoutia, "Cuts", "1", {}, false), nullptr);

    const SqlStatement every ("SELECT itemIdentifier FROM FilterItemMap ORDER BY rowid");
    // Here nothing is dropped: the 0 and the repeated item stay, in the statement's order.
    EXPECT_EQ (FindItemIdentifiersOnSelFilters (every), (std::vector<int> { items[0], items[1], items[2], 0, items[1] }));
}

TEST_F (LibraryListings, ATextureIsFoundOnlyWhereTheUserHasIt)
{
    KorvaneDB::SetProductKeys (kGrainbench, { "id", "FileUID" });

    // The ids end in the number of the volume's state, so the table below reads as a list of
    // states: 1 and 3 are found, 0 and 2 aren't.
    for (const auto state : { kVolumeCatalogued, kVolumeOwned, kVolumeWithPreviews, kVolumeWithoutPreviews })
        addItem (addCategory (addVolume (kGrainbench, "V" + String (state), "1", state), "All"),
                 { "T" + String (state), "U" + String (state) });

    // An empty id finds nothing, and neither does "U%", which as a pattern would fit them all.
    for (const auto& [file, expected] : { std::pair ("U0", ""), { "U1", "T1" }, { "U2", "" }, { "U3", "T3" }, { "", "" }, { "U%", "" } })
    {
        const auto texture = GetProductDataOnFileUniqueId (file);
        EXPECT_EQ (texture != nullptr ? texture->getItemID() : String(), expected) << file;
    }

    addItem (addCategory (addVolume (kGrainbench, "Strange"), "All"), { "T9", "U1" });    // any disc can use the id
    // The texture that was entered first is still the one found.
    EXPECT_EQ (GetProductDataOnFileUniqueId ("U1")->getItemID(), "T1");
}

namespace
{
    // Volume: a loose element "E", and set "S" with the element "S1", the parts "In" and "Out", and the set "T", which has parts only.
    struct Sets : LibraryListings
    {
        Sets()
        {
            volume = addVolume (kAnimbench, "Animbench 2", "2");
            older = addVolume (kAnimbench, "Animbench 2", "1", kVolumeSuperseded);

            // Both versions get the same tree. The current one has to come last, because the
            // members keep the identifiers of the last round, and the tests use those.
            for (const auto owner : { older, volume })
            {
                content = addCategory (owner, "All");
                loose = add ("E", owner);
                set = add ("S", owner, true);
                element = add ("S1", set);
                add ("In", set, false, "1");
                add ("Out", set, false, "1");
                inner = add ("T", set, true);
                add ("T1", inner, false, "1");
                addRow ("VolumeFilters", { { "VolumeIdentifier", owner }, { "FilterId", 7 } });
            }

            unfiltered = content;
            // Added without add, so it has neither a parent nor a filter, and no listing below
            // expects it.
            addItem (content, { "no filter" });
            auto& model = *KvDataModel::getInstance();
            model.choose ({ .volume = "Animbench 2", .version = "2" });
            // The filters are read at each call, so a test can change the member afterwards.
            model.selectedFilters = [this] { return filters; };
        }

        // Enters the item, its place in the tree and its membership in filter 7. The parent is the
        // volume for what lies loose, otherwise the set's item.
        int add (const String& id, int parent, bool isFolder = false, const String& isPart = {}, const String& previewType = {})
        {
            juce::StringArray fields { id };

            // 21 fields, so that index 11, the kind of preview, and index 20, the mark of a part,
            // exist.
            while (fields.size() < 21)
                fields.add ("");

            fields.set (11, previewType);
            fields.set (20, isPart);
            const auto item = addItem (content, fields);
            addRow ("Item_Parent_Relation_Table", { { "parentId", parent }, { "childId", item }, { "isFolder", isFolder } });
            addFilter (7, { item });
            return item;
        }

        int volume, older, content, loose, set, element, inner, unfiltered;
        std::vector<int> filters;
    };
}

TEST_F (Sets, OpenAsTheUserLooksAtThem)
{
    const auto top = GetContents (kAnimbench, "Animbench 2", "2");
    // T lies inside S and so isn't on the top level, nor are the parts.
    EXPECT_EQ (ids (top), "E S");
    EXPECT_FALSE ((*top)[0]->productData->isFolder);
    EXPECT_TRUE ((*top)[1]->productData->isFolder);

    // T has only the part T1, so kElements finds nothing there and returns no list, while
    // kElementsOrElseParts falls back on T1. In S it finds S1 and leaves the parts out. The set -1
    // means the whole volume, which adds the loose E.
    struct { std::vector<int> sets; SetView view; bool withSets; const char* expected; } cases[]
    {
        { { set },        kElements,            true,  "S1 T" },
        { { set },        kElements,            false, "S1" },
        { { set },        kParts,               false, "In Out" },
        { { set },        kElementsOrElseParts, false, "S1" },
        { { inner },      kElementsOrElseParts, true,  "T1" },
        { { inner },      kElements,            true,  "null" },
        { { -1 },         kSetsOfElements,      true,  "E S T" },
        { { set },        kSetsOfElements,      true,  "S T" },
        { {},             kElements,            true,  "null" }
    };

    for (const auto& q : cases)
        EXPECT_EQ (ids (GetPlayItemListOnABK2FoldrClick (q.sets, q.view, q.withSets)), q.expected) << q.view;

    // Only S1 has filter 8. Of the sets just S remains, as it contains S1, and the plain listing
    // is empty, since E and S themselves have filter 7 only.
    addFilter (8, { element });
    filters = { 8 };
    EXPECT_EQ (ids (GetPlayItemListOnABK2FoldrClick ({ -1 }, kSetsOfElements, true)), "S");
    EXPECT_EQ (ids (GetABK2Contents ("Animbench 2", "2", filters)), "");

    EXPECT_EQ (GetParentAbk2Data (element)->productData->getItemID(), "S");
    EXPECT_EQ (GetParentAbk2Data (loose), nullptr);
    // T does lie in S, but as a set it gets no parent here, just like the loose element.
    EXPECT_EQ (GetParentAbk2Data (inner), nullptr);
    // By its id a set gives its parts, without S1 and T; a loose element gives an empty list.
    EXPECT_EQ (ids (GetContentSpecificDtls ("S", "Animbench 2", "2")), "In Out");
    EXPECT_EQ (ids (GetContentSpecificDtls ("E", "Animbench 2", "2")), "");
}

TEST_F (Sets, PagesShowOneKindOfItem)
{
    // The kind has to match exactly: 4 belongs to one page and 8 to the other, and an item with
    // 12, which is 4 + 8, appears on neither.
    const auto vector = add ("V", volume, false, {}, "4");
    add ("X", set, false, {}, "8");
    add ("Both", volume, false, {}, "12");

    // The repeated name comes back once, but upper and lower case make two different names.
    for (const auto* name : { "leaf", "Leaf", "leaf" })
        addRow ("Item_Vector_Map", { { "itemIdentifier", vector }, { "vectorId", name } });

    EXPECT_EQ (ids (GetContentsForVctrTab()), "V");
    // add puts its items in filter 7, so filter 8 leaves none.
    EXPECT_EQ (ids (GetContentsForVctrTab ({ 8 })), "");
    EXPECT_EQ (ids (GetContentsForExtrTab()), "X");
    EXPECT_EQ (GetVctrNameOnItemIdentifier (vector), juce::StringArray ({ "leaf", "Leaf" }));
}
