// Photo cut-outs and textures: exported at once from the browser, and edited and rendered in the batch list.
#include "ExportedPictures.h"
#include <korvane3/batch/EditedSettings.h>
#include <korvane3/browser/library/LineInLibraryBrowser.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/catalog/LibraryListings.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/StillSize.h>
#include <korvane3/data/tests/StoredSettings.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/PlayedMedia.h>
#include <korvane3/remixer/export/QuickExport.h>
#include <korvane3/remixer/export/QuickExportFields.h>
#include <korvane3/catalog/ImageScaling.h>
#include <korvane3/products/kit/ExternalEditor.h>
#include <korvane3/products/kit/ExternalEditorsDialog.h>
#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/products/cutouts/CutoutiaExternalEditorThread.h>
#include <korvane3/products/cutouts/CutoutiaSettingsUI.h>
#include <korvane3/products/cutouts/GBKSettings.h>
#include <korvane3/products/layered/TexturesAndShapes.h>
#include <kit/ProductNumbers.h>
#include <platform/media/Still.h>
#include <standin/HostApplication.h>
#include <testkit/Dialogs.h>

using juce::File;
using test::ModalAnswers, test::rendering, test::renderComplete;

namespace
{
    // Looks for a component that has both the name and the type, so one of another type that
    // shares the name is passed over and the cast can't fail on it. There has to be such a
    // component, because the result is dereferenced without a check.
    template <typename Type>
    Type& named (juce::Component& dialog, const char* name)
    {
        return dynamic_cast<Type&> (*test::findComponent (dialog, [=] (auto& c) { return c.getName() == name
                                                                                   && dynamic_cast<Type*> (&c) != nullptr; }));
    }

    // As the user types it.
    void enter (juce::Component& dialog, const char* field, const juce::String& text)
    {
        auto& label = named<juce::Label> (dialog, field);
        label.showEditor();
        label.getCurrentTextEditor()->setText (text);
        // False means that the typed text is kept. The label then tells its listeners, provided
        // that the text differs from what it showed before.
        label.hideEditor (false);
        // Work that the change has posted is done here, so that the caller can read the other
        // fields right away.
        test::pumpPosted();
    }

    // Each test starts with the demo volume chosen in a window of fixed size. The helpers ask for
    // the browser that is current at the moment of the call, so chooseVolume() changes what
    // list(), names(), listed() and addToBatch() work on. A reference to a row should therefore
    // not be kept across a change of volume or folder.
    struct Cutouts : Roads
    {
        Cutouts()
        {
            window().setSize (1200, 800);
            chooseVolume ("Cutoutia Demo");
        }

        static void chooseVolume (const char* name)    { choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), name); }
        // This stays the facade of one product, whichever volume is chosen. Tests that open
        // folders of another product through that product's own facade have to call settle()
        // themselves.
        static KvFacade& line()                        { return *KvFacadeFactory::getInstance()->getFacadeByType (kCutoutia); }

        static void settle()
        {
            // Opening and going up may go on loading after the call has returned, so the helpers
            // wait here before anything reads the list. Running out of time marks the test as
            // failed but doesn't end it.
            EXPECT_TRUE (test::pumpUntil ([] { return ! K4BrowserController::GetInstance()->isLoading(); }));
        }

        // Passes on what openItem() answers: true for a folder, whose contents are then listed,
        // and false for a picture.
        static bool openFirst()
        {
            const bool isFolder = line().openItem (*list().getDataForItem (0));
            settle();
            return isFolder;
        }

        static bool goUp()
        {
            // At the top the way up is an empty function. Nothing is called then and the answer is
            // false, which is what ends a loop such as "while (goUp())".
            const auto up = line().getBrowserController()->getWayUp();

            if (up != nullptr)
                up();

            settle();
            return up != nullptr;
        }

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
            // A failed ASSERT leaves this helper and not the test that called it, which also is
            // why the helper returns nothing.
            ASSERT_TRUE (box.isEnabled() && box.getToggleState());
            // The notification is sent synchronously, so the browser has heard of the change
            // before settle() looks whether it is loading.
            box.setToggleState (false, juce::sendNotificationSync);
            settle();
        }

        static KvItemPreview& list()    { return *KvGuiManager::GetCurrentBrowserUI()->getItemPreview(); }

        // Folders are opened until it is there.
        static KvBatchItemDS& listed (const char* name)
        {
            // Four looks are just enough for the demo volume: "Food, Objects", then "Fruit,
            // Bakery", then "Fresh Fruit", then the pictures. As the first row is opened each
            // time, a picture in a later folder, such as "Objects", isn't found this way.
            for (int depth = 0; depth < 4; ++depth)
            {
                for (int i = 0; i < list().getNumOfItems(); ++i)
                    if (auto* item = list().getDataForItem (i); item->productData->getItemName() == name && ! item->productData->isFolder)
                        return *item;

                openFirst();
            }

            ADD_FAILURE() << name << " isn't among " << names();
            // The failure is on record by now. The first row is returned merely because a
            // reference has to refer to something, so the list must not be empty.
            return *list().getDataForItem (0);
        }

        // Returns the item at the end of the batch list, which is the one just added, and not the
        // browser's row. Changes to its settings are therefore what gets rendered.
        static KvBatchItemDS& addToBatch (const char* name)
        {
            KvBatchComponent::getPanel()->AddItemsToBatchList ({ &listed (name) });
            return *KvBatchComponent::getPanel()->getBatchListItems().back();
        }

        void renderAll()
        {
            // The folder is set for all items just before rendering, so a test that wants another
            // saveLocation has to send the event itself.
            for (auto* item : KvBatchComponent::getPanel()->getBatchListItems())
                item->outputSettings->saveLocation = folder.getFullPathName();

            // The answers are used in this order, one for each dialog, and have to exist for as
            // long as the event is handled.
            ModalAnswers answers { { rendering, renderComplete } };
            send (Event::renderAll);
        }

        juce::String getSize (const char* file) const
        {
            const auto picture = media::readStill (folder.getChildFile (file));
            return juce::String (picture.width) + " x " + juce::String (picture.height);
        }

        static File getDrive (const char* disc)    { return desktop::Folders::volumeRoots()[0].getChildFile (disc); }
        static void showBlends()                   { K4BrowserController::GetInstance()->chooseTab (1); }

        const File folder = test::temporaryFolder();
    };
}

