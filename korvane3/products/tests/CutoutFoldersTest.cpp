/*
 * Sets up a small catalog of cut-outs in two volumes and checks what a user sees when walking its
 * folders, searching and filtering. The fixture writes the filter trees first, then the items with
 * rows that tie them to filters by id, then chooses the volume Cuts and builds the tree. The tests
 * open folders by filter id or set isSelected in that same tree, and each listing is read afresh
 * as one line of text. Ids are looked up by name alone, without the volume, so a name must stand
 * for one filter throughout.
 */
#include <korvane3/products/cutouts/CutoutFolders.h>
#include <korvane3/catalog/import/FilterTreeWriter.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/data/tests/TestLine.h>
#include <kit/ProductNumbers.h>

using juce::String;

namespace
{
    // Folders: People > Men, Women; Things > Cars. Another volume has cars too.
    struct Cutouts : TestCatalog
    {
        Cutouts()
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kCutoutia) });
            delete KvDataModel::getInstance();

            juce::StringArray keys { "id" };

            // The first key is there already, so this adds k1 to k17 and ends with 18.
            while (keys.size() < 18)
                keys.add ("k" + String (keys.size()));

            KorvaneDB::SetProductKeys (kCutoutia, keys);
            const auto tree = juce::parseXML ("<Composite_Filters><f d='Folders' n='Folders' i='' u=''>"
                                              "<f d='People' n='People' i='' u=''><f d='Men' n='Men' i='' u=''/><f d='Women' n='Women' "
                                              "i='' u=''/></f><f d='Things' n='Things' i='' u=''><f d='Cars' n='Cars' i='' u=''/></f></f>"
                                              "<f d='Filter' n='Filter' i='' u=''><f d='Look' n='Look' i='' u=''><f d='Hat' n='Hat' i='' "
                                              "u=''/></f></f></Composite_Filters>");

            for (auto* volume : { "Other", "Cuts" })
                EXPECT_TRUE (CTAFilterTableUpdater (ProductNames::getProductNameOnProductType (kCutoutia), volume).add (*tree));

            const auto other = addCategory (addVolume (kCutoutia, "Other"), "All"),
                cuts = addCategory (addVolume (kCutoutia, "Cuts"), "All");
            // Van lies in the volume that is not chosen. It must never be counted, so Things has 1
            // for Bus and not 2.
            add (other, "Van", "", { "Things", "Cars" }, true);
            add (cuts, "Tom", "walking", { "People", "Men", "Hat" }, true);
            add (cuts, "Ann", "", { "People", "Women" }, false);
            add (cuts, "Eve", "walking", { "People", "Women", "Hat" }, false);
            add (cuts, "Bus", "", { "Things", "Cars" }, true);

            KvDataModel::getInstance()->choose ({ .volume = "Cuts", .version = "1" });
            // The members filters and folders are constructed before this body runs, when the
            // catalog is still empty, so the tree can be built only here, after all rows are
            // written.
            filters.CreateFilterTree();
        }

        ~Cutouts() override
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({});
        }

        static int idOf (const String& filter)
        {
            return KorvaneDB::integerOf ("SELECT filterId FROM ctaFilter WHERE filterName = ?", filter);
        }

        // Each name must already be in ctaFilter, so the trees go in before the items. An item
        // gets one row per name, and the folders above it are named too: Tom has rows for People
        // and Men.
        static void add (int category, const String& id, const String& keywords, const juce::StringArray& names, bool standsForTopFolder)
        {
            const auto item = addItem (category, { id }, keywords);
            KorvaneDB::execute ("UPDATE Products_Data_Table SET field19 = ? WHERE itemIdentifier = ?", standsForTopFolder ? "1" : "", item);

            for (const auto& name : names)
                addRow ("FilterItemMap", { { "itemIdentifier", item }, { "FilterId", idOf (name) } });
        }

        // Gives a folder as id:count and an item as its id, in the order of the list. If People
        // had id 5 and Things id 8, the top level would read "5:3 8:1".
        String shown (const String& searchText = {}) const
        {
            const auto items = folders.PopulateFolderData (searchText);
            juce::StringArray texts;

            for (const auto* item : *items)
                texts.add (item->productData->isFolder ? String (item->productData->filterId) + ":" + String (item->productData->itemCount)
                                                       : item->productData->getItemID());

            return texts.joinIntoString (" ");
        }

        static String folder (const char* name, int count)    { return String (idOf (name)) + ":" + String (count); }

        CTAFilterData filters { kCutoutia };
        // Constructed from filters, which therefore has to be declared first. Later changes to
        // filters show in the next listing.
        CutoutFolders folders { filters };
    };
}

