/*
 * Follows the items of a demo disc from the question about their resolution to the rendered movie.
 * The first one put into a batch list brings up the dialog, later ones take over its answer, and
 * an item keeps the size it was given even when the choice changes or it is saved and loaded. The
 * disc is a symbolic link among the volume roots, made at the start and removed at the end.
 */
#include "LineRoad.h"
#include <korvane3/products/figures/KvUmbraletsFacade.h>
#include <korvane3/products/figures/ResolutionDialog.h>
#include <kit/ProductNumbers.h>

using juce::File;
using test::ModalAnswers;

// Finds the resolution by the start of its caption, since more text may follow it. Posted messages
// are handled before the closing button is clicked, so that the choice has taken effect by then.
static void choose (juce::Component& dialog, const juce::String& resolution, const juce::String& button = "Apply")
{
    auto* choice = test::findComponent (dialog, [&] (auto& c) { auto* b = dynamic_cast<juce::Button*> (&c); return b != nullptr
                                                                 && b->getButtonText().startsWith (resolution); });
    ASSERT_NE (choice, nullptr);
    dynamic_cast<juce::Button&> (*choice).triggerClick();
    test::pumpPosted();
    ModalAnswers::click (button) (dialog);
}

TEST_F (LineRoad, FigureClipsAskForAResolutionOnceAndKeepIt)
{
    const auto disc = desktop::Folders::volumeRoots().getFirst().getChildFile ("DEMO_UMB_D01");
    ASSERT_TRUE (getDemoDiscs().getChildFile (disc.getFileName()).createSymbolicLink (disc, true));
    auto& facade = facadeOf (kUmbralets);
    KvDataModel::getInstance()->forgetChoice();
    KvDataModel::getInstance()->setCurrentViewedProduct (kUmbralets);
    const auto items = facade.getPlayItemList();
    ASSERT_EQ (items->size(), 3);
    EXPECT_TRUE (File ((*items)[0]->productData->catalogFolder).existsAsFile()) << (*items)[0]->productData->catalogFolder;

    std::unique_ptr<KvBatchItemDS> dancer, walker;
    {
        // One answer is prepared for two items, because the second has to follow the first without
        // a dialog.
        ModalAnswers answers { { [] (auto& dialog) { choose (dialog, "Low"); } } };
        dancer = facade.forBatchList ((*items)[0]->createCopy());
        walker = facade.forBatchList ((*items)[2]->createCopy());
    }
    addSettings (facade, *dancer);
    addSettings (facade, *walker);
    const auto sizeOf = [] (const KvBatchItemDS& item)
    {
        const auto& c = *dynamic_cast<KvVideoItemSettings&> (*item.itemSettings).composition;
        return juce::Point<int> (c.width, c.height);
    };
    EXPECT_EQ (sizeOf (*dancer), juce::Point<int> (480, 270));

    {
        // Medium is applied, then High is picked but cancelled, so Medium stays. The item made
        // afterwards is 960 by 540, and the dancer keeps its 480 by 270.
        ModalAnswers answers { { [] (auto& dialog) { choose (dialog, "Medium"); },
                                 [] (auto& dialog) { choose (dialog, "High", "Cancel"); } } };
        ShowSetResolutionDialog();
        ShowSetResolutionDialog();
    }
    dynamic_cast<KvVideoItemSettings&> (*dancer->itemSettings).setPreviewPath (*dancer->productData);
    auto later = (*items)[1]->createCopy();
    addSettings (facade, *later);
    EXPECT_EQ (sizeOf (*dancer), juce::Point<int> (480, 270));
    EXPECT_EQ (sizeOf (*later), juce::Point<int> (960, 540));

    // After a restart too; and only the lowest resolution is installed.
    dancer = saveAndLoad (*dancer);
    later = saveAndLoad (*later);
    EXPECT_EQ (sizeOf (*dancer), juce::Point<int> (480, 270));
    EXPECT_FALSE (File (*facade.sourceRoot (*dancer)).isAChildOf (disc));
    EXPECT_EQ (*facade.sourceRoot (*later), disc.getChildFile ("Medium").getFullPathName());

    // The matte, or the clip itself, cuts the figure out up to the end.
    struct { KvBatchItemDS& item; juce::uint32 middle; } cases[] { { *dancer, 0 }, { *walker, 0xff2c4a7c } };

    for (auto& c : cases)
    {
        const auto name = c.item.productData->getItemID();
        ASSERT_EQ (render (facade, c.item, File (*facade.sourceRoot (c.item))), "done") << name;
        const File movie (facade.getItemRenderer()->GetOutputFilePath());
        EXPECT_EQ (pixelOf (movie, -1, 4, 4).getAlpha(), 0) << name;
        // Frame -1 is the last one. The point lies near the centre of 480 by 270, where the figure
        // has to be opaque, while the corner is clear. Of the colour only red is compared: 0x2c is
        // 44, so 39 to 49 will pass.
        const auto middle = pixelOf (movie, -1, 240, 120);
        EXPECT_GT (middle.getAlpha(), 240) << name;
        EXPECT_TRUE (c.middle == 0 || std::abs (middle.getRed() - juce::Colour (c.middle).getRed()) < 6) << middle.toString();
    }

    // This removes the link and not the folder it leads to.
    EXPECT_TRUE (disc.deleteFile());
}
