#include "LineRoad.h"
#include <korvane3/products/animbench/Animbench.h>
#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/products/layered/TexturesAndShapes.h>
#include <kit/ProductNumbers.h>

using juce::File;

TEST_F (LineRoad, PicturesOfLibrariesComeInTheQualityThatTheirScaleNeeds)
{
    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("DEMO_TXT_D01");
    ASSERT_TRUE (getDemoDiscs().getChildFile (disc.getFileName()).createSymbolicLink (disc, true));
    auto& library = facadeOf (kTextures);
    auto& facade = facadeOf (kCutoutia);
    KvDataModel::getInstance()->forgetChoice();
    const auto items = list (library, "Textures Demo", "1");
    ASSERT_FALSE (items->isEmpty());
    auto item = library.forBatchList (items->getFirst()->createCopy());
    ASSERT_EQ (item->productData->productType, kCutoutia);
    addSettings (facade, *item);
    item = saveAndLoad (*item);
    auto& settings = dynamic_cast<CutoutiaSettings&> (*item->itemSettings);

    // Only the smallest quality is installed.
    struct { double scale; const char* folder; bool isInstalled; } cases[] { { 1, "High", false }, { 0.4, "Med", false },
                                                                             { 0.2, "Low", true }, { 0.6, "High", false } };

    for (const auto& c : cases)
    {
        settings.setScale (c.scale);
        EXPECT_EQ (facade.getNeededDisc (*item).id, c.isInstalled ? "" : "DEMO_TXT_D01");
        const File root (*facade.sourceRoot (*item));
        EXPECT_EQ (root.getFileName(), c.folder);
        EXPECT_EQ (root.isAChildOf (disc), ! c.isInstalled);
        EXPECT_TRUE (item->productData->isValidPath (root.getFullPathName()));
    }

    settings.setScale (0.4);
    ASSERT_EQ (render (facade, *item, File (*facade.sourceRoot (*item))), "done");
    const auto picture = juce::ImageFileFormat::loadFrom (File (facade.getItemRenderer()->GetOutputFilePath()));
    EXPECT_EQ (picture.getBounds(), juce::Rectangle<int> (640, 640)) << "of a file with 800";

    const auto damaged = test::temporaryFolder();
    ASSERT_TRUE (damaged.getChildFile ("TX0101.jpg").replaceWithText ("no picture"));
    EXPECT_EQ (render (facade, *item, damaged),
               "Rendering failed since it cann't load the source file. TX0101.jpg: The picture cannot be read: its format is not known.");

    EXPECT_TRUE (disc.deleteFile());
}

TEST_F (LineRoad, StaticTexturesOfAnimatedElementsAreRenderedAsCutouts)
{
    auto& elements = facadeOf (kAnimbench);
    auto& facade = facadeOf (kCutoutia);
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
    out.flush();

    auto item = elements.forBatchList (listed->createCopy());
    ASSERT_NE (item, nullptr);
    addSettings (facade, *item);
    item = saveAndLoad (*item);
    dynamic_cast<CutoutiaSettings&> (*item->itemSettings).setScale (0.5);
    EXPECT_EQ (facade.getNeededDisc (*item).id, "");
    ASSERT_EQ (render (facade, *item, File (*facade.sourceRoot (*item))), "done");
    EXPECT_EQ (juce::ImageFileFormat::loadFrom (File (facade.getItemRenderer()->GetOutputFilePath())).getBounds(),
               juce::Rectangle<int> (150, 100));
    file.getParentDirectory().deleteRecursively();
}