// As the list view hands them over: the rows themselves.
TEST_F (Cutouts, FoldersGiveTheBatchListWhatTheyHold)
{
    ASSERT_TRUE (openFirst());
    // The copy is given the id of the row that leads out of a folder, while the rest of it still
    // looks like the folder "Fruit".
    const auto wayOut = list().getDataForItem (0)->createCopy();
    wayOut->productData->setItemID ("..");

    auto& panel = *KvBatchComponent::getPanel();
    panel.AddItemsToBatchList ({ wayOut.get(), list().getDataForItem (0) });
    // Two rows go in and two items come out, but not one for each: the way out adds nothing, and
    // "Fruit" adds "Red Apple" and "Lemon". Had the way out been taken for a folder, there would
    // be four.
    ASSERT_EQ (panel.getBatchListCount(), 2);
    EXPECT_EQ (panel.getBatchListItems()[1]->productData->getItemName(), "Lemon");
}

TEST_F (Cutouts, LieInFolders)
{
    EXPECT_EQ (names(), "Food, Objects");
    EXPECT_TRUE (openFirst());
    EXPECT_EQ (names(), "Fruit, Bakery");
    EXPECT_TRUE (openFirst());
    EXPECT_EQ (names(), "Fresh Fruit");
    // From here the pictures take the place of the folder "Fresh Fruit", without that folder
    // having been opened.
    showItemsTogether();
    EXPECT_EQ (names(), "Red Apple, Lemon");
    // Opening a picture isn't a step into a folder, so the ways up below are counted from the same
    // place as before.
    EXPECT_FALSE (openFirst());

    // Three steps lead back. The first returns to the row "Fresh Fruit", although it was the check
    // box and not a click that had led past it.
    for (auto* above : { "Fresh Fruit", "Fruit, Bakery", "Food, Objects" })
    {
        EXPECT_TRUE (goUp());
        EXPECT_EQ (names(), above);
    }

    EXPECT_FALSE (goUp());
}

TEST_F (Cutouts, AreFoundByAFiltersNameInFoldersThatKeepTheirPlace)
{
    auto& grid = *test::find<KvThumbnailViewport> (*K4BrowserController::GetInstance());
    // Writes a row as its number of hits if it is a folder and as "item" otherwise, so "1 1"
    // stands for two folders with one hit in each.
    const auto counts = [&]
    {
        juce::StringArray shown;

        for (int i = 0; i < list().getNumOfItems(); ++i)
            shown.add (list().getDataForItem (i)->productData->isFolder
                           ? juce::String (list().getDataForItem (i)->productData->itemCount) : "item");

        return shown.joinIntoString (" ");
    };

    // With a single column even two folders make the grid tall enough to be scrolled by 300, which
    // the ASSERT below makes sure of.
    test::find<BottomComp> (window())->size.setValue (600, juce::sendNotificationSync);    // one in a row
    juce::String words ("Summer");
    KvEventHandler::getInstance()->handleEvent (Event::search, &words);
    KvStateManager::getInstance()->previousSearch = words;
    // Kept to be compared with the list after the way back, which has to show the same counts and
    // not those of the whole folders.
    const auto top = counts();
    EXPECT_EQ (top, "1 1");
    EXPECT_FALSE (test::find<CheckButton> (*K4BrowserController::GetInstance())->isEnabled());

    grid.selectItems ({ 0 });
    EXPECT_EQ (list().getSelectedItemsData().size(), 1u) << "a folder adds only its hits";
    grid.setViewPosition (0, 300);
    ASSERT_EQ (grid.getViewPositionY(), 300);

    // Two more levels of folders with one hit each, then the hit itself. Every level has to begin
    // at the top, although the list above it was scrolled to 300.
    for (const auto* inside : { "1", "1", "item" })
    {
        ASSERT_TRUE (openFirst());
        EXPECT_EQ (counts(), inside);
        EXPECT_EQ (grid.getViewPositionY(), 0);
    }

    // Goes up until there is no way left. The place in the top list must have been remembered
    // through all the levels below it.
    while (goUp()) {}

    EXPECT_EQ (counts(), top);
    EXPECT_EQ (grid.getViewPositionY(), 300);
}

TEST_F (Cutouts, AreExportedAtOnceAtAnySize)
{
    // Food, Fruit and Fresh Fruit are opened in turn, after which the first row is the picture
    // "Red Apple".
    for (int folders = 0; folders < 3; ++folders)
        openFirst();

    PreviewMovie movie;
    EXPECT_TRUE (movie.load (findPreview (*list().getDataForItem (0))));

    {
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            EXPECT_EQ (named<juce::Label> (dialog, "Width").getText(), "1600");
            enter (dialog, "Width", "400");
            EXPECT_EQ (named<juce::Label> (dialog, "Height").getText(), "400");
            // 400 of 1600 pixels are 25 percent. The height has followed the width, because the
            // picture is a square.
            EXPECT_EQ (named<juce::ComboBox> (dialog, "ScaleLbl").getText(), "25.00");
            // The resolution is typed after the width and must not change the pixels: the file is
            // still expected to be 400 by 400.
            enter (dialog, "Resolution", "150");
            enter (dialog, "saveLocation", folder.getFullPathName());
            enter (dialog, "saveName", "Apple");
            ModalAnswers::click ("Export Now") (dialog);
        }, rendering, renderComplete } };
        QuickExport::show (*list().getDataForItem (0));
    }

    const auto apple = media::readStill (folder.getChildFile ("Apple.png"));
    EXPECT_EQ (apple.width, 400);
    // Pixels are stored row by row with alpha in the top byte and red in the next. The first one
    // is a corner, where alpha is 0. Index 200 * 400 + 200 = 80200 is row 200, column 200, the
    // middle of the apple, where alpha is 255 and red is strong. The shift is done before the "&".
    EXPECT_EQ (apple.height, 400);
    EXPECT_EQ (apple.pixels.front() >> 24, 0u) << "nothing is around it";
    EXPECT_EQ (apple.pixels[200 * 400 + 200] >> 24, 255u);
    EXPECT_GT (apple.pixels[200 * 400 + 200] >> 16 & 255, 180u);
}

