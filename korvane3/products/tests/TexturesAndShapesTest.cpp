/*
 * Checks how still pictures are found, scaled and rendered as cutouts. Where a test renders, a
 * copied list entry becomes a batch item through forBatchList, gets settings, passes through
 * saveAndLoad and is rendered from the folder that sourceRoot names. The scale set by resizeStill
 * comes before that, because it decides both the size of the output and the quality folder. Discs
 * are played by symbolic links under the first volume root, which each test that makes one deletes
 * at its end. One test needs no rendering and works on settings alone.
 */
#include "LineRoad.h"
#include <korvane3/catalog/install/TextureFolders.h>
#include <korvane3/data/records/StillSize.h>
#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/products/layered/TexturesAndShapes.h>
#include <kit/ProductNumbers.h>
#include <platform/MadeFiles.h>

using juce::File;

TEST_F (LineRoad, PicturesOfLibrariesComeInTheQualityThatTheirScaleNeeds)
{
    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("DEMO_TXT_D01");
    // The link makes the demo folder appear as a mounted volume, so the qualities that are not
    // installed can be found on it.
    ASSERT_TRUE (getDemoDiscs().getChildFile (disc.getFileName()).createSymbolicLink (disc, true));
    auto& library = facadeOf (kTextures);
    auto& facade = facadeOf (kCutoutia);
    KvDataModel::getInstance()->forgetChoice();
    const auto items = list (library, "Textures Demo", "1");
    ASSERT_FALSE (items->isEmpty());
    auto item = library.forBatchList (items->getFirst()->createCopy());
    // The library's entry has turned into a cutout, which is why the other facade handles it from
    // here on.
    ASSERT_EQ (item->productData->productType, kCutoutia);
    addSettings (facade, *item);
    item = saveAndLoad (*item);
    auto& settings = dynamic_cast<CutoutiaSettings&> (*item->itemSettings);

    // Only the smallest quality is installed.
    struct { double scale; const char* folder; bool isInstalled; } cases[] { { 1, "High", false }, { 0.4, "Med", false },
                                                                             { 0.2, "Low", true }, { 0.6, "High", false } };

    // An installed quality needs no disc, so the id is empty and the root lies outside the volume.
    // The scales fall and then rise again, which shows that the folder follows the current scale
    // and not the previous one.
    for (const auto& c : cases)
    {
        resizeStill (settings, c.scale);
        EXPECT_EQ (facade.getNeededDisc (*item).id, c.isInstalled ? "" : "DEMO_TXT_D01");
        const File root (*facade.sourceRoot (*item));
        EXPECT_EQ (root.getFileName(), c.folder);
        EXPECT_EQ (root.isAChildOf (disc), ! c.isInstalled);
        EXPECT_TRUE (item->productData->isValidPath (root.getFullPathName()));
    }

    resizeStill (settings, 0.4);
    ASSERT_EQ (render (facade, *item, File (*facade.sourceRoot (*item))), "done");
    const auto picture = juce::ImageFileFormat::loadFrom (File (facade.getItemRenderer()->GetOutputFilePath()));
    // 640 at a scale of 0.4 means a full size of 1600, so the 800 pixels of the file are reduced
    // by 0.8.
    EXPECT_EQ (picture.getBounds(), juce::Rectangle<int> (640, 640)) << "of a file with 800";

    // A stranger's list can say that its media lies in a package, like a texture of the user's own.
    settings.composition->width -= 10;
    // Each call renders a freshly loaded copy, so a path changed in the project has to go through
    // saving and loading before it can matter.
    const auto renderLoaded = [&]
    {
        const auto loaded = saveAndLoad (*item);
        EXPECT_EQ (render (facade, *loaded, File (*facade.sourceRoot (*loaded))), "done");
        return juce::MD5 (File (facade.getItemRenderer()->GetOutputFilePath())).toHexString();
    };
    const auto rendered = renderLoaded();
    const auto texture = getTextureFolder().findChildFiles (File::findFiles, true, "*.tzTexture")[0];
    Project::GetInstance().GetSourceWithId (settings.composition->GetLayerAt (0)->GetSourceId())->file = texture;
    // Only the path of the source differs between the two renderings, so equal hashes show that
    // the foreign texture was not drawn.
    EXPECT_EQ (renderLoaded(), rendered);

    const auto damaged = test::temporaryFolder();
    // The file has the expected name but holds text, so it is found and fails only when decoded.
    ASSERT_TRUE (damaged.getChildFile ("TX0101.jpg").replaceWithText ("no picture"));
    EXPECT_EQ (render (facade, *item, damaged),
               "Rendering failed since it cann't load the source file. TX0101.jpg: The picture cannot be read: its format is not known.");

    EXPECT_TRUE (disc.deleteFile());
}

