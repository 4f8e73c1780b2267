#include "LineRoad.h"
#include <korvane3/products/layered/PictureLibrary.h>

using juce::File;

TEST_F (LineRoad, PicturesOfLibrariesAreRenderedInTheQualityThatTheCanvasNeeds)
{
    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("DEMO_TXT_D01");
    ASSERT_TRUE (getDemoDiscs().getChildFile (disc.getFileName()).createSymbolicLink (disc, true));
    auto& facade = *KvFacadeFactory::getInstance()->getFacadeByType (kTextures);
    KvDataModel::getInstance()->setActiveCategory ({});
    const auto items = list (facade, "Textures Demo", "1");
    ASSERT_FALSE (items->isEmpty());
    auto item = items->getFirst()->createCopy();
    addSettings (facade, *item);
    auto& settings = dynamic_cast<KvVideoItemSettings&> (*item->itemSettings);

    // Only the smallest quality is installed.
    struct { int size; const char* folder; bool isInstalled; } cases[] { { 1600, "High", false }, { 700, "Med", false }, { 320, "Low", true }, { 3000, "High", false } };

    for (const auto& c : cases)
    {
        settings.composition->width = settings.composition->height = c.size;
        const File root (*facade.sourceRoot (*item));
        EXPECT_EQ (root.getFileName(), c.folder);
        EXPECT_EQ (root.isAChildOf (disc), ! c.isInstalled);
        EXPECT_TRUE (item->productData->isValidPath (root.getFullPathName()));
    }

    settings.composition->width = settings.composition->height = 320;
    ASSERT_EQ (render (facade, *item, File (*facade.sourceRoot (*item))), "done");
    const auto picture = juce::ImageFileFormat::loadFrom (File (facade.getItemRenderer()->GetOutputFilePath()));
    EXPECT_EQ (picture.getBounds(), juce::Rectangle<int> (320, 320));

    // A batch list keeps what is needed to find the other discs.
    juce::MemoryOutputStream stored;
    item->productData->writeProductDataToFile (stored);
    juce::MemoryInputStream in (stored.getMemoryBlock(), true);
    in.readIntBigEndian();
    LibraryPictureData read (kTextures);
    ASSERT_TRUE (read.readProductDataFromFile (in, kTextures, -1));

    for (const auto& version : read.getVersions())
        EXPECT_TRUE (read.findOnDisc (version).existsAsFile()) << version.path;

    EXPECT_TRUE (disc.deleteFile());
}