TEST_F (Cutouts, AreEditedInTheirDialogAndRenderedFromTheBatchList)
{
    auto& panel = *KvBatchComponent::getPanel();
    // What is selected are the two folders at the top, and the batch list gets the four pictures
    // in them.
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
            // Only the height is typed. The lemon is 4 to 3, so a height of 600 brings a width of
            // 800, which is looked for in the stored list and in the file.
            enter (dialog, "Height", "600");
            ModalAnswers::click ("OK") (dialog);
        } } };
        QuickExport::edit (*items[1]);
    }

    {
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            ModalAnswers::click ("Copy Layered Photoshop File") (dialog);
            // The choice of a copy may post work that has to be done before the dialog is closed.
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
    // False means that the stream reads the memory of "stored" without copying it, so "stored" has
    // to live at least as long as the stream.
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
    EXPECT_EQ (dynamic_cast<KvVideoItemSettings&> (*loaded[0]->itemSettings).composition->width, 800);
    EXPECT_EQ (loaded[0]->outputSettings->saveName, "CT0102");

    {
        // The items already have their folders from the loop above, so the event is sent without
        // the help of renderAll().
        ModalAnswers answers { { rendering, renderComplete } };
        send (Event::renderAll);
    }

    // One of each kind is looked at: the lemon was made smaller, the balloon was left as it was,
    // and CT0103 is a copy, which has to match the document on the disc byte for byte.
    const auto lemon = media::readStill (folder.getChildFile ("CT0102.png")),
        balloon = media::readStill (folder.getChildFile ("CT0104.png"));
    EXPECT_EQ (lemon.width, 800);
    EXPECT_EQ (lemon.height, 600);
    EXPECT_EQ (balloon.width, 1200);
    EXPECT_TRUE (folder.getChildFile ("CT0103.psd").hasIdenticalContentTo (getDemoDiscs().getChildFile ("DEMO_CTA_D01/PSD/CT0103.psd")));
}

TEST_F (Cutouts, AtFullSizeAreTheirSourcePixelForPixelUnlessTheUserWantsThemSharper)
{
    const auto package = getDrive ("DEMO_CTA_D01").getChildFile ("Full/CT0101_Full.tzcta");
    // The picture is unpacked directly from its package, without the batch list, to have something
    // to compare the rendered pixels with.
    const auto source = media::readStill (Utilities::ExtractCTAToPNG (package, {}));

    for (const auto quality : { StillOutputValues::smooth, StillOutputValues::sharp })
    {
        dynamic_cast<StillOutputValues&> (*addToBatch ("Red Apple").outputSettings).imageQuality = quality;
        renderAll();
        const auto rendered = media::readStill (folder.getChildFile ("CT0101.png"));
        EXPECT_EQ (rendered.width, 1600);
        // The comparison goes both ways: smooth has to give the same pixels, and sharp has to give
        // others. Without the second half, a quality that has no effect would go unnoticed.
        EXPECT_EQ (rendered.pixels == source.pixels, quality == StillOutputValues::smooth);
        // The file and the item are removed, so that the second round can neither read the first
        // picture again nor render two items of the same name.
        folder.getChildFile ("CT0101.png").deleteFile();
        KvBatchComponent::getPanel()->removeAllBatchItems();
    }
}

TEST_F (Cutouts, KeepResolutionProfileAndSoftEdgesInEachFormat)
{
    chooseVolume ("Quillora Collections");
    auto& sun = listed ("Paper Sun");
    // The row is copied before the facade turns it into an item for the batch list, which leaves
    // the browser's own row as it was.
    const auto picture = KvFacadeFactory::getInstance()->getFacadeByType (kQuilloraCollections)->forBatchList (sun.createCopy());
    const auto& cutout = dynamic_cast<CutoutiaProductData&> (*picture->productData);
    const auto smallest = cutout.getSizes().front();
    // The size is used as the source, so its file has to be on a disc that is there.
    ASSERT_TRUE (cutout.findInstalled (smallest).existsAsFile());
    exported::writeSource (cutout.findInstalled (smallest));
    // The expected size is the full size times the scale, rounded to the nearest whole pixel.
    const int width = juce::roundToInt (cutout.width * smallest.scale), height = juce::roundToInt (cutout.height * smallest.scale);

    // The function is handed over to be applied to the items that are made for the formats, so
    // that scale, resolution and folder are alike in all and one expectation fits them.
    exported::addFormats (sun, "Collection", [=] (KvBatchItemDS& item)
    {
        auto& settings = dynamic_cast<CutoutiaSettings&> (*item.itemSettings);
        resizeStill (settings, smallest.scale);
        settings.resolution = 150;
        item.outputSettings->saveLocation = exported::getFolder().getFullPathName();
    });

    {
        ModalAnswers answers { { rendering, renderComplete } };
        send (Event::renderAll);
    }

    for (const auto& format : exported::formats)
        exported::expectWhole ("Collection", width, height, 150, format);

    // For an editor, too, where a layout takes them as large as printed.
    exported::expectResolution (Utilities::ExtractCTAToPNG (getDrive ("DEMO_CTA_D01").getChildFile ("Full/CT0101_Full.tzcta"), {}), 300);
}

TEST_F (Cutouts, KeepInTheListWhatTheyWereExportedWith)
{
    auto& apple = addToBatch ("Red Apple");
    apple.outputSettings->saveLocation = folder.getFullPathName();
    ModalAnswers answers { { [&] (juce::Component& dialog)
    {
        enter (dialog, "Width", "400");
        ModalAnswers::click ("Export Now") (dialog);
    }, rendering, renderComplete } };
    // The item is edited and exported from the same dialog. The new width has to reach the file
    // and also the item in the list, though "OK" was never pressed.
    QuickExport::edit (apple);

    EXPECT_EQ (getSize ("CT0101.png"), "400 x 400");
    EXPECT_EQ (dynamic_cast<KvVideoItemSettings&> (*apple.itemSettings).composition->width, 400);
}

TEST_F (Cutouts, BecomeTheDefaultOnlyWhenTheDialogIsConfirmed)
{
    // Adds another item on every call and reads the quality it was given, since a new item shows
    // what the defaults are. The batch list grows by one each time.
    const auto qualityOfNext = [&] { return dynamic_cast<StillOutputValues&> (*addToBatch ("Red Apple").outputSettings).imageQuality; };
    const auto former = qualityOfNext();
    auto& apple = addToBatch ("Red Apple");
    dynamic_cast<StillOutputValues&> (*apple.outputSettings).imageQuality = StillOutputValues::sharp;
    // If the defaults were sharp already, neither button could be seen to do anything.
    ASSERT_NE (former, StillOutputValues::sharp);

    // "Cancel" has to come first. After "OK" the defaults are sharp, and a "Cancel" that wrongly
    // saved them would look the same as one that did not.
    for (const auto* button : { "Cancel", "OK" })
    {
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            ModalAnswers::click ("Save these as default settings") (dialog);
            test::pumpPosted();
            ModalAnswers::click (button) (dialog);
        } } };
        QuickExport::edit (apple);
        EXPECT_EQ (qualityOfNext(), juce::String (button) == "OK" ? StillOutputValues::sharp : former) << button;
    }
}

