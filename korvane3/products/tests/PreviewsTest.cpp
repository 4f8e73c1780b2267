// What the lines call their previews, here and on the web.
#include "CategoryRoad.h"
#include <korvane3/batch/ItemThumbnail.h>
#include <korvane3/batch/OtherEditions.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/preview/PreviewSource.h>
#include <korvane3/products/animbench/KvAbkFacade.h>
#include <korvane3/products/cutouts/Grainbench.h>
#include <korvane3/products/downloads/DraftPreviewer.h>
#include <korvane3/products/elements/CutbenchPro.h>
#include <korvane3/products/loops/ClipvaultHD.h>
#include <kit/ProductNumbers.h>
#include <kit/web/WebLinks.h>
#include <platform/media/InTime.h>
#include <testkit/BusyDecoders.h>
#include <widgetry/skin/SkinImage.h>

using juce::File;
using juce::String;

namespace
{
    // Fixture for tests that read or overwrite preview addresses. Use make() where only the record
    // matters, and list() where the demo files have to exist.
    struct Previews : LineRoad
    {
        // Tests write their own addresses into this shared instance. Left alive, it would carry
        // them into whichever test runs next in the process.
        ~Previews()    { KvPathsManager::destroyInstance(); }

        static KvFacade& facadeOf (ProductTypes line)    { return *KvFacadeFactory::getInstance()->getFacadeByType (line); }

        // Builds an item without listing a library. The facade supplies the record, so it has the
        // class that its line casts to later. The tab is stored only if that class is
        // KvAbkProductData, which is why rows for other lines simply pass 0.
        static std::unique_ptr<KvBatchItemDS> make (ProductTypes line, const char* id, int volume, int tab)
        {
            auto item = std::make_unique<KvBatchItemDS>();
            item->productData = facadeOf (line).newRecord();
            item->productData->productType = line;
            item->productData->setItemID (id);
            item->productData->volumeNumber = volume;
            item->productData->previewSuffix = ".png";
            item->productData->previewPathOnDisc = "Frames/";

            if (auto* element = dynamic_cast<KvAbkProductData*> (item->productData.get()))
                element->browserTabIndex = tab;

            return item;
        }
    };
}

TEST_F (Previews, HaveOtherNamesOnTheWeb)
{
    auto& links = *KvPathsManager::getInstance();
    // These lines share one address, so whatever follows "web/" in an expected result was added by
    // the line itself. Vectors get a different one to show that the tab switches the link.
    links.LBKPreviewURL = links.CVTHDPreviewURL = links.ABKPreviewURL = links.QuilloraPreviewsURL = links.CBKPreviewsURL = "web/";
    links.ABKVectorURL = "vectors/";

    // Volume, tab and id each change the result. Volume 7 of kCutbench turns into the folder
    // "CBK7", kQuillora drops "_LARGE" from the id, and kAnimbench plays .mov in volume 1 but .mp4
    // in volume 2. A line without a link gives an empty address, not an error.
    const struct { ProductTypes line; const char* id; int volume, tab; const char* address; } cases[]
    {
        { kLayerbench,  "A",       1, 0,             "web/RealTime_Previews/A.mov" },
        { kClipvaultHD, "A",       1, 0,             "web/RealTime_Previews/A.mp4" },
        { kQuillora,    "A_LARGE", 1, 0,             "web/A.jpg" },
        { kCutbench,    "A",       7, 0,             "web/CBK7/mov/A.mov" },
        { kAnimbench,   "A",       1, animationsTab, "web/A.mov" },
        { kAnimbench,   "A",       2, animationsTab, "web/A.mp4" },
        { kAnimbench,   "A",       2, vectorsTab,    "vectors/A.jpg" },
        { kSwoopets,    "A",       1, 0,             "" }    // no link is known
    };

    for (const auto& c : cases)
        EXPECT_EQ (Utilities::getUrlToPlayFromWeb (*make (c.line, c.id, c.volume, c.tab)), c.address);
}

