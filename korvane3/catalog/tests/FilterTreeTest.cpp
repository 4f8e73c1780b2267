#include <korvane3/catalog/TickedFilters.h>
#include <korvane3/catalog/import/FilterTreeWriter.h>
#include <korvane3/catalog/import/FilterWriter.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/data/tests/TestLine.h>
#include <kit/ProductNumbers.h>

using juce::String;
using juce::StringArray;

namespace
{
    // Three pictures in two volumes; both have the filter "Stone".
    struct FilterTrees : TestCatalog
    {
        FilterTrees()
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kTextures), lineWith (kLayerbench) });
            delete KvDataModel::getInstance();

            KorvaneDB::SetProductKeys (kTextures, { "id", "name" });
            addFilters ("First",
                        "<f d='Material' n='Material' i='' u=''><f d='Wood' n='Wood' i='' u=''/><f d='All' n='All Material' i='' u=''/><f "
                        "d='Stone' n='Stone' i='' u=''/></f><f d='Colour' n='Colour' i='' u=''><f d='Red' n='Red' i='' u=''/></f>");
            addFilters ("Second", "<f d='Material' n='Material' i='' u=''><f d=' stone' n='Rock' i='' u=''/></f>");
            const auto first = addCategory (addVolume (kTextures, "First"), "All"),
                second = addCategory (addVolume (kTextures, "Second"), "All");
            add (first, "Oak", "tree, brown", { "Wood", "Red" });
            add (first, "Brick", "house, stone wall", { "Stone", "Red" });
            add (second, "Slate", "roof", { "Stone" });

            // Plain filters of other lines have the same numbers.
            KorvaneDB::SetProductKeys (kLayerbench, { "id", "name" });
            const auto smoke = addItem (addCategory (addVolume (kLayerbench, "Elements"), "All"), { "Smoke" }, "stone");
            addRow ("FilterItemMap", { { "itemIdentifier", smoke }, { "FilterId", idOf ("Stone") } });
            data.CreateFilterTree();
        }

        ~FilterTrees() override
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({});
        }

        static void addFilters (const String& volume, const String& filters)
        {
            addSets (volume, "<f d='Filter' n='Filter' i='' u='0'>" + filters + "</f>");
        }

        static void addSets (const String& volume, const String& sets)
        {
            const auto document = juce::parseXML ("<Composite_Filters>" + sets + "</Composite_Filters>");
            EXPECT_TRUE (CTAFilterTableUpdater ("Textures", volume).add (*document));
        }

        static int idOf (const String& filter)
        {
            return KorvaneDB::integerOf ("SELECT filterId FROM ctaFilter WHERE filterName = ?", filter);
        }

        static void add (int category, const String& id, const String& keywords, const StringArray& filters)
        {
            const auto item = addItem (category, { id }, keywords);

            for (const auto& filter : filters)
                addRow ("FilterItemMap", { { "itemIdentifier", item }, { "FilterId", idOf (filter) } });
        }

        FilterTreeDataModel& node (const String& filter)    { return *data.GetFilterRootNode()->GetFilterPointer (idOf (filter)); }

        void tickOnly (const StringArray& filters)
        {
            data.GetFilterRootNode()->visit ([] (auto& n) { n.isSelected = false; });

            for (const auto& filter : filters)
                node (filter).isSelected = true;
        }

        static String ids (const std::unique_ptr<KvBatchItems>& items)
        {
            StringArray ids;

            for (const auto* item : *items)
                ids.add (item->productData->getItemID());

            return ids.joinIntoString (" ");
        }

        CTAFilterData data { kTextures };
    };
}

