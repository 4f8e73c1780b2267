// Layered pictures, from their folder in the browser to the files that they become.
#include "ExportedPictures.h"
#include <korvane3/batch/SettingsHistory.h>
#include <korvane3/catalog/LayeredDocuments.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preview/canvas/TransformationCanvas.h>
#include <korvane3/products/layered/Quillora.h>
#include <kit/web/WebLinks.h>
#include <platform/media/Still.h>
#include <standin/HostApplication.h>
#include <standin/Server.h>
#include <testkit/Dialogs.h>

using juce::File;
using juce::String;
using test::ModalAnswers;
using State = KvQuilloraBrowserActions::State;

namespace
{
    // The fixture starts each test with the first volume chosen in the browser. Its helpers fetch
    // the list and the batch panel anew on each call, because opening a folder or changing the
    // batch alters what they hold.
    struct LayeredPictures : Roads
    {
        LayeredPictures()
        {
            window().setSize (1200, 800);
            choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Volume 1: Papercuts");
        }

        static KvItemPreview& list()            { return *KvGuiManager::GetCurrentBrowserUI()->getItemPreview(); }
        static KvBatchComponent& panel()        { return *KvBatchComponent::getPanel(); }
        static KvQuilloraSettings& settingsOf (KvBatchItemDS& item)    { return dynamic_cast<KvQuilloraSettings&> (*item.itemSettings); }

        // Gives the IDs in list order, separated by spaces, so one comparison checks both content
        // and order. An opened folder begins with "..", which shifts its pictures: index 1 is then
        // the first of them.
        static String ids()
        {
            juce::StringArray ids;

            for (int i = 0; i < list().getNumOfItems(); ++i)
                ids.add (list().getDataForItem (i)->productData->getItemID());

            return ids.joinIntoString (" ");
        }

        // The dialogs are listed in the order in which they are to appear. The default suits a run
        // that asks nothing beforehand; a test that expects a question passes the whole sequence.
        void render (std::vector<ModalAnswers::Answer> dialogs = { test::rendering, test::renderComplete })
        {
            // Every item is sent to the temporary folder just before rendering, so items added or
            // loaded at any time before are included.
            for (auto* item : panel().getBatchListItems())
                item->outputSettings->saveLocation = folder.getFullPathName();

            ModalAnswers answers { std::move (dialogs) };
            send (Event::renderAll);
        }

        media::Still output (const char* name) const    { return media::readStill (folder.getChildFile (name)); }

        static File source (const char* name)
        {
            return getDemoDiscs().getChildFile ("DEMO_QLR_D01/Source").getChildFile (name);
        }

        const File folder = test::temporaryFolder();
    };
}

// Settings are spread from a newly added item to one that went through a saved batch. What belongs
// to the picture itself, its width and height, must not travel with them.
TEST_F (LayeredPictures, KeepTheirSizeWhenANewOneGivesItsSettingsToALoadedList)
{
    EXPECT_EQ (ids(), "PC0101_L_RGB PC0102_L_RGB Petals");
    ASSERT_TRUE (KvDataModel::getInstance()->getCurrentFacade()->openItem (*list().getDataForItem (2)));
    ASSERT_EQ (ids(), ".. PC0201_L_RGB PC0202_L_RGB");
    panel().AddItemsToBatchList ({ list().getDataForItem (2) });

    KvBatchItems saved, loaded;
    saved.add (panel().getBatchListItems()[0]->createCopy());
    juce::MemoryOutputStream stored;
    ASSERT_TRUE (KvBatchItemDS::writeBatchToFile (saved, stored));
    panel().removeAllBatchItems();
    // The stream reads the bytes of stored in place without copying them (the false), so stored
    // has to outlive it.
    juce::MemoryInputStream in (stored.getData(), stored.getDataSize(), false);
    ASSERT_TRUE (KvBatchItemDS::readBatchFromFile (loaded, in));
    panel().addBatchItem (*loaded[0], true, false);

    // The batch now holds PC0202 from the loaded file at index 0 and PC0201 at index 1. The second
    // one is the giver.
    panel().AddItemsToBatchList ({ list().getDataForItem (1) });
    auto& added = *panel().getBatchListItems()[1];
    settingsOf (added).copyPSD = false;
    settingsOf (added).dpi = 150;
    panel().setValuesToAllItems (added);
    render();

    // The two pictures differ in size, so a size that was passed on would show: the loaded one
    // must stay 1200 by 1200 although the giver is 1725 by 1125.
    const auto daisy = output ("PC0202_L_RGB.png"), poppy = output ("PC0201_L_RGB.png");
    EXPECT_EQ (daisy.width, 1200);
    EXPECT_EQ (daisy.height, 1200);
    EXPECT_EQ (daisy.pixels, media::readStill (source ("PC0202_L_RGB.png")).pixels);
    EXPECT_EQ (poppy.width, 1725);
    EXPECT_EQ (poppy.height, 1125);
}