TEST_F (Cutouts, ArrangedOnACanvasGetTheSizeThatIsTyped)
{
    auto& apple = addToBatch ("Red Apple");
    const auto canvas = [&]() -> Composition& { return *dynamic_cast<KvVideoItemSettings&> (*apple.itemSettings).composition; };
    // The canvas is 1000 by 600 and "part" is the scale of the picture on it. A resolution leaves
    // the size alone. Width 900 gives 600 * 0.9 = 540, and width 503 gives 301.8, rounded to 302.
    // Scale 100 enlarges a picture that stands at 0.5 twice, to 2000 by 1200. At 0.05 it would be
    // twenty times, 20000 by 12000, but the longer side ends at 6000 and the other follows with
    // 3600.
    const struct { double part; const char *field, *text, *size; } cases[] = { { 1.4, "Resolution", "150", "1000 x 600" },
                                                                               { 1.4, "Width", "900", "900 x 540" },
                                                                               { 0.05, "Width", "503", "503 x 302" },
                                                                               { 0.5, "Scale", "100", "2000 x 1200" },
                                                                               { 0.05, "Scale", "100", "6000 x 3600" } };
    for (const auto& c : cases)
    {
        // Every case starts from the same canvas, because the edit before has changed it.
        canvas().width = 1000;
        canvas().height = 600;
        canvas().GetLayerAt (0)->transformation.scale.value = { c.part, c.part, c.part };
        juce::String shown;

        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            // The scale is a combo box and not a label, so enter() wouldn't find it.
            if (juce::StringRef (c.field) == juce::StringRef ("Scale"))
                named<juce::ComboBox> (dialog, "ScaleLbl").setText (c.text, juce::sendNotificationSync);
            else
                enter (dialog, c.field, c.text);

            // Read while the dialog is open. What it showed and what the item has afterwards must
            // both be the expected size.
            shown = named<juce::Label> (dialog, "Width").getText() + " x " + named<juce::Label> (dialog, "Height").getText();
            ModalAnswers::click ("OK") (dialog);
        } } };
        QuickExport::edit (apple);
        EXPECT_EQ (juce::String (canvas().width) + " x " + juce::String (canvas().height), c.size) << c.part << c.field;
        EXPECT_EQ (shown, c.size) << c.part << c.field;
    }
}

TEST_F (Cutouts, KeepTheirCanvasWhenOtherSizesWereTried)
{
    auto& apple = addToBatch ("Red Apple");
    auto& canvas = *dynamic_cast<KvVideoItemSettings&> (*apple.itemSettings).composition;
    canvas.width = 1583;    // a little was cut off
    ModalAnswers answers { { [&] (juce::Component& dialog)
    {
        // 5 percent of 1583 is 79.15, shown as 79 pixels. Twenty times 79 would be 1580, so the
        // way back to 100 percent must not start from the rounded width, or three columns would be
        // lost.
        for (const auto* part : { "5", "100" })
            named<juce::ComboBox> (dialog, "ScaleLbl").setText (part, juce::sendNotificationSync);

        ModalAnswers::click ("OK") (dialog);
    } } };
    QuickExport::edit (apple);

    // The composition is asked for again and not taken from the reference above, in case the edit
    // has put another in its place.
    const auto& after = *dynamic_cast<KvVideoItemSettings&> (*apple.itemSettings).composition;
    EXPECT_EQ (juce::String (after.width) + " x " + juce::String (after.height), "1583 x 1600");
}

TEST_F (Cutouts, KeepTheirSizesInAListWithPicturesAndBlends)
{
    auto& apple = addToBatch ("Red Apple");

    {
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            enter (dialog, "Width", "400");
            ModalAnswers::click ("OK") (dialog);
        } } };
        QuickExport::edit (apple);
    }

    chooseVolume ("Quillora Collections");
    addToBatch ("Paper Sun");
    chooseVolume ("Grainbench Demo");
    showBlends();
    addToBatch ("Deep Glow");

    // Not const, because the event below takes its address.
    auto path = folder.getChildFile ("Mixed.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (path);
    send (Event::saveBatchList);

    // The program ends and starts again within the test, and the two singletons are deleted in
    // between, so that what the list knows afterwards comes from the file. References to items
    // from before, such as "apple", must not be used from here on.
    app->shutdown();
    delete KvDataModel::getInstance();
    delete KvStateManager::getInstance();
    start();

    auto& panel = *KvBatchComponent::getPanel();
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    ASSERT_EQ (panel.getBatchListCount(), 3);
    window().setSize (1200, 800);
    chooseVolume ("Cutoutia Demo");
    addToBatch ("Lemon");
    // The first item is the apple with its width of 400, so its settings are the ones that go to
    // the others.
    panel.selectFirstItemInList();
    send (Event::applySettingsToAll);

    // What isn't needed isn't there.
    juce::StringArray needed;

    for (auto* item : panel.getBatchListItems())
        needed.add (KvFacadeFactory::getInstance()->getFacadeByType (item->productData->productType)->getNeededDisc (*item).id);

    // Four items but three discs named: the blend needs none, which leaves two spaces in a row
    // where its id would be. The sun needs the second disc of its volume.
    EXPECT_EQ (needed.joinIntoString (" "), "DEMO_CTA_D01 DEMO_QDC_D02  DEMO_CTA_D01");

    for (const auto& disc : desktop::Folders::volumeRoots()[0].findChildFiles (File::findDirectories, false))
        if (! needed.contains (disc.getFileName()))
            disc.deleteFile();

    renderAll();
    EXPECT_EQ (getSize ("CT0101.png"), "400 x 400");
    // The lemon takes the width of 400 from the apple and keeps its own shape, hence 300. The sun
    // and the blend keep the sizes they had, since the apple's settings don't reach them.
    EXPECT_EQ (getSize ("CT0102.png"), "400 x 300");
    EXPECT_EQ (getSize ("QC0201.png"), "1600 x 900");
    EXPECT_EQ (getSize ("Deep Glow.png"), "1500 x 1500");
}

