// A texture fill of a text draws a blend of the texture line.
#include "LineRoad.h"
#include <korvane3/editor/library/uncalled/TextureLibraryTabs.h>
#include <korvane3/presets/SourceInfoGroup.h>
#include <korvane3/presets/StarterLibrary.h>
#include <kit/ProductNumbers.h>

namespace
{
    // Opens the library on one image fill and its group of blends. Tests act through the widgets,
    // found by type or caption, and judge the outcome by the fill's XML, the entries of the group
    // and the pixels that the effect draws.
    struct TextureLibrary : LineRoad
    {
        TextureLibrary()
        {
            StarterLibrary::install();
            facadeOf (kGrainbench);             // now the lines are there
            library.setSize (420, 700);
            library.RefreshComponent (*fill, blends);
        }

        // This body runs before any member is destroyed, so the page resets its data while the
        // fill and the blends still exist.
        ~TextureLibrary() override    { library.page.ResetBatchItemData(); }

        void chooseTab (int index)
        {
            test::find<juce::TabbedButtonBar> (library)->setCurrentTabIndex (index);
            test::pumpPosted();
        }

        // Names are compared without extension. A failed ASSERT_NE leaves only this helper, which
        // keeps the end iterator from chooseAt, but the calling test goes on.
        void choose (const char* name)
        {
            const auto& packages = test::find<K4SettingsBrowserController> (library)->getPackages();
            const auto found = std::find_if (packages.begin(), packages.end(),
                                             [&] (auto& file) { return file.getFileNameWithoutExtension() == name; });
            ASSERT_NE (found, packages.end()) << name;
            chooseAt ((int) (found - packages.begin()));
        }

        void chooseAt (int index)
        {
            auto& grid = *test::find<RUiBrowserListBox> (library);
            grid.selectItem (index);
            grid.choose (index, RUiBrowserListBox::Choice::byClick);
        }

        // triggerClick() only posts the click, so the messages are pumped here and its effect can
        // be checked right after the call. A component with this caption that is no button makes
        // the cast throw.
        void click (const char* caption)
        {
            dynamic_cast<juce::Button&> (*test::findComponent (library, [&] (auto& c) { return c.getName() == caption; })).triggerClick();
            test::pumpPosted();
        }

        juce::String state() const    { return fill->getXmlElement (0)->toString(); }

        // The colour in the middle of a white square, filled
        static juce::Colour drawnBy (Effect& effect)
        {
            constexpr int side = 300;
            // Row 150, column 150 of the 300 wide sheet, which is index 45150.
            return juce::Colour (sheetFilledBy (effect, side).getFrameBuffer()[side / 2 * side + side / 2]);
        }

        static Canvas sheetFilledBy (Effect& effect, int side)
        {
            Canvas sheet (side, side);
            // On opaque white, a fill that draws nothing leaves white, which a test can tell from
            // a drawn blend.
            sheet.Fill (0xffffffff);
            effect.render (sheet.getFrameBuffer(), side, side, { .scale = 1 });
            return sheet;
        }

        // How much its neighbours differ
        static double sharpnessOf (Effect& effect)
        {
            constexpr int side = 600;
            const auto sheet = sheetFilledBy (effect, side);
            double sum = 0;

            // Compares the green channel of each pixel with that of the pixel before it. Starting
            // at the second row keeps i - 1 in range; the first pixel of a row is compared with
            // the last of the row above, only 599 pairs among 359400.
            for (int i = side; i < side * side; ++i)
                sum += std::abs ((int) (sheet.getFrameBuffer()[i] >> 8 & 255) - (int) (sheet.getFrameBuffer()[i - 1] >> 8 & 255));

            return sum / (side * side);
        }

        // The library is declared last and therefore destroyed first, before the blends and the
        // fill it was given.
        std::unique_ptr<Effect> fill = Effect::getEffectByName ("CG_ImageFillEffect");
        SourceInfoGroup blends;
        LYTextureLibrary library;
    };
}

TEST_F (TextureLibrary, OffersBlendsThatFillsDrawAndCopiesKeep)
{
    const auto before = state();
    chooseTab (1);
    choose ("Deep Glow");
    ASSERT_TRUE (blends.HasSourceInfo (fill.get()));
    const auto blended = drawnBy (*fill);
    EXPECT_NE (blended, juce::Colours::white);
    test::picture (library);

    // Cancelling must undo both traces of the choice: the fill's XML and its entry in the group.
    click ("Cancel");
    EXPECT_EQ (state(), before);
    EXPECT_TRUE (! blends.HasSourceInfo (fill.get()));

    // No tab is chosen again, so the next choice relies on the blends still being listed.
    library.RefreshComponent (*fill, blends);
    choose ("Deep Glow");
    click ("Apply");
    const auto copy = fill->CreateCopy();
    // The copy gets an entry of its own in the same group, so it keeps its blend when the fill's
    // entry goes.
    blends.copyEntry (blends, *fill, *copy);

    // A single texture takes its place, in the original only.
    chooseTab (0);
    // There is no click on Apply here: the choice alone already changes the fill.
    chooseAt (0);
    EXPECT_FALSE (blends.HasSourceInfo (fill.get()));
    EXPECT_NE (drawnBy (*fill), blended);
    EXPECT_EQ (drawnBy (*copy), blended);
}

TEST_F (TextureLibrary, BlendsAreSharpInOutput)
{
    chooseTab (1);
    choose ("Copper Pool");
    click ("Apply");
    const auto onCanvas = sharpnessOf (*fill);
    const auto output = fill->CreateCopy();
    // A second group holds the output's entry, so switching it to whole pictures leaves the fill's
    // own group alone.
    SourceInfoGroup copies;
    copies.copyEntry (blends, *fill, *output);
    copies.useWholePictures();
    // The output must be over ten percent sharper: a value of 8 on the canvas demands more than
    // 8.8 here.
    EXPECT_GT (sharpnessOf (*output), onCanvas * 1.1);
}