TEST_F (LayeredPictures, AreWrittenAsTheirDocumentAndFlattenedAndBothLookTheSame)
{
    auto& item = *list().getDataForItem (0);
    EXPECT_TRUE (doesQDFExist (*item.productData)) << "it was installed";

    KvQuilloraBrowserActions layers;
    layers.setItem (&item);
    layers.loadLayers();
    // Waits until the pixel at (348, 81) is close to the colour, with the three channel
    // differences adding up to less than 30. The two colours asked for are 6 + 27 + 32 = 65 apart,
    // so no pixel can pass for both.
    const auto sees = [&] (juce::Colour colour)    // where the sun stands
    {
        return test::pumpUntil ([&]
        {
            const auto picture = layers.getPicture();
            // Until the layers are there, a default colour stands in. It is black without alpha,
            // 715 away from the first colour and 650 from the second, so the wait goes on.
            const auto shown = layers.getState() == State::layered && picture.isValid() ? picture.getPixelAt (348, 81) : juce::Colour();
            return std::abs (shown.getRed() - colour.getRed()) + std::abs (shown.getGreen() - colour.getGreen())
                 + std::abs (shown.getBlue() - colour.getBlue()) < 30;
        });
    };
    EXPECT_TRUE (sees (juce::Colour (0xfffff4d8)));
    ASSERT_EQ (layers.getCurrentImage()->getLayerCount(), 6);
    layers.changeLayerVisibility (1);
    EXPECT_TRUE (sees (juce::Colour (0xfff9d9b8))) << "the sky behind it";

    // The same picture three times: item 0 stays a copy of its document, item 1 is flattened in
    // its preset format, and item 2 is flattened as a Photoshop file. The name "Flat" keeps the
    // last from sharing a file name with the first.
    panel().AddItemsToBatchList ({ &item, &item, &item });
    const auto items = panel().getBatchListItems();
    ASSERT_EQ (items.size(), 3u);
    settingsOf (*items[1]).copyPSD = settingsOf (*items[2]).copyPSD = false;
    items[2]->outputSettings->saveName = "Flat";
    dynamic_cast<KvVideoOutputSettings&> (*items[2]->outputSettings).setFormat (kFormatPhotoshop);

    KvUserPreferences::getInstance()->general().notifyWhenRenderingLayeredPhotoshopFiles = true;
    // Only item 0 still has copyPSD, hence 1 of 3. Cancelling has to leave the folder empty, which
    // also means that the files checked below come from the second run.
    render ({ test::saying ("1 of 3 items will be layered Photoshop files", "Cancel") });
    EXPECT_EQ (folder.getNumberOfChildFiles (File::findFiles), 0);
    render ({ test::saying ("copied as they are, without the changes"), test::rendering, test::renderComplete });

    EXPECT_TRUE (folder.getChildFile ("PC0101_L_RGB.psd").hasIdenticalContentTo (source ("PC0101.psd")));
    const auto document = output ("PC0101_L_RGB.psd"), picture = output ("PC0101_L_RGB.png"), flat = output ("Flat.psd");
    // The loop below indexes both pictures by the size of one, so unequal sizes must end the test
    // here.
    ASSERT_EQ (document.pixels.size(), picture.pixels.size());
    EXPECT_EQ (picture.width, settingsOf (*items[1]).composition->width);
    EXPECT_EQ (flat.pixels, picture.pixels);
    double difference = 0;

    // Compares one byte of each pixel, the second lowest: 0xfff4d8 >> 8 & 255 gives 0xf4, or 244.
    // The casts to int let a difference be negative before abs takes its size.
    for (size_t i = 0; i < picture.pixels.size(); ++i)
        difference += std::abs ((int) (picture.pixels[i] >> 8 & 255) - (int) (document.pixels[i] >> 8 & 255));

    EXPECT_LT (difference / (double) picture.pixels.size(), 0.5) << "their edges differ a little";
}