TEST_F (Previews, OfElementsLieWhereVolumeAndTabSay)
{
    // Volume 1 keeps the record's own folder "Frames/", and the tab picks the extension. Volume 2
    // ignores that folder: movies are found in 24bit_Preview or 32bit_Previews, whichever holds
    // the file, and vectors in Vectors. Ids are adapted to file names too, so "C_ full" finds
    // "C_Full.mov" and "E.tif" finds "E.jpg".
    const struct { const char* id; int volume, tab; const char* file; } cases[]
    {
        { "A",       1, animationsTab,     "Frames/A.mov" },
        { "A",       1, vectorsTab,        "Frames/A.png" },
        { "B",       2, animationsTab,     "24bit_Preview/B.mov" },
        { "C_ full", 2, animationsTab,     "24bit_Preview/C_Full.mov" },
        { "D",       2, animationsTab,     "32bit_Previews/D.mov" },
        { "B",       2, vectorsTab,        "Vectors/B.png" },
        { "E.tif",   2, staticTexturesTab, "24bit_Preview/E.jpg" }
    };

    const auto folder = test::temporaryFolder();

    // All files are made before the first lookup. B therefore exists both as a movie and as a
    // vector picture, and only the tab can tell which is meant.
    for (const auto& c : cases)
        folder.getChildFile (c.file).create();

    for (const auto& c : cases)
        EXPECT_EQ (facadeOf (kAnimbench).previewFiles (*make (kAnimbench, c.id, c.volume, c.tab), folder.getFullPathName()).movieFile,
                   folder.getChildFile (c.file).getFullPathName());
}

TEST_F (Previews, OfClipsPlayWithTheSoundThatIsSwitchedOn)
{
    for (const auto& [line, volume, version] : { std::tuple (kSwoopetsHD, "Swoopets HD Demo", "2"),
                                                 std::tuple (kKinetiles, "Kinetiles Demo", "1") })
    {
        const auto items = list (facadeOf (line), volume, version);
        auto& clip = *items->getFirst();

        const auto heard = findPreview (clip);
        EXPECT_EQ (heard.problem, "");
        EXPECT_EQ (heard.movie.getFileName(), clip.productData->getItemID() + ".mov");
        EXPECT_TRUE (heard.sound.existsAsFile()) << volume;
        // The two flags are separate: the clip repeats in its cell of the list, but not where it
        // is played outside it.
        EXPECT_TRUE (heard.loopsInCell && ! heard.loops);

        // Index 0 turns the sound off. The next lookup has to read the switch from the record
        // again, and an empty File then means that there is nothing to play beside the movie.
        ASSERT_TRUE (clip.productData->useSwitch ("Noisewell", 0));
        EXPECT_EQ (findPreview (clip).sound, File());
    }
}

TEST_F (Previews, ThatAreGoneAreCalledSo)
{
    for (const auto& [line, volume, problem] : { std::tuple (kSwoopetsHD, "Swoopets HD Demo", " Preview File not found."),
                                                 std::tuple (kLayerhum, "Layerhum Demo", "Preview file not found") })
    {
        const auto items = list (facadeOf (line), volume, "2");
        auto& item = *items->getFirst();
        // Only the id changes, so the line and volume still resolve and the lookup fails at the
        // file itself. The messages are compared exactly, including the leading space of the
        // first.
        item.productData->setItemID ("gone");
        EXPECT_EQ (findPreview (item).problem, problem);
    }
}

