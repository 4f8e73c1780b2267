// What holds for the items of all demo volumes alike: they can be looked at wherever their previews are, and rendered from a list that
// was kept in a file.
#include "Roads.h"
#include <korvane3/batch/DiscCell.h>
#include <korvane3/batch/RescuedBatchList.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <korvane3/data/records/KvVideoItemSettings.h>
#include <korvane3/data/records/LayerMasks.h>
#include <korvane3/data/records/OutputFolder.h>
#include <korvane3/data/records/PicturesOfDocument.h>
#include <korvane3/data/records/SettingsFormat.h>
#include <korvane3/data/records/StillValues.h>
#include <korvane3/data/records/StoredBatchList.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/frame/KvBrowserUI.h>
#include <korvane3/frame/KvItemPreview.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <korvane3/preview/BrowserPlayer.h>
#include <kit/ProductNumbers.h>
#include <motionstage/packages/Fill.h>

using juce::File;
using juce::String;
using test::ModalAnswers;

namespace
{
    // What is expected of one demo volume. goTo() follows the rows and then the folders, and the
    // tests compare what they find with the two flags.
    struct Place
    {
        std::vector<const char*> rows;    // of the tree, each below the one before
        bool playsFromDisc;               // pictures that are their own previews have to be installed
        bool rendersFromDisc;
        // How many times goTo() opens the first item after the last row, for volumes whose items
        // lie in folders of the grid.
        int foldersDeep = 0;
    };

    // Every test below goes through this whole table. Those that fill the batch list add one item
    // for each place they use and compare counts with the table's size, so the last item of a new
    // place has to make exactly one entry.
    const Place places[]
    {
        { { "Swoopets Demo" }, true, true },
        { { "Livewalls Demo" }, true, true },
        { { "Cutbench Demo", "Sets", "Starlight" }, true, true },
        { { "Layerbench Demo" }, true, true },
        { { "Animbench Demo" }, true, true },
        { { "Strumvault Demo", "Calm" }, true, true },
        { { "Noisewell Demo", "Musical", "Chimes" }, true, true },
        { { "Layerhum Demo" }, true, true },
        { { "Chapelvine Demo", "Show All" }, true, true },
        { { "Textures" }, false, true },
        { { "Umbralets" }, true, true },
        { { "Shapebench" }, false, true },
        { { "Quillora Collections" }, false, true },
        { { "Cutoutia Demo" }, false, true, 3 },
        { { "Grainbench Demo" }, true, false },
        { { "Tz Fonts Demo" }, false, false }
    };

    // Changes every layer in several ways: transformation, effect and mask. Untouched items could
    // render the same even if saving lost their settings. Items whose settings aren't those of a
    // video are left as they are.
    void edit (KvBatchItemDS& item)
    {
        auto* settings = dynamic_cast<KvVideoItemSettings*> (item.itemSettings.get());

        if (settings == nullptr || item.productData->productType == kTzFonts)    // whose layers are those of its letters
            return;

        for (auto* layer : settings->composition->GetAllLayers())
        {
            layer->transformation.rotationZ.value = 0.3;
            layer->transformation.opacity.value = 80;
            layer->AddEffect (Effect::getEffectByName ("ADBE Invert"));

            // Only layers without user data get a new object, so that what a layer already carries
            // there isn't thrown away before the mask is added.
            if (LayerUserData::of (*layer) == nullptr)
                layer->userData = std::make_unique<LayerUserData>();

            auto& shapes = LayerUserData::of (*layer)->maskModels;
            shapes.add (new RemixerModelUI())->setBounds (400, 300);
            Utilities::applyMask (*layer, shapes);
        }
    }

    // A song's file says when it was made.
    std::string withoutTime (const File& file)
    {
        // The chunk's name and size take 8 bytes, and 320 bytes of text fields come before the
        // date and time, which are 10 + 8 = 18 characters. With "bext" found at 12, the bytes from
        // 340 to 357 are removed.
        constexpr size_t longestHeader = 200, timeInChunk = 8 + 320, timeSize = 18;
        juce::MemoryBlock data;
        EXPECT_TRUE (file.loadFileAsData (data));
        std::string bytes (data.begin(), data.end());
        const auto chunk = bytes.find ("bext");
        // If the name isn't found, npos is larger than any limit and the file is compared whole.
        // The limit also keeps the same four letters, met by chance deep in a movie's data, from
        // having bytes cut out there.
        return chunk < longestHeader ? bytes.erase (chunk + timeInChunk, timeSize) : bytes;
    }