TEST_F (LayeredPictures, CanStillBeMovedBackAfterTheirDocumentWasWanted)
{
    panel().AddItemsToBatchList ({ list().getDataForItem (0) });
    panel().selectFirstItemInList();
    send (Event::editBatchItem);
    // Looks the item up on every call, so no reference is held across undo and redo. The return
    // type auto& matters, as plain auto would return a copy of the settings.
    const auto settings = [] () -> auto& { return settingsOf (*panel().getBatchListItems()[0]); };
    const auto height = [&] { return settings().composition->GetLayerAt (0)->transformation.position.value.y; };
    // Finds a control by its title among those showing and clicks it 8 pixels from its left edge.
    // The settings are noted after each change, so that every choice becomes a step of its own for
    // undo.
    const auto choose = [] (const char* title)
    {
        auto* button = test::findComponent (window(), [=] (auto& c) { return c.getTitle() == title && c.isShowing(); });
        ASSERT_NE (button, nullptr) << title;
        test::clickAt (*button, 8, button->getHeight() / 2);
        noteSettings();
    };
    const auto press = [] (int modifiers) { window().getPeer()->handleKeyPress (juce::KeyPress ('z', modifiers, 0)); };

    choose ("Render Flattened File");
    auto& canvas = *test::find<TransformationCanvas> (window());
    const auto middle = canvas.getLocalBounds().getCentre();
    // The drag goes 20 pixels down on the canvas, which need not be 20 in the composition. So the
    // test only asks that the position is no longer 0 and remembers the value.
    test::dragTo (canvas, middle, middle.translated (40, 20));
    noteSettings();
    const auto moved = height();
    EXPECT_NE (moved, 0);

    choose ("Copy Layered Psd");
    EXPECT_TRUE (settings().copyPSD);
    // Undo walks back one step at a time: the first takes back the choice of copying and leaves
    // the moved position, the second takes back the drag. Redo with shift then brings the drag
    // again.
    press (juce::ModifierKeys::commandModifier);
    EXPECT_FALSE (settings().copyPSD);
    EXPECT_EQ (height(), moved);
    press (juce::ModifierKeys::commandModifier);
    EXPECT_EQ (height(), 0);
    press (juce::ModifierKeys::commandModifier | juce::ModifierKeys::shiftModifier);
    EXPECT_EQ (height(), moved);
}

TEST_F (LayeredPictures, KeepSizeResolutionProfileAndSoftEdgesInEachFormat)
{
    exported::writeSource (exported::ownDisc ("DEMO_QLR_D01").getChildFile ("Source/PC0102_L_RGB.png"));
    exported::writeSource (exported::ownDisc ("DEMO_IKF_D01").getChildFile ("Source/IK0101_Matte.png"));
    auto& garden = *list().getDataForItem (1);
    const auto& picture = dynamic_cast<KvQuilloraProductData&> (*garden.productData);
    // Kept as plain numbers, since the list changes to another volume before they are compared.
    const int width = picture.width, height = picture.height;

    const auto flatten = [] (KvBatchItemDS& item)
    {
        settingsOf (item).copyPSD = false;
        settingsOf (item).renderInternalMatte = true;
        settingsOf (item).dpi = 150;
    };
    exported::addFormats (garden, "Layered", flatten);
    choose (*test::find<KvVolumeTreeView> (window())->getRootItem(), "Volume 1: Brushwork");
    exported::addFormats (*list().getDataForItem (0), "Ink", flatten);

    // Mattes left by an earlier run are removed, so those found later were written by this one.
    for (const auto& format : exported::formats)
        exported::getFolder().getChildFile ("Ink_matte").withFileExtension (format.suffix).deleteFile();

    for (auto* item : panel().getBatchListItems())
        item->outputSettings->saveLocation = exported::getFolder().getFullPathName();

    {
        // The block ends these answers before the next set is made for the second rendering.
        ModalAnswers answers { { test::rendering, test::renderComplete } };
        send (Event::renderAll);
    }

    // Each format is taken as a copy, because hasAlpha is changed for the matte after the picture
    // itself has been checked.
    for (auto format : exported::formats)
    {
        exported::expectWhole ("Layered", width, height, 150, format);
        format.hasAlpha = false;    // a matte is one itself
        exported::expectWhole ("Ink_matte", 1200, 1200, 150, format);
    }

    // Rendered again, the last one has the same number as its matte, also when only that of an earlier one is there.
    const auto again = exported::getFolder().getChildFile ("Ink_1.jpg"), itsMatte = again.getSiblingFile ("Ink_1_matte.jpg");

    // Ink_matte.jpg stays behind while Ink.jpg is gone. The plain name would be free for the
    // picture but not for its matte, so both have to move on to Ink_1.
    for (const auto& file : { again, itsMatte, again.getSiblingFile ("Ink.jpg") })
        file.deleteFile();

    ModalAnswers answers { { test::rendering, test::renderComplete } };
    send (Event::renderSelected);
    EXPECT_TRUE (again.exists() && itsMatte.exists());
}