TEST_F (Previews, OfTransitionsAndCountsComeFromTheWebOrTheirDisc)
{
    auto& links = *KvPathsManager::getInstance();
    // Each link gets its own address, so a result reveals which one was taken. Choice 2 goes to
    // "lite/", choices 1 and 3 to "full/", and for kKinetilesPro the category decides.
    links.SlidewispsWithTrack1 = "full/";
    links.SlidewispsWithTrack2 = "lite/";
    links.TickfallWebPreviewsURL = "counts/";
    links.TFWipesSDWebPreviewsURL = "wipes/";

    const struct { ProductTypes line; const char* category; int sound; const char *address, *onDisc, *soundOnDisc; } cases[]
    {
        { kSlidewisps,   "HD",        1, "full/SW0101HD.mov", "HD/SW0101HD.mov",      "NWX/NWX_Rise.ogg" },
        { kSlidewisps,   "HD",        2, "lite/SW0101HD.mov", "HD/SW0101HD.mov",      "NWX/NWX_Ping.ogg" },
        { kSlidewisps,   "HD",        3, "full/SW0101HD.mov", "HD/SW0101HD.mov",      "" },
        { kKinetilesPro, "Tickfalls", 1, "counts/TF0101.mov", "Tickfalls/TF0101.mov", "" },
        { kKinetilesPro, "Wipes_SD",  1, "wipes/TF0104.mov",  "Wipes_SD/TF0104.mov",  "" }
    };

    for (const auto& c : cases)
    {
        SCOPED_TRACE (c.address);
        // The copy takes the sound choice, so the listed item stays as it was and the list itself
        // need not be kept.
        auto item = listCategory (c.line, c.category)->getFirst()->createCopy();
        item->productData->setSoundChoice (c.sound);
        EXPECT_EQ (Utilities::getUrlToPlayFromWeb (*item), c.address);

        auto owned = *MyProductsDB::getMyProduct (item->productData->volumeName);
        // From here on the previews are expected on the disc. It is not linked yet, so the lookup
        // has to ask for it; this check must come before the link is made.
        owned.option = kPreviewsOnDisc;
        ASSERT_TRUE (MyProductsDB::addMyProduct (owned, ProductNames::getProductNameOnProductType (c.line)));
        EXPECT_TRUE (findPreview (*item).problem.contains ("Please insert"));

        const auto drive = desktop::Folders::volumeRoots().getFirst().getChildFile (item->productData->discId);
        ASSERT_TRUE (discOf (*item).createSymbolicLink (drive, true));
        const auto found = findPreview (*item);
        EXPECT_EQ (found.problem, "");
        EXPECT_EQ (found.movie, drive.getChildFile ("Korvane3").getChildFile (c.onDisc));
        EXPECT_EQ (found.sound, *c.soundOnDisc == 0 ? File() : drive.getChildFile ("Korvane3").getChildFile (c.soundOnDisc));
        // Having no sound file is not the same as being silent. The kKinetilesPro rows find no
        // sound either, yet only choice 3 sets the flag.
        EXPECT_EQ (found.isSilent, c.sound == 3);
        // Rows can share a disc. If the link stayed, the next row would find its preview at once
        // instead of asking for the disc.
        drive.deleteFile();
    }
}

TEST_F (Previews, OfBundlesOnTheirDiscHaveTheChosenSoundBesideThem)
{
    auto& facade = facadeOf (kCutbenchPro);
    auto item = make (kCutbenchPro, "CP0103", 1, 0);
    auto& clip = dynamic_cast<KvCbkProProductData&> (*item->productData);

    // The order matters, because sound choices count from 1: choice 1 is the first sound added,
    // CP0106, and choice 2 is CP0107.
    for (const auto* id : { "CP0106", "CP0107" })
        clip.sounds.add (make (kNoisewell, id, 1, 0)->productData->createCopy());

    // Adding 0 turns noSound into a plain int value, like the first member of the other pairs.
    for (const auto& [choice, name] : { std::pair (1, "CP0106.ogg"), std::pair (2, "CP0107.ogg"),
                                        std::pair (KvProductData::noSound + 0, "") })
    {
        clip.setSoundChoice (choice);
        const auto files = facade.previewFilesOnDisc (*item, "/disc/");
        EXPECT_EQ (files.audioFile, *name == 0 ? String() : File (files.movieFile).getSiblingFile (name).getFullPathName());
    }
}

