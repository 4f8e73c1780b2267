/*
 * Checks the rows of volumes below a product line: which appear, which is selected again when the
 * rows are made anew, and what a click or a key lists. The fixture keeps a tab that outlives the
 * rows, so what one build leaves there is what the next one remembers. Its facade hands out empty
 * lists and only writes down what was asked for. A test that builds rows takes them out of the
 * tree before it ends.
 */
#include <korvane3/browser/tree/ProductTabs.h>
#include <korvane3/browser/tree/SectionAndLineRows.h>
#include <korvane3/browser/tree/VolumeRow.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/tests/TestCatalog.h>
#include <korvane3/data/tests/TestLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProductNumbers.h>
#include <widgetry/tree/KvMyTreeView.h>

using juce::String;

namespace
{
    // Counts the listings that rows ask for.
    struct Facade : TestFacade
    {
        using TestFacade::TestFacade;

        static std::unique_ptr<KvFacade> create (const ProductLine& line)
        {
            return std::make_unique<Facade> (line.type, line.facadeName);
        }

        std::unique_ptr<KvBatchItems> getPlayItemList() override
        {
            const auto& model = *KvDataModel::getInstance();
            // Volume, slash, then category or folder: V/Loops is one category and V/ the whole
            // volume.
            listed.add (model.getActiveVolume() + "/" + model.getActiveCategory() + model.getActiveFolderItem());
            return std::make_unique<KvBatchItems>();
        }

        static inline juce::StringArray listed;
    };

    struct VolumeRows : TestCatalog
    {
        VolumeRows()
        {
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({ lineWith (kSwoopets, Facade::create) });
            Facade::listed.clear();
        }

        ~VolumeRows() override
        {
            // Settings and factory are shared with other tests, so both are put back here, also
            // after a failed assertion.
            KvUserPreferences::getInstance()->general().showAllProducts = true;
            KvDataModel::getInstance()->releaseItems();
            KvFacadeFactory::deleteInstance();
            KvFacadeFactory::setLines ({});
        }

        // The line's row with what the tree remembers, made anew.
        KvProductTreeItem& build (RowsBelowVolume below = RowsBelowVolume::none, const VolumeStyle& style = {})
        {
            // The tree keeps a plain pointer to its root, so it lets go of the old row before the
            // next line destroys that.
            tree.setRootItem (nullptr);
            line = std::make_unique<KvProductTreeItem> (kSwoopets, &tab);
            tree.setRootItem (line.get());
            line->clearSubItems();
            VolumeRow::addRows (*line, kSwoopets, below, style);
            return *line;
        }

        // A star marks the selected rows, as in A B* D.
        static String namesOf (KvMyTreeViewItem& parent)
        {
            juce::StringArray names;

            for (int i = 0; i < parent.getNumSubItems(); ++i)
                names.add (parent.getSubItem (i)->getUniqueName() + (parent.getSubItem (i)->isSelected() ? "*" : ""));

            return names.joinIntoString (" ");
        }

        static void click (KvMyTreeViewItem& row)
        {
            // Stands in for the mouse until the end of the function; without it a selection counts
            // as a step by key and lists nothing.
            const juce::ScopedValueSetter<bool> byMouse (KvMyTreeViewItem::selectingByMouse, true);
            row.setSelected (true, true);
        }

        ProductTabInfo tab { nullptr };
        KvMyTreeView tree;
        // Declared last and so destroyed first, which is why the tests take the root out of the
        // tree themselves.
        std::unique_ptr<KvProductTreeItem> line;
    };
}

TEST_F (VolumeRows, RememberWhatWasOpenAndShowWhatIsNew)
{
    addVolume (kSwoopets, "B", "1", kVolumeOwned, { { "volumeNumber", 2 } });
    addVolume (kSwoopets, "D", "1", kVolumeCatalogued, { { "volumeNumber", 4 } });
    EXPECT_EQ (namesOf (build()), "B D");

    click (*line->getSubItem (0));
    EXPECT_EQ (namesOf (build()), "B* D");

    // A has number 1 and leaves the selection with B. E, with 5 the highest number, takes it over.
    addVolume (kSwoopets, "A", "1", kVolumeOwned, { { "volumeNumber", 1 } });
    EXPECT_EQ (namesOf (build()), "A B* D");
    addVolume (kSwoopets, "E", "1", kVolumeOwned, { { "volumeNumber", 5 } });
    EXPECT_EQ (namesOf (build()), "A B D E*");

    // D is only catalogued and disappears; A is owned and stays, also with its previews on the
    // web.
    KvUserPreferences::getInstance()->general().showAllProducts = false;
    EXPECT_EQ (namesOf (build()), "A B E*");
    EXPECT_TRUE (KorvaneDB::execute ("UPDATE All_Products_Table SET option = ? WHERE volumeName = 'A'", kPreviewsOnWeb));
    EXPECT_EQ (namesOf (build()), "A B E*");

    // Also in a line that was never opened
    auto& state = *KvStateManager::getInstance();
    state.setInstallProductTpye (kSwoopets);
    state.setSelectedProductItem ("B");
    // With the remembered rows gone, the selection of B can only come from the state.
    tab.subItemTabs.clear();
    EXPECT_EQ (namesOf (build()), "A B* E");
    // The state is shared, so the line named here must not reach the next test.
    state.setInstallProductTpye (kNoProductType);
    tree.setRootItem (nullptr);
}

