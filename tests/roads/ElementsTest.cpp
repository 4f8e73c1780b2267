// Editing elements, from the product tree to files.
#include "Roads.h"
#include <korvane3/browser/grid/ThumbnailGrid.h>
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/data/records/KvVideoOutputSettings.h>
#include <korvane3/data/records/LayeredImageValues.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/products/tests/CategoryRoad.h>
#include <kit/ProductNumbers.h>

using juce::File;
using juce::String;
using test::ModalAnswers;

namespace
{
    // Drives the application through its singletons: go() and open() decide what the browser
    // shows, addAll() puts it on the batch list, and renderAll() writes that list to a folder
    // whose file names filesIn() returns. What the helpers change lives in the singletons and not
    // here, so the order of calls in a test matters.
    struct Elements : Roads
    {
        Elements()    { window().setSize (1200, 800); }

        static KvDataModel& model()         { return *KvDataModel::getInstance(); }
        static KvItemPreview& items()       { return *KvGuiManager::GetCurrentBrowserUI()->getItemPreview(); }
        static KvBatchComponent& batch()    { return *KvBatchComponent::getPanel(); }

        // Each name is looked up below the row chosen before it, and every call starts at the root
        // again, so a path has to be given in full. If choose() finds no row, this returns before
        // the posted messages are handled.
        static void go (std::initializer_list<const char*> rows)
        {
            KvMyTreeViewItem* row = test::find<KvVolumeTreeView> (window())->getRootItem();

            for (auto* name : rows)
                if (row = choose (*row, name); row == nullptr)
                    return;

            test::pumpPosted();
        }

        static void open (const char* folder)
        {
            const auto& folders = model().getFolderItemsList();
            const auto found = std::find_if (folders.begin(), folders.end(), [=] (auto& f) { return f.name == folder; });
            // This assertion leaves only open(), not the test that called it. It has to come
            // before the next line, which dereferences the iterator.
            ASSERT_NE (found, folders.end()) << folder;
            model().getCurrentFacade()->openFolder (folderDataJuceStr (*found));
            test::pumpPosted();
        }

        // Gives folder names or item IDs, whichever the browser is showing, in their order on the
        // page. Tests rely on that order when they pick an item by its index.
        static juce::StringArray shown()
        {
            juce::StringArray names;

            for (const auto& folder : model().getFolderItemsList())
                names.add (folder.name);

            // In view 1 the grid's items are the whole answer, so the folder names gathered above
            // are dropped. Going up can be one of these items, with ".." as its ID.
            if (KvStateManager::getInstance()->GetBrowserViewItem() == 1)
            {
                names.clear();

                for (int i = 0; i < items().getNumOfItems(); ++i)
                    names.add (items().getDataForItem (i)->productData->getItemID());
            }

            return names;
        }

        // Only direct children of the page are compared, by their exact name. If none has it,
        // nothing is clicked, and it's the test's next expectation that fails.
        static void click (const char* control)    // of the page in view
        {
            for (auto* child : KvGuiManager::GetCurrentBrowserUI()->getChildren())
                if (child->getName() == control)
                    test::clickAt (*child, 5, 5);

            test::pumpPosted();
        }

        // What a drop takes from the grid.
        static void addAll()
        {
            items().selectAllItems();
            batch().AddItemsToBatchList (items().getSelectedItemsData());
        }

        // The output folder must be set before the event, and the answers must exist while it is
        // handled, because rendering opens its dialogs in that time. Each call gets a folder of
        // its own, so filesIn() sees the files of one rendering only.
        static File renderAll()
        {
            const auto folder = test::temporaryFolder();
            batch().setOutputLocationToAllItems (folder.getFullPathName());
            ModalAnswers answers { { test::rendering, test::renderComplete } };
            KvEventHandler::getInstance()->handleEvent (Event::renderAll);
            return folder;
        }

        // Searches subfolders too but keeps bare names, so it doesn't matter where below the
        // folder a file was written. Sorting is case-sensitive and makes the result independent of
        // the order in which the files are found.
        static String filesIn (const File& folder)
        {
            juce::StringArray names;

            for (const auto& file : folder.findChildFiles (File::findFiles, true))
                names.add (file.getFileName());

            names.sort (false);
            return names.joinIntoString (" ");
        }
    };
}

