// Photo cut-outs and textures: exported at once from the browser, and edited and rendered in the batch list.
#include "Roads.h"
#include <korvane3/browser/library/K4BaseProductBrowserController.h>
#include <korvane3/browser/library/K4BrowserController.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preview/PlayedMedia.h>
#include <korvane3/remixer/export/QuickExport.h>
#include <korvane3/remixer/export/QuickExportComp.h>
#include <platform/media/Still.h>

using juce::File;
using test::ModalAnswers, test::rendering, test::renderComplete;

namespace
{
    template <typename Type>
    Type& named (juce::Component& dialog, const char* name)
    {
        return dynamic_cast<Type&> (*test::findComponent (dialog, [=] (auto& c) { return c.getName() == name && dynamic_cast<Type*> (&c) != nullptr; }));
    }

    // As the user types it.
    void enter (juce::Component& dialog, const char* field, const juce::String& text)
    {
        auto& label = named<juce::Label> (dialog, field);
        label.showEditor();
        label.getCurrentTextEditor()->setText (text);
        label.hideEditor (false);
        test::pumpPosted();
    }

    struct Cutouts : Roads
    {
        Cutouts()
        {
            window().setSize (1200, 800);
            chooseVolume ("Cutoutia Demo");
        }

        static void chooseVolume (const char* name)    { choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), name); }
        static KvFacade& line()                        { return *KvFacadeFactory::getInstance()->getFacadeByType (kCutoutia); }

        static juce::String names()
        {
            juce::StringArray names;

            for (int i = 0; i < list().getNumOfItems(); ++i)
                names.add (list().getDataForItem (i)->productData->getItemName());

            return names.joinIntoString (", ");
        }

        // Only the deepest folders allow it.
        static void showItemsTogether()
        {
            auto& box = *test::find<CheckButton> (*K4BrowserController::GetInstance());
            ASSERT_TRUE (box.isEnabled() && box.getToggleState());
            box.setToggleState (false, juce::sendNotificationSync);
        }

        static KvItemPreview& list()    { return *KvGuiManager::GetCurrentBrowserUI()->getItemPreview(); }
        const File folder = test::temporaryFolder();
    };
}

// As the list view hands them over: the rows themselves.
TEST_F (Cutouts, FoldersGiveTheBatchListWhatTheyHold)
{
    ASSERT_TRUE (line().openItem (*list().getDataForItem (0)));
    const auto wayOut = list().getDataForItem (0)->createCopy();
    wayOut->productData->setItemID ("..");

    auto& panel = *KvBatchComponent::getPanel();
    panel.AddItemsToBatchList ({ wayOut.get(), list().getDataForItem (0) });
    ASSERT_EQ (panel.getBatchListCount(), 2);
    EXPECT_EQ (panel.getBatchListItems()[1]->productData->getItemName(), "Lemon");
}

TEST_F (Cutouts, LieInFolders)
{
    EXPECT_EQ (names(), "Food, Objects");
    EXPECT_TRUE (line().openItem (*list().getDataForItem (0)));
    EXPECT_EQ (names(), "Fruit, Bakery");
    EXPECT_TRUE (line().openItem (*list().getDataForItem (0)));
    EXPECT_EQ (names(), "Fresh Fruit");
    showItemsTogether();
    EXPECT_EQ (names(), "Red Apple, Lemon");
    EXPECT_FALSE (line().openItem (*list().getDataForItem (0)));

    for (auto* above : { "Fruit, Bakery", "Food, Objects" })
    {
        line().getBrowserController()->getWayUp()();
        EXPECT_EQ (names(), above);
    }

    EXPECT_EQ (line().getBrowserController()->getWayUp(), nullptr);
}

TEST_F (Cutouts, AreFoundByAFiltersNameInFoldersThatKeepTheirPlace)
{
    auto& grid = *test::find<KvThumbnailViewport> (*K4BrowserController::GetInstance());
    const auto counts = [&]
    {
        juce::StringArray shown;

        for (int i = 0; i < list().getNumOfItems(); ++i)
            shown.add (list().getDataForItem (i)->productData->isFolder ? juce::String (list().getDataForItem (i)->productData->itemCount) : "item");

        return shown.joinIntoString (" ");
    };

    test::find<BottomComp> (window())->size.setValue (600, juce::sendNotificationSync);    // one in a row
    juce::String words ("Summer");
    KvEventHandler::getInstance()->handleEvent (Event::search, &words);
    KvStateManager::getInstance()->previousSearch = words;
    const auto top = counts();
    EXPECT_EQ (top, "1 1");
    EXPECT_FALSE (test::find<CheckButton> (*K4BrowserController::GetInstance())->isEnabled());

    grid.selectItems ({ 0 });
    EXPECT_EQ (list().getSelectedItemsData().size(), 1u) << "a folder adds only its hits";
    grid.setViewPosition (0, 300);
    ASSERT_EQ (grid.getViewPositionY(), 300);

    for (const auto* inside : { "1", "1", "item" })
    {
        ASSERT_TRUE (line().openItem (*list().getDataForItem (0)));
        EXPECT_EQ (counts(), inside);
        EXPECT_EQ (grid.getViewPositionY(), 0);
    }

    while (const auto goUp = line().getBrowserController()->getWayUp())
        goUp();

    EXPECT_EQ (counts(), top);
    EXPECT_EQ (grid.getViewPositionY(), 300);
}