    // Goes on with what can be rendered.
    struct Skipping : juce::Timer
    {
        Skipping()    { startTimer (1); }

        void timerCallback() override
        {
            auto* dialog = juce::Component::getCurrentlyModalComponent();

            // A progress window is modal too, but pressing its button would stop the rendering, so
            // it is left alone.
            if (dialog != nullptr && dialog->isShowing() && ! dialog->getName().contains ("Progress"))
                for (auto* text : { "Yes", "Render Anyway", "SkipAll", "Skip", "Cancel", "OK" })
                    if (auto* button = test::findComponent (*dialog, [&] (auto& c)
                        {
                            auto* found = dynamic_cast<juce::Button*> (&c);
                            return found != nullptr && found->getButtonText() == text;
                        }))
                        return static_cast<juce::Button*> (button)->triggerClick();
        }
    };

    struct EveryLine : Roads
    {
        EveryLine()
        {
            window().setSize (1200, 800);
            KvUserPreferences::getInstance()->general().selectedSourceResolutionType = 1;    // else the first figure asks
        }

        // Shows a place and returns the items in its grid. The pointers belong to what the grid
        // shows now, so the tests use them before they go to the next place.
        static std::vector<KvBatchItemDS*> goTo (const Place& place)
        {
            KvMyTreeViewItem* row = test::find<KvVolumeTreeView> (window())->getRootItem();

            for (auto* name : place.rows)
                if (row = choose (*row, name); row == nullptr)
                    return {};

            auto& list = *KvGuiManager::GetCurrentBrowserUI()->getItemPreview();

            for (int i = 0; i < place.foldersDeep; ++i)
            {
                EXPECT_TRUE (KvDataModel::getInstance()->getCurrentFacade()->openItem (*list.getDataForItem (0)));
                // Folders are loaded in the background. Without waiting, the next round would take
                // item 0 from a list that isn't complete.
                EXPECT_TRUE (test::pumpUntil ([] { return ! K4BrowserController::GetInstance()->isLoading(); }));
            }

            std::vector<KvBatchItemDS*> items;

            for (int i = 0; i < list.getNumOfItems(); ++i)
                if (auto* item = list.getDataForItem (i); ! item->productData->isFolder || item->productData->productType == kAnimbench)
                    items.push_back (item);

            EXPECT_FALSE (items.empty());
            return items;
        }
    };
}

TEST_F (EveryLine, HasPreviewsHereAndOnItsDisc)
{
    KvVideoPlayerProxy player;
    player.setSize (600, 400);

    for (const auto& place : places)
    {
        SCOPED_TRACE (place.rows.front());
        double slowest = 0;

        for (auto* item : goTo (place))
        {
            const auto& data = *item->productData;
            const auto start = juce::Time::getMillisecondCounterHiRes();
            EXPECT_TRUE (player.playItem (item)) << data.getItemID();
            // A sound has no picture to wait for. For anything else the middle of the 600 x 400
            // player has to become opaque to some degree, which shows that something was drawn and
            // not merely that playItem() agreed.
            EXPECT_TRUE (test::pumpUntil ([&] { return ProductLine::of (data.productType).isSound()
                                                 || ! test::picture (player).getPixelAt (300, 200).isTransparent(); }, 2000));
            slowest = std::max (slowest, juce::Time::getMillisecondCounterHiRes() - start);
            // Empties the player before the next item, whose check could otherwise be met by the
            // picture still standing there.
            player.unloadMovie();

            const auto disc = getDemoDiscs().getChildFile (data.discId).getFullPathName() + "/";
            const auto onDisc =
                KvFacadeFactory::getInstance()->getFacadeByType (data.productType)->previewFilesOnDisc (*item, disc).movieFile;
            // The path is checked even where the flag is false, but there a missing file is
            // accepted.
            EXPECT_TRUE (File (onDisc).existsAsFile() || ! place.playsFromDisc) << onDisc;
        }

        // The slowest item's time is only recorded, not judged. The spaces are removed because the
        // name becomes an attribute in the XML report: "Tz Fonts Demo" is recorded as
        // "TzFontsDemo_ms".
        RecordProperty (String (place.rows.front()).removeCharacters (" ").toStdString() + "_ms", (int) slowest);
    }
}