TEST_F (Elements, OfASetAreRenderedWithTheirSoundAndAsPictures)
{
    go ({ "Cutbench Demo", "SD" });
    EXPECT_EQ (shown(), juce::StringArray { "CB0101" });
    go ({ "Cutbench Demo", "Sets" });
    EXPECT_EQ (shown(), (juce::StringArray { "Starlight", "Seaside" }));

    items().selectAllItems();
    // A selected set counts for the elements in it: two in Starlight and one in Seaside make
    // three, though the grid shows two cells.
    EXPECT_EQ (items().getSelectedItemsData().size(), 3u);

    open ("Starlight");
    EXPECT_EQ (shown(), (juce::StringArray { "CB0103", "CB0104_PAL_01" }));
    go ({ "Cutbench Demo", "Sets" });
    // Cell 0 is Starlight, the first of the sets shown above. Adding this one cell has to give two
    // entries in the list, one for each of its elements.
    dynamic_cast<KvThumbnailViewport&> (items()).getComponentMatrix().selectCellsWithIndices ({ 0 });
    batch().AddItemsToBatchList (items().getSelectedItemsData());
    ASSERT_EQ (batch().getBatchListCount(), 2);

    const auto folder = renderAll();
    EXPECT_EQ (filesIn (folder), "CB0103.mov CB0104_PAL_01.png");
    // A silent or missing track would leave the peak at 0, so this tells whether the sound really
    // got into the movie.
    EXPECT_GT (peakOf (soundOf (folder.getChildFile ("CB0103.mov")), 0, 1), 0.1f);
    const auto photo = juce::ImageFileFormat::loadFrom (folder.getChildFile ("CB0104_PAL_01.png"));
    EXPECT_EQ (photo.getBounds(), juce::Rectangle<int> (800, 600));
    // The middle of the 800 x 600 picture has to be bright and its corner fully transparent.
    // Together they show that the element was drawn and that its background stayed empty.
    EXPECT_GT (photo.getPixelAt (400, 300).getBrightness(), 0.5f);
    EXPECT_EQ (photo.getPixelAt (5, 5).getAlpha(), 0);
}

TEST_F (Elements, APhotoKeepsItsFormatWhenItGetsAMoviesAttributes)
{
    go ({ "Cutbench Demo", "Sets", "Starlight" });
    addAll();
    const auto list = batch().getBatchListItems();
    ASSERT_EQ (list.size(), 2u);
    // The second entry is the photo, as the list keeps the grid's order: CB0103, then
    // CB0104_PAL_01. Casting to a reference throws if the settings are of another type, so a wrong
    // order can't go unnoticed.
    auto& photo = dynamic_cast<KvVideoOutputSettings&> (*list[1]->outputSettings);
    // Neither the movie's QuickTime nor the PNG used later, so that each paste shows whether it
    // changed the photo's format.
    photo.setFormat (kFormatTiff);

    batch().selectFirstItemInList();
    send (Event::copySettings);
    // Pasting goes to all selected items, the copied one included. That is why the movie's own
    // values are checked afterwards as well.
    batch().SelectAllBatchItems();
    send (Event::pasteSettings);
    EXPECT_EQ (photo.outputFormat, kFormatTiff);
    EXPECT_EQ (list[0]->outputSettings->outputFormat, kFormatQuickTime);

    // Pictures are for both, but premultiplied edges are dark on a page.
    auto& movie = dynamic_cast<KvVideoOutputSettings&> (*list[0]->outputSettings);
    movie.setFormat (kFormatPng);
    movie.engineSettings->_shouldPremultiply = true;
    batch().selectFirstItemInList();
    send (Event::copySettings);
    batch().SelectAllBatchItems();
    send (Event::pasteSettings);
    // This time the format is taken over, from TIFF to PNG, while the flag for premultiplying in
    // the same paste is not.
    EXPECT_EQ (photo.outputFormat, kFormatPng);
    EXPECT_FALSE (photo.engineSettings->_shouldPremultiply);
    EXPECT_TRUE (movie.engineSettings->_shouldPremultiply);
    batch().removeAllBatchItems();
}