TEST_F (Cutouts, LieInFoldersWithinFolders)
{
    EXPECT_EQ (shown(), folder ("People", 3) + " " + folder ("Things", 1));
    // Hat is a filter under Look and not below Folders, so it cannot be opened and the level stays
    // as it was.
    EXPECT_FALSE (folders.open (idOf ("Hat")));
    EXPECT_FALSE (folders.isDeepestLevel());

    ASSERT_TRUE (folders.open (idOf ("People")));
    EXPECT_EQ (shown(), folder ("Men", 1) + " " + folder ("Women", 2));
    ASSERT_TRUE (folders.isDeepestLevel());
    folders.showItemsTogether (true);
    EXPECT_EQ (shown(), "Tom Ann Eve");

    ASSERT_TRUE (folders.open (idOf ("Women")));
    EXPECT_EQ (shown(), "Ann Eve");

    // From Women the first step leads to People and the second to the top. A third has nowhere to
    // go, yet still returns true.
    for (const bool isAtTop : { false, true, true })
    {
        EXPECT_TRUE (folders.goUp());
        EXPECT_EQ (folders.isAtTop(), isAtTop);
    }

    folders.open (idOf ("People"));
    folders.showItemsTogether (true);
    // False means that only the joint view has ended: People stays open and shows its two folders
    // again.
    EXPECT_FALSE (folders.goUp());
    EXPECT_EQ (shown(), folder ("Men", 1) + " " + folder ("Women", 2));
}

TEST_F (Cutouts, AreNarrowedInTheirFolders)
{
    // Tom and Eve have the keyword. Things has no match and is left out rather than shown with 0.
    EXPECT_EQ (shown ("walking"), folder ("People", 2));
    EXPECT_EQ (shown ("women"), folder ("People", 2));    // by the name of a folder
    filters.GetFilterRootNode()->GetFilterPointer (idOf ("Hat"))->isSelected = true;
    EXPECT_EQ (shown(), folder ("People", 2));
    // Opened straight from the top, without People first. Of Ann and Eve only Eve has the selected
    // Hat.
    folders.open (idOf ("Women"));
    EXPECT_EQ (shown(), "Eve");
}

// Its document names them otherwise, and the first volume of the line had other columns.
TEST_F (Cutouts, HaveFoldersThoughNoneStandsForThem)
{
    KorvaneDB::execute ("UPDATE Products_Data_Table SET field19 = ''");
    EXPECT_EQ (shown(), folder ("People", 3) + " " + folder ("Things", 1));
}

TEST_F (Cutouts, AreAllLeftByAllWhereverItStands)
{
    const auto tree = juce::parseXML ("<Composite_Filters><f d='Filter' n='Filter' i='' u=''><f d='Look' n='Look' i='' u=''><f d='All' "
                                      "n='All Look' i='' u=''/></f></f></Composite_Filters>");
    EXPECT_TRUE (CTAFilterTableUpdater (ProductNames::getProductNameOnProductType (kCutoutia), "Other").add (*tree));
    EXPECT_TRUE (filters.CreateFilterTree());
    filters.GetFilterRootNode()->GetFilterPointer (idOf ("All Look"))->isSelected = true;
    // No item has a row for All Look itself. Tom and Eve remain because they have Hat, its
    // neighbour under Look, while Ann and Bus have nothing there.
    EXPECT_EQ (shown(), folder ("People", 2));
}

TEST_F (Cutouts, StayInTheirFolderWhenAnotherVolumeHasMoreBelowIt)
{
    const auto tree = juce::parseXML ("<Composite_Filters><f d='Folders' n='Folders' i='' u=''><f d='People' n='People' i='' u=''><f "
                                      "d='Women' n='Women' i='' u=''><f d='Girls' n='Girls' i='' u=''/></f></f></f></Composite_Filters>");
    EXPECT_TRUE (CTAFilterTableUpdater (ProductNames::getProductNameOnProductType (kCutoutia), "Other").add (*tree));
    EXPECT_TRUE (filters.CreateFilterTree());
    ASSERT_TRUE (folders.open (idOf ("People")) && folders.open (idOf ("Women")));
    // Girls holds no item of Cuts, so Women must list its items instead of a further level of
    // folders.
    EXPECT_EQ (shown(), "Ann Eve");
    EXPECT_EQ (folders.PopulateFolderData ("walking")->size(), 1);
}