TEST_F (Cutouts, AreExportedAtOnceAtAnySize)
{
    for (int folders = 0; folders < 3; ++folders)
        line().openItem (*list().getDataForItem (0));

    PreviewMovie movie;
    EXPECT_TRUE (movie.load (findPreview (*list().getDataForItem (0))));

    {
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            EXPECT_EQ (named<juce::Label> (dialog, "Width").getText(), "1600");
            enter (dialog, "Width", "400");
            EXPECT_EQ (named<juce::Label> (dialog, "Height").getText(), "400");
            EXPECT_EQ (named<juce::ComboBox> (dialog, "ScaleLbl").getText(), "25");
            enter (dialog, "Resolution", "150");
            enter (dialog, "saveLocation", folder.getFullPathName());
            enter (dialog, "saveName", "Apple");
            ModalAnswers::click ("Export Now") (dialog);
        }, rendering, renderComplete } };
        QuickExport::show (*list().getDataForItem (0));
    }

    const auto apple = media::readStill (folder.getChildFile ("Apple.png"));
    EXPECT_EQ (apple.width, 400);
    EXPECT_EQ (apple.height, 400);
    EXPECT_EQ (apple.pixels.front() >> 24, 0u) << "nothing is around it";
    EXPECT_EQ (apple.pixels[200 * 400 + 200] >> 24, 255u);
    EXPECT_GT (apple.pixels[200 * 400 + 200] >> 16 & 255, 180u);
}

TEST_F (Cutouts, AreEditedInTheirDialogAndRenderedFromTheBatchList)
{
    auto& panel = *KvBatchComponent::getPanel();
    list().selectAllItems();
    send (Event::addToBatch);
    const auto items = panel.getBatchListItems();
    ASSERT_EQ (items.size(), 4u);

    for (auto* item : items)
    {
        item->getBatchImages()->loadImages (*item);
        EXPECT_TRUE (item->getBatchImages()->image.isValid());
        item->outputSettings->saveLocation = folder.getFullPathName();
    }

    {
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            enter (dialog, "Height", "600");
            ModalAnswers::click ("OK") (dialog);
        } } };
        QuickExport::edit (*items[1]);
    }

    {
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            ModalAnswers::click ("Copy Layered Photoshop File") (dialog);
            test::pumpPosted();
            ModalAnswers::click ("OK") (dialog);
        } } };
        QuickExport::edit (*items[2]);
    }

    // The list keeps all of it.
    juce::MemoryOutputStream stored;
    KvBatchItems saved, loaded;
    saved.add (items[1]->createCopy());
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (saved, stored));
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
    EXPECT_EQ (dynamic_cast<KvVideoItemSettings&> (*loaded[0]->itemSettings).composition->width, 800);
    EXPECT_EQ (loaded[0]->outputSettings->saveName, "CT0102");

    {
        ModalAnswers answers { { rendering, renderComplete } };
        send (Event::renderAll);
    }

    const auto lemon = media::readStill (folder.getChildFile ("CT0102.png")), balloon = media::readStill (folder.getChildFile ("CT0104.png"));
    EXPECT_EQ (lemon.width, 800);
    EXPECT_EQ (lemon.height, 600);
    EXPECT_EQ (balloon.width, 1200);
    EXPECT_TRUE (folder.getChildFile ("CT0103.psd").hasIdenticalContentTo (getDemoDiscs().getChildFile ("DEMO_CTA_D01/PSD/CT0103.psd")));
}

TEST_F (Cutouts, TexturesAreExportedInTheSameWay)
{
    chooseVolume ("Grainbench Demo");
    ASSERT_EQ (names(), "Brushed Copper, Still Water");
    const auto texture = NewKorvaneDB::GetProductDataOnFileUniqueId ("demo-water");
    ASSERT_NE (texture, nullptr);
    EXPECT_EQ (texture->getItemID(), "GB0102");

    {
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            enter (dialog, "Width", "500");
            enter (dialog, "saveLocation", folder.getFullPathName());
            ModalAnswers::click ("Export Now") (dialog);
        }, rendering, renderComplete } };
        QuickExport::show (*list().getDataForItem (0));
    }

    const auto copper = media::readStill (folder.getChildFile ("GB0101.png"));
    EXPECT_EQ (copper.width, 500);
    const auto middle = copper.pixels[250 * 500 + 250];
    EXPECT_GT (middle >> 16 & 255, middle & 255) << "it is red rather than blue";

    // Edited on the settings card, and stored.
    list().selectAllItems();
    send (Event::addToBatch);
    const auto items = KvBatchComponent::getPanel()->getBatchListItems();
    ASSERT_EQ (items.size(), 2u);
    dynamic_cast<KvVideoItemSettings&> (*items[1]->itemSettings).composition->width = 640;
    juce::MemoryOutputStream stored;
    KvBatchItems saved, loaded;
    saved.add (items[1]->createCopy());
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (saved, stored));
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
    ASSERT_EQ (loaded.size(), 1);
    EXPECT_EQ (dynamic_cast<KvVideoItemSettings&> (*loaded[0]->itemSettings).composition->width, 640);
}