TEST_F (Previews, InTheBatchListShowTheMiddleOfElements)
{
    auto& facade = facadeOf (kAnimbench);
    const auto items = list (facade, "Animbench Demo", "1");
    auto& item = *items->getLast();
    addSettings (facade, item);
    auto& settings = dynamic_cast<KvAbkSettings&> (*item.itemSettings);
    // The layer now starts late, so a picture taken at the very beginning would be empty. The
    // saturation checked below can only come from a later moment.
    settings.composition->GetLayerAt (0)->inPoint = 5;    // nothing is there at first
    settings.previewState = 0;                            // as in a list that was just loaded
    item.imageChanged = true;
    updateThumbnail (item);

    const auto& picture = item.getBatchImages()->image;
    EXPECT_FALSE (item.imageChanged);
    EXPECT_GT (picture.getPixelAt (picture.getWidth() / 2, picture.getHeight() / 2).getSaturation(), 0.2f);

    // A list of others can claim any canvas, and its pictures stay in memory.
    settings.composition->width = settings.composition->height = 100'000;
    // The flag was cleared by the first update, so it has to be set again to get another drawing.
    // At 100,000 pixels a side and four bytes each, a picture of the full canvas would take 40 GB;
    // the width must be capped instead.
    item.imageChanged = true;
    updateThumbnail (item);
    EXPECT_FALSE (item.imageChanged);
    EXPECT_LE (picture.getWidth(), 1024);
}

TEST_F (Previews, AreDrawnAnewForItemsThatLookOtherwise)
{
    auto& facade = facadeOf (kClipvaultHD);
    const auto items = list (facade, "Clipvault HD Demo", "1");
    ASSERT_TRUE (items != nullptr && ! items->isEmpty());
    auto& item = *items->getFirst();
    addSettings (facade, item);
    // The settings an item starts with must not count as a change, or every new item would be
    // drawn again for nothing.
    EXPECT_FALSE (isShownOtherwise (item));

    auto& canvas = *dynamic_cast<KvVideoItemSettings&> (*item.itemSettings).composition;
    auto& layer = *canvas.GetLayerAt (0);
    LayerUserData::of (layer)->scaleType = kActualSize;    // as after a change by hand, or by a preset of the user's
    layer.transformation.rotationZ.value = 1;
    EXPECT_TRUE (isShownOtherwise (item));

    layer.transformation = {};
    canvas.width /= 2;
    EXPECT_TRUE (isShownOtherwise (item));
    // Restores the canvas, so that the picture drawn below has its usual shape.
    canvas.width *= 2;

    // A list keeps the shapes of masks only.
    LayerUserData::of (layer)->maskModels.add (new RemixerModelUI())->maskInverted = true;
    EXPECT_TRUE (isShownOtherwise (item));

    item.imageChanged = true;
    updateThumbnail (item);
    const auto& picture = item.getBatchImages()->image;
    // Brightness is multiplied by alpha, so a transparent pixel counts as dark whatever colour it
    // holds. The inverted mask must leave the middle dark and the part an eighth of the way in
    // from the left visible.
    const auto lightAt = [&] (int x, int y) { const auto c = picture.getPixelAt (x, y); return c.getBrightness() * c.getFloatAlpha(); };
    EXPECT_LT (lightAt (picture.getWidth() / 2, picture.getHeight() / 2), 0.05f);
    EXPECT_GT (lightAt (picture.getWidth() / 8, picture.getHeight() / 2), 0.05f);
}