TEST_F (Elements, OfABundleAreFoundByVolumeAndKindAndRenderedByTheirLines)
{
    go ({ "Cutbench Sampler" });
    EXPECT_EQ (shown(), (juce::StringArray { "Cutbench Celebration", "Cutbench Harvest" }));
    open ("Cutbench Celebration");
    EXPECT_EQ (shown(), (juce::StringArray { "Cutbench", "Kinetiles", "Slidewisps", "Quillora", "Noisewell" }));

    open ("Cutbench");
    EXPECT_EQ (shown(), (juce::StringArray { "CP0101", "CP0105" })) << "those in high definition";
    click ("Folder");
    EXPECT_EQ (shown().size(), 5);
    // Five folders are selected here, not items. The list gets what they contain, which is seven
    // entries, as the counts below show.
    addAll();

    for (const auto* kind : { "Quillora", "Noisewell" })
    {
        open (kind);
        EXPECT_EQ (shown()[0], "..");
        EXPECT_GE (shown().size(), 2);
        // The first entry is "..", so opening it leads back to the five folders. The loop needs
        // this, because open() finds the next kind only among the folders listed there.
        EXPECT_TRUE (model().getCurrentFacade()->openItem (*items().getDataForItem (0)));
        test::pumpPosted();
        EXPECT_EQ (shown().size(), 5) << kind;
    }

    click ("Folder");
    EXPECT_EQ (shown().size(), 2);

    // A map is ordered by its keys, so the comparison depends neither on the order of the batch
    // list nor on that of the expected values.
    std::map<ProductTypes, int> lines;

    for (const auto* item : batch().getBatchListItems())
        ++lines[item->productData->productType];

    EXPECT_EQ (lines, (std::map<ProductTypes,
                       int> { { kNoisewell, 2 }, { kQuillora, 1 }, { kSlidewisps, 1 }, { kCutbench, 2 }, { kKinetiles, 1 } }));
    // Seven entries, seven files: 2 + 1 + 1 + 2 + 1 from the counts above. The list has kept them
    // while the browser moved on to other folders.
    EXPECT_EQ (filesIn (renderAll()), "CP0101.mov CP0102.mov CP0103.mov CP0104.png CP0105.png Flourish.wav Small Bell.wav");
}

TEST_F (Elements, OfABundleLeaveOthersTheirDocumentsWhenTheyBecomeTheDefault)
{
    go ({ "Cutbench Sampler" });
    open ("Cutbench Celebration");
    open ("Quillora");
    addAll();

    const auto list = batch().getBatchListItems();
    const auto photo = std::find_if (list.begin(), list.end(), [] (auto* item) { return item->productData->productType == kQuillora; });
    ASSERT_NE (photo, list.end());
    // The case depends on this: the item comes without a document. Made the default, it must still
    // leave copyPSD on for items that have one.
    ASSERT_FALSE (dynamic_cast<LayeredImageValues&> (*(*photo)->itemSettings).hasDocument);

    auto& preferences = *KvUserPreferences::getInstance();
    preferences.setDefaultSettingsForProduct (**photo);
    const auto* defaults = preferences.getDefaultSettingsForProduct (kQuillora, **photo);
    EXPECT_TRUE (dynamic_cast<LayeredImageValues&> (*defaults->itemSettings).copyPSD);
    batch().removeAllBatchItems();
}

TEST_F (Elements, OfAThemeAreGatheredInItsCategories)
{
    go ({ "Moodbench Demo", "HD" });
    EXPECT_EQ (shown(), (juce::StringArray { "Cutbench", "Quillora", "Noisewell" }));
    // The same theme is first divided by product line and after this click listed item by item, so
    // shown() changes from folder names to IDs.
    click ("Categorize Content");
    EXPECT_EQ (shown(), (juce::StringArray { "MB0101", "MB0102", "MB0103" }));
    EXPECT_TRUE (doesQDFExist (*items().getDataForItem (1)->productData)) << "the layers of a picture";
}