TEST_F (LineRoad, PicturesAreRenderedAsTheyStandOnTheirCanvas)
{
    auto& facade = facadeOf (kCutoutia);
    auto items = list (facade, "Cutoutia Demo", "1");

    // Goes down through the first entry of each folder. A null or empty list also ends the loop,
    // and the assertion after it tells that from an item.
    while (items != nullptr && ! items->isEmpty() && items->getFirst()->productData->isFolder)
        items = facade.getFolderItems (*items->getFirst());

    ASSERT_TRUE (items != nullptr && ! items->isEmpty());
    auto item = facade.forBatchList (items->getFirst()->createCopy());
    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile (item->productData->discId);
    ASSERT_TRUE (discOf (*item).createSymbolicLink (disc, true));
    addSettings (facade, *item);
    auto& settings = dynamic_cast<CutoutiaSettings&> (*item->itemSettings);
    resizeStill (settings, 0.25);
    // Kept as a value, since renderNow replaces the item and the settings reference is not valid
    // after that.
    const auto whole = juce::Rectangle<int> (settings.composition->width, settings.composition->height);

    const auto renderNow = [&]
    {
        item = saveAndLoad (*item);
        EXPECT_EQ (render (facade, *item, File (*facade.sourceRoot (*item))), "done");
        return juce::ImageFileFormat::loadFrom (File (facade.getItemRenderer()->GetOutputFilePath()));
    };
    const auto plain = renderNow();
    ASSERT_EQ (plain.getBounds(), whole);

    // Moved to the right by half of a canvas that is twice as wide, in the same size
    auto& moved = dynamic_cast<CutoutiaSettings&> (*item->itemSettings);
    // With a width of 400 the canvas grows to 800 and its centre moves to 400. The shift of 200
    // puts the middle of the picture at 600, which is the 400 + 200 sampled below, and leaves the
    // left half empty.
    moved.composition->width *= 2;
    moved.composition->GetLayerAt (0)->transformation.position.value.x = whole.getWidth() / 2.0;
    const auto shown = renderNow();
    ASSERT_EQ (shown.getBounds(), whole.withWidth (2 * whole.getWidth()));
    EXPECT_EQ (shown.getPixelAt (whole.getWidth() / 2, whole.getCentreY()).getAlpha(), 0);
    const auto centre = whole.getCentre();
    const auto a = plain.getPixelAt (centre.x, centre.y), b = shown.getPixelAt (whole.getWidth() + centre.x, centre.y);
    // Colours may differ slightly between the two renderings, but the alpha must be the same.
    EXPECT_NEAR (a.getRed(), b.getRed(), 12);
    EXPECT_NEAR (a.getGreen(), b.getGreen(), 12);
    EXPECT_EQ (a.getAlpha(), b.getAlpha());

    // All that stands on the canvas becomes smaller with it.
    resizeStill (dynamic_cast<CutoutiaSettings&> (*item->itemSettings), 0.125);
    const auto half = renderNow();
    // The scale is halved from 0.25 to 0.125 while the canvas is twice as wide, so the width is
    // that of the first picture again, give or take a pixel of rounding.
    EXPECT_NEAR (half.getWidth(), whole.getWidth(), 1);
    EXPECT_EQ (half.getPixelAt (half.getWidth() / 4, half.getHeight() / 2).getAlpha(), 0);
    EXPECT_EQ (half.getPixelAt (half.getWidth() * 3 / 4, half.getHeight() / 2).getAlpha(), a.getAlpha());
    EXPECT_TRUE (disc.deleteFile());
}

TEST_F (LineRoad, NewCutoutsAreWholeHoweverThatOfTheDefaultsIsArranged)
{
    const auto make = [] (int width, int height)
    {
        auto settings = std::make_unique<CutoutiaSettings>();
        settings->applyDefaultSettings (kCutoutia);
        settings->sourceWidth = width;
        settings->sourceHeight = height;
        return settings;
    };
    auto squeezed = make (1600, 1200);
    // Mirrored and squeezed unevenly, so the defaults hold an arrangement that must not reach the
    // new cutout.
    squeezed->composition->GetLayerAt (0)->transformation.scale.value = { -0.1, 0.5, 1 };
    const ItemProductSettings defaults { kCutoutia, std::move (squeezed) };

    const auto next = make (800, 1000);
    EXPECT_TRUE (next->applyDefaultSettingsFromPreference (defaults));
    EXPECT_FALSE (isArranged (*next));
    // Half of 800 x 1000: the proportions come from the new source and not from the 1600 x 1200 of
    // the defaults.
    EXPECT_EQ (next->composition->width, 400);
    EXPECT_EQ (next->composition->height, 500);
}

TEST_F (LineRoad, StaticTexturesOfAnimatedElementsAreRenderedAsCutouts)
{
    auto& elements = facadeOf (kAnimbench);
    auto& facade = facadeOf (kCutoutia);
    // The list is not kept, so its entry is copied within the same statement.
    const auto listed = list (elements, "Animbench Demo", "1")->getFirst()->createCopy();
    auto& element = dynamic_cast<KvAbkProductData&> (*listed->productData);
    element.browserTabIndex = staticTexturesTab;
    element.setItemID ("Grain.png");
    element.width = 300;
    element.height = 200;

    juce::String installed;
    auto option = kPreviewsOnWeb;
    element.getPreviewsInstallPath (installed, option);
    const auto file = File (installed).getChildFile ("Extras/Grain.png");
    ASSERT_TRUE (file.create());
    juce::FileOutputStream out (file);
    ASSERT_TRUE (juce::PNGImageFormat().writeImageToStream (juce::Image (juce::Image::RGB, 300, 200, true), out));
    // The stream stays open until the test ends, so its buffer must reach the file before the
    // renderer reads it.
    out.flush();
    desktop::MadeFiles ("volume DEMO_ABK_D01").add (file);    // as if it had come with the others

    // The elements' facade makes the item, but the cutouts' facade gives it settings and renders
    // it.
    auto item = elements.forBatchList (listed->createCopy());
    ASSERT_NE (item, nullptr);
    addSettings (facade, *item);
    item = saveAndLoad (*item);
    resizeStill (dynamic_cast<CutoutiaSettings&> (*item->itemSettings), 0.5);
    EXPECT_EQ (facade.getNeededDisc (*item).id, "");
    ASSERT_EQ (render (facade, *item, File (*facade.sourceRoot (*item))), "done");
    // The 300 x 200 of the element at a scale of 0.5.
    EXPECT_EQ (juce::ImageFileFormat::loadFrom (File (facade.getItemRenderer()->GetOutputFilePath())).getBounds(),
               juce::Rectangle<int> (150, 100));
    // Removes the whole Extras folder, not just the picture.
    file.getParentDirectory().deleteRecursively();
}