TEST_F (EveryLine, RendersTheSameFromAListThatWasSavedAndLoaded)
{
    auto& panel = *KvBatchComponent::getPanel();

    for (const auto& place : places)
    {
        SCOPED_TRACE (place.rows.front());
        const auto items = goTo (place);
        // Has to stop the test here, since back() on an empty vector is undefined.
        ASSERT_FALSE (items.empty());
        panel.AddItemsToBatchList ({ items.back() });
        // Edits the entry just added, taken from the panel and not from the browser, because the
        // panel's list is what gets saved and rendered.
        edit (*panel.getBatchListItems().back());
        EXPECT_EQ (KvDiscItemCell::getDiscOf (*panel.getBatchListItems().back()).isNotEmpty(), place.rendersFromDisc);
    }

    // Used before saving and after loading, each time with a new folder, so that the two results
    // lie side by side for the comparison.
    const auto renderAll = [&]
    {
        const auto folder = test::temporaryFolder();
        panel.setOutputLocationToAllItems (folder.getFullPathName());
        ModalAnswers answers { { test::rendering, test::renderComplete } };
        send (Event::renderAll);
        return folder;
    };

    const auto before = renderAll();
    auto list = test::temporaryFolder().getChildFile ("All.k3b").getFullPathName();
    KvDataModel::getInstance()->setBatchListName (list);
    send (Event::saveBatchList);
    // With the list emptied first, the count after loading can come only from the file.
    panel.removeAllBatchItems();
    KvEventHandler::getInstance()->handleEvent (Event::loadBatchList, &list);
    ASSERT_EQ (panel.getBatchListCount(), (int) std::size (places));

    // Looking at the settings changes nothing either.
    send (Event::editBatchItem);

    for (int i = 0; i < panel.getBatchListCount(); ++i)
    {
        // Leaves one cell selected at a time, so that editedItem has a single item to follow. The
        // messages have to be handled before it is read.
        panel.DeSelectAllBatchItems();
        auto& grid = *test::find<BatchItemGrid> (panel);
        grid.selectCell (grid.getCell (i));
        test::pumpPosted();
        EXPECT_EQ (panel.editedItem, panel.getBatchListItems()[(size_t) i]);
    }

    send (Event::cancelBatchEdit);
    const auto after = renderAll();
    const auto files = before.findChildFiles (File::findFiles, true);
    // At least one file for each place, as an item may write several. Without this, a rendering
    // that wrote nothing would pass the loop below.
    EXPECT_GE (files.size(), (int) std::size (places));

    for (const auto& file : files)
        EXPECT_TRUE (withoutTime (file) == withoutTime (after.getChildFile (file.getRelativePathFrom (before)))) << file.getFileName();
}

// A stranger's stick can pass as a disc, and its files be links to the user's own. What is rendered may be given away.
TEST_F (EveryLine, RendersNothingToWhichLinksOnItsDiscLead)
{
    const auto drives = desktop::Folders::volumeRoots().getFirst();

    for (const auto& file : getDemoDiscs().findChildFiles (File::findFiles, true))
    {
        const auto path = file.getRelativePathFrom (getDemoDiscs());
        // The disc is the first part of the path, "A" for "A/B/c.mov". If it is itself a link it
        // is removed first, or the new files would be created inside the demo disc it leads to.
        // For the disc's later files it is already a real folder.
        const auto link = drives.getChildFile (path), disc = drives.getChildFile (path.upToFirstOccurrenceOf ("/", false, false));
        // The order counts: the parent folder must exist before anything is put in it. Only the
        // xml files are copied, so whatever else is read from this disc is reached through a link.
        ASSERT_TRUE ((! disc.isSymbolicLink() || disc.deleteFile()) && link.getParentDirectory().createDirectory()
                     && (file.hasFileExtension ("xml") ? file.copyFileTo (link) : file.createSymbolicLink (link, false)));
    }

    auto& panel = *KvBatchComponent::getPanel();

    for (const auto& place : places)
        if (place.rendersFromDisc)
            panel.AddItemsToBatchList ({ goTo (place).back() });

    const auto folder = test::temporaryFolder();
    panel.setOutputLocationToAllItems (folder.getFullPathName());

    {
        // Lives in a block of its own, so its timer stops as soon as the rendering is over and
        // presses nothing afterwards.
        const Skipping user;
        send (Event::renderAll);
    }

    // Passes for an empty folder too: what matters is that no file other than this one was
    // written.
    for (const auto& file : folder.findChildFiles (File::findFiles, true))
        EXPECT_EQ (file.getFileName(), "UM0103.mov") << "which is installed with its previews";

    panel.removeAllBatchItems();
}