TEST_F (VolumeRows, ListWhatIsChosen)
{
    addCategory (addVolume (kSwoopets, "V"), "Loops");
    auto& leaf = *build().getSubItem (0);
    click (leaf);
    EXPECT_EQ (Facade::listed.joinIntoString (" "), "V/");

    // A volume with categories opens, and they are listed.
    auto& volume = *build (RowsBelowVolume::allAndCategories).getSubItem (0);
    volume.setOpen (true);
    EXPECT_EQ (namesOf (volume), "Show All Loops");
    Facade::listed.clear();
    // Row 1 is Loops and row 0 the whole volume, hence the order expected below.
    click (*volume.getSubItem (1));
    click (*volume.getSubItem (0));
    EXPECT_EQ (Facade::listed.joinIntoString (" "), "V/Loops V/");

    // Walking by keys lists nothing until Return.
    Facade::listed.clear();
    volume.getSubItem (1)->setSelected (true, true);
    EXPECT_EQ (Facade::listed.size(), 0);
    tree.keyPressed (juce::KeyPress (juce::KeyPress::returnKey));
    EXPECT_EQ (Facade::listed.joinIntoString (" "), "V/Loops");
    tree.setRootItem (nullptr);
}

TEST_F (VolumeRows, OpenAtOnceHoweverManyCategoriesAStrangersVolumeHas)
{
    constexpr int number = 100'000;
    const auto content = addCategory (addVolume (kSwoopets, "V"), "Loops");
    // Copies the one category with n from 2 to 100,000, which makes 99,999 rows more and exactly
    // the number expected.
    ASSERT_TRUE (KorvaneDB::execute ("WITH RECURSIVE c (n) AS (SELECT 2 UNION ALL SELECT n + 1 FROM c WHERE n < ?) INSERT INTO "
                                     "Category_Info_Table (contentIdentifier, productIdentifier, volumeIdentifier, category1_Id) SELECT "
                                     "contentIdentifier + n, productIdentifier, volumeIdentifier, 'Set ' || n FROM c JOIN "
                                     "Category_Info_Table ON contentIdentifier = ?", number, content));
    auto& volume = *build (RowsBelowVolume::categories).getSubItem (0);
    volume.setOpen (true);
    EXPECT_EQ (volume.getNumSubItems(), number);
    // Keys move over rows that are open to view, so the line above the volume has to be open too.
    line->setOpen (true);
    volume.getSubItem (number - 2)->setSelected (true, true);
    tree.keyPressed (juce::KeyPress (juce::KeyPress::downKey));
    EXPECT_TRUE (volume.getSubItem (number - 1)->isSelected());
    tree.setRootItem (nullptr);
}

// Whoever shares the catalog can lay links there, which double the folders forty times.
TEST_F (VolumeRows, FindSourcesBesideLinksThatLeadInCircles)
{
    const auto folder = test::temporaryFolder(), source = folder.getChildFile ("More/MedRes.tzf");
    // Both links lead back to the folder itself: followed, they give a and b, then a/a, a/b, b/a
    // and b/b, and so on. The path expected is the one without a link.
    ASSERT_TRUE (source.create() && folder.createSymbolicLink (folder.getChildFile ("a"), false)
                  && folder.createSymbolicLink (folder.getChildFile ("b"), false));
    addVolume (kSwoopets, "V", "1", kVolumeOwned, { { "catalogFolder", folder.getFullPathName() } });
    build (RowsBelowVolume::none, { .marksInstalledSources = true, .source = "MedRes.tzf" });
    EXPECT_EQ (tab.subItemTabs.at (0)->contentPath, source.getFullPathName());
    tree.setRootItem (nullptr);
}

// A disc of another line may have told of a volume that is called like the user's download.
TEST_F (VolumeRows, MyProductsHaveTheLinesOfDownloads)
{
    addVolume (kSwoopets, "Harbour", "1", kVolumeCatalogued);
    // The same name and version as above, but of another line, and downloaded: going by the
    // catalogued volume alone would miss Tz Fonts.
    addRow ("Tz_Download_Contents", { { "itemIdentifier", 1 }, { "itemId", "H1" }, { "VID", "Harbour" }, { "Version", "1" }, { "PID", kTzFonts },
                                      { "isInstalled", 1 }, { "qff_file_name", "Harbour.tzd" }, { "source_folder_path", "/downloads" } });
    const auto tabs = makeProductTabs();
    Utilities::showOnlyMyProducts (*tabs);
    juce::StringArray shown;

    // A std::function, because the lambda calls itself.
    const std::function<void (const ProductTabInfo&)> look = [&] (auto& node)
    {
        for (const auto* below : getNodesBelow (node))
        {
            if (below->isVisible && below->productType == kTzFonts)
                shown.add (below->productName);

            look (*below);
        }
    };
    look (*tabs);
    EXPECT_EQ (shown, juce::StringArray ("Tz Fonts"));
}