// The largest picture and the document are packed on the second disc.
TEST_F (Cutouts, PicturesOfLibrariesAreExportedLikeThem)
{
    chooseVolume ("Quillora Collections");

    // The sizes are 16 to 9, so a width of 700 gives 393.75, rounded to 394. The width is the
    // file's name as well, which keeps the three files apart.
    for (const auto* width : { "1600", "700", "320" })
    {
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            enter (dialog, "Width", width);
            enter (dialog, "saveLocation", folder.getFullPathName());
            enter (dialog, "saveName", width);
            ModalAnswers::click ("Export Now") (dialog);
        }, rendering, renderComplete } };
        QuickExport::show (listed ("Paper Sun"));
    }

    EXPECT_EQ (getSize ("1600.png"), "1600 x 900");
    EXPECT_EQ (getSize ("700.png"), "700 x 394");
    EXPECT_EQ (getSize ("320.png"), "320 x 180");

    ModalAnswers answers { { [&] (juce::Component& dialog)
    {
        // The form is chosen before the folder is typed, because a document has a folder of its
        // own and the field has to stand for that one.
        ModalAnswers::click ("Copy Layered Photoshop File") (dialog);
        test::pumpPosted();
        enter (dialog, "saveLocation", folder.getFullPathName());
        ModalAnswers::click ("Export Now") (dialog);
    }, rendering, renderComplete } };
    QuickExport::show (listed ("Paper Sun"));
    // No name was typed this time, so the file is named after the item's number.
    const auto document = folder.getChildFile ("QC0201.psd");
    EXPECT_TRUE (document.existsAsFile());
    EXPECT_GT (document.getSize(), 10000);
}

TEST_F (Cutouts, TheFirstFormThatIsExportedIsOfferedForTheNextAndListsStayPictures)
{
    chooseVolume ("Shapebench");
    KvFacadeFactory::getInstance()->getFacadeByType (kShapebench)->openItem (*list().getDataForItem (0));
    settle();
    constexpr int vectors = 1;
    // The vectors are asked for on a copy, so that the row in the browser, from which further
    // items are added, asks for nothing.
    const auto asked = listed ("Gold Star").createCopy();
    dynamic_cast<LibraryPictureData&> (*asked->productData).selectedItemType = vectors;

    // The folder that is the default stays so.
    const auto& earlier = addToBatch ("Gold Star");
    // The folder is changed in the defaults themselves, and the facade is told of it as of a
    // choice by the user.
    auto& defaults = *KvUserPreferences::getInstance()->getDefaultSettingsForProduct (kCutoutia, earlier);
    defaults.outputSettings->saveLocation = "/pictures";
    KvFacadeFactory::getInstance()->getFacadeByType (kCutoutia)->defaultFolderChosen (defaults, earlier);

    bool isCopyOffered = false;
    // One answer for each of three dialogs that open far apart: the export of the vectors, the
    // next export, which only looks at what is offered and cancels, and the edit further down.
    ModalAnswers answers { { [&] (juce::Component& dialog)
    {
        enter (dialog, "saveLocation", folder.getFullPathName());
        ModalAnswers::click ("Add To Batch") (dialog);
    }, [&] (juce::Component& dialog)
    {
        isCopyOffered = test::findComponent (dialog, [] (auto& c)
        {
            const auto* choice = dynamic_cast<juce::Button*> (&c);
            return choice != nullptr && choice->getButtonText() == "Copy Adobe Illustrator Artwork" && choice->getToggleState();
        }) != nullptr;
        ModalAnswers::click ("Cancel") (dialog);
    }, ModalAnswers::click ("OK") } };
    QuickExport::show (*asked);
    auto& next = addToBatch ("Gold Star");
    auto& output = dynamic_cast<StillOutputValues&> (*next.outputSettings);
    // Exporting vectors once must not change what is added to the list: that stays a picture and
    // goes to the default folder, not to the one typed in the dialog.
    EXPECT_EQ (output.getWhatToRender(), kRenderPicture);
    EXPECT_EQ (getOutputLocation (*next.outputSettings), "/pictures");

    QuickExport::show (listed ("Gold Star"));
    EXPECT_TRUE (isCopyOffered);

    // Who saves defaults himself has chosen, too.
    output.renderType = kRenderUndecided | kRenderPicture;
    KvUserPreferences::getInstance()->setDefaultSettingsForProduct (next);
    // The item asks for vectors without that being decided, whereas the defaults have just been
    // saved with a picture. Confirming the edit must not overrule them, so the item added next is
    // still a picture.
    output.renderType = kRenderUndecided | kCopyVectors;    // as of one that was added before
    QuickExport::edit (*next.createCopy());
    EXPECT_EQ (dynamic_cast<StillOutputValues&> (*addToBatch ("Gold Star").outputSettings).getWhatToRender(), kRenderPicture);

    CutoutiaSettingsUI page;    // what would be lost with a copy can't be edited

    for (const auto what : { kCopyVectors, kRenderPicture })
    {
        // The type is set before the panels get the item, so that they find it when they decide
        // which fields to enable. Both directions are tried on the same panels, since a field that
        // was disabled has to come back.
        output.renderType = what;
        page.getSettingsComponent()->setItemBatchData (&next);
        page.getOutputComponent()->setItemBatchData (&next);

        // The first pair spells out its type, and the others in bare braces follow it. The fields
        // are of different kinds, so they are looked up as plain components.
        for (auto& [panel, name] : { std::pair<juce::Component*, const char*> { page.getSettingsComponent(), "Width" },
                                     { page.getOutputComponent(), "saveAsCombo" }, { page.getOutputComponent(), "Scaling Quality" } })
            EXPECT_EQ (named<juce::Component> (*panel, name).isEnabled(), what == kRenderPicture) << name;
    }
}