// A list keeps neither speeds nor the numbers of volumes: the items of one that is opened have others than those that were saved.
TEST_F (Previews, TellTheEditionOfAClipAtWhicheverSpeedItPlays)
{
    for (const auto& [line, volume] : { std::pair (kClipvaultHD, "Clipvault HD Demo"), std::pair (kLayerbench, "Layerbench Demo"),
                                        std::pair (kAnimbench, "Animbench Demo") })
    {
        auto& facade = facadeOf (line);
        const auto items = list (facade, volume, "1");
        ASSERT_TRUE (items != nullptr && ! items->isEmpty()) << volume;
        auto& item = *items->getFirst();
        addSettings (facade, item);
        const auto loaded = saveAndLoad (item);
        // Confirms that reloading really changed the preview's name, except for kAnimbench.
        // Without that difference, the comparison below would not show that editions are found
        // independently of it.
        EXPECT_TRUE (line == kAnimbench || loaded->productData->getPreviewFileName() != item.productData->getPreviewFileName());

        const auto saved = findEditionsOf ({ &item });
        EXPECT_EQ (saved.size(), 1u) << volume;
        EXPECT_EQ (findEditionsOf ({ loaded.get() }), saved) << volume;
    }
}

// A film may take longer than the window waits.
TEST_F (Previews, OfTheBatchListAreNotKeptWithoutTheirFilm)
{
    auto& facade = facadeOf (kClipvaultHD);
    const auto items = list (facade, "Clipvault HD Demo", "1");
    auto& item = *items->getFirst();
    addSettings (facade, item);
    item.imageChanged = true;
    updateThumbnail (item);
    // Keeps a handle on the first picture. Images compare equal only if they share the same
    // pixels, so the last check fails even for an identical picture that was drawn anew.
    const auto picture = item.getBatchImages()->image;
    ASSERT_FALSE (item.imageChanged);
    ASSERT_TRUE (dynamic_cast<KvVideoItemSettings&> (*item.itemSettings).composition->GetLayerAt (0)->initImporter());

    // Both objects act for as long as they live, so they must stay in scope during the update. The
    // decoders are occupied and the time to wait is zero, so the film cannot deliver its frame.
    const test::BusyDecoders others;
    const media::Patience patience (media::Patience::in (0));
    item.imageChanged = true;
    updateThumbnail (item);
    // The flag has to stay set, so that a later update tries again, and the old picture remains
    // until then.
    EXPECT_TRUE (item.imageChanged);
    EXPECT_EQ (item.getBatchImages()->image, picture);
}

TEST_F (Previews, OfDraftsAreRendered)
{
    const auto item = list (facadeOf (kGrainbench), "Grainbench Demo", "1")->getFirst()->createCopy();
    DraftPreviewer previewer;
    previewer.setSize (400, 300);
    // Loading the same item twice in a row must succeed both times.
    ASSERT_TRUE (previewer.Load (*item) && previewer.Load (*item));
    test::picture (previewer);
    // Rendering finishes later, so messages are pumped until an image arrives, for a minute at
    // most.
    ASSERT_TRUE (test::pumpUntil ([&] { return previewer.getImage().isValid(); }, 60000));
    EXPECT_EQ (previewer.getImage().getWidth(), 326);
    EXPECT_GT (previewer.getImage().getPixelAt (163, 163).getBrightness(), 0.1f);

    previewer.UnLoad();
    EXPECT_FALSE (previewer.getImage().isValid());

    // Opens the cell's own lookups to the test. A draft is shown only if no thumbnail is found
    // anywhere and the placeholder is the draft picture.
    struct Cell : TextureCell
    {
        using TextureCell::TextureCell;
        bool showsDraft()    { return ! findThumbnail().isSomewhere() && getPlaceholder() == skinImage ("Draft.png"); }
    };

    // The previewer needs both status 2 and a .tzGrainblend file, while the cell goes by the
    // status alone. In the last row the .tzTexture file cannot be previewed, yet the cell still
    // shows the draft picture.
    for (const auto& [status, file, isDraft] : { std::tuple (2, "a.tzGrainblend", true), std::tuple (0, "a.tzGrainblend", false),
                                                 std::tuple (2, "a.tzTexture", false) })
    {
        item->productData->statusInfo = status;
        EXPECT_EQ (DraftPreviewer::canShow (*item, test::temporaryFolder().getChildFile (file)), isDraft) << file << status;
        EXPECT_EQ (Cell (*item).showsDraft(), status == 2) << status;
    }
}