// Those are for giving away. A line's files hold the pictures that its items draw, or none.
TEST_F (EveryLine, NamesNoPictureThatItsFileOfSettingsDoesntHold)
{
    const auto picture = test::savePicture (juce::Image (juce::Image::RGB, 8, 8, true), "Mine");
    auto& panel = *KvBatchComponent::getPanel();

    for (const auto& place : places)
        panel.AddItemsToBatchList ({ goTo (place).back() });

    for (const auto* item : panel.getBatchListItems())
    {
        const auto* settings = dynamic_cast<KvVideoItemSettings*> (item->itemSettings.get());

        if (settings == nullptr)    // a sound
            continue;

        auto* layer = settings->composition->GetLayerAt (0);
        layer->AddEffect (Effect::getEffectByName ("CG_ImageFillEffect"));
        // Gives the first layer a fill with a picture from outside the product, whose name can
        // then be searched for in the written settings.
        Fill::of (layer->GetAllEffects().getLast())->set (picture.getParentDirectory().getFullPathName(), picture.getFileName());

        juce::MemoryOutputStream file;
        ASSERT_TRUE (writeSettings (file, *item, {}));
        // The stream keeps a copy of its own, because getMemoryBlock() returns a temporary that is
        // gone after this line.
        juce::MemoryInputStream in (file.getMemoryBlock(), true);
        const std::string text (static_cast<const char*> (file.getData()), file.getDataSize());
        const auto held = text.substr (0, (size_t) PicturesOfDocument::whereEndBegins (in));
        // The name must be in both texts or in neither. As the held part is the beginning of the
        // whole, this fails in just one case: the name stands only behind the point where the end
        // begins.
        EXPECT_EQ (text.find (picture.getFileName().toStdString()) == text.npos, held.find (picture.getFileName().toStdString()) == held.npos)
            << item->productData->productName;
    }

    panel.removeAllBatchItems();
}

TEST_F (EveryLine, KeepsItsOutputFolderUntilTheNextSession)
{
    constexpr auto folder = "/films/Rain";
    // Asks for the panel at each use, because the restart below replaces it and a reference taken
    // before would dangle.
    const auto panel = []() -> KvBatchComponent& { return *KvBatchComponent::getPanel(); };
    panel().removeAllBatchItems();

    for (const auto& place : places)
        panel().AddItemsToBatchList ({ goTo (place).back() });

    for (auto* item : panel().getBatchListItems())
    {
        if (auto* still = dynamic_cast<StillOutputValues*> (item->outputSettings.get()))
            still->renderType = kCopyDocument;    // for which another folder can be chosen

        setOutputLocation (*item->outputSettings, folder);
    }

    // What he may give away doesn't name it.
    juce::MemoryOutputStream documents;
    // The list and then every item's settings go into one stream, so a single search covers all of
    // them.
    ASSERT_TRUE (StoredBatchList (panel().getBatchListItems()).writeTo (documents));

    for (const auto* item : panel().getBatchListItems())
        ASSERT_TRUE (writeSettings (documents, *item, {}));

    const std::string_view text (static_cast<const char*> (documents.getData()), documents.getDataSize());
    EXPECT_EQ (text.find (folder), text.npos);

    // The rescued list is the one that has to keep the folder, in contrast to the documents
    // searched above. It must be written before the restart, after which the new panel is filled
    // from it.
    rescueBatchList();
    restart ([] {});
    ASSERT_EQ (panel().getBatchListCount(), (int) std::size (places));

    for (const auto* item : panel().getBatchListItems())
        EXPECT_EQ (getOutputLocation (*item->outputSettings), folder) << item->productData->productName;

    panel().removeAllBatchItems();
}