TEST_F (FilterTrees, LeaveWhatMatchesEachCategory)
{
    StringArray names;

    for (const auto& child : node ("Material").children)
        names.add (child->GetDisplayName());

    EXPECT_EQ (names, (StringArray { "All", "Stone", "Wood" }));

    struct { StringArray ticks; const char *items, *withStone; } cases[]
    {
        { {},                        "Oak Brick Slate", "Brick Slate" },
        { { "Stone" },               "Brick Slate",     "Brick Slate" },
        { { "Stone", "Wood" },       "Oak Brick Slate", "Brick Slate" },
        { { "Stone", "Red" },        "Brick",           "Brick" },
        { { "All Material", "Wood" }, "Oak Brick Slate", "Brick Slate" },
        { { "Wood" },                "Oak",             "" }
    };

    for (const auto& c : cases)
    {
        tickOnly (c.ticks);
        EXPECT_EQ (ids (data.GetContentsForSelectedFilters()), c.items) << c.ticks.joinIntoString (", ");
        EXPECT_EQ (ids (data.CTASearchWord ("stone")), c.withStone) << c.ticks.joinIntoString (", ");
    }

    tickOnly ({ "All Material" });
    EXPECT_FALSE (node ("Wood").GetEnableState());
    EXPECT_TRUE (node ("Red").GetEnableState());
}