TEST_F (LayeredPictures, OpenInTheUsersEditorOnceTheirDiscIsThere)
{
    auto& facade = *KvDataModel::getInstance()->getCurrentFacade();
    auto& item = *list().getDataForItem (0);
    const auto drive = desktop::Folders::volumeRoots()[0].getChildFile ("DEMO_QLR_D01");
    const standin::HostApplication editor { standin::HostApplication::newFolder().getChildFile ("editor") };
    // Takes the disc off the drive. deleteFile does not remove a folder that has content, so the
    // test would stop here rather than empty one.
    ASSERT_TRUE (drive.deleteFile());

    {
        ModalAnswers answers { { test::saying ("Please Insert Quillora Volume 1: Papercuts Disc 1", "Cancel") } };
        EXPECT_TRUE (facade.openInEditor (item));
    }

    getDemoDiscs().getChildFile ("DEMO_QLR_D01").createSymbolicLink (drive, true);

    {
        ModalAnswers answers { { [&] (juce::Component& dialog)
        {
            test::find<juce::TextEditor> (dialog)->setText (editor.file.getFullPathName());
            ModalAnswers::click ("OK") (dialog);
        }, watch } };
        EXPECT_TRUE (facade.openInEditor (item));
    }

    // The editor's start is waited for, as its launch may be recorded only after openInEditor has
    // returned.
    ASSERT_TRUE (test::pumpUntil ([&] { return ! editor.launches().empty(); }));
    const File opened (editor.launches()[0][0]);
    EXPECT_EQ (opened.getParentDirectory().getFileName(), "Korvane 3 Pictures") << "what is on the drive could be written to";
    EXPECT_TRUE (opened.hasIdenticalContentTo (drive.getChildFile ("Source/PC0101.psd")));
}

TEST_F (LayeredPictures, FetchTheirLayersFromTheWeb)
{
    const auto& valley = *list().getDataForItem (0);
    const auto& garden = *list().getDataForItem (1);
    const auto document = LayeredDocuments::of (*valley.productData), page = LayeredDocuments::of (*garden.productData);
    // The local copy of one document moves to the folder that the server hands out, and the other
    // is deleted. Neither can then be loaded without asking the server.
    ASSERT_TRUE (document.moveFileTo (folder.getChildFile (document.getFileName())));
    ASSERT_TRUE (page.deleteFile());

    standin::Server server;
    const auto address = "/layers/" + document.getFileName();
    server.serveFolder ("/layers/", folder);
    server.serve ("/layers/" + page.getFileName(), "Come back tomorrow");
    // The setter puts the old link back when the test ends. Being declared after the server, it
    // does so before the server goes.
    const juce::ScopedValueSetter<String> link (KvPathsManager::getInstance()->QuilloraQDFURL, server.address ("/layers/"));

    KvQuilloraBrowserActions layers;
    // Returns once loading has settled, whether it ended with layers or with the flat picture, so
    // failures are waited for just like successes.
    const auto load = [&] (const KvBatchItemDS& item)
    {
        layers.setItem (&item);
        layers.loadLayers();
        EXPECT_TRUE (test::pumpUntil ([&] { return layers.getState() == State::flat || layers.getState() == State::layered; }));
    };

    {
        ModalAnswers answers { { test::saying ("The layered preview for this item is currently not available online.", "OK"),
                                 test::saying ("The layered preview for this item is corrupted.", "OK") } };
        // The fault applies to the first document's address alone. The second is answered with a
        // line of text instead of a document, which leads to the other message, so the loads must
        // follow the order of the dialogs.
        server.setFault (address, { .status = 404 });
        load (valley);
        load (garden);
        EXPECT_FALSE (document.exists() || page.exists()) << "they are asked for again the next time";
    }

    // An empty fault lets the same address deliver its file, and the same layers object must now
    // succeed after its failures.
    server.setFault (address, {});
    load (valley);
    EXPECT_EQ (layers.getState(), State::layered);
    EXPECT_EQ (layers.getCurrentImage()->getLayerCount(), 6);
    EXPECT_TRUE (doesQDFExist (*valley.productData));
}
