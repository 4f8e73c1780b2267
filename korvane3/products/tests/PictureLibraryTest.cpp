/*
 * Checks that the scale of a placed texture decides which quality folder its source comes from,
 * and whether its disc is needed. An item listed by the library becomes a batch item of the cutout
 * line, then is saved and reloaded, so the choice is tested on what a reopened list holds. The
 * disc is a link to demo data and must exist before sources are looked up.
 */
#include "LineRoad.h"
#include <korvane3/products/cutouts/Cutoutia.h>
#include <korvane3/products/layered/PictureLibrary.h>

using juce::File;

TEST_F (LineRoad, PicturesOfLibrariesComeInTheQualityThatTheirScaleNeeds)
{
    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("DEMO_TXT_D01");
    ASSERT_TRUE (getDemoDiscs().getChildFile (disc.getFileName()).createSymbolicLink (disc, true));
    auto& library = facadeOf (kTextures);
    auto& facade = facadeOf (kCutoutia);
    KvDataModel::getInstance()->setActiveCategory ({});
    const auto items = list (library, "Textures Demo", "1");
    ASSERT_FALSE (items->isEmpty());
    auto item = library.forBatchList (items->getFirst()->createCopy());
    ASSERT_EQ (item->productData->productType, kCutoutia);
    addSettings (facade, *item);
    item = saveAndLoad (*item);
    auto& settings = dynamic_cast<CutoutiaSettings&> (*item->itemSettings);

    // Only the smallest quality is installed.
    struct { double scale; const char* folder; bool isInstalled; } cases[] { { 1, "High", false }, { 0.4, "Med", false }, { 0.2, "Low", true }, { 0.6, "High", false } };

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
    // The scale counts against the full size, not the smaller file that is read: 640 is 0.8 of
    // 800, as 0.4 of 1600 would be.
    EXPECT_EQ (picture.getBounds(), juce::Rectangle<int> (640, 640)) << "of a file with 800";

    EXPECT_TRUE (disc.deleteFile());
}