// A stranger's volumes can have the longest names, and each filter that there is.
TEST_F (FilterTrees, RepeatNoNameForGigabytes)
{
    String many;

    for (int i = 0; i < 2000; ++i)
        many << "<f d='" << i << "' n='" << i << "'/>";

    const auto count = [] { return KorvaneDB::integerOf (SqlStatement ("SELECT count (*) FROM ctaFilter")); };
    const int before = count();
    addFilters (String::repeatedString ("x", 300), many);
    EXPECT_EQ (count(), before);
    addFilters ("A volume with many filters", many);
    EXPECT_EQ (count(), before + 2000);

    const auto document = juce::parseXML ("<Composite_Filters product='Textures' volume='" + String::repeatedString ("y", 10'000)
                                          + "'><f d='Own' n='Own'/></Composite_Filters>");
    EXPECT_TRUE (CTAFilterTableUpdater().add (*document));
    EXPECT_EQ (KorvaneDB::integerOf (SqlStatement ("SELECT max (length (volumeName)) FROM ctaFilter")), 300);
}

// Each volume of the line would add its name to each of them, and the tree beside the items reads all.
TEST_F (FilterTrees, TakeNoMoreNamesOfVolumesThanALineCanHave)
{
    const auto document = juce::parseXML ("<Composite_Filters product='Textures' volume='W'><f displayname='Wood' filtername='wood'/>"
                                          "</Composite_Filters>");
    const auto isNamed = [] { return KorvaneDB::textOf (SqlStatement ("SELECT substr (volumeName, -3) FROM ctaFilter")) == ", W"; };

    for (const int letters : { 20'000'001, 20'000'000 })
    {
        KorvaneDB::execute ("DELETE FROM ctaFilter");
        KorvaneDB::execute ("INSERT INTO ctaFilter (filterId, parentId, displayName, filterName, volumeName, productName) VALUES (1, 0, "
                            "'Wood', 'wood', ?, 'Textures')", String::repeatedString ("V", letters));
        EXPECT_TRUE (CTAFilterTableUpdater().add (*document));
        EXPECT_EQ (isNamed(), letters == 20'000'000);
    }
}

TEST_F (FilterTrees, LeaveAllOfACategoryWhateverAnotherVolumeHasBelowAFilter)
{
    addFilters ("Second", "<f d='Material' n='Material' i='' u=''><f d='Stone' n='Stone' i='' u=''><f d='Pebble' n='Pebble' i='' u=''/>"
                          "</f></f>");
    data.CreateFilterTree();
    tickOnly ({ "All Material" });
    EXPECT_EQ (ids (data.GetContentsForSelectedFilters()), "Oak Brick Slate");
}

TEST_F (FilterTrees, FindWholeKeywordsInQuotes)
{
    struct { const char *text, *items; } cases[] { { "roo", "Slate" }, { "\"roo\"", "" }, { "\"roof\"", "Slate" }, { "wall", "Brick" },
                                                   { "red", "Oak Brick" }, { "100%", "" } };

    for (const auto& c : cases)
        EXPECT_EQ (ids (data.CTASearchWord (c.text)), c.items) << c.text;

    EXPECT_EQ (data.CTASearchWord ("roof")->getFirst()->productData->keywords, "roof");
}

TEST_F (FilterTrees, KeepTheTicksWhenAVolumeGoes)
{
    tickOnly ({ "Stone" });
    EXPECT_FALSE (data.CreateFilterTree());
    KorvaneDB::execute ("UPDATE All_Products_Table SET productInfo = -2 WHERE volumeName = ?", "First");
    EXPECT_TRUE (data.CreateFilterTree());
    EXPECT_EQ (data.GetFilterRootNode()->GetFilterPointer (idOf ("Wood")), nullptr);
    EXPECT_EQ (ids (data.GetContentsForSelectedFilters()), "Slate");
}

TEST_F (FilterTrees, StayWhateverAnotherVolumeBrings)
{
    addSets ("Second", "<f d='Mood' n='Mood' i='' u='0'><f d='Calm' n='Calm' i='' u=''/></f>");
    data.CreateFilterTree();
    EXPECT_NE (data.GetFilterRootNode()->GetFilterPointer (idOf ("Wood")), nullptr);

    // The volume is named once, however often it has the filter; and what stands below one that is left out belongs to the one above.
    addFilters ("Third", String::repeatedString ("<f d='Material' n='Material' i='' u=''/>", 3)
                             + "<f d='Left out' n='Left out' i='" + String (idOf ("Wood")) + "' u='' type='1'><f d='Glass' n='Glass' i='' "
                               "u=''/></f>");
    const auto of = [] (const char* column, const char* filter)
    {
        return KorvaneDB::textOf (SqlStatement ("SELECT ").name (column).text (" FROM ctaFilter WHERE filterName = ?", String (filter)));
    };
    EXPECT_EQ (of ("volumeName", "Material"), "First, Second, Third");
    EXPECT_EQ (of ("parentId", "Glass"), String (idOf ("Filter")));

    // Some call the set so.
    addSets ("Third", "<f d='Filters' n='All filters' i='' u='0'><f d='Age' n='Age' i='' u=''/></f>");
    EXPECT_EQ (of ("parentId", "Age"), String (idOf ("Filter")));
}

TEST_F (FilterTrees, HaveTheirSetsWhateverTheFirstVolumeCallsThem)
{
    KorvaneDB::execute ("DELETE FROM ctaFilter");
    addSets ("Second", "<f d='Mood' n='Mood' i='' u='0'/><f d='Folders' n='f' i='' u='0'/><f d='Filters' n='Folders' i='' u='0'/>");
    addSets ("First", "<f d='Folders' n='Folders' i='' u='0'/><f d='Filters' n='Filters' i='' u='0'/>");
    const auto tree = FilterTreeDataModel::CreateFilterTree (kTextures, { "First", "Second" });
    ASSERT_NE (tree, nullptr);
    EXPECT_EQ (tree->GetFolderRootNode()->displayName, "Folders");
    EXPECT_EQ (tree->GetFilterRootNode()->displayName, "Filters");
}

// A stranger's volume may call another filter of the line like that.
TEST_F (FilterTrees, HoldTheItemsOfTheirOwnVolume)
{
    constexpr int item = 1000;
    const int stone = idOf ("Stone");
    addFilters ("Strange", "<f d='Zebra' n='Stone' i='' u=''/>");
    const auto tree = juce::parseXML ("<Composite_Filters><f d='Filter' n='Filter' i='' u='0'><f d='Material' n='Material' i='' u=''><f "
                                      "d='Stone' n='Stone' i='' u=''/></f></f></Composite_Filters>");
    CatalogDocument volume;
    volume.product.id = "Textures";
    volume.product.type = kTextures;
    volume.product.downloadable = true;
    volume.volume.name = "Third";
    volume.items.resize (1);
    volume.items[0].filters = { { "Stone", "0" } };
    ASSERT_TRUE (FilterWriter (volume).write (tree.get(), 0, item));
    EXPECT_EQ (KorvaneDB::integerOf ("SELECT FilterId FROM FilterItemMap WHERE itemIdentifier = ?", item), stone);
}