TEST_F (Cutouts, GoAsDocumentsToTheFolderThatTheUserMakesTheDefault)
{
    chooseVolume ("Quillora Collections");
    auto& sun = addToBatch ("Paper Sun");
    dynamic_cast<StillOutputValues&> (*sun.outputSettings).renderType = kCopyDocument;
    // The form is set first, since the location that is set here belongs to the form the item has.
    // The defaults are saved with "/layered", and then the item alone moves to "/client".
    setOutputLocation (*sun.outputSettings, "/layered");
    KvUserPreferences::getInstance()->setDefaultSettingsForProduct (sun);
    setOutputLocation (*sun.outputSettings, "/client");

    CutoutiaSettingsUI page;
    auto& panel = *page.getOutputComponent();
    panel.setItemBatchData (&sun);
    panel.setSize (300, 200);
    // On the desktop the panel has a window of its own, from which its menu can open.
    panel.addToDesktop (0);
    panel.setVisible (true);
    const auto answer = [] (juce::Component& menu)
    {
        // Two steps down and Return choose the second entry that can be chosen. If entries are
        // added to the menu or change places, this has to follow.
        for (const int key : { juce::KeyPress::downKey, juce::KeyPress::downKey, juce::KeyPress::returnKey })
            menu.keyPressed (juce::KeyPress (key));
    };
    ModalAnswers answers { { answer, answer } };
    named<juce::Button> (panel, "Popup").onClick();
    EXPECT_EQ (getOutputLocation (*addToBatch ("Paper Sun").outputSettings), "/client");

    // Also when that is said of one that was asked for as a flat picture.
    auto& form = dynamic_cast<LibraryPictureData&> (*listed ("Paper Sun").productData).selectedItemType;
    form = 0;
    setOutputLocation (*sun.outputSettings, "/layered");
    KvUserPreferences::getInstance()->setDefaultSettingsForProduct (sun);
    auto& flat = addToBatch ("Paper Sun");
    form = -1;
    setOutputLocation (*flat.outputSettings, "/client");
    panel.setItemBatchData (&flat);
    // The panel now holds the flat item. Its folder has to become the default all the same, while
    // the item added next is a document again.
    named<juce::Button> (panel, "Popup").onClick();
    const auto& next = *addToBatch ("Paper Sun").outputSettings;
    EXPECT_EQ (getOutputLocation (next), "/client");
    EXPECT_EQ (dynamic_cast<const StillOutputValues&> (next).getWhatToRender(), kCopyDocument);
}

TEST_F (Cutouts, KeepAChosenFolderForDocumentsInTheDefaults)
{
    for (const auto& chosen : { juce::String(), desktop::Folders::documents().getFullPathName(), juce::String ("/layered") })
    {
        CutoutiaItemOutputSettings defaults, afterRestart;
        defaults.documentLocation = chosen;
        juce::XmlElement stored ("DefaultSettings");
        // A second object reads what the first one wrote, so a folder that was left out or altered
        // on the way shows as a difference.
        defaults.writePrefernceOutputXml (stored);
        afterRestart.readPrefernceOutputXml (stored);
        EXPECT_EQ (afterRestart.documentLocation, chosen);
    }
}

// Of which a list stores one.
TEST_F (Cutouts, KeepAFolderForEachFormOverARestart)
{
    addToBatch ("Lemon");
    auto& output = *addToBatch ("Lemon").outputSettings;
    // Puts the folders of the three forms into one string. "/pictures/vectors" is therefore
    // "/pictures" for pictures, nothing for documents and "/vectors" for vectors.
    const auto foldersOf = [] (const KvOutputSettings& settings)
    {
        const auto& still = dynamic_cast<const StillOutputValues&> (settings);
        return settings.saveLocation + still.documentLocation + still.vectorLocation;
    };
    output.saveLocation = "/pictures";
    dynamic_cast<StillOutputValues&> (output).vectorLocation = "/vectors";
    rescueBatchList();    // as when the session ends
    restart ([] {});
    // The items are fetched again after the restart. "output" belonged to the session before and
    // must not be used any more.
    const auto items = KvBatchComponent::getPanel()->getBatchListItems();
    ASSERT_EQ (items.size(), 2u);
    EXPECT_EQ (foldersOf (*items[1]->outputSettings), "/pictures/vectors");
    // Two items of the same picture are in the list, so this shows that the folders went back to
    // the right one.
    EXPECT_NE (foldersOf (*items[0]->outputSettings), "/pictures/vectors");
}

TEST_F (Cutouts, WithoutADocumentStayPicturesWhenTheyGetTheSettingsOfOne)
{
    auto& lemon = addToBatch ("Lemon");
    chooseVolume ("Quillora Collections");
    auto& sun = addToBatch ("Paper Sun");
    const auto formOf = [] (KvBatchItemDS& still) -> StillOutputValues& { return dynamic_cast<StillOutputValues&> (*still.outputSettings); };
    formOf (sun).renderType = kCopyDocument;

    auto& batch = *KvBatchComponent::getPanel();
    const auto file = folder.getChildFile ("Sun.k3s");
    ASSERT_TRUE (test::writeSettingsFile (sun, file));
    // The settings are copied while the sun, added last, is the item at hand. Only then does the
    // selection move to the first item, the lemon.
    send (Event::copySettings);
    batch.DeSelectAllBatchItems();
    batch.selectFirstItemInList();

    // Fills in the file dialog: folder first, then the name within it, then the button.
    const auto load = [&] (juce::Component& dialog)
    {
        auto& browser = *test::find<juce::FileBrowserComponent> (dialog);
        browser.setRoot (folder);
        browser.setFileName (file.getFileName());
        ModalAnswers::click ("Open") (dialog);
    };

    for (const auto event : { Event::pasteSettings, Event::loadSettings })
    {
        // Pasting opens no dialog and so has no answers. Loading opens two, one for the file and
        // one to confirm.
        ModalAnswers answers (event == Event::loadSettings ? std::vector<ModalAnswers::Answer> { load, ModalAnswers::click ("OK") }
                                                                : std::vector<ModalAnswers::Answer>());
        // Reset in each round, so that crisp can only come from the settings of the sun and not be
        // left from the round before. The form, in contrast, must not come along.
        formOf (lemon).imageQuality = StillOutputValues::smooth;
        send (event);
        EXPECT_EQ (formOf (lemon).imageQuality, StillOutputValues::crisp);
        EXPECT_EQ (formOf (lemon).getWhatToRender(), kRenderPicture);
    }
}

TEST_F (Cutouts, WithoutArtworkLeaveOthersTheirsWhenTheyGiveTheDefaults)
{
    chooseVolume ("Shapebench");
    // The ribbon is added before the folder is opened, while the list still shows the top of the
    // volume.
    auto& ribbon = addToBatch ("Ribbon");
    KvFacadeFactory::getInstance()->getFacadeByType (kShapebench)->openItem (*list().getDataForItem (0));
    settle();
    auto& star = addToBatch ("Gold Star");
    dynamic_cast<StillOutputValues&> (*star.outputSettings).renderType = kCopyVectors;
    dynamic_cast<StillOutputValues&> (*ribbon.outputSettings).imageQuality = StillOutputValues::sharp;

    // The ribbon has to be last. Its sharp quality then replaces the star's, while the star's
    // choice of vectors has to outlive it. The other way round, the star would simply have set
    // both.
    for (auto* item : { &star, &ribbon })
        KvUserPreferences::getInstance()->setDefaultSettingsForProduct (*item);

    const auto& next = dynamic_cast<const StillOutputValues&> (*addToBatch ("Gold Star").outputSettings);
    EXPECT_EQ (next.imageQuality, StillOutputValues::sharp);
    EXPECT_EQ (next.getWhatToRender(), kCopyVectors);
}

TEST_F (Cutouts, AreMeasuredAsTheDefaultsSay)
{
    const auto unit = [] (KvBatchItemDS& still) -> SizeUnit& { return dynamic_cast<StillCanvasValues&> (*still.itemSettings).canvasUnit; };
    auto& apple = addToBatch ("Red Apple");

    // Both units are tried one after the other, so at least one round has to change the default,
    // whichever it was before.
    for (const auto wanted : { kInches, kPixels })
    {
        unit (apple) = wanted;
        KvUserPreferences::getInstance()->setDefaultSettingsForProduct (apple);
        EXPECT_EQ (unit (addToBatch ("Lemon")), wanted);
    }

    const auto picture = [] (KvBatchItemDS& still) -> KvVideoItemSettings& { return dynamic_cast<KvVideoItemSettings&> (*still.itemSettings); };
    // Measured before the layer is made four times smaller. The canvas stays as it is, so the
    // lemon, which gets the new defaults, still has to come out at the former value.
    const auto part = getPartOfSource (picture (apple));
    picture (apple).composition->GetLayerAt (0)->transformation.scale.value = { part / 4, part / 4, part / 4 };
    KvUserPreferences::getInstance()->setDefaultSettingsForProduct (apple);
    EXPECT_DOUBLE_EQ (getPartOfSource (picture (addToBatch ("Lemon"))), part) << "only the apple stands small on its canvas";
}

// Their previews are looked up again, for which "Cancel" would ask the user whether to keep what he had changed.
TEST_F (Cutouts, CountAsTheyWereWhenALoadedListShowsThem)
{
    auto& panel = *KvBatchComponent::getPanel();
    auto& moved = dynamic_cast<KvVideoItemSettings&> (*addToBatch ("Lemon").itemSettings);
    // The picture is moved and shown at its actual size, so the stored settings differ from those
    // of a new item when the list is loaded again.
    moved.composition->GetLayerAt (0)->transformation.position.value.x = 100;
    KvVideoItemSettings::setScaleType (*moved.composition->GetLayerAt (0), kActualSize);
    auto path = test::temporaryFolder().getChildFile ("List.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (path);
    send (Event::saveBatchList);
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &path);
    // The flag is set before editing begins, and the previews are looked up after it. That has to
    // clear the flag without making the item count as changed.
    panel.getBatchListItems()[0]->imageChanged = true;    // as in a list that comes back after a crash
    beginEditing();
    panel.updateThumbnails();
    EXPECT_FALSE (panel.getBatchListItems()[0]->imageChanged);
    EXPECT_TRUE (getOtherChangedItems().empty());
}

// Panoramas have more pixels on a side than the card makes canvases of.
TEST_F (Cutouts, LargerThanAnyCanvasStayWholeWhenTheirCardChangesTheResolution)
{
    const auto sizeOf = [] (const KvBatchItemDS& item)
    {
        const auto& c = *dynamic_cast<const KvVideoItemSettings&> (*item.itemSettings).composition;
        return juce::Point (c.width, c.height);
    };

    // The first pair fixes the type for the one in bare braces. A cut-out and a texture go through
    // the same steps.
    for (const auto& [volume, name] : { std::pair ("Cutoutia Demo", "Red Apple"), { "Grainbench Demo", "Brushed Copper" } })
    {
        chooseVolume (volume);
        auto& item = addToBatch (name);
        auto& record = dynamic_cast<KvVideoProductData&> (*item.productData);
        auto& settings = dynamic_cast<PackagedStillSettings&> (*item.itemSettings);
        // Record, settings and canvas all get the same 12000 by 3000, so that no part of the item
        // still tells of the real, smaller picture.
        settings.sourceWidth = record.width = settings.composition->width = 12000;
        settings.sourceHeight = record.height = settings.composition->height = 3000;

        CutoutiaRemixerSettings card;
        card.setSize (300, 200);
        card.addToDesktop (0);
        card.setVisible (true);
        card.setItemBatchData (&item);
        enter (card, "Resolution", "150");
        EXPECT_EQ (settings.resolution, 150);
        EXPECT_EQ (sizeOf (item), juce::Point (12000, 3000)) << name;

        // Made smaller, they can have their size back, and keep it in a list.
        enter (card, "Width", "1000");
        EXPECT_EQ (sizeOf (item).x, 1000);
        // Typing the width alone has to bring back both sides, 3000 being a quarter of 12000. The
        // size is checked after it was written to a list and read again.
        enter (card, "Width", "12000");
        juce::MemoryOutputStream stored;
        KvBatchItems saved, loaded;
        saved.add (item.createCopy());
        ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (saved, stored));
        juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
        ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
        EXPECT_EQ (sizeOf (*loaded[0]), juce::Point (12000, 3000)) << name;
    }
}

TEST_F (Cutouts, OpenInAnEditorDiscByDisc)
{
    const standin::HostApplication editor { standin::HostApplication::newFolder().getChildFile ("editor") };
    KvUserPreferences::getInstance()->general().ctaExternalEditorPath = editor.file.getFullPathName();
    std::vector<CutoutiaProductData> pictures;

    for (const auto* name : { "Red Apple", "Lemon" })
        pictures.push_back (dynamic_cast<CutoutiaProductData&> (*listed (name).productData));

    // Walks a copy, because adding to the vector that is being walked would invalidate the loop's
    // iterators. It ends with four pictures, two on each disc.
    for (auto copy : std::vector (pictures))
    {
        copy.fullDiscId = "DEMO_CTA_D02";
        copy.fullDiscNumber = 2;
        pictures.push_back (copy);
    }

    const auto secondDisc = getDrive ("DEMO_CTA_D02");
    constexpr size_t full = 3;

    {
        // The second disc is missing and gets skipped, so the two pictures of the first disc are
        // the only ones that reach the editor.
        ModalAnswers answers { { rendering, test::saying ("Please Insert Cutoutia Cutoutia Demo disc 2 to continue.", "Skip") } };
        CutoutiaExternalEditorThread::open (pictures, full);
    }

    EXPECT_TRUE (test::pumpUntil ([&] { return editor.launches().size() == 2; }));

    {
        ModalAnswers answers { { rendering, [&] (juce::Component& dialog)
        {
            // The disc is put in while the dialog asks for it: a link to the first disc takes its
            // place, since the second one only needs the same files under another name.
            getDemoDiscs().getChildFile ("DEMO_CTA_D01").createSymbolicLink (secondDisc, true);
            ModalAnswers::click ("OK") (dialog);
        } } };
        CutoutiaExternalEditorThread::open (pictures, full);
    }

    // All four pictures are opened this time, which makes six launches together with the two from
    // before.
    EXPECT_TRUE (test::pumpUntil ([&] { return editor.launches().size() == 6; }));
    secondDisc.deleteFile();
}

TEST_F (Cutouts, TexturesAreMadeOfSeveral)
{
    chooseVolume ("Grainbench Demo");
    ASSERT_EQ (names(), "Brushed Copper, Still Water, Paper Cuttings");
    const auto texture = NewKorvaneDB::GetProductDataOnFileUniqueId ("demo-water");
    ASSERT_NE (texture, nullptr);
    EXPECT_EQ (texture->getItemID(), "GB0102");
    auto& water = addToBatch ("Still Water");
    showBlends();
    EXPECT_EQ (names(), "Copper Pool, Deep Glow");

    auto& blend = addToBatch ("Deep Glow");
    auto& settings = dynamic_cast<GBKSettings&> (*blend.itemSettings);
    ASSERT_EQ (settings.composition->GetAllLayers().size(), 2u);
    settings.composition->width = settings.composition->height = 640;
    settings.composition->GetLayerAt (0)->transformation.opacity.value = 50;

    auto& alike = dynamic_cast<GBKSettings&> (*water.itemSettings);
    alike.applySettingsToAll (blend, water);
    // The texture is 1500 pixels wide and the blend's canvas is 640, so the scale has to be 640 /
    // 1500, about 0.427.
    EXPECT_NEAR (alike.composition->GetLayerAt (0)->transformation.scale.value.x, 640 / 1500., 0.001) << "fills the blend's canvas";

    juce::MemoryOutputStream stored;
    KvBatchItems saved, loaded;
    saved.add (blend.createCopy());
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (saved, stored));
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
    ASSERT_EQ (loaded.size(), 1);
    // The blend is added a second time from its stored form, which also shows that layers and
    // canvas survive being written and read.
    KvBatchComponent::getPanel()->addBatchItem (*loaded[0], true, false);
    auto& alone = *KvBatchComponent::getPanel()->getBatchListItems().back();
    alone.outputSettings->saveName = "Alone";
    // Without its first layer the copy shows the water alone. The original has that layer at half
    // opacity over the same water, so the difference between the two files is the copper.
    dynamic_cast<GBKSettings&> (*alone.itemSettings).composition->GetLayerAt (0)->visible = false;

    renderAll();
    EXPECT_EQ (getSize ("Alone.png"), "640 x 640");
    EXPECT_EQ (getSize ("Deep Glow.png"), "640 x 640");

    // The average of red minus blue over all 640 * 640 pixels. It is below 0 for a bluish picture.
    // The casts keep the difference signed where blue is the greater.
    const auto redness = [&] (const char* file)
    {
        juce::int64 sum = 0;

        for (const auto pixel : media::readStill (folder.getChildFile (file)).pixels)
            sum += (int) (pixel >> 16 & 255) - (int) (pixel & 255);

        return (int) (sum / (640 * 640));
    };

    EXPECT_LT (redness ("Alone.png"), 0) << "water";
    EXPECT_GT (redness ("Deep Glow.png"), redness ("Alone.png") + 30) << "with copper over it";
}

TEST_F (Cutouts, AnEditorKeepsAFileThatWasUnpackedForIt)
{
    const standin::HostApplication editor { standin::HostApplication::newFolder().getChildFile ("editor") };
    const auto unpacked = folder.getChildFile ("now/Leaf.psd");
    ASSERT_TRUE (unpacked.create().wasOk());

    {
        ModalAnswers answers { { rendering } };
        // The function only tells where the file is, and the flag says that it was unpacked for
        // this purpose.
        openInExternalEditor ({ .find = [=] { return unpacked; }, .isUnpacked = true }, editor.file);
    }

    // The folder is deleted as soon as the call is over, perhaps before the editor has started.
    // The path that the editor got must therefore lead to a file somewhere else.
    ASSERT_TRUE (unpacked.getParentDirectory().deleteRecursively());
    ASSERT_TRUE (test::pumpUntil ([&] { return ! editor.launches().empty(); }));
    const File file (editor.launches()[0][0]);
    EXPECT_EQ (file.getFileName(), "Leaf.psd");
    EXPECT_TRUE (file.existsAsFile());
    // That file outlives the call on purpose, so the test has to remove it.
    file.deleteFile();
}

TEST_F (Cutouts, LoseOneEditorToADoubleClick)
{
    auto& editors = KvUserPreferences::getInstance()->general().graphicsEditors;
    // The user's list of editors is put back at the end of the test, whatever happens to the two
    // entries here.
    const juce::ScopedValueSetter<GeneralPreferences::Editors> some (editors, { { "Pen", "/opt/pen" }, { "Ink", "/opt/ink" } });
    K4BrowserExtrnlEdtrStupComp setup (kGraphicsEditors);
    setup.setSize (450, 200);
    setup.addToDesktop (0);
    setup.setVisible (true);
    test::pumpPosted();
    const auto now = juce::Time::currentTimeMillis();

    // Two clicks 150 ms apart at the same point, each made of a move, a press and a release. The
    // times are given and not waited for. The point fits the size set above, so a new layout would
    // need another. After the first click has removed an editor, the second must not remove the
    // one that moved up into its place.
    for (const auto time : { now - 150, now })
        for (const int pressed : { 0, (int) juce::ModifierKeys::leftButtonModifier, 0 })
            setup.getPeer()->handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse, { 333, 61 }, juce::ModifierKeys (pressed),
                                               0, 0, time);

    EXPECT_EQ (editors.size(), 1u);
}
